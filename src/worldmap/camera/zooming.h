// The world map's camera: where it stands for each zoom value, and how it reacts to gestures.
#pragma once

#include "base/curve.h"
#include "engine/component.h"
#include "engine/gestures/gestures.h"
#include "engine/graphics/camera.h"

namespace Client {

class WorldMapCameraState;

// A curve. Scene templates may store its keys directly or in a field "curve".
struct AxialCurve : base::Curve {
    AxialCurve() = default;
    AxialCurve(base::Curve curve) : Curve(std::move(curve)) {}
};

// A component of the camera's target, which is the point on the ground that the camera looks at. The zoom value goes
// from 0 to 1; it is kept in NetDataManager's RuntimeCameraDt, so that it outlives this component.
class WorldMapCameraZooming final : public engine::Component {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;

    base::Ref<engine::Camera> worldCamera;  // the main camera, unless another one is set

    // These curves are functions of the zoom value.
    AxialCurve xCurve, yCurve, zCurve;  // offset from the target to the camera
    AxialCurve dampCurve;               // how fast the camera slows down after a drag
    AxialCurve deltaFactorFingerCurve;  // inches that a pinch needs to change the zoom value by 1
    float deltaFactorWindow = -500;     // the same in pixels, if useFinger is false
    bool useFinger = true;
    float dpi = 0;

    float defaultValue = 0.6f, defaultValueLowQuality = 0.5f;  // the initial zoom value
    float featureValue = 0.2f;                                 // WorldMapCamera::Feature zooms to this value
    float newbieValue = 0.5f;

    // A pinch can zoom up to the cameraMin and cameraMax values. When it ends, the zoom value springs back into the
    // range of the springback values.
    float cameraMinValue = 0, springbackMinValue = 0.1f;
    float cameraMaxValue = 1, springbackMaxValue = 0.9f;
    float cameraMaxValueLowQuality = 0.6f, springbackMaxValueLowQuality = 0.5f;
    float springbackRate = 4;  // per second

    float targetMoveScale = 1;    // how far a drag moves the target, relative to the finger
    bool hasMotionBuffer = true;  // whether the camera glides on after a drag

    base::Event<> OnValueMax, OnValueMin;  // called when a pinch goes beyond CameraMaxValue() or cameraMinValue

    static bool IsLowQuality();
    float DefaultValue() const { return IsLowQuality() ? defaultValueLowQuality : defaultValue; }
    float CameraMaxValue() const { return IsLowQuality() ? cameraMaxValueLowQuality : cameraMaxValue; }
    float SpringbackMaxValue() const { return IsLowQuality() ? springbackMaxValueLowQuality : springbackMaxValue; }

    static float CurValue();
    static void SetCurValue(float value);
    void SetCameraTargetPos(const Vector3& position);  // ignores positions that aren't finite
    void AdjustCamera();                               // places the camera by target and zoom, unless a battle has it
    Vector3 Evaluate(float value) const;               // offset from the target to the camera
    // The point on the ground that is seen at a point of the screen; none above the horizon.
    std::optional<Vector3> ScreenPtToWorldPt(const Vector2& point) const;

    // Stops the current state and starts this one.
    void SetCameraMoveState(std::shared_ptr<WorldMapCameraState> state);
    void SetCameraToNormalState();
    const std::shared_ptr<WorldMapCameraState>& CameraMoveState() const { return moveState_; }

    void OnDrag(const engine::DragGesture& gesture);
    void OnTap(const engine::TapGesture& gesture);
    void OnPinch(const engine::PinchGesture& gesture);

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void AddCurValueByFinger(float delta);
    void SpringBack();

    std::shared_ptr<WorldMapCameraState> moveState_, normalState_;
    Vector3 moveVec_{0, 0, 0};  // speed of the current drag, in world units per second
};

}  // namespace Client
