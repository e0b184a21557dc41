#include "ui/material_manager.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using Framework::ResourceManager;

DESCRIBE(XUIMaterialResources, "XUI.XUIMaterialResources") {
    type.base<engine::Component>();
    MEMBERS(Gray, GrayOpaque, AreaMask);
}

DESCRIBE(XUIMaterialManager, "XUI.XUIMaterialManager") {
    using Self = XUIMaterialManager;
    type.base<Framework::IModule>();
    PROPERTIES(Instance, MaterialGray, MaterialGrayOpaque);
    type.property("MaterialAreaMask", &Self::MaterialAreaMask, &Self::SetMaterialAreaMask);
}

void XUIMaterialManager::Init() {
    if (isInit_ || resource_) return;
    resource_ = ResourceManager::Instance().LoadAsync(
        ROOT_PATH, [this](const Framework::ResourceRef& loaded) { OnLoaded(loaded); });
}

void XUIMaterialManager::OnLoaded(const Framework::ResourceRef& loaded) {
    isInit_ = true;
    auto* original = loaded ? dynamic_cast<engine::SceneObject*>(loaded->Asset()) : nullptr;
    if (!original) return log::Warning("load XUIMaterialManager is null");
    engine::SceneObject& copy = original->Clone();
    copy.KeepAcrossScenes();
    resources_ = copy.Get<XUIMaterialResources>();
}

void XUIMaterialManager::Fini() {
    if (resources_) resources_->GetObject().Destroy();
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    isInit_ = false;
}

void XUIMaterialManager::SetMaterialAreaMask(Ref<engine::Material> material) {
    if (resources_) resources_->AreaMask = std::move(material);
}

}  // namespace XUI
