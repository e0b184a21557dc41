// Loads assets by name. Files are read and decoded on other threads; the main thread only finishes the assets.
//
//   auto load = Assets::LoadAsync("models/tree");
//   ... in later frames, until load->IsDone() ...
//   auto* tree = dynamic_cast<SceneObject*>(load->Asset());
//
// Built-in assets are the files of the folder Resources in the data folder (engine/assets/asset_kind.h says what
// becomes of them); all others come in bundles (engine/assets/asset_bundle.h). If several have an asset of the same
// name, the bundle opened last wins.
#pragma once

#include "base/ref.h"

namespace engine {

// The loading of one asset. As long as that goes on or the asset exists, all who request it share this object.
class AssetLoad {
public:
    virtual ~AssetLoad() = default;
    bool IsDone() const { return isDone_; }
    float Progress() const { return isDone_ ? 1.0f : isDecoded_ ? 0.5f : 0.0f; }
    // nullptr until the load is done, if it failed, and once the asset was destroyed. For a scene template, the asset
    // is its root SceneObject.
    base::Living* Asset() const { return asset_.Get(); }
    const std::string& Error() const { return error_; }

protected:
    base::Onlooker<base::Living> asset_;
    std::string error_;
    bool isDone_ = false;
    bool isDecoded_ = false;
};

namespace Assets {

// Never fails: the load of an unknown name is done at once, without an asset. If a file is broken, the log says why.
std::shared_ptr<AssetLoad> LoadAsync(std::string_view name);
// Waits until the asset is loaded. Fails with its name and the reason.
base::Living& Load(std::string_view name);

// For code that has to wait for assets inside a frame.
void WaitFor(const AssetLoad& load);
void Update();  // finishes what other threads have decoded, as every frame does

// Destroys, within the next frames, loaded assets that nobody uses: no reference outside them leads to them, and nobody
// holds their load. Assets of closed bundles stay.
void UnloadUnused();

}  // namespace Assets

}  // namespace engine
