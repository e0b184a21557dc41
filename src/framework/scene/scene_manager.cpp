#include "framework/scene/scene_manager.h"

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/graphics/camera.h"

namespace Framework {

DESCRIBE(MessageManager, "Framework.MessageManager") {
    type.method("Process", &MessageManager::Process).method("Clear", &MessageManager::Clear);
}
DESCRIBE(SceneViewer, "Framework.SceneViewer") {
    type.method("Update", &SceneViewer::Update).method("Clear", &SceneViewer::Clear);
}
DESCRIBE(SceneManager, "Framework.SceneManager") {
    type.staticProperty("Instance", &SceneManager::Instance);
    type.property("Messager", &SceneManager::Messager);
    type.property("Viewer", &SceneManager::Viewer);
    type.method("SetVisible", &SceneManager::SetVisible);
    type.method("Freeze", &SceneManager::Freeze);
    type.method("Defered", &SceneManager::Defered);
}

SceneManager& SceneManager::Instance() {
    return engine::Current().Service<SceneManager>();
}

void SceneManager::Init() {
    messager_ = std::make_shared<MessageManager>();
    viewer_ = std::make_shared<SceneViewer>(*messager_);
}

void SceneManager::SetVisible(bool visible) {
    if (std::exchange(visible_, visible) == visible) return;
    if (!visible && viewer_) viewer_->Clear();
}

void SceneManager::LateUpdate() {
    if (!viewer_) return;
    engine::Camera* camera = engine::Camera::Main();
    if (camera && visible_ && !freeze_) viewer_->Cull(camera->FrustumPlanes());
    viewer_->Update(defered_);
    messager_->Process();
}

void SceneManager::Fini() {
    freeze_ = false;
    visible_ = false;
    if (!viewer_) return;
    viewer_->Clear();
    messager_->Process();
    viewer_ = nullptr;
    messager_ = nullptr;
}

}  // namespace Framework
