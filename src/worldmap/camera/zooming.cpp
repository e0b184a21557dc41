/*
 * Places the camera by adding an offset, read from three curves at the zoom value, to the target's
 * position and looking at the target. Drags move the target, pinches change the zoom value, and
 * both replace the current move state, which OnUpdate runs each frame. SetCurValue only stores the
 * value; the camera follows when AdjustCamera is called. While WorldPicture reports that the
 * camera isn't free, updates and AdjustCamera leave it alone.
 */
#include "worldmap/camera/zooming.h"

#include "core/net_data_manager.h"
#include "core/quality_manager.h"
#include "core/world_picture.h"
#include "engine/device.h"
#include "engine/graphics/settings.h"
#include "engine/time.h"
#include "engine/transform.h"
#include "worldmap/camera/move_states.h"
#include "worldmap/scene/events.h"

namespace Client {

using namespace base;
using engine::DragGesture, engine::GesturePhase, engine::PinchGesture, engine::TapGesture;

bool WorldMapCameraZooming::IsLowQuality() {
    return !engine::GraphicsInfo::Get().supportsInstancing;
}

float WorldMapCameraZooming::CurValue() {
    return NetDataManager::Instance().RuntimeCameraDt.CameraZoomingValue;
}

void WorldMapCameraZooming::SetCurValue(float value) {
    NetDataManager::Instance().RuntimeCameraDt.CameraZoomingValue = value;
}

void WorldMapCameraZooming::OnEnable() {
    if (!worldCamera) worldCamera = engine::Camera::Main();
    // The stored value outlives this component, so a positive one is kept, and only zero or less
    // is replaced by the default.
    if (CurValue() <= 0) SetCurValue(DefaultValue());
    dpi = QualityManager::Instance().GetDPI();
    // Overwrites the template's setting each time the component is enabled.
    useFinger = engine::Device::Get().platform != engine::Platform::Linux;
}

static bool HasSeveralFingers() {
    return engine::Input::Touches().size() > 1;
}

void WorldMapCameraZooming::OnUpdate() {
    if (!WorldPicture::Instance().IsCameraFree()) return;
    // The local copy keeps the state alive during its Update, even if moveState_ is replaced
    // meanwhile.
    if (auto state = moveState_) state->Update();
    // Waits until the fingers are lifted, so as not to work against a pinch.
    if (!HasSeveralFingers()) SpringBack();
}

// Moves the zoom value by a share of the remaining way each frame. From 1 towards 0.9, with a rate
// of 4 and a frame of 0.02 seconds, the share is 0.08 and the next value 0.992.
void WorldMapCameraZooming::SpringBack() {
    // NaN would pass through the clamp and the interpolation, and the camera would never recover.
    if (!std::isfinite(CurValue())) SetCurValue(DefaultValue());
    const float value = CurValue();
    // std::clamp needs a lower bound that isn't above the upper one, which the settings alone
    // don't ensure.
    const float rest = std::clamp(value, springbackMinValue, std::max(springbackMinValue, SpringbackMaxValue()));
    if (value == rest) return;
    const float next = Lerp(value, rest, engine::Time::Delta() * springbackRate);
    // Snaps to the end when close, so that the early return above ends the work.
    SetCurValue(Approximately(next, rest) ? rest : next);
    AdjustCamera();
}

void WorldMapCameraZooming::OnDestroy() {
    OnValueMax.Clear();
    OnValueMin.Clear();
}

void WorldMapCameraZooming::SetCameraTargetPos(const Vector3& position) {
    // One NaN or infinite coordinate makes the sum NaN or infinite, so a single test covers all
    // three.
    if (!std::isfinite(position.x + position.y + position.z)) return;
    GetTransform().SetPosition(position);
    AdjustCamera();
}

void WorldMapCameraZooming::AdjustCamera() {
    if (!IsAlive() || !worldCamera || !WorldPicture::Instance().IsCameraFree()) return;
    const Vector3 target = GetTransform().Position();
    engine::Transform& place = worldCamera->GetTransform();
    place.SetPosition(target + Evaluate(CurValue()));
    place.LookAt(target);
}

Vector3 WorldMapCameraZooming::Evaluate(float value) const {
    return {xCurve.Evaluate(value), yCurve.Evaluate(value), zCurve.Evaluate(value)};
}

std::optional<Vector3> WorldMapCameraZooming::ScreenPtToWorldPt(const Vector2& point) const {
    const Ray ray = worldCamera->ScreenRay({point, 0});
    const float distance = -ray.origin.y / ray.direction.y;
    if (!std::isfinite(distance) || distance < 0) return std::nullopt;
    return ray.At(distance);
}

void WorldMapCameraZooming::SetCameraMoveState(std::shared_ptr<WorldMapCameraState> state) {
    // OnFinish may begin another move, which ends here, too. The limit is for scripts that always begin a next one.
    constexpr int MOST_AT_ONCE = 10;
    for (int i = 0; i < MOST_AT_ONCE && IsAlive() && moveState_ && !moveState_->IsStopped(); ++i) {
        // Stop may run callbacks that replace moveState_, so this copy keeps the state alive until
        // Stop returns.
        const auto last = moveState_;
        last->Stop();
    }
    // A callback may also have destroyed this component; the new state is then dropped without
    // starting.
    if (!IsAlive()) return;
    moveState_ = state;
    state->Start();
}

void WorldMapCameraZooming::SetCameraToNormalState() {
    if (!normalState_) normalState_ = std::make_shared<WorldMapCameraNormal>(*this);
    SetCameraMoveState(normalState_);
}

void WorldMapCameraZooming::OnDrag(const DragGesture& gesture) {
    if (HasSeveralFingers() || !worldCamera) return;
    if (gesture.phase == GesturePhase::Ended) {
        // Taking the speed out here means that one drag starts at most one glide.
        const Vector3 speed = std::exchange(moveVec_, Vector3(0));
        if (!hasMotionBuffer || speed == Vector3(0)) return;
        return SetCameraMoveState(std::make_shared<WorldMapCameraMoveBuffer>(*this, Normalized(speed), length(speed),
                                                                             dampCurve.Evaluate(CurValue())));
    }
    const auto before = ScreenPtToWorldPt(gesture.position - gesture.movement);
    const auto now = ScreenPtToWorldPt(gesture.position);
    if (!before || !now) return;
    // The target moves against the finger, so the ground seems to stick to it. If the finger goes
    // from ground x 4 to 6, the movement is -2.
    const Vector3 movement = *before - *now;
    const float delta = engine::Time::Delta();
    // A frame of zero length would otherwise divide by zero.
    moveVec_ = delta > 0 ? movement / delta : Vector3(0);
    SetCameraToNormalState();
    SetCameraTargetPos(GetTransform().Position() + movement * targetMoveScale);
}

void WorldMapCameraZooming::OnTap(const TapGesture& gesture) {
    if (HasSeveralFingers() || !worldCamera) return;
    // A tap also stops a running move or glide, and the ray is then taken from where the camera
    // stands.
    SetCameraToNormalState();
    Worldmap::Event::OnPickup(worldCamera->ScreenRay({gesture.position, 0}));
}

void WorldMapCameraZooming::OnPinch(const PinchGesture& gesture) {
    // Forgets the speed of an earlier drag, so that the end of the gesture doesn't start a glide.
    moveVec_ = Vector3(0);
    // Without fingers the change is linear: a delta of 100 with the factor -500 lowers the value
    // by 0.2.
    if (useFinger)
        AddCurValueByFinger(gesture.delta);
    else
        SetCurValue(CurValue() + gesture.delta / deltaFactorWindow);

    // The events run before the value is set to the limit, so their handlers still see the value
    // beyond it. Reaching a limit exactly calls neither.
    if (CurValue() < cameraMinValue) {
        OnValueMin();
        SetCurValue(cameraMinValue);
    } else if (CurValue() > CameraMaxValue()) {
        OnValueMax();
        SetCurValue(CameraMaxValue());
    }
    SetCameraMoveState(std::make_shared<WorldMapCameraFollowTarget>(*this));
}

// If the fingers move apart, goes in small steps, because deltaFactorFingerCurve has another value at each zoom value.
void WorldMapCameraZooming::AddCurValueByFinger(float delta) {
    constexpr float STEP = 0.02f;  // inches
    auto add = [&](float inches) {
        const float factor = deltaFactorFingerCurve.Evaluate(CurValue());
        if (factor != 0) SetCurValue(CurValue() + inches / factor);
    };
    // An unknown dpi of 0 leaves the zoom unchanged. Otherwise 0.05 inches are added as 0.02, 0.02
    // and 0.01, while a negative delta skips the loop and is added at once.
    float inches = dpi > 0 ? delta / dpi : 0;
    for (; inches > STEP && std::abs(CurValue()) < 2; inches -= STEP) add(STEP);  // OnPinch clamps larger values anyway
    add(inches);
}

DESCRIBE(AxialCurve, "Client.AxialCurve") {
    type.base<Curve>();
    // The field "curve" stands for the object itself: reading it gives this curve, and writing it
    // replaces the whole curve.
    type.stored(
        "curve", [](const AxialCurve& self) -> const Curve& { return self; },
        [](AxialCurve& self, Curve curve) { self = AxialCurve(std::move(curve)); });
}

DESCRIBE(WorldMapCameraZooming, "Client.WorldMapCameraZooming") {
    type.base<engine::Component>();
    MEMBERS(worldCamera, xCurve, yCurve, zCurve, dampCurve, deltaFactorFingerCurve, deltaFactorWindow, useFinger, dpi,
            defaultValue, defaultValueLowQuality, featureValue, newbieValue, cameraMinValue, springbackMinValue,
            cameraMaxValue, springbackMaxValue, cameraMaxValueLowQuality, springbackMaxValueLowQuality, springbackRate,
            targetMoveScale, hasMotionBuffer);
}

}  // namespace Client
