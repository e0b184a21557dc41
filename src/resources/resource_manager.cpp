/*
 * Keeps one counted entry for each requested path and gives the requester a handle to it.
 * LoadAsync puts a new entry into resources_ and loading_. Update then polls the unfinished
 * entries, gathers the handles whose loads have ended, runs their callbacks, and only then applies
 * the releases that Unload has queued, so an Unload made in a callback takes effect in the same
 * Update.
 */
#include "resources/resource_manager.h"

#include <malloc.h>

#include <memory_resource>

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/time.h"
#include "resources/back_ends.h"

namespace Framework {

using namespace base;

// The handle

const std::string& ResourceHandle::Path() const {
    static const std::string NONE;
    return internal_ ? internal_->path_ : NONE;
}

float ResourceHandle::Progress() const {
    return internal_ ? internal_->progress_ : 0;
}

bool ResourceHandle::IsValid() const {
    return internal_ && internal_->IsValid();
}

Living* ResourceHandle::Asset() const {
    return internal_ ? internal_->asset_.Get() : nullptr;
}

// Without its callback, a handle that still waits in a queue is passed over by CallBack. The count
// isn't changed here, so Unload has to queue the entry before it calls this.
void ResourceHandle::Clear() {
    LoadedCallback = nullptr;
    internal_ = nullptr;
    isAwaited_ = false;
}

// The shared asset

void ResourceInternal::Update() {
    progress_ = OnUpdate();
    if (!IsValid()) return;
    asset_ = GetAsset();
    if (!asset_) OnClear();  // releases its bundles, so that the next request can load them again
}

// Handles that callers still hold become invalid, as the progress is below 1 again. Dropping the
// callbacks also breaks a cycle: the entry owns its waiting handles, and they own the entry.
void ResourceInternal::Clear() {
    refCount_ = 0;
    path_.clear();
    progress_ = 0;
    asset_ = nullptr;
    loadedCallbacks_.clear();
    OnClear();
}

// The manager

std::function<void()> ResourceManager::CollectScripts;

ResourceManager& ResourceManager::Instance() {
    ResourceManager* current = Find();
    return current ? *current : Make<BuildInResourceManager>();
}

// Handles are created and released all the time, so their memory comes from a pool.
static std::pmr::memory_resource& HandleMemory() {
    // Never destroyed, so handles can give back their memory even while the program exits. The
    // pool has no lock, so handles must be created and dropped on one thread.
    static auto* memory = new std::pmr::unsynchronized_pool_resource;
    return *memory;
}

ResourceRef ResourceManager::LoadAsync(std::string_view path, ResourceCallback loadedCallback) {
    if (path.empty()) return nullptr;
    auto found = resources_.find(path);
    if (found == resources_.end() || found->second->HasFailed()) {
        auto entry = CreateResource(path);
        if (found == resources_.end())
            found = resources_.emplace(path, entry).first;
        else
            found->second = entry;
        loading_.push_back(std::move(entry));
    }
    const auto& entry = found->second;
    ++entry->refCount_;
    const bool hasCallback = bool(loadedCallback);
    auto handle = std::allocate_shared<ResourceHandle>(std::pmr::polymorphic_allocator<ResourceHandle>(&HandleMemory()),
                                                       entry, std::move(loadedCallback));
    handle->isAwaited_ = hasCallback;
    // A callback for a loaded asset waits in the manager's own queue until UpdateLoading, so it
    // never runs inside LoadAsync.
    if (hasCallback) (entry->IsValid() ? pendingLoadedCallbacks_ : entry->loadedCallbacks_).push_back(handle);
    return handle;
}

// The count drops only in ApplyReleases. If the last handle is unloaded and the path is requested
// again before the next Update, the count goes from 1 to 2 and back to 1, and the asset stays
// loaded.
void ResourceManager::Unload(const ResourceRef& resource) {
    auto* handle = dynamic_cast<ResourceHandle*>(resource.get());
    if (!handle) return;
    if (handle->Path().empty())
        log::Warning("资源重复卸载: ");
    else
        pendingRemoveResources_.push_back(handle->internal_);
    handle->Clear();
}

void ResourceManager::Clean(CleanFlag flag) {
    needClean_ = engine::Time::FrameCount();
    cleanFlag_ = flag;
}

void ResourceManager::Update() {
    OnUpdate();
    UpdateLoading();
    CallBack();
    ApplyReleases();
    // A Clean called in frame 100 is carried out by the first Update of a later frame. Another
    // Clean in frame 101, ahead of that Update, postpones it again.
    if (needClean_ != -1 && needClean_ != engine::Time::FrameCount()) DoClean();
}

// Paths for which the log has a warning already. Many soldiers may want the same missing model.
struct FailedPaths : std::unordered_set<std::string> {};

static void WarnOnce(const std::string& path) {
    if (engine::Current().Service<FailedPaths>().insert(path).second)
        log::Warning("There is no asset " + path + ", or it can't be loaded");
}

void ResourceManager::UpdateLoading() {
    for (auto& entry : loading_) {
        entry->Update();
        if (!entry->IsValid()) continue;
        if (entry->HasFailed()) WarnOnce(entry->path_);
        auto& waiting = entry->loadedCallbacks_;
        loadedCallbacks_.insert(loadedCallbacks_.end(), waiting.begin(), waiting.end());
        waiting.clear();
    }
    std::erase_if(loading_, [](auto& entry) { return entry->IsValid(); });
    loadedCallbacks_.insert(loadedCallbacks_.end(), pendingLoadedCallbacks_.begin(), pendingLoadedCallbacks_.end());
    pendingLoadedCallbacks_.clear();
}

void ResourceManager::CallBack() {
    for (auto& handle : std::exchange(loadedCallbacks_, {})) {
        handle->isAwaited_ = false;
        // A copy, because the callback may unload its own handle, which resets LoadedCallback
        // during the call.
        auto callback = handle->LoadedCallback;
        if (!callback) continue;  // the handle has been released
        try {
            callback(handle);
        } catch (const std::exception& error) {
            log::Error(Format("Resource LoadedCallback Exception: {0}, Path: {1}", error, handle->Path()));
        }
    }
}

void ResourceManager::ApplyReleases() {
    // Entries that are still loading stay queued. The predicate runs once per queued item, so two
    // releases of one asset lower its count by 2.
    std::erase_if(pendingRemoveResources_, [&](auto& entry) {
        if (!entry->IsValid()) return false;
        if (--entry->refCount_ == 0) {
            auto found = resources_.find(entry->path_);
            // After a failed load and a new request, the path belongs to a newer entry, which has
            // to stay when the failed one goes.
            if (found != resources_.end() && found->second == entry) resources_.erase(found);
            entry->Clear();
        }
        return true;
    });
}

void ResourceManager::DoClean() {
    // The flags are bits. All is 1 | 4 = 5 and lacks the 2 of NativeGC, so malloc_trim runs only
    // if NativeGC is asked for. CollectScripts may be unset, and calling an empty std::function
    // throws.
    if (cleanFlag_ & LuaGC && CollectScripts) CollectScripts();
    // Returns freed memory to the system.
    if (cleanFlag_ & NativeGC) malloc_trim(0);
    if (cleanFlag_ & ResourceGC) DoResourceCollect();
    needClean_ = -1;
    cleanFlag_ = None;
}

// Blocks the caller and drives the engine's assets itself meanwhile. Waiting callbacks are
// dropped, not run, and handles still held elsewhere lose their path, so unloading them later only
// logs a warning.
void ResourceManager::Clear() {
    const double end = engine::Time::RealNow() + LOAD_TIMEOUT_WHEN_CLEAR;
    for (;;) {
        OnUpdate();
        for (auto& entry : loading_) entry->Update();
        std::erase_if(loading_, [](auto& entry) { return entry->IsValid(); });
        if (loading_.empty() || engine::Time::RealNow() >= end) break;
        engine::Current().GetHost().Wait(0.001);
        engine::Assets::Update();
    }
    for (auto& [path, entry] : resources_) entry->Clear();
    resources_.clear();
    loading_.clear();
    pendingRemoveResources_.clear();
    loadedCallbacks_.clear();
    pendingLoadedCallbacks_.clear();
    OnClear();
    Clean(All);
}

// Sorted by path, as the map is, and including paths that are still loading or have failed.
std::vector<std::string> ResourceManager::AssetNames() const {
    std::vector<std::string> names;
    for (auto& [path, entry] : resources_) names.push_back(path);
    return names;
}

DESCRIBE(Resource, "Framework.Resource") {
    PROPERTIES(Progress, IsValid, Asset);
    type.property("Path", [](const Resource& self) { return self.Path().empty() ? Text(nullptr) : Text(self.Path()); });
}

DESCRIBE(ResourceHandle, "Framework.ResourceAgent") {
    type.base<Resource>();
    MEMBERS(LoadedCallback, Clear);
}

DESCRIBE(ResourceManager::CleanFlag, "Framework.ResourceManager.CleanFlag") {
    VALUES(None, ResourceGC);
    // Scripts know NativeGC under two names.
    for (const char* name : {"NativeGC", "CSharpGC"}) type.value(name, ResourceManager::NativeGC);
    VALUES(LuaGC, All);
}

DESCRIBE(ResourceManager, "Framework.ResourceManager") {
    MEMBERS(Init, IsInited, Unload, Clean);
    PROPERTIES(Instance, AssetNames);
    type.method("LoadAsync", &ResourceManager::LoadAsync, nullptr);
}

}  // namespace Framework
