// Assets by name. They load on other threads; the frames only put together what has come.
//
//   auto load = Assets::LoadAsync("models/tree");
//   ... in later frames, until load->IsDone() ...
//   auto* tree = dynamic_cast<SceneObject*>(load->Asset());
//
// Built-in ones are the files of the folder Resources in the data folder (engine/assets/asset_kind.h says what becomes
// of them); all others come in bundles (engine/assets/asset_bundle.h). While several are searched, the bundle opened
// last comes first.
#pragma once

#include "base/ref.h"

namespace engine {

// One asset on its way. All who ask for it meanwhile, or while it is there, get the same.
class AssetLoad {
public:
    virtual ~AssetLoad() = default;
    bool IsDone() const { return isDone_; }
    float Progress() const { return isDone_ ? 1.0f : isDecoded_ ? 0.5f : 0.0f; }
    // nullptr until it is done, when it failed, and once the asset was destroyed. A scene template is a SceneObject.
    base::Living* Asset() const { return asset_.Get(); }
    const std::string& Error() const { return error_; }

protected:
    base::Onlooker<base::Living> asset_;
    std::string error_;
    bool isDone_ = false;
    bool isDecoded_ = false;
};

namespace Assets {

// One that doesn't exist is done at once, without an asset. A broken one logs why.
std::shared_ptr<AssetLoad> LoadAsync(std::string_view name);
// Waits for it. Fails with its name and the reason.
base::Living& Load(std::string_view name);

// These two are for those who wait inside a frame.
void WaitFor(const AssetLoad& load);
void Update();  // puts together what has come, as every frame does

// Destroys, within the next frames, loaded assets that nobody uses: no reference outside them leads to them, and nobody
// holds their load.
void UnloadUnused();

}  // namespace Assets

}  // namespace engine
