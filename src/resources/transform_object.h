// A wrapper of a scene object that can move it gradually, and that is safe to use after the object's destruction.
#pragma once

#include "engine/scene_object.h"
#include "framework/counter.h"

namespace Framework {

enum class Space { World, Self };  // Self: relative to the parent

// Create it with std::make_shared, and call Tick every frame. Once the scene object is destroyed, getters return the
// values of an identity transform, and all else does nothing.
class TransformObject : public std::enable_shared_from_this<TransformObject> {
public:
    using Vector3 = base::Vector3;
    using Quaternion = base::Quaternion;
    using Transform = engine::Transform;

    explicit TransformObject(engine::SceneObject* object = nullptr);  // nullptr creates an empty one
    virtual ~TransformObject() = default;
    TransformObject(const TransformObject&) = delete;

    virtual void Destroy();  // destroys the scene object, too
    bool IsDestroyed() const { return isDestroyed_; }
    const base::Ref<engine::SceneObject>& QarnGameObject() const { return object_; }
    bool Active() const { return object_ && object_->IsActive(); }
    void SetActive(bool active);
    int GetInstanceID() const { return object_ ? object_->Id() : 0; }

    Vector3 GetPosition(Space relativeTo = Space::World) const;
    Quaternion GetRotation(Space relativeTo = Space::World) const;
    Vector3 GetEulerAngles(Space relativeTo = Space::World) const;
    Vector3 GetScale(Space relativeTo = Space::World) const;
    Vector3 GetRight() const { return GetRotation() * base::RIGHT; }
    Vector3 GetUp() const { return GetRotation() * base::UP; }
    Vector3 GetForward() const { return GetRotation() * base::FORWARD; }
    base::Matrix4 GetLocalToWorldMatrix() const;
    base::Matrix4 GetWorldToLocalMatrix() const;
    Transform* GetParent() const;
    int GetChildCount() const;
    Transform* GetChildByIndex(int index) const;

    // These take effect at once. All but SetEulerAngle and SetForward also end a running TranslateTo, RotateTo or
    // ScaleTo of the same property.
    void SetPosition(const Vector3& position) { SetPosition(position, Space::World); }
    void SetPosition(float x, float y, float z) { SetPosition({x, y, z}, Space::World); }
    virtual void SetPosition(const Vector3& position, Space relativeTo);
    void SetRotation(const Quaternion& rotation, Space relativeTo);
    void SetRotation(const Vector3& dir, const Vector3& up);  // does nothing if one of them is almost 0
    void SetRotationH(const Vector3& dir);                    // the same, but stays upright
    void SetEulerAngles(const Vector3& eulerAngles, Space relativeTo);
    virtual void SetEulerAngle(float angle);  // about the vertical axis, in degrees
    void SetForward(const Vector3& value);
    void SetScale(float scale, Space relativeTo) { SetScale(Vector3(scale), relativeTo); }
    void SetScale(const Vector3& scale, Space relativeTo);  // does nothing unless all axes are above 0
    void ResetTransform(const Vector3& position, const Quaternion& rotation, const Vector3& scale);  // local
    void SetParent(Transform* parent);  // resets the local position, rotation and scale

    // Position, rotation and scale are relative to this object.
    void AttachChild(Transform* child, const Vector3& position = {}, const Quaternion& rotation = {},
                     const Vector3& scale = Vector3(1));
    void AttachChild(const TransformObject* child, const Vector3& position = {}, const Quaternion& rotation = {},
                     const Vector3& scale = Vector3(1));
    void DetachChild(Transform* child);
    void DetachChild(const TransformObject* child);

    // Move, rotate or scale the object over `time` seconds, as Tick is called; at once if `time` isn't above 0. All
    // three can run at the same time.
    virtual void TranslateTo(const Vector3& position, float time);
    void RotateTo(const Quaternion& rotation, float time);
    void RotateTo(const Vector3& dir, const Vector3& up, float time);
    void RotateToH(const Vector3& dir, float time);
    void ScaleTo(float scale, float time) { ScaleTo(Vector3(scale), time); }
    void ScaleTo(const Vector3& scale, float time);
    virtual void Tick(float deltaTime);
    // Stop the gradual changes and leave the object as it is.
    void ResetTransformTimer();
    void ResetTranslateTimer() { translate_.timer.Exceed(); }
    void ResetRotateTimer() { rotate_.timer.Exceed(); }
    void ResetScaleTimer() { scale_.timer.Exceed(); }

protected:
    Transform* GetTransform() const { return object_ ? &object_->GetTransform() : nullptr; }

private:
    template <class Value>
    struct Change {
        Value from{}, to{};
        Counter timer{0};

        void Begin(const Value& start, const Value& end, float time) {
            from = start;
            to = end;
            timer.Redefine(time);
        }
    };

    bool isDestroyed_ = false;
    base::Ref<engine::SceneObject> object_;
    Change<Vector3> translate_;
    Change<Quaternion> rotate_;
    Change<Vector3> scale_;
};

}  // namespace Framework
