/*
 * Tells whether an asset can be loaded yet while some bundles are still to be downloaded. Init
 * marks the assets that need a missing bundle as optional and queues those bundles with
 * AssetBundleDownloadManager, which Tick drives. Each finished download shortens the list of
 * missing bundles, and IsValid notices this at the next query.
 */
#include "resources/optional_resources.h"

#include "base/describe.h"
#include "engine/assets/asset_kind.h"
#include "resources/bundle_downloads.h"

namespace Client {

using Framework::AssetBundleDownloadManager;
using Framework::AssetBundleManifest;

OptionalResourceManager& OptionalResourceManager::Instance() {
    OptionalResourceManager* current = Find();
    // Without a manager made beforehand, this makes the plain one, which has no optional assets of
    // its own.
    return current ? *current : Make();
}

bool OptionalResourceManager::IsValid(std::string_view assetName) {
    const std::string name = engine::AssetKey(assetName);
    // Names that aren't optional pass, even unknown ones. AddOptionalAsset stores names as given,
    // so they must already have the form that AssetKey returns.
    if (!optionalAssetNames_.contains(name)) return true;
    if (!IsValidAsset(name)) return false;
    // Later queries for this asset then skip the bundle check.
    optionalAssetNames_.erase(name);
    return true;
}

AssetBundleOptionalResourceManager::AssetBundleOptionalResourceManager(
    const Framework::BundleAddresses& addresses, const std::vector<std::shared_ptr<AssetData>>& missing) {
    AssetBundleDownloadManager::Make(addresses);
    for (auto& bundle : missing) missingBundleDatas_[bundle->File] = bundle;
}

void AssetBundleOptionalResourceManager::Init() {
    auto* downloads = AssetBundleDownloadManager::Find();
    downloads->Init();
    downloads->RegisterListener({this, &AssetBundleOptionalResourceManager::OnDownloadCallback});
    // Without a manifest no asset becomes optional, but the bundles are queued all the same.
    if (auto* manifest = AssetBundleManifest::Find())
        for (const std::string& name : manifest->GetAllAssetNames())
            if (!IsValidAsset(name)) AddOptionalAsset(name);
    for (auto& [file, bundle] : missingBundleDatas_) downloads->Download(file, bundle->Hash, bundle->Crc, bundle->Size);
}

void AssetBundleOptionalResourceManager::Tick() {
    AssetBundleDownloadManager::Find()->Tick();
}

void AssetBundleOptionalResourceManager::Fini() {
    OptionalResourceManager::Fini();
    missingBundleDatas_.clear();
    auto* downloads = AssetBundleDownloadManager::Find();
    // An equal callback, built from the same object and method, identifies the one to remove. It
    // is bound to this object and mustn't outlast it.
    downloads->UnRegisterListener({this, &AssetBundleOptionalResourceManager::OnDownloadCallback});
    downloads->Fini();
}

bool AssetBundleOptionalResourceManager::IsValidAsset(const std::string& assetName) {
    const auto* manifest = AssetBundleManifest::Find();
    if (!manifest) return false;
    const auto needed = manifest->BundlesOf(assetName);
    auto isMissing = [&](auto& bundle) { return bundle && missingBundleDatas_.contains(bundle->File); };
    // If an asset needs bundles a and b and only b is missing, it becomes valid when b arrives. An
    // asset without known bundles is never valid here.
    return !needed.empty() && std::none_of(needed.begin(), needed.end(), isMissing);
}

void AssetBundleOptionalResourceManager::OnDownloadCallback(const std::string& bundleName, const std::string& error) {
    // The name is the file under which Init queued the bundle, and so the key of this map.
    if (error.empty()) missingBundleDatas_.erase(bundleName);
}

DESCRIBE(OptionalResourceManager, "Client.OptionalResourceManager") {
    MEMBERS(IsValid);
    PROPERTIES(Instance);
}

}  // namespace Client
