// The materials that the whole interface shares. They are loaded with one asset at startup.
#pragma once

#include "engine/component.h"
#include "engine/graphics/material.h"
#include "framework/module.h"
#include "resources/resource_manager.h"

namespace XUI {

// The component that holds the materials in the loaded asset.
class XUIMaterialResources final : public engine::Component {
public:
    base::Ref<engine::Material> Gray, GrayOpaque, AreaMask;
};

class XUIMaterialManager final : public Framework::IModule {
public:
    using IsObject = void;
    static constexpr const char* ROOT_PATH = "prefabs/ui/Material/Material";
    static XUIMaterialManager& Instance() { return engine::Current().Service<XUIMaterialManager>(); }

    void Init() override;
    bool IsInited() override { return isInit_; }  // whether loading has ended, even if it failed
    void Fini() override;

    // Null until the asset is loaded.
    base::Ref<engine::Material> MaterialGray() const { return resources_ ? resources_->Gray : nullptr; }
    base::Ref<engine::Material> MaterialGrayOpaque() const { return resources_ ? resources_->GrayOpaque : nullptr; }
    base::Ref<engine::Material> MaterialAreaMask() const { return resources_ ? resources_->AreaMask : nullptr; }
    void SetMaterialAreaMask(base::Ref<engine::Material> material);

private:
    void OnLoaded(const Framework::ResourceRef& loaded);

    bool isInit_ = false;
    Framework::ResourceRef resource_;
    base::Ref<XUIMaterialResources> resources_;
};

}  // namespace XUI
