/*
 * Ties the resource managers to the life of the modules and works through lists of assets to
 * preload. LoadList requests the list, OnList fills paths_ from it, and Update takes one path at a
 * time from the front while switch_ is on. Derived loaders decide in OnBegun and OnLoaded whether
 * a handle is kept or released.
 */
#include "resources/resource_modules.h"

#include "base/describe.h"
#include "base/json.h"
#include "engine/assets/text_asset.h"
#include "engine/storage.h"
#include "resources/game_object_pool.h"
#include "resources/resource_group.h"

namespace Client {

using namespace base;
using Framework::ResourceGroupManager;
using Framework::ResourceManager;
using Framework::ResourceRef;

void ResourceAgent::Update() {
    ResourceManager::Instance().Update();
    ResourceGroupManager::Instance().Update();
}

// The manager comes last: its Clear empties the paths of all its entries, and handles that pools
// or groups released after that would only cause warnings.
void ResourceAgent::Fini() {
    Framework::GameObjectPool::ClearPools();
    ResourceGroupManager::Instance().Clear();
    ResourceManager::Instance().Clear();
}

// Lists of assets: {"Assets": ["path", ...]}.
struct PreLoadAssets {
    std::vector<std::string> Assets;
};
DESCRIBE(PreLoadAssets, "Client.PreLoadAssets") {
    MEMBERS(Assets);
}

void PreLoader::LoadList() {
    pathResource_ = ResourceManager::Instance().LoadAsync(listPath_, {this, &PreLoader::OnList});
}

void PreLoader::OnList(ResourceRef list) {
    // Set before anything can fail, so a missing or broken list doesn't keep the module
    // uninitialized.
    isInited_ = true;
    Living* asset = list->Asset();
    auto* text = dynamic_cast<engine::TextAsset*>(asset);
    ResourceRef held = std::exchange(pathResource_, nullptr);
    // Copied, because the text is still needed after the list is released. Releasing it before the
    // checks below covers the paths that return or throw, too.
    const std::string content = text ? std::string(text->Text()) : "";
    ResourceManager::Instance().Unload(held);
    if (!asset) return;
    if (!text) throw std::runtime_error(std::string(listPath_) + " is no text");
    PreLoadAssets assets;
    FromJson(ParseJson(content, listPath_), assets);
    paths_.assign(assets.Assets.begin(), assets.Assets.end());
}

// A finished asset takes up one Update, and the next request follows in another. Pausing only
// holds back new requests; the asset being loaded is still passed to OnLoaded. With the last path
// requested, End follows at once.
void PreLoader::Update() {
    if (resource_) {
        if (resource_->IsValid()) OnLoaded(std::exchange(resource_, nullptr));
        return;
    }
    if (!switch_ || paths_.empty()) return;
    resource_ = ResourceManager::Instance().LoadAsync(paths_.front());
    paths_.pop_front();
    OnBegun(resource_);
    if (paths_.empty()) End();
}

void PreLoader::End() {
    switch_ = false;
    // The asset may still be loading. It loads to the end, even if OnLoaded releases it now.
    if (resource_) OnLoaded(std::exchange(resource_, nullptr));
    paths_.clear();
}

void PreLoader::Fini() {
    End();
    isInited_ = false;
    ResourceManager::Instance().Unload(std::exchange(pathResource_, nullptr));
}

void ResourceDiskCachePreLoader::Init() {
    isInited_ = engine::Storage::Has(PRELOAD_KEY);
    if (isInited_) return;
    // Stored before loading starts, so an interrupted preload isn't repeated. Only the key's
    // presence is tested, not its value.
    engine::Storage::SetInt(PRELOAD_KEY, 0);
    LoadList();
}

void ResourceDiskCachePreLoader::OnLoaded(const ResourceRef& resource) {
    ResourceManager::Instance().Unload(resource);
}

std::function<bool()> ResourceMemoryHoldPreLoader::IsMemoryLow;

// Nothing waits for the list here. If memory is low, paths_ stays empty and Begin has no effect.
void ResourceMemoryHoldPreLoader::Init() {
    isInited_ = true;
    if (!IsMemoryLow || !IsMemoryLow()) LoadList();
}

void ResourceMemoryHoldPreLoader::Fini() {
    // Ends the requests first, so that OnBegun can't add another handle after the held ones are
    // released.
    PreLoader::Fini();
    for (auto& resource : std::exchange(holdResources_, {})) ResourceManager::Instance().Unload(resource);
}

DESCRIBE(PreLoader, "Client.PreLoader") {
    MEMBERS(Init, IsInited, Tick, Update, LateUpdate, Fini, Begin, Pause, Continue, End);
}

DESCRIBE(ResourceDiskCachePreLoader, "Client.ResourceDiskCachePreLoader") {
    type.base<PreLoader>();
    PROPERTIES(Instance);
}

DESCRIBE(ResourceMemoryHoldPreLoader, "Client.ResourceMemoryHoldPreLoader") {
    type.base<PreLoader>();
    PROPERTIES(Instance);
}

}  // namespace Client
