// A wrapper that moves and turns a camera.
#pragma once

#include "base/maths.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"

namespace Client::CameraAction {
class CameraActionBase;
}

namespace Client {

// Positions and rotations are in world space or, with isLocal, relative to the camera's parent. Angles are in degrees.
// LookAt can lock the camera on a point: moves then keep it turned to the point. Every turn ends the lock, and so does
// SetTransform. To be created with std::make_shared, because actions share it.
class XCamera : public std::enable_shared_from_this<XCamera> {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;
    using Quaternion = base::Quaternion;

    explicit XCamera(engine::Camera& camera) : camera_(&camera), tran_(&camera.GetTransform()) {}

    engine::Camera* Camera() const { return camera_.Get(); }
    engine::Transform* Tran() const { return tran_.Get(); }

    void LookAt(const Vector3& worldPoint, bool isLock);
    void Unlock() { lockedTarget_.reset(); }
    void LookTo(const Vector3& direction, bool isLocal);  // `direction` is in Euler angles

    void Move(const Vector3& move, bool isLocal);
    void MoveBySelfAxes(const Vector3& move);
    void MoveTo(const Vector3& target, bool isLocal);
    void MoveTo(float x, float y, float z, bool isLocal) { MoveTo({x, y, z}, isLocal); }

    // With isLocal, Rotate turns the camera about its own axes.
    void Rotate(const Vector3& eulerAngle, bool isLocal);
    void Rotate(const Quaternion& rotation, bool isLocal);
    void RotateTo(const Vector3& eulerAngle, bool isLocal) { RotateTo(base::FromEuler(eulerAngle), isLocal); }
    void RotateTo(const Quaternion& rotation, bool isLocal);
    // Moves the camera around a point, x degrees up and y degrees about the vertical axis. The lock stays.
    void RotateAround(const Vector2& rotation, const Vector3& center);

    void SetTransform(const std::optional<Vector3>& position, const std::optional<Vector3>& rotation, bool isLocal);

    // Initialises and starts an action. The caller must update it afterwards, for example with an ActionMngr.
    void DoAction(const std::shared_ptr<CameraAction::CameraActionBase>& action);

private:
    void CheckLookAtTarget();

    base::Ref<engine::Camera> camera_;
    base::Ref<engine::Transform> tran_;
    std::optional<Vector3> lockedTarget_;
};

void SyncSceneUICamera();  // copies the main camera's projection to all cameras below it

}  // namespace Client
