// The placement of a scene object, and its position in the tree.
#pragma once

#include "base/maths.h"
#include "engine/component.h"

namespace engine {

class Pose;

class Transform : public Component {
public:
    // The tree. The parent of a root is nullptr. Children are ordered.
    Transform* Parent() const { return parent_; }
    Transform& Root();
    void SetParent(Transform* parent, bool keepWorldPlacement = true);  // fails for itself and its descendants
    int ChildCount() const { return int(children_.size()); }
    Transform& Child(int index) const;  // fails when there is none
    const std::vector<Transform*>& Children() const { return children_; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);                   // limited to the number of siblings
    bool IsChildOf(const Transform& ancestor) const;   // true for itself
    Transform* Find(std::string_view path) const;      // "Body/Head", inactive ones included; the first in child order
    Transform* FindDeep(std::string_view name) const;  // depth first, itself excluded
    std::string Path() const;                          // the names from the root down

    // Relative to the parent.
    const base::Vector3& LocalPosition() const { return Settled().localPosition_; }
    const base::Quaternion& LocalRotation() const { return Settled().localRotation_; }
    const base::Vector3& LocalScale() const { return Settled().localScale_; }
    base::Vector3 LocalEuler() const { return base::ToEuler(LocalRotation()); }
    virtual void SetLocalPosition(const base::Vector3& position) noexcept;
    void SetLocalRotation(const base::Quaternion& rotation) noexcept;
    void SetLocalScale(const base::Vector3& scale) noexcept;
    void SetLocalEuler(const base::Vector3& degrees) noexcept { SetLocalRotation(base::FromEuler(degrees)); }

    // In the world.
    const base::Vector3& Position() const { return World().position; }
    const base::Quaternion& Rotation() const { return World().rotation; }
    base::Vector3 Euler() const { return base::ToEuler(Rotation()); }
    base::Vector3 Scale() const;  // along its own axes
    float LargestScale() const;
    void SetPosition(const base::Vector3& position) noexcept;
    void SetRotation(const base::Quaternion& rotation) noexcept;
    void SetEuler(const base::Vector3& degrees) noexcept { SetRotation(base::FromEuler(degrees)); }

    base::Vector3 Right() const { return Rotation() * base::RIGHT; }
    base::Vector3 Up() const { return Rotation() * base::UP; }
    base::Vector3 Forward() const { return Rotation() * base::FORWARD; }
    void SetForward(const base::Vector3& forward) noexcept { SetRotation(base::LookRotation(forward)); }
    void LookAt(const base::Vector3& point, const base::Vector3& up = base::UP);
    void Rotate(const base::Vector3& degrees, bool inWorldAxes = false);
    void Translate(const base::Vector3& offset, bool inWorldAxes = false);

    const base::Matrix4& LocalToWorld() const { return World().matrix; }
    // Always exists: axes with a scale of 0 map to 0 instead of being inverted.
    base::Matrix4 WorldToLocal() const { return FromAbove(nullptr); }
    // The matrix from this transform's local space to that of `other`. It doesn't depend on their common ancestors, so
    // one that is scaled to 0 does no harm.
    base::Matrix4 LocalTo(const Transform& other) const;
    base::Vector3 TransformPoint(const base::Vector3& local) const;
    base::Vector3 InverseTransformPoint(const base::Vector3& world) const;
    base::Vector3 TransformDirection(const base::Vector3& local) const { return Rotation() * local; }
    base::Vector3 InverseTransformDirection(const base::Vector3& world) const;

    // Changes whenever the placement in the world has changed, so that results computed from that can be cached.
    uint32_t Version() const {
        World();
        return version_;
    }
    // Sets the flag when the placement in the world changes, unless nobody has read the placement since its last
    // change. Each transform has only one such flag, which has to outlive the engine's objects.
    void ReportMoves(bool& flag) { moveFlag_ = &flag; }

    // Called when animation clips have moved this transform. `pose` sets the new placement only when it is first
    // needed, such as when somebody reads it, or reads where a descendant is in the world.
    void PlaceLater(Pose& pose);
    void LetGo() { pose_ = nullptr; }
    Pose* WaitsFor() const { return pose_; }

protected:
    void MarkMoved();  // this transform and its descendants
    // Called when this transform gets another parent or is moved among its siblings, and when its parent is a
    // RectTransform whose size or pivot has changed.
    virtual void FollowParent(bool keepSize) { (void)keepSize; }
    void TellChildren();  // calls their FollowParent

private:
    friend class SceneObject;
    struct Placement {
        base::Matrix4 matrix;
        base::Vector3 position;
        base::Quaternion rotation;
    };
    const Transform& Settled() const {
        if (pose_) [[unlikely]]
            Settle();
        return *this;
    }
    void Settle() const;
    // The matrix from an ancestor's local space to this transform's. nullptr stands for world space.
    base::Matrix4 FromAbove(const Transform* above) const;
    const Placement& World() const {
        if (moved_) Place();
        return world_;
    }
    void Place() const;
    void StandAs(const Placement& world);

    void RefuseBelow(const Transform* parent) const;
    std::vector<Transform*>& Siblings() const;
    void Attach(Transform* parent);
    void Detach();
    void TakeOver(Transform& replaced);

    // The dirty flag of world_. Where it is set, it is set for all descendants, too, so MarkMoved can stop there.
    mutable bool moved_ = true;
    bool* moveFlag_ = nullptr;
    Pose* pose_ = nullptr;
    mutable uint32_t version_ = 0;
    mutable Placement world_;
    base::Vector3 localPosition_{0, 0, 0};
    base::Quaternion localRotation_ = base::Quaternion(1, 0, 0, 0);
    base::Vector3 localScale_{1, 1, 1};
    Transform* parent_ = nullptr;
    std::vector<Transform*> children_;
};

}  // namespace engine
