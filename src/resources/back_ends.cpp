/*
 * Implements loading from three sources behind one interface: built-in assets in the background,
 * the same at once, and assets in bundles. OnUpdate returns the progress, where 1 means that
 * loading has ended, even without success; GetAsset then returns nullptr if there is no asset. A
 * resource from bundles first waits for its bundles and then requests the asset from the first of
 * them.
 */
#include "resources/back_ends.h"

#include "base/log.h"
#include "engine/assets/asset_kind.h"
#include "engine/assets/assets.h"

namespace Framework {

using namespace base;
using engine::AssetLoad;

namespace {

float ProgressOf(const AssetLoad& load) {
    // Capped below 1, because a load may report full progress before it is done and would then be
    // taken for finished.
    return load.IsDone() ? 1 : std::min(load.Progress(), 0.999f);
}

class BuildInResource : public ResourceInternal {
public:
    explicit BuildInResource(std::string_view path)
        : ResourceInternal(path), request_(engine::Assets::LoadAsync(path)) {}

protected:
    float OnUpdate() override { return request_ ? ProgressOf(*request_) : 0; }
    void OnClear() override { request_ = nullptr; }
    Living* GetAsset() override { return request_ ? request_->Asset() : nullptr; }

private:
    std::shared_ptr<AssetLoad> request_;
};

class EditorResource final : public ResourceInternal {
public:
    explicit EditorResource(std::string_view path) : ResourceInternal(path) {
        auto load = engine::Assets::LoadAsync(path);
        // Blocks until the asset is there, which is why OnUpdate can report 1 from the start.
        engine::Assets::WaitFor(*load);
        loaded_ = load->Asset();
    }

protected:
    float OnUpdate() override { return 1; }
    void OnClear() override { loaded_ = nullptr; }
    Living* GetAsset() override { return loaded_.Get(); }

private:
    Ref<Living> loaded_;
};

class AssetBundleResource final : public ResourceInternal {
public:
    explicit AssetBundleResource(std::string_view path) : ResourceInternal(path), name_(path) {
        const auto* manifest = AssetBundleManifest::Find();
        auto* manager = AssetBundleManager::Find();
        // Leaves bundles_ empty, as does an asset that the manifest doesn't know. OnUpdate then
        // reports 1 at once and GetAsset returns nullptr.
        if (!manifest || !manager) return;
        const auto needed = manifest->BundlesOf(engine::AssetKey(path));
        // Checked before any bundle is loaded, so a failure leaves no references to give back.
        const size_t missing = std::find(needed.begin(), needed.end(), nullptr) - needed.begin();
        if (missing < needed.size()) {
            // The first entry is the asset's own bundle and isn't null, so missing is at least 1
            // here. If the third entry is null, missing is 2 and the name is Bundles[1].
            const std::string& unknown = needed[0]->Bundles[missing - 1];
            log::Error("get bundle hash error:" + unknown);
            log::Error(name_ + " can't be loaded without the bundle " + unknown);
            return;
        }
        for (auto& bundle : needed) bundles_.push_back(manager->LoadBundle(*bundle));
    }

protected:
    float OnUpdate() override {
        if (bundles_.empty()) return 1;
        if (request_) return ProgressOf(*request_);
        // The asset may use content from each of these bundles, so it is requested only once all
        // are loaded. Until then the progress stays at 0, and a failed bundle ends the loading
        // without an asset.
        for (auto& bundle : bundles_) {
            if (!bundle->IsDone) return 0;
            if (!bundle->Error.empty()) return 1;
        }
        request_ = bundles_[0]->AssetBundle->LoadAsync(name_);
        return 0;
    }
    void OnClear() override {
        // The request is dropped before the bundles it reads from are given back. Each bundle is
        // released once, matching the LoadBundle in the constructor, and the manager must still
        // exist at that point.
        request_ = nullptr;
        for (auto& bundle : bundles_) AssetBundleManager::Find()->UnloadBundle(std::move(bundle));
        bundles_.clear();
    }
    Living* GetAsset() override { return request_ ? request_->Asset() : nullptr; }

private:
    std::string name_;
    std::shared_ptr<AssetLoad> request_;
    std::vector<AssetBundleAgentRef> bundles_;  // the bundle with the asset, then those that it needs
};

}  // namespace

std::shared_ptr<ResourceInternal> BuildInResourceManager::CreateResource(std::string_view path) {
    return std::make_shared<BuildInResource>(path);
}

void BuildInResourceManager::DoResourceCollect() {
    engine::Assets::UnloadUnused();
}

std::shared_ptr<ResourceInternal> EditorResourceManager::CreateResource(std::string_view path) {
    return std::make_shared<EditorResource>(path);
}

std::shared_ptr<ResourceInternal> AssetBundleResourceManager::CreateResource(std::string_view path) {
    return std::make_shared<AssetBundleResource>(path);
}

void AssetBundleResourceManager::OnUpdate() {
    // Drives the shared bundle manager; without this call no agent would become done, and
    // resources would wait on.
    if (auto* bundles = AssetBundleManager::Find()) bundles->Update();
}

void AssetBundleResourceManager::OnClear() {
    // Carries out the waiting unloads now instead of leaving them to a later Update. Once the
    // manifest is empty, new resources find no bundles and end without an asset.
    if (auto* bundles = AssetBundleManager::Find()) bundles->DelayRemoveBundles();
    if (auto* manifest = AssetBundleManifest::Find()) manifest->Clear();
}

}  // namespace Framework
