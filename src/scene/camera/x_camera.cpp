/*
 * Turns relative and absolute movements into writes to the camera's transform. Moves end in
 * MoveTo, which turns the camera back to a locked point, and rotations end in RotateTo, which
 * drops the lock. SyncSceneUICamera stands apart and works on the main camera.
 */
#include "scene/camera/x_camera.h"

#include "scene/camera/camera_action.h"

namespace Client {

using namespace base;

void XCamera::CheckLookAtTarget() {
    if (lockedTarget_) tran_->LookAt(*lockedTarget_);
}

void XCamera::LookAt(const Vector3& worldPoint, bool isLock) {
    Unlock();
    if (tran_) tran_->LookAt(worldPoint);
    if (isLock) lockedTarget_ = worldPoint;
}

// Also rolls the camera by one degree, on which callers may rely.
void XCamera::LookTo(const Vector3& direction, bool isLocal) {
    RotateTo(FromEuler(direction) * FromEuler(0, 0, 1), isLocal);
}

void XCamera::Move(const Vector3& move, bool isLocal) {
    MoveTo((isLocal ? tran_->LocalPosition() : tran_->Position()) + move, isLocal);
}

void XCamera::MoveBySelfAxes(const Vector3& move) {
    // Turns the vector from the camera's axes into world space, so (0, 0, 1) moves it along its
    // own z axis.
    Move(tran_->Rotation() * move, false);
}

void XCamera::MoveTo(const Vector3& target, bool isLocal) {
    isLocal ? tran_->SetLocalPosition(target) : tran_->SetPosition(target);
    // Must follow the move, because the direction to the locked point has changed.
    CheckLookAtTarget();
}

void XCamera::Rotate(const Vector3& eulerAngle, bool isLocal) {
    Rotate(FromEuler(eulerAngle), isLocal);
}

void XCamera::Rotate(const Quaternion& rotation, bool isLocal) {
    // The order decides the axes: a rotation on the right turns about the camera's own, one on the
    // left about those of the world.
    RotateTo(isLocal ? tran_->LocalRotation() * rotation : rotation * tran_->Rotation(), isLocal);
}

void XCamera::RotateTo(const Quaternion& rotation, bool isLocal) {
    Unlock();
    isLocal ? tran_->SetLocalRotation(rotation) : tran_->SetRotation(rotation);
}

void XCamera::RotateAround(const Vector2& rotation, const Vector3& center) {
    Vector3 offset = AngleAxis(rotation.y, UP) * (tran_->Position() - center);
    if (rotation.x != 0) {
        // Lays an arm of the same length along the x axis, tilts it by rotation.x, then turns it
        // to the offset's heading and elevation. The angles add up: an offset of (3, 4, 0) stands
        // at about 53 degrees, and 10 more give 63.
        const Vector3 level(offset.x, 0, offset.z);
        const Vector3 arm(length(offset), 0, 0);
        offset = FromToRotation(level, offset) * FromToRotation(arm, level) * AngleAxis(rotation.x, FORWARD) * arm;
    }
    MoveTo(center + offset, false);
}

void XCamera::SetTransform(const std::optional<Vector3>& position, const std::optional<Vector3>& rotation,
                           bool isLocal) {
    // Needed when only a position is given, because MoveTo would otherwise turn the camera to the
    // locked point.
    Unlock();
    if (rotation) RotateTo(*rotation, isLocal);
    if (position) MoveTo(*position, isLocal);
}

void XCamera::DoAction(const std::shared_ptr<CameraAction::CameraActionBase>& action) {
    if (!action) return;
    // Comes before Start, which may already use the camera.
    action->Init(shared_from_this());
    action->Start();
}

// Copies the values once, so it has to be called again after the main camera's projection changes.
void SyncSceneUICamera() {
    const engine::Camera* main = engine::Camera::Main();
    if (!main) return;
    for (auto* camera : main->GetObject().GetAllBelow<engine::Camera>(true)) {
        camera->orthographic = main->orthographic;
        camera->orthographicSize = main->orthographicSize;
        camera->fieldOfView = main->fieldOfView;
        camera->nearClipPlane = main->nearClipPlane;
        camera->farClipPlane = main->farClipPlane;
    }
}

}  // namespace Client
