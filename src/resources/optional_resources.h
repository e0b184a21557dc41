// Assets whose bundles aren't on the device yet, but are downloaded while the game runs.
#pragma once

#include "resources/asset_bundles.h"
#include "resources/current.h"

namespace Client {

// The manager for clients without optional assets, and the base class of the one that downloads them.
class OptionalResourceManager : public Framework::Current<OptionalResourceManager> {
public:
    using IsObject = void;
    static OptionalResourceManager& Instance();
    virtual ~OptionalResourceManager() = default;

    virtual void Init() {}
    bool IsInited() const { return true; }
    virtual void Tick() {}
    virtual void Fini() { optionalAssetNames_.clear(); }

    // Whether the asset can be loaded now.
    bool IsValid(std::string_view assetName);
    void AddOptionalAsset(const std::string& name) { optionalAssetNames_.insert(name); }
    void RemoveOptionalAsset(const std::string& name) { optionalAssetNames_.erase(name); }

protected:
    virtual bool IsValidAsset(const std::string&) { return false; }

private:
    std::unordered_set<std::string> optionalAssetNames_;
};

// Downloads the missing bundles once a script calls AssetBundleDownloadManager::Start.
class AssetBundleOptionalResourceManager final : public OptionalResourceManager {
public:
    AssetBundleOptionalResourceManager(const Framework::BundleAddresses& addresses,
                                       const std::vector<std::shared_ptr<AssetData>>& missing);

    void Init() override;
    void Tick() override;
    void Fini() override;

protected:
    bool IsValidAsset(const std::string& assetName) override;

private:
    void OnDownloadCallback(const std::string& bundleName, const std::string& error);
    std::map<std::string, std::shared_ptr<AssetData>> missingBundleDatas_;  // by AssetData::File
};

}  // namespace Client
