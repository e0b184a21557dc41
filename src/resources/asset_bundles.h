// The bundles in use, and what is in which.
#pragma once

#include "engine/assets/asset_bundle.h"
#include "resources/asset_list.h"
#include "resources/current.h"

namespace Framework {

// Which bundle holds an asset, and which others that one needs.
class AssetBundleManifest : public Current<AssetBundleManifest> {
public:
    AssetBundleManifest(std::unordered_map<std::string, std::string> assetDependencies,
                        std::unordered_map<std::string, std::vector<std::string>> bundleDependencies,
                        std::unordered_map<std::string, AssetBundleInfo> bundleInfoMap);
    explicit AssetBundleManifest(const AssetsData& list);

    // nullptr for what it doesn't know; an unknown bundle's info is also an error in the log.
    const std::string* GetMainAssetBundle(const std::string& assetName) const;
    const AssetBundleInfo* GetAssetBundleInfo(const std::string& bundleName) const;
    const std::vector<std::string>* GetAllDependencies(const std::string& bundleName) const;
    std::vector<std::string> GetAllAssetNames() const;
    void Clear();

private:
    std::unordered_map<std::string, std::string> assetDependencies_;
    std::unordered_map<std::string, std::vector<std::string>> bundleDependencies_;
    std::unordered_map<std::string, AssetBundleInfo> bundleInfoMap_;
};

// A bundle that is loaded for as long as somebody counts on it.
class AssetBundleAgent {
public:
    AssetBundleAgent(std::string path, const engine::Hash128& hash) : Path(std::move(path)), hash_(hash) {}

    const std::string Path;
    bool IsDone = false;
    float Progress = 0;
    std::string Error;  // empty when there was none
    base::Ref<engine::AssetBundle> AssetBundle;

    int IncRef();
    int DecRef();
    int refCount() const { return refCount_; }
    void Update();
    void Load();
    void Unload();

private:
    engine::Hash128 hash_;
    int refCount_ = 0;
    std::shared_ptr<engine::BundleRequest> request_;
};
using AssetBundleAgentRef = std::shared_ptr<AssetBundleAgent>;

class AssetBundleManager : public Current<AssetBundleManager> {
public:
    explicit AssetBundleManager(std::string remoteUrl) : remoteUrl_(std::move(remoteUrl)) {}

    AssetBundleAgentRef LoadBundle(const AssetBundleInfo& info);
    // Counts from the next update on, so that a bundle that is wanted again at once stays loaded.
    void UnloadBundle(AssetBundleAgentRef bundle) { delayRemoveList_.push_back(std::move(bundle)); }
    void DelayRemoveBundles();
    void Clear() { DelayRemoveBundles(); }
    void Update();

    std::vector<std::string> BundleNames() const;
    int BundleCount() const { return int(bundles_.size()); }

private:
    std::string remoteUrl_;
    std::map<std::string, AssetBundleAgentRef> bundles_;
    std::vector<AssetBundleAgentRef> delayRemoveList_;
};

// An address and what stands below it.
std::string JoinUrl(const std::string& root, const std::string& name);

}  // namespace Framework
