/*
 * Borrows the main camera for a battle and gives it back afterwards. Load fetches the
 * configuration and hands it to Init, which saves the old lens, switches off the rotation adapters
 * and applies the battle's view. Update then refits the lens whenever the aspect changes, and
 * Dispose restores what Init saved. Until Init has succeeded camera_ is null, so Update merely
 * runs the actions and Dispose has no lens to restore.
 */
#include "battle/battle_camera.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/graphics/camera.h"
#include "framework/visual/helpers.h"

namespace Client {

using engine::Camera;

void BattleCamera::Load(const std::shared_ptr<BattleCamera>& camera, const Framework::ResourceGroupRef& group) {
    // The weak pointer lets the battle end while loading goes on: a result that arrives later
    // finds no camera and is dropped.
    group->LoadAsync(CONFIG_PATH, [weak = std::weak_ptr(camera)](const Framework::ResourceRef& resource) {
        auto* config = dynamic_cast<BattleCameraConfig*>(resource->Asset());
        // Covers both a missing asset and one of another type, as the cast gives null for either.
        if (!config) return base::log::Warning(std::string("Failed to Find Resource at: ") + CONFIG_PATH);
        if (auto self = weak.lock()) self->Init(*config);
    });
}

// Sets both values before the sync, so that the scene UI camera never follows a half-changed lens.
static void SetLens(Camera& camera, float fieldOfView, float farClipPlane) {
    camera.fieldOfView = fieldOfView;
    camera.farClipPlane = farClipPlane;
    SyncSceneUICamera();
}

void BattleCamera::Init(const BattleCameraConfig& config) {
    Camera* main = Camera::Main();
    if (!main) return;
    taken_ = WorldPicture::Instance().TakeCamera();
    camera_ = std::make_shared<Client::XCamera>(*main);
    camera_->MoveTo(config.InitPos, false);
    // With both points equal there is no direction to look in.
    if (config.Center != config.InitPos) camera_->LookAt(config.Center, true);
    // Must be read before the lens is changed below, as Dispose writes these values back.
    fieldOfViewBefore_ = main->fieldOfView;
    farClipPlaneBefore_ = main->farClipPlane;
    // Adapters change the field of view when the phone is turned. They rest during the battle, which sets its own.
    for (auto* adapter : main->GetObject().GetAllBelow<Framework::CameraRotationAdapter>(true)) {
        // Adapters that were already off aren't recorded, so Dispose won't switch them on.
        if (!adapter->IsEnabled()) continue;
        adapter->SetEnabled(false);
        adapters_.emplace_back(adapter);
    }
    fieldOfView_ = config.InitFov;
    // Has to come before FitScreen, which passes the camera's current far plane on to SetLens.
    main->farClipPlane = config.ZFar;
    FitScreen(*main);
}

// The configured field of view is made for 16:9. Narrower screens keep its horizontal angle, and see more above and
// below.
void BattleCamera::FitScreen(Camera& camera) {
    constexpr float USUAL = 16.0f / 9;
    aspect_ = camera.Aspect();
    // The tangent is scaled, not the angle, because the visible width grows with the tangent. At
    // 4:3 the factor is 1.33, so 60 degrees become about 75. Wider screens have factor 1 and keep
    // the configured angle.
    const float half = std::tan(glm::radians(fieldOfView_) / 2) * std::max(1.0f, USUAL / aspect_);
    SetLens(camera, glm::degrees(std::atan(half)) * 2, camera.farClipPlane);
}

void BattleCamera::Update() {
    actions_.Update();
    Camera* camera = camera_ ? camera_->Camera() : nullptr;
    if (camera && camera->Aspect() != aspect_) FitScreen(*camera);
}

void BattleCamera::Dispose() {
    // Emptying the members first makes a second call harmless: it finds neither camera nor
    // adapters.
    auto camera = std::exchange(camera_, nullptr);
    if (camera && camera->Camera()) SetLens(*camera->Camera(), fieldOfViewBefore_, farClipPlaneBefore_);
    for (auto& adapter : std::exchange(adapters_, {}))
        if (adapter) adapter->SetEnabled(true);
    // Given up last, when the lens and the adapters are already back in their former state.
    taken_ = nullptr;
}

DESCRIBE(BattleCameraConfig, "Client.BattleCameraConfig") {
    type.base<engine::Asset>();
    MEMBERS(Center, InitPos, InitFov, ZFar, DragDamp, BattleRotateAngleMin, BattleRotateAngleMax);
}

DESCRIBE(CameraConfigParam, "Client.CameraConfigParam") {
    type.base<engine::Asset>();
    MEMBERS(WorldMapPosition, WorldMapRotation, WorldMapScale, WorldMapFieldOfView, WorldMapZoomSpeed, BattlePosition,
            BattleRotation, BattleScale, BattleFieldOfView, BattleRotateSpeed, BattleRotateAngleMin,
            BattleRotateAngleMax, BattleAnimPosition, BattleAnimRotation, BattleAnimTime, ZoomInThreshold,
            ZoomOutThreshold);
}

DESCRIBE(BattleCamera, "Client.BattleCamera") {}

}  // namespace Client
