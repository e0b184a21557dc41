// Where the resource manager gets assets from.
#pragma once

#include "resources/asset_bundles.h"
#include "resources/resource_manager.h"

namespace Framework {

// The assets that are built in.
class BuildInResourceManager : public ResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
    void DoResourceCollect() override;
};

// The same, loaded on the spot: for tools.
class EditorResourceManager final : public BuildInResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
};

// Assets in bundles, as the current manifest has them.
class AssetBundleResourceManager final : public ResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
    void OnUpdate() override;
    void OnClear() override;
};

}  // namespace Framework
