/*
 * Drives the culling of the scene once per frame and passes on its results. LateUpdate gives the
 * main camera's frustum to the viewer, which queues changes, then lets it send them and has the
 * messager process its own queue. Being hidden, frozen or without a camera skips only the culling,
 * so messages that are already queued still go out.
 */
#include "framework/scene/scene_manager.h"

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/graphics/camera.h"

namespace Framework {

DESCRIBE(MessageManager, "Framework.MessageManager") {
    MEMBERS(Process, Clear);
}
DESCRIBE(SceneViewer, "Framework.SceneViewer") {
    MEMBERS(Update, Clear);
}
DESCRIBE(SceneManager, "Framework.SceneManager") {
    MEMBERS(SetVisible, Freeze, Defered);
    PROPERTIES(Instance, Messager, Viewer);
}

std::function<bool()> SceneManager::IsCameraTaken;

SceneManager& SceneManager::Instance() {
    return engine::Current().Service<SceneManager>();
}

void SceneManager::Init() {
    messager_ = std::make_shared<MessageManager>();
    viewer_ = std::make_shared<SceneViewer>(messager_);
}

void SceneManager::SetVisible(bool visible) {
    // Setting the same value again does nothing. Hiding reports all visible areas as gone within
    // this call, while showing takes effect at the next LateUpdate.
    if (std::exchange(visible_, visible) == visible) return;
    if (auto viewer = viewer_; !visible && viewer) viewer->Clear();
}

// Works with copied pointers, because a listener may call Fini or Init.
void SceneManager::LateUpdate() {
    auto viewer = viewer_;
    auto messager = messager_;
    if (!viewer) return;
    engine::Camera* camera = engine::Camera::Main();
    const bool isFrozen = freeze_ || (IsCameraTaken && IsCameraTaken());
    if (camera && visible_ && !isFrozen) viewer->Cull(camera->FrustumPlanes());
    viewer->Update(defered_);
    messager->Process();
}

void SceneManager::Fini() {
    freeze_ = false;
    visible_ = false;
    // The members are emptied first, so a listener called by Clear already finds null pointers. A
    // later Init needs SetVisible(true) again before anything is culled.
    auto viewer = std::exchange(viewer_, nullptr);
    auto messager = std::exchange(messager_, nullptr);
    if (!viewer) return;
    viewer->Clear();
    messager->Process();
}

}  // namespace Framework
