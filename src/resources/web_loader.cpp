/*
 * Keeps a list of shared downloads, looked up by path, and moves them on once per
 * WWWLoader::Update. WWWLoader::LoadAsync only enters a download in the list and counts the
 * reference; the request itself starts in a later Update, when a slot is free. A download is done
 * once its progress is exactly 1, and its waiting callbacks then run at the end of that Update.
 */
#include "resources/web_loader.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/files.h"

namespace Framework {

using namespace base;

constexpr uint64_t MOST_BYTES = 64 << 20;  // limited, because other players upload pictures and sounds

bool WWWResource::Update() {
    if (IsValid()) return true;
    if (!www_) return false;
    // Stays below 1 until the request is done, because IsValid takes exactly 1 as the end.
    progress_ = www_->IsDone() ? 1 : std::min(www_->Progress(), 0.999f);
    return IsValid();
}

void WWWResource::LoadAsync() {
    // WWWLoader::Update calls this again in each pass while the download runs, so an existing
    // request is kept.
    if (!www_) www_ = engine::WebRequest::Start(path_, {.mostBytes = MOST_BYTES});
}

void WWWResource::Clear() {
    progress_ = 0;
    www_ = nullptr;
}

WWWResourceRef WWWLoader::LoadAsync(const std::string& path, WWWResource::Callback loadedCallback) {
    if (path.empty()) return nullptr;
    auto found = std::find_if(resources_.begin(), resources_.end(), [&](auto& each) { return each->Path() == path; });
    WWWResourceRef resource =
        found != resources_.end() ? *found : resources_.emplace_back(std::make_shared<WWWResource>(path));
    if (resource->ReferenceCount < INT32_MAX) ++resource->ReferenceCount;  // scripts can set it, so it could overflow
    if (!loadedCallback) return resource;
    // Here the callback runs before the caller has received the returned resource.
    if (resource->IsValid())
        loadedCallback(resource);
    else
        resource->LoadedCallback.push_back(std::move(loadedCallback));
    return resource;
}

void WWWLoader::Unload(const WWWResourceRef& resource) {
    if (!resource) return;
    auto found = std::find(resources_.begin(), resources_.end(), resource);
    if (found == resources_.end()) return log::Warning("资源重复卸载: " + resource->Path());
    // Two LoadAsync calls for one path give 2: the first Unload lowers it to 1, the second removes
    // the download.
    if (resource->ReferenceCount > 1) return void(--resource->ReferenceCount);
    resource->ReferenceCount = 0;
    resources_.erase(found);
    resource->Clear();
}

void WWWLoader::Update() {
    // Callbacks wait until the loop is over, because they may call LoadAsync or Unload, which
    // change resources_.
    std::vector<WWWResourceRef> finished;
    // With 12 unfinished downloads, the first 10 run and 2 wait. One that ends with callbacks
    // waiting takes no slot, so the eleventh starts in the same pass.
    int loading = 0;
    for (auto& resource : resources_) {
        if (resource->IsValid()) continue;
        if (resource->Update() && !resource->LoadedCallback.empty()) {
            finished.push_back(resource);
        } else if (loading < MAXIMUM_NUMBER_OF_PARALLEL_LOADING) {
            resource->LoadAsync();
            ++loading;
        }
    }
    // The list is emptied before the calls, so each callback runs once.
    for (auto& resource : finished) CallEach(std::exchange(resource->LoadedCallback, {}), resource);
}

void WWWLoader::Fini() {
    for (auto& resource : std::exchange(resources_, {})) resource->Clear();
}

DESCRIBE(WWWResource, "Framework.WWWResource") {
    MEMBERS(ReferenceCount);
    PROPERTIES(Path, Progress, IsValid, WWW);
    MEMBERS(Update, LoadAsync, Clear);
    type.property(
        // Read by scripts as one function that calls all waiting callbacks.
        "LoadedCallback",
        [](const WWWResource& resource) -> WWWResource::Callback {
            if (resource.LoadedCallback.empty()) return nullptr;
            if (resource.LoadedCallback.size() == 1) return resource.LoadedCallback[0];
            return [all = resource.LoadedCallback](WWWResourceRef loaded) {
                for (auto& callback : all) callback(loaded);
            };
        },
        [](WWWResource& resource, const WWWResource::Callback& callback) {
            resource.LoadedCallback.clear();
            if (callback) resource.LoadedCallback.push_back(callback);
        });
}

// Scripts may pass the name of one of the client's own files instead of a URL.
static std::string AddressOf(const std::string& name) {
    // An empty name stays empty, so that LoadAsync returns nullptr for it.
    const bool isAddress = name.empty() || name.find(":/") != name.npos;
    return isAddress ? name : engine::Files::Own(name);
}

DESCRIBE(WWWLoader, "Framework.WWWLoader") {
    MEMBERS(Unload);
    PROPERTIES(Instance);
    type.method(
        "LoadAsync",
        [](WWWLoader& self, const std::string& path, WWWResource::Callback loadedCallback) {
            return self.LoadAsync(AddressOf(path), std::move(loadedCallback));
        },
        nullptr);
}

}  // namespace Framework
