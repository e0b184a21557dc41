// Loaded asset bundles, and which assets are in which bundle.
#pragma once

#include <deque>

#include "engine/assets/asset_bundle.h"
#include "resources/asset_list.h"
#include "resources/current.h"

namespace Framework {

// Finds the bundles that an asset needs.
class AssetBundleManifest : public Current<AssetBundleManifest> {
public:
    using Bundle = std::shared_ptr<const AssetData>;
    explicit AssetBundleManifest(const AssetsData& list);

    // Returns the bundle that contains the asset, followed by the bundles that it depends on. A dependency that is
    // missing from the asset list is nullptr.
    std::vector<Bundle> BundlesOf(const std::string& assetName) const;
    std::vector<std::string> GetAllAssetNames() const;
    void Clear();

private:
    std::unordered_map<std::string, Bundle> byAsset_, byName_;
};

// Where to load bundles from: the resource server has all of them, the app ships with some.
class BundleAddresses {
public:
    BundleAddresses(std::string shipped, std::string server = "")
        : shipped_(std::move(shipped)), server_(std::move(server)) {}

    void AddShipped(const std::string& name) { names_.insert(name); }
    std::string Of(const std::string& name) const;

private:
    std::string shipped_, server_;           // base URLs; shipped_ has all bundles if server_ is empty
    std::unordered_set<std::string> names_;  // bundles that the app ships with in their latest version
};

// A bundle that is loaded while its reference count is above 0.
class AssetBundleAgent {
public:
    AssetBundleAgent(std::string name, std::string path, const engine::Hash128& hash, int size)
        : Name(std::move(name)), Path(std::move(path)), hash_(hash), size_(size) {}

    const std::string Name;
    const std::string Path;
    bool IsDone = false;
    float Progress = 0;
    std::string Error;  // empty if there was none
    base::Ref<engine::AssetBundle> AssetBundle;

    bool IsUsable() const;  // false if loading failed or the file was deleted since
    int IncRef();
    int DecRef();
    int refCount() const { return refCount_; }
    void Update();
    void Load();
    void Unload();

private:
    engine::Hash128 hash_;
    int size_;
    int refCount_ = 0;
    std::shared_ptr<engine::BundleRequest> request_;
};
using AssetBundleAgentRef = std::shared_ptr<AssetBundleAgent>;

class AssetBundleManager : public Current<AssetBundleManager> {
public:
    explicit AssetBundleManager(BundleAddresses addresses) : addresses_(std::move(addresses)) {}
    const BundleAddresses& Addresses() const { return addresses_; }

    AssetBundleAgentRef LoadBundle(const AssetData& data);
    // Takes effect in the next Update, so that a bundle that is requested again at once stays loaded. If very many
    // bundles are waiting, some are unloaded in later frames.
    void UnloadBundle(AssetBundleAgentRef bundle) { delayRemoveList_.push_back(std::move(bundle)); }
    void DelayRemoveBundles();  // carries out the waiting unloads at once
    void Clear() { DelayRemoveBundles(); }
    void Update();

    std::vector<std::string> BundleNames() const;
    int BundleCount() const { return int(bundles_.size()); }

private:
    void RemoveNext();

    BundleAddresses addresses_;
    std::map<std::string, AssetBundleAgentRef> bundles_;
    std::deque<AssetBundleAgentRef> delayRemoveList_;
};

std::string JoinUrl(const std::string& root, const std::string& name);

}  // namespace Framework
