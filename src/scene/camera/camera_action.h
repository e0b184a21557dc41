// Camera movements, each of which is started once, then updated every frame until it is finished.
#pragma once

#include <list>

#include "scene/camera/x_camera.h"

namespace Client::CameraAction {

using base::Quaternion;
using base::Vector3;

enum class ActionExcuteType { Multi, Single };  // Single: only one action of its class at a time
enum ActionExcutePriority : int { VeryFirst = 0, First = 50, Middle = 100, Last = 200 };

class CameraActionBase {
public:
    virtual ~CameraActionBase() = default;

    void Init(std::shared_ptr<XCamera> camera);
    void Init(engine::Camera& camera) { Init(std::make_shared<XCamera>(camera)); }
    virtual void Start() { isFinished_ = false; }
    virtual void Update() {}
    void Stop();
    void Reset() { isFinished_ = false; }
    bool IsFinished() const { return isFinished_; }

    base::Event<> OnFinish;  // raised once, when the action is stopped
    const int Priority;      // lower values are updated first
    const ActionExcuteType ExcuteType;

protected:
    explicit CameraActionBase(ActionExcuteType type, int priority = First) : Priority(priority), ExcuteType(type) {}
    XCamera& Camera() const { return *camera_; }
    void Finish() { isFinished_ = true; }

private:
    std::shared_ptr<XCamera> camera_;
    bool isFinished_ = false;
};

class ActionMoveImmediately final : public CameraActionBase {
public:
    ActionMoveImmediately(bool move, const Vector3& position, bool rotate, const Vector3& rotation);
    void Start() override;

private:
    std::optional<Vector3> position_, rotation_;
};

// Interpolates position and rotation, or the one that is given, over `time` seconds.
class ActionMoveLerp final : public CameraActionBase {
public:
    ActionMoveLerp(std::optional<Vector3> position, std::optional<Vector3> rotation, float time);
    void Start() override;
    void Update() override;

private:
    std::optional<Vector3> position_;
    std::optional<Quaternion> rotation_;
    float time_, timeUsed_ = 0;
    Vector3 oldPosition_;
    Quaternion oldRotation_;
};

class ActionAcceleratedSpeedMovement final : public CameraActionBase {
public:
    ActionAcceleratedSpeedMovement(const Vector3& targetPos, float beginSpeed, float targetSpeed,
                                   float acceleratedSpeed);
    void Start() override;
    void Update() override;
    float CurrentSpeed() const { return currentSpeed_; }

private:
    Vector3 targetPos_, moveDirection_;
    float beginSpeed_, targetSpeed_, acceleratedSpeed_;
    float currentSpeed_ = 0;
};

// Keeps the camera at an offset from the target, looking at it, until the action is removed.
class ActionFollowTarget final : public CameraActionBase {
public:
    ActionFollowTarget(engine::Transform& target, const Vector3& relativePos);
    void Start() override;
    void Update() override;

private:
    base::Ref<engine::Transform> target_;
    Vector3 relativePos_;
};

// Moves the camera gradually to the height (y) `heightGap`, until the action is removed. Ignores differences below
// `buffer`.
class ActionHeightAdjustByTerrain final : public CameraActionBase {
public:
    ActionHeightAdjustByTerrain(float heightGap, float buffer);
    void Start() override;
    void Update() override;

private:
    float heightGap_, gapBuffer_;
};

// The actions of one owner, which calls Update every frame.
class ActionMngr {
public:
    using Action = std::shared_ptr<CameraActionBase>;
    ~ActionMngr() { Dispose(); }

    // Doesn't call Init or Start. Returns false if the action is Single and there is one of the same class already.
    bool AddAction(const Action& action);
    void RemoveAction(const Action& action);
    template <class T>
    void RemoveAction() {
        RemoveAction(typeid(T));
    }
    void Update();
    void Dispose();

    // Compares two actions for sorting by descending Priority, the reverse of the order in which they are updated.
    // Returns 1 if a's value is lower, 0 if both are equal, otherwise -1.
    static int SortAction(const Action& a, const Action& b) {
        return int(a->Priority < b->Priority) - int(a->Priority > b->Priority);
    }

private:
    void RemoveAction(const std::type_info& type);

    std::list<Action> actions_;  // by priority, then in the order of addition
    bool disposed_ = false;
};

}  // namespace Client::CameraAction
