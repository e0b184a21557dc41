// The camera over the world map: where it stands for each zoom, and what fingers do to it.
#pragma once

#include "base/curve.h"
#include "engine/component.h"
#include "engine/gestures/gestures.h"
#include "engine/graphics/camera.h"

namespace Client {

class WorldMapCameraState;

// Templates may give its keys at once or as those of its "curve".
struct AxialCurve : base::Curve {
    AxialCurve() = default;
    AxialCurve(base::Curve curve) : Curve(std::move(curve)) {}
};

// Stands on the camera's target: the point of the ground that the camera looks at. The zoom value goes from 0 to 1 and
// outlives it, in NetDataManager's RuntimeCameraDt.
class WorldMapCameraZooming final : public engine::Component {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;

    base::Ref<engine::Camera> worldCamera;  // the main one, unless it is set

    // All over the zoom value
    AxialCurve xCurve, yCurve, zCurve;  // from the target to the camera
    AxialCurve dampCurve;               // how soon a glide ends
    AxialCurve deltaFactorFingerCurve;  // inches of a pinch for a whole unit
    float deltaFactorWindow = -500;     // the same in pixels, where nobody uses fingers
    bool useFinger = true;
    float dpi = 0;

    float defaultValue = 0.6f, defaultValueLowQuality = 0.5f;  // to begin with
    float featureValue = 0.2f;                                 // while something is featured
    float newbieValue = 0.5f;

    // A pinch goes as far as the limits, and springs back into the range of rest when it ends.
    float cameraMinValue = 0, springbackMinValue = 0.1f;
    float cameraMaxValue = 1, springbackMaxValue = 0.9f;
    float cameraMaxValueLowQuality = 0.6f, springbackMaxValueLowQuality = 0.5f;
    float springbackRate = 4;  // a second

    float targetMoveScale = 1;    // how far a drag moves the target
    bool hasMotionBuffer = true;  // glides on after a drag

    base::Event<> OnValueMax, OnValueMin;  // a pinch wants more than the limits allow

    static bool IsLowQuality();
    float DefaultValue() const { return IsLowQuality() ? defaultValueLowQuality : defaultValue; }
    float CameraMaxValue() const { return IsLowQuality() ? cameraMaxValueLowQuality : cameraMaxValue; }
    float SpringbackMaxValue() const { return IsLowQuality() ? springbackMaxValueLowQuality : springbackMaxValue; }

    static float CurValue();
    static void SetCurValue(float value);
    void SetCameraTargetPos(const Vector3& position);  // one that is no number is none
    void AdjustCamera();                               // to the target and the zoom value
    Vector3 Evaluate(float value) const;               // from the target to the camera
    // On the ground; none where the screen shows the sky.
    std::optional<Vector3> ScreenPtToWorldPt(const Vector2& point) const;

    // What moves the camera now; the last one ends.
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
    Vector3 moveVec_{0, 0, 0};  // of the drag that goes on, units a second
};

}  // namespace Client
