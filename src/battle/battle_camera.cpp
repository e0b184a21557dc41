#include "battle/battle_camera.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/graphics/camera.h"

namespace Client {

using engine::Camera;

void BattleCamera::Load(const std::shared_ptr<BattleCamera>& camera, const Framework::ResourceGroupRef& group) {
    group->LoadAsync(CONFIG_PATH, [weak = std::weak_ptr(camera)](const Framework::ResourceRef& resource) {
        auto* config = dynamic_cast<BattleCameraConfig*>(resource->Asset());
        if (!config) return base::log::Warning(std::string("Failed to Find Resource at: ") + CONFIG_PATH);
        if (auto self = weak.lock()) self->Init(*config);
    });
}

static void SetLens(Camera& camera, float fieldOfView, float farClipPlane) {
    camera.fieldOfView = fieldOfView;
    camera.farClipPlane = farClipPlane;
    SyncSceneUICamera();
}

void BattleCamera::Init(const BattleCameraConfig& config) {
    Camera* main = Camera::Main();
    if (!main) return;
    camera_ = std::make_shared<Client::XCamera>(*main);
    camera_->MoveTo(config.InitPos, false);
    if (config.Center != config.InitPos) camera_->LookAt(config.Center, true);
    fieldOfViewBefore_ = main->fieldOfView;
    farClipPlaneBefore_ = main->farClipPlane;
    SetLens(*main, config.InitFov, config.ZFar);
}

void BattleCamera::Dispose() {
    auto camera = std::exchange(camera_, nullptr);
    if (camera && camera->Camera()) SetLens(*camera->Camera(), fieldOfViewBefore_, farClipPlaneBefore_);
}

DESCRIBE(BattleCameraConfig, "Client.BattleCameraConfig") {
    using T = BattleCameraConfig;
    type.base<engine::Asset>();
    type.field("Center", &T::Center).field("InitPos", &T::InitPos).field("InitFov", &T::InitFov);
    type.field("ZFar", &T::ZFar).field("DragDamp", &T::DragDamp);
    type.field("BattleRotateAngleMin", &T::BattleRotateAngleMin);
    type.field("BattleRotateAngleMax", &T::BattleRotateAngleMax);
}

DESCRIBE(CameraConfigParam, "Client.CameraConfigParam") {
    using T = CameraConfigParam;
    type.base<engine::Asset>();
    type.field("WorldMapPosition", &T::WorldMapPosition).field("WorldMapRotation", &T::WorldMapRotation);
    type.field("WorldMapScale", &T::WorldMapScale).field("WorldMapFieldOfView", &T::WorldMapFieldOfView);
    type.field("WorldMapZoomSpeed", &T::WorldMapZoomSpeed).field("BattlePosition", &T::BattlePosition);
    type.field("BattleRotation", &T::BattleRotation).field("BattleScale", &T::BattleScale);
    type.field("BattleFieldOfView", &T::BattleFieldOfView).field("BattleRotateSpeed", &T::BattleRotateSpeed);
    type.field("BattleRotateAngleMin", &T::BattleRotateAngleMin);
    type.field("BattleRotateAngleMax", &T::BattleRotateAngleMax);
    type.field("BattleAnimPosition", &T::BattleAnimPosition).field("BattleAnimRotation", &T::BattleAnimRotation);
    type.field("BattleAnimTime", &T::BattleAnimTime).field("ZoomInThreshold", &T::ZoomInThreshold);
    type.field("ZoomOutThreshold", &T::ZoomOutThreshold);
}

DESCRIBE(BattleCamera, "Client.BattleCamera") {}

}  // namespace Client
