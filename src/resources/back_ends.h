// The resource managers for the different sources of assets.
#pragma once

#include "resources/asset_bundles.h"
#include "resources/resource_manager.h"

namespace Framework {

// Loads built-in assets.
class BuildInResourceManager : public ResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
    void DoResourceCollect() override;
};

// Loads built-in assets synchronously, for tools.
class EditorResourceManager final : public BuildInResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
};

// Loads assets from the bundles in which the current AssetBundleManifest finds them.
class AssetBundleResourceManager final : public ResourceManager {
protected:
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override;
    void OnUpdate() override;
    void OnClear() override;
};

}  // namespace Framework
