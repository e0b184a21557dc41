// Groups of assets that are loaded and released together.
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
    // Stays true when LoadAsync is called again later.
    bool IsValid() const { return progress_ == 1; }
    const std::vector<ResourceRef>& ResourceList() const { return resourceList_; }  // has nullptr for empty paths

    ResourceRef LoadAsync(std::string_view path, ResourceCallback singleResourceLoadedCallback = nullptr);
    void Unload();

    Callback LoadedCallback;  // runs once all assets have loaded or failed, after their own callbacks

private:
    float progress_ = 0;
    std::vector<ResourceRef> resourceList_;
};

class ResourceGroupManager {
public:
    static ResourceGroupManager& Instance() { return engine::Current().Service<ResourceGroupManager>(); }

    ResourceGroupRef Create(ResourceGroup::Callback loadedCallback = nullptr);
    void Release(const ResourceGroupRef& group);
    // To be called every frame, after ResourceManager::Update. An exception of one callback doesn't stop the others.
    void Update();
    void Clear();

    using IsObject = void;

private:
    std::vector<ResourceGroupRef> resourceGroups_;
};

}  // namespace Framework
