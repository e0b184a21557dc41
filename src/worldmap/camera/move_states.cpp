/*
 * Moves the world map's camera by giving the context a new position, and in some states a new zoom
 * value, in each Update. Moves with a destination or a fading speed end themselves through Finish,
 * which runs the OnFinish callbacks and then selects the normal state. The feature states and the
 * following state go on until they are stopped from outside.
 */
#include "worldmap/camera/move_states.h"

#include "engine/time.h"
#include "engine/transform.h"

namespace Client {

using namespace base;
using engine::Time::Delta;

void WorldMapCameraState::Stop() {
    isFinished_ = true;
    // The event is emptied before the calls, so a callback that stops this state again doesn't run
    // the handlers twice.
    std::exchange(OnFinish, {}).CallEach();
}

// If a callback of OnFinish has started another state, the normal state replaces that one, too.
void WorldMapCameraState::Finish() {
    Stop();
    // Checked only now, because the callbacks may have destroyed the context.
    if (context_) context_->SetCameraToNormalState();
}

void WorldMapCameraFollowTarget::Start() {
    WorldMapCameraState::Start();
    Context().AdjustCamera();
}

void WorldMapCameraMoveImmediately::Start() {
    WorldMapCameraState::Start();
    Context().SetCameraTargetPos(targetPos_);
    Finish();
}

void WorldMapCameraMoveLerp::Update() {
    usedTime_ += Delta();
    // A total time of 0 counts as over in the first frame, so the division below is never by zero.
    // After 0.5 of 2 seconds the camera is a quarter of the way along.
    const bool hasCome = totalTime_ <= usedTime_;
    Context().SetCameraTargetPos(Lerp(oldPos_, targetPos_, hasCome ? 1 : usedTime_ / totalTime_));
    if (hasCome) Finish();
}

void WorldMapCameraMoveAccelerate::Start() {
    WorldMapCameraState::Start();
    moveDirection_ = Normalized(targetPos_ - Target());
    currentSpeed_ = beginSpeed_;
}

void WorldMapCameraMoveAccelerate::Update() {
    if (IsStopped()) return;
    const float delta = Delta();
    currentSpeed_ += delta * accelerate_;
    // The end speed is the upper limit when speeding up and the lower one otherwise: from 10 with
    // -3 per second and an end speed of 4, the speed is 7 after one second, then stays at 4.
    currentSpeed_ = accelerate_ > 0 ? std::min(currentSpeed_, endSpeed_) : std::max(currentSpeed_, endSpeed_);
    Context().SetCameraTargetPos(Target() + moveDirection_ * currentSpeed_ * delta);
    // Less than one step away, or just past the target, the camera snaps to it; otherwise it could
    // overshoot and fly on, as the direction is fixed in Start.
    if (distance(Target(), targetPos_) >= currentSpeed_ * delta) return;
    Context().SetCameraTargetPos(targetPos_);
    Finish();
}

void WorldMapCameraMoveBuffer::Update() {
    // Takes off a share of the speed: with a delta of 0.02 and a factor of 5, 10 becomes 9. Such
    // steps only approach 0, hence the approximate test below.
    currentSpeed_ = Lerp(currentSpeed_, 0, Delta() * dampFactor_);
    Context().SetCameraTargetPos(Target() + moveDirection_ * currentSpeed_ * Delta());
    if (Approximately(currentSpeed_, 0)) Finish();
}

void WorldMapCameraFeature::Start() {
    WorldMapCameraState::Start();
    // Saved before AdjustCamera, which may move the camera.
    returnValue_ = Context().CurValue();
    returnPosition_ = Target();
    Context().AdjustCamera();
}

void WorldMapCameraFeature::Update() {
    const Vector3 screen = Context().worldCamera->ViewportToScreen(viewPortOffset_);
    // If no world point is found there, the difference below is zero and the camera heads for the
    // feature itself.
    const Vector3 shown = Context().ScreenPtToWorldPt(Vector2(screen)).value_or(featurePosition_);
    const float step = Delta() * LerpRate;
    const Vector3 target = Lerp(Target(), featurePosition_ + (featurePosition_ - shown), step);
    Context().SetCurValue(Lerp(Context().CurValue(), Context().featureValue, step));
    Context().SetCameraTargetPos(target);
}

void WorldMapCameraUnFeature::Start() {
    WorldMapCameraState::Start();
    Context().AdjustCamera();
}

void WorldMapCameraUnFeature::Update() {
    const float step = Delta() * LerpRate;
    Context().SetCurValue(Lerp(Context().CurValue(), targetValue_, step));
    Context().SetCameraTargetPos(Lerp(Target(), targetPosition_, step));
}

void WorldMapCameraUnFeature::Stop() {
    // The final view is set before the base class runs the callbacks, so they find the camera in
    // place.
    Context().SetCurValue(targetValue_);
    Context().SetCameraTargetPos(targetPosition_);
    WorldMapCameraState::Stop();
}

}  // namespace Client
