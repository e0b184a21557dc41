// Assets that are loaded, and released, together.
#pragma once

#include "resources/resource_manager.h"

namespace Framework {

class ResourceGroup;
using ResourceGroupRef = std::shared_ptr<ResourceGroup>;

class ResourceGroup : public std::enable_shared_from_this<ResourceGroup> {
public:
    using Callback = base::Callback<void(ResourceGroupRef)>;

    explicit ResourceGroup(Callback loadedCallback) : LoadedCallback(std::move(loadedCallback)) {}

    float Progress() const { return progress_; }
    void SetProgress(float progress) { progress_ = progress; }
    bool IsValid() const { return progress_ == 1; }                                 // stays so when more is asked for
    const std::vector<ResourceRef>& ResourceList() const { return resourceList_; }  // with none for an empty path

    ResourceRef LoadAsync(std::string_view path, ResourceCallback singleResourceLoadedCallback = nullptr);
    void Unload();

    Callback LoadedCallback;  // once, when all that was asked for is there and has called back

private:
    float progress_ = 0;
    std::vector<ResourceRef> resourceList_;
};

class ResourceGroupManager {
public:
    static ResourceGroupManager& Instance() { return engine::Current().Service<ResourceGroupManager>(); }

    ResourceGroupRef Create(ResourceGroup::Callback loadedCallback = nullptr);
    void Release(const ResourceGroupRef& group);
    // Every frame, after the resource manager's. An error of one callback keeps none of the others.
    void Update();
    void Clear();

    using IsObject = void;

private:
    std::vector<ResourceGroupRef> resourceGroups_;
};

}  // namespace Framework
