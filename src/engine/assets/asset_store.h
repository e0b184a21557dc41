// Loads assets and keeps track of them. Only for the engine; others use engine/assets/assets.h.
#pragma once

#include "engine/assets/archive.h"
#include "engine/assets/asset_kind.h"
#include "engine/assets/assets.h"
#include "engine/engine.h"

namespace engine {

struct AssetSource;
struct AssetEntry;

class AssetStore {
public:
    explicit AssetStore(Engine& engine);
    ~AssetStore();

    // Opens a folder or bundle for loading. After Close, its assets can't be loaded any more; `withAssets` also
    // destroys the loaded ones.
    AssetSource& Open(std::shared_ptr<AssetFiles> files, std::string name);
    void Close(AssetSource& source, bool withAssets);

    static std::vector<std::string> NamesIn(const AssetSource& source);

    std::shared_ptr<AssetLoad> Load(AssetSource& source, std::string_view name);
    std::shared_ptr<AssetLoad> Load(std::string_view name);
    void Wait(const AssetLoad& load);
    // Finds a dependency of the asset that is being made right now. Returns nullptr if it has none of this name.
    base::Living* Needed(const std::string& name) const;
    void UnloadUnused();

    static AssetStore& Get() { return Current().Service<AssetStore>(); }

private:
    using EntryRef = std::shared_ptr<AssetEntry>;

    EntryRef Begin(AssetSource& source, size_t file);
    void Decoded(const EntryRef& entry, DecodedAsset decoded);
    void Make(const EntryRef& entry);
    void Finish(const EntryRef& entry, std::string error);
    EntryRef Find(std::string_view name, AssetSource* first);
    void DestroyUnused();

    std::vector<std::unique_ptr<AssetSource>> sources_;  // in the order in which they were opened
    AssetEntry* inWork_ = nullptr;
    std::vector<base::Onlooker<base::Living>> orphans_;  // parts left over from destroyed assets and closed sources
    int cleaningFrames_ = 0;
};

}  // namespace engine
