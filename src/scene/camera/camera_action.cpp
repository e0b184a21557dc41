/*
 * Moves the camera by action objects that an ActionMngr updates in order of priority. An action
 * needs Init, which gives it the camera, then Start, which records where it begins, then Update in
 * each frame. Finish only sets a flag; the manager sees it after the action's Update, removes the
 * action and calls Stop, which raises OnFinish. Following a target and adjusting the height never
 * finish by themselves.
 */
#include "scene/camera/camera_action.h"

#include "engine/time.h"
#include "engine/transform.h"
#include "framework/helpers/linq.h"

namespace Client::CameraAction {

using namespace base;

void CameraActionBase::Init(std::shared_ptr<XCamera> camera) {
    camera_ = std::move(camera);
    isFinished_ = false;
}

void CameraActionBase::Stop() {
    isFinished_ = true;
    // The event is emptied before it is raised, so a second Stop, even from one of its handlers,
    // doesn't call them again.
    std::exchange(OnFinish, {})();
}

ActionMoveImmediately::ActionMoveImmediately(bool move, const Vector3& position, bool rotate, const Vector3& rotation)
    : CameraActionBase(ActionExcuteType::Multi) {
    if (move) position_ = position;
    if (rotate) rotation_ = rotation;
}

void ActionMoveImmediately::Start() {
    if (position_) Camera().MoveTo(*position_, false);
    if (rotation_) Camera().RotateTo(*rotation_, false);
    // Start has done all the work, so the manager's next Update merely removes the action.
    Finish();
}

ActionMoveLerp::ActionMoveLerp(std::optional<Vector3> position, std::optional<Vector3> rotation, float time)
    : CameraActionBase(ActionExcuteType::Multi), position_(position), time_(time) {
    if (rotation) rotation_ = FromEuler(*rotation);
}

void ActionMoveLerp::Start() {
    CameraActionBase::Start();
    timeUsed_ = 0;
    // Read here and not in the constructor, so that the movement begins wherever the camera is by
    // now.
    oldPosition_ = Camera().Tran()->Position();
    oldRotation_ = Camera().Tran()->Rotation();
}

void ActionMoveLerp::Update() {
    timeUsed_ += engine::Time::Delta();
    // With a time of 2 seconds, 0.5 seconds give 0.25. From the end on, it is exactly 1, which the
    // last line tests; a time of 0 gives 1 at once, without a division.
    const float part = timeUsed_ < time_ ? timeUsed_ / time_ : 1;
    if (position_) Camera().MoveTo(Lerp(oldPosition_, *position_, part), false);
    if (rotation_) Camera().RotateTo(Slerp(oldRotation_, *rotation_, part), false);
    if (part == 1) Finish();
}

ActionAcceleratedSpeedMovement::ActionAcceleratedSpeedMovement(const Vector3& targetPos, float beginSpeed,
                                                               float targetSpeed, float acceleratedSpeed)
    : CameraActionBase(ActionExcuteType::Single),
      targetPos_(targetPos),
      beginSpeed_(beginSpeed),
      targetSpeed_(targetSpeed),
      acceleratedSpeed_(acceleratedSpeed) {}

void ActionAcceleratedSpeedMovement::Start() {
    CameraActionBase::Start();
    // Fixed for the whole movement, so Update relies on the camera staying on this line.
    moveDirection_ = Normalized(targetPos_ - Camera().Tran()->Position());
    currentSpeed_ = beginSpeed_;
}

void ActionAcceleratedSpeedMovement::Update() {
    const float delta = engine::Time::Delta();
    currentSpeed_ += delta * acceleratedSpeed_;
    // The target speed is an upper limit when accelerating, otherwise a lower one: slowing from 10
    // by 4 per second gives 8 after 0.5 seconds, but 9 if the target is 9.
    currentSpeed_ =
        acceleratedSpeed_ > 0 ? std::min(currentSpeed_, targetSpeed_) : std::max(currentSpeed_, targetSpeed_);
    Camera().Move(moveDirection_ * currentSpeed_ * delta, false);
    // Arrives when less than one step is left: at speed 10 and a delta of 0.1 the step is 1, so
    // from 0.6 away the camera is put on the target instead of passing it.
    if (distance(Camera().Tran()->Position(), targetPos_) >= currentSpeed_ * delta) return;
    Camera().SetTransform(targetPos_, std::nullopt, false);
    Finish();
}

ActionFollowTarget::ActionFollowTarget(engine::Transform& target, const Vector3& relativePos)
    : CameraActionBase(ActionExcuteType::Single), target_(&target), relativePos_(relativePos) {}

void ActionFollowTarget::Start() {
    CameraActionBase::Start();
    Update();
}

void ActionFollowTarget::Update() {
    const Vector3 position = target_->Position();
    // Moves first, because the direction to the target depends on the new position.
    Camera().MoveTo(position + relativePos_, false);
    Camera().LookAt(position, false);
}

// Last puts it after actions with the default priority, so it corrects the height that they set in
// the same frame.
ActionHeightAdjustByTerrain::ActionHeightAdjustByTerrain(float heightGap, float buffer)
    : CameraActionBase(ActionExcuteType::Single, Last), heightGap_(heightGap), gapBuffer_(buffer) {}

void ActionHeightAdjustByTerrain::Start() {
    CameraActionBase::Start();
    Update();
}

void ActionHeightAdjustByTerrain::Update() {
    Vector3 position = Camera().Tran()->Position();
    // Covers a tenth of the remaining difference per call, whatever the frame time: from 10
    // towards 20 it reaches 11, then 11.9.
    if (std::abs(heightGap_ - position.y) >= gapBuffer_) position.y = Lerp(position.y, heightGap_, 0.1f);
    Camera().MoveTo(position, false);
}

static bool IsOfType(const CameraActionBase& action, const std::type_info& type) {
    return typeid(action) == type;
}

bool ActionMngr::AddAction(const Action& action) {
    const CameraActionBase& added = *action;
    auto isSame = [&](const Action& queued) { return IsOfType(*queued, typeid(added)); };
    if (action->ExcuteType == ActionExcuteType::Single && LinqUtils::Linq::Any(actions_, isSame)) return false;
    // Inserting before the first higher value keeps the list sorted and puts equal priorities in
    // the order of addition: a new 50 goes between 50 and 100.
    auto after = std::find_if(actions_.begin(), actions_.end(),
                              [&](const Action& queued) { return queued->Priority > action->Priority; });
    actions_.insert(after, action);
    return true;
}

void ActionMngr::RemoveAction(const Action& action) {
    // Removed before Stop, so that a handler of OnFinish can add another Single action of the same
    // class.
    actions_.remove(action);
    action->Stop();
}

void ActionMngr::RemoveAction(const std::type_info& type) {
    for (const Action& action : std::vector(actions_.begin(), actions_.end()))
        if (IsOfType(*action, type)) RemoveAction(action);
}

// Iterates over a copy, because actions may add and remove others.
void ActionMngr::Update() {
    for (const Action& action : std::vector(actions_.begin(), actions_.end())) {
        // An earlier action in this pass may have removed this one. Those added meanwhile wait for
        // the next Update.
        if (std::find(actions_.begin(), actions_.end(), action) == actions_.end()) continue;
        action->Update();
        if (action->IsFinished()) RemoveAction(action);
    }
}

void ActionMngr::Dispose() {
    if (std::exchange(disposed_, true)) return;
    // The list is emptied first, so handlers that remove actions don't disturb the loop.
    for (const Action& action : std::exchange(actions_, {})) action->Stop();
}

}  // namespace Client::CameraAction
