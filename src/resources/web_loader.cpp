#include "resources/web_loader.h"

#include "base/describe.h"
#include "base/log.h"

namespace Framework {

using namespace base;

bool WWWResource::Update() {
    if (IsValid()) return true;
    if (!www_) return false;
    progress_ = www_->IsDone() ? 1 : std::min(www_->Progress(), 0.999f);
    return IsValid();
}

void WWWResource::LoadAsync() {
    if (!www_) www_ = engine::WebRequest::Start(path_);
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
    ++resource->ReferenceCount;
    if (!loadedCallback) return resource;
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
    if (--resource->ReferenceCount > 0) return;
    resources_.erase(found);
    resource->Clear();
}

void WWWLoader::Update() {
    std::vector<WWWResourceRef> finished;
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
    std::exception_ptr error;
    for (auto& resource : finished)
        for (auto& callback : std::exchange(resource->LoadedCallback, {})) {
            try {
                callback(resource);
            } catch (...) {
                if (!error) error = std::current_exception();
            }
        }
    if (error) std::rethrow_exception(error);
}

void WWWLoader::Fini() {
    for (auto& resource : std::exchange(resources_, {})) resource->Clear();
}

DESCRIBE(WWWResource, "Framework.WWWResource") {
    type.property("Path", &WWWResource::Path).property("Progress", &WWWResource::Progress);
    type.property("IsValid", &WWWResource::IsValid);
    type.property("WWW", &WWWResource::WWW);
    type.field("ReferenceCount", &WWWResource::ReferenceCount);
    // Of all who wait, together.
    type.property(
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
    type.method("Update", &WWWResource::Update).method("LoadAsync", &WWWResource::LoadAsync);
    type.method("Clear", &WWWResource::Clear);
}

DESCRIBE(WWWLoader, "Framework.WWWLoader") {
    type.staticProperty("Instance", &WWWLoader::Instance);
    type.method("LoadAsync", &WWWLoader::LoadAsync, nullptr).method("Unload", &WWWLoader::Unload);
}

}  // namespace Framework
