/*
 * Finds the bundles of an asset, decides where each is loaded from and shares loaded bundles by
 * counting references. LoadBundle returns at once with an agent that may still be loading; the
 * manager's Update later moves the result or the error into it. Each LoadBundle needs one matching
 * UnloadBundle, which only queues the agent until Update or DelayRemoveBundles lowers its count.
 */
#include "resources/asset_bundles.h"

#include "base/format.h"
#include "base/log.h"

namespace Framework {

using namespace base;

AssetBundleManifest::AssetBundleManifest(const AssetsData& list) {
    for (auto& bundle : list.Assets) byName_[bundle->File] = bundle;  // if names are equal, the last one counts
    // A second pass, so that assets point to the entry that won. If two entries are named "a", the
    // assets of both lead to the later one.
    for (auto& bundle : list.Assets)
        for (const std::string& asset : bundle->Aseets) byAsset_[asset] = byName_[bundle->File];
}

// Keeps the order of the bundle's own list: result i + 1 belongs to Bundles[i], which callers use
// to name a missing one. Dependencies of dependencies aren't followed, and an unknown asset gives
// an empty result.
std::vector<AssetBundleManifest::Bundle> AssetBundleManifest::BundlesOf(const std::string& assetName) const {
    auto own = byAsset_.find(assetName);
    if (own == byAsset_.end()) return {};
    std::vector<Bundle> bundles{own->second};
    for (const std::string& name : own->second->Bundles) {
        auto needed = byName_.find(name);
        bundles.push_back(needed == byName_.end() ? nullptr : needed->second);
    }
    return bundles;
}

std::vector<std::string> AssetBundleManifest::GetAllAssetNames() const {
    std::vector<std::string> names;
    for (auto& [name, bundle] : byAsset_) names.push_back(name);
    return names;
}

void AssetBundleManifest::Clear() {
    byAsset_.clear();
    byName_.clear();
}

std::string BundleAddresses::Of(const std::string& name) const {
    return JoinUrl(server_.empty() || names_.contains(name) ? shipped_ : server_, name);
}

// A bundle that is still loading has neither an error nor an AssetBundle and counts as usable, so
// later requests share it.
bool AssetBundleAgent::IsUsable() const {
    return Error.empty() && (!AssetBundle || AssetBundle->IsThere());
}

int AssetBundleAgent::IncRef() {
    if (refCount_ == 0) Load();
    return ++refCount_;
}

int AssetBundleAgent::DecRef() {
    if (--refCount_ == 0) Unload();
    return refCount_;
}

void AssetBundleAgent::Load() {
    request_ = engine::BundleRequest::Start(Path, hash_, 0, 0, size_);
}

void AssetBundleAgent::Update() {
    // IsDone is set after a failure too, so Error has to be checked before AssetBundle is used.
    if (IsDone || !request_ || !request_->IsDone()) return;
    Error = request_->Error();
    if (Error.empty())
        AssetBundle = request_->Bundle();
    else
        log::Error(Format("load assetbundle {0} failed {1}", Path, Error));
    IsDone = true;
    Progress = 1;
    request_ = nullptr;
}

// IsDone and Error stay as they were, so an agent isn't meant to be loaded again; RemoveNext takes
// it out of the map instead.
void AssetBundleAgent::Unload() {
    request_ = nullptr;
    if (AssetBundle) AssetBundle->Unload(true);
    AssetBundle = nullptr;
}

AssetBundleAgentRef AssetBundleManager::LoadBundle(const AssetData& data) {
    if (!IsBundleName(data.File)) throw std::invalid_argument("\"" + data.File + "\" is no name for a bundle");
    // Creates an empty entry for a new name, which is filled below. When an unusable agent is
    // replaced, those who hold the old one keep it and later release that one.
    AssetBundleAgentRef& bundle = bundles_[data.File];
    if (!bundle || !bundle->IsUsable())
        bundle = std::make_shared<AssetBundleAgent>(data.File, addresses_.Of(data.File), data.Hash, data.Size);
    bundle->IncRef();
    return bundle;
}

void AssetBundleManager::DelayRemoveBundles() {
    while (!delayRemoveList_.empty()) RemoveNext();
}

void AssetBundleManager::RemoveNext() {
    const AssetBundleAgentRef bundle = std::move(delayRemoveList_.front());
    delayRemoveList_.pop_front();
    if (bundle->DecRef() > 0) return;
    auto found = bundles_.find(bundle->Name);
    // The name may by now belong to a newer agent that replaced this one, and that agent has to
    // stay.
    if (found != bundles_.end() && found->second == bundle) bundles_.erase(found);
}

void AssetBundleManager::Update() {
    using Clock = std::chrono::steady_clock;
    // The time is checked between unloads, so a single slow one can take longer than the 2 ms.
    for (auto end = Clock::now() + std::chrono::milliseconds(2); !delayRemoveList_.empty() && Clock::now() < end;)
        RemoveNext();
    for (auto& [name, bundle] : bundles_) bundle->Update();
}

std::vector<std::string> AssetBundleManager::BundleNames() const {
    std::vector<std::string> names;
    for (auto& [name, bundle] : bundles_) names.push_back(name);
    return names;
}

// Both "a" and "a/" joined with "b" give "a/b". An empty root gives "b", without a leading slash.
std::string JoinUrl(const std::string& root, const std::string& name) {
    return root.empty() || root.ends_with('/') ? root + name : root + "/" + name;
}

}  // namespace Framework
