#include "battle/battle_camera.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"

namespace Client {

using engine::Camera;

void BattleCamera::Load(const std::shared_ptr<BattleCamera>& camera, const Framework::ResourceGroupRef& group) {
    group->LoadAsync(CONFIG_PATH, [weak = std::weak_ptr(camera)](const Framework::ResourceRef& resource) {
        auto* config = dynamic_cast<BattleCameraConfig*>(resource->Asset());
        if (!config) return base::log::Warning(std::string("Failed to Find Resource at: ") + CONFIG_PATH);
        if (auto self = weak.lock()) self->Init(*config);
    });
}

void BattleCamera::Init(const BattleCameraConfig& config) {
    Camera* camera = Camera::Main();
    if (!camera) return;
    auto& transform = camera->GetObject().GetTransform();
    transform.SetPosition(config.InitPos);
    if (config.Center != config.InitPos) transform.SetRotation(base::LookRotation(config.Center - config.InitPos));
    before_ = {camera->fieldOfView, camera->farClipPlane};
    SetLens(config.InitFov, config.ZFar);
}

void BattleCamera::SetLens(float fieldOfView, float farClipPlane) {
    Camera* main = Camera::Main();
    if (!main) return;
    main->fieldOfView = fieldOfView;
    main->farClipPlane = farClipPlane;
    for (Camera* camera : main->GetObject().GetAllBelow<Camera>(true)) {
        camera->orthographic = main->orthographic;
        camera->orthographicSize = main->orthographicSize;
        camera->fieldOfView = main->fieldOfView;
        camera->nearClipPlane = main->nearClipPlane;
        camera->farClipPlane = main->farClipPlane;
    }
}

void BattleCamera::Dispose() {
    if (before_) SetLens(before_->fieldOfView, before_->farClipPlane);
    before_.reset();
}

DESCRIBE(BattleCameraConfig, "Client.BattleCameraConfig") {
    using T = BattleCameraConfig;
    type.base<engine::Asset>();
    type.field("Center", &T::Center).field("InitPos", &T::InitPos).field("InitFov", &T::InitFov);
    type.field("ZFar", &T::ZFar);
}

DESCRIBE(BattleCamera, "Client.BattleCamera") {}

}  // namespace Client
