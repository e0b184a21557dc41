// The bundles in use, and what is in which.
#pragma once

#include <deque>

#include "engine/assets/asset_bundle.h"
#include "resources/asset_list.h"
#include "resources/current.h"

namespace Framework {

// Which bundles an asset comes from.
class AssetBundleManifest : public Current<AssetBundleManifest> {
public:
    using Bundle = std::shared_ptr<const AssetData>;
    explicit AssetBundleManifest(const AssetsData& list);

    // The one that holds it, then those that this one needs; none in the place of one that the list lacks.
    std::vector<Bundle> BundlesOf(const std::string& assetName) const;
    std::vector<std::string> GetAllAssetNames() const;
    void Clear();

private:
    std::unordered_map<std::string, Bundle> byAsset_, byName_;
};

// Where bundles come from: the resource server has all of them, the app ships with some.
class BundleAddresses {
public:
    BundleAddresses(std::string shipped, std::string server = "")
        : shipped_(std::move(shipped)), server_(std::move(server)) {}

    void AddShipped(const std::string& name) { names_.insert(name); }
    std::string Of(const std::string& name) const;

private:
    std::string shipped_, server_;           // folders; without a server, the first has all
    std::unordered_set<std::string> names_;  // of those that the app ships with in their latest version
};

// A bundle that is loaded for as long as somebody counts on it.
class AssetBundleAgent {
public:
    AssetBundleAgent(std::string name, std::string path, const engine::Hash128& hash)
        : Name(std::move(name)), Path(std::move(path)), hash_(hash) {}

    const std::string Name;
    const std::string Path;
    bool IsDone = false;
    float Progress = 0;
    std::string Error;  // empty when there was none
    base::Ref<engine::AssetBundle> AssetBundle;

    bool IsUsable() const;  // it may have failed, or its file may have been deleted since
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
    explicit AssetBundleManager(BundleAddresses addresses) : addresses_(std::move(addresses)) {}
    const BundleAddresses& Addresses() const { return addresses_; }

    AssetBundleAgentRef LoadBundle(const AssetData& data);
    // Counts from the next update on, so that a bundle that is wanted again at once stays loaded. Of very many, some
    // wait for later frames.
    void UnloadBundle(AssetBundleAgentRef bundle) { delayRemoveList_.push_back(std::move(bundle)); }
    void DelayRemoveBundles();  // all of them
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

// An address and what stands below it.
std::string JoinUrl(const std::string& root, const std::string& name);

}  // namespace Framework
