/*
 * Forwards reads and writes to the transform of a scene object, and lets position, rotation and
 * scale change gradually. Each of the three has its own start, target and timer: TranslateTo,
 * RotateTo and ScaleTo fill them in, and Tick moves the object along until the timer is over. The
 * direct setters end the matching timer, since the next Tick would otherwise overwrite their
 * value. Methods fetch the transform anew through object_, which may have become null since the
 * last call.
 */
#include "resources/transform_object.h"

namespace Framework {

using namespace base;
using engine::SceneObject;

namespace {

// Compared with a squared length, so it stands for a length of 0.001. A vector (0.0005, 0, 0) has
// 2.5e-7 and is no direction.
constexpr float LEAST_SQUARED_LENGTH = 1e-6f;

bool IsDirection(const Vector3& vector) {
    return SquaredLength(vector) > LEAST_SQUARED_LENGTH;
}

bool IsPositive(const Vector3& scale) {
    return scale.x > 0 && scale.y > 0 && scale.z > 0;
}

}  // namespace

TransformObject::TransformObject(SceneObject* object) : object_(object ? object : &SceneObject::Create("")) {}

// The flag is set first, so a repeated or nested call returns at once. It records only calls of
// this method: if the scene object was destroyed in another way, IsDestroyed is still false.
void TransformObject::Destroy() {
    if (isDestroyed_) return;
    isDestroyed_ = true;
    if (object_) object_->Destroy();
    object_ = nullptr;
}

void TransformObject::SetActive(bool active) {
    if (object_) object_->SetActive(active);
}

Vector3 TransformObject::GetPosition(Space relativeTo) const {
    const Transform* transform = GetTransform();
    if (!transform) return {};
    return relativeTo == Space::World ? transform->Position() : transform->LocalPosition();
}

Quaternion TransformObject::GetRotation(Space relativeTo) const {
    const Transform* transform = GetTransform();
    if (!transform) return {};
    return relativeTo == Space::World ? transform->Rotation() : transform->LocalRotation();
}

// Computed from the quaternion, so the angles can differ from those that were set, though they
// describe the same rotation.
Vector3 TransformObject::GetEulerAngles(Space relativeTo) const {
    return ToEuler(GetRotation(relativeTo));
}

Vector3 TransformObject::GetScale(Space relativeTo) const {
    const Transform* transform = GetTransform();
    if (!transform) return Vector3(1);
    return relativeTo == Space::World ? transform->Scale() : transform->LocalScale();
}

Matrix4 TransformObject::GetLocalToWorldMatrix() const {
    const Transform* transform = GetTransform();
    return transform ? transform->LocalToWorld() : Matrix4(1);
}

Matrix4 TransformObject::GetWorldToLocalMatrix() const {
    const Transform* transform = GetTransform();
    return transform ? transform->WorldToLocal() : Matrix4(1);
}

engine::Transform* TransformObject::GetParent() const {
    const Transform* transform = GetTransform();
    return transform ? transform->Parent() : nullptr;
}

int TransformObject::GetChildCount() const {
    const Transform* transform = GetTransform();
    return transform ? transform->ChildCount() : 0;
}

// GetChildCount is 0 without a scene object, so no index passes the test then and GetTransform is
// never null where it is used.
engine::Transform* TransformObject::GetChildByIndex(int index) const {
    return index >= 0 && index < GetChildCount() ? &GetTransform()->Child(index) : nullptr;
}

void TransformObject::SetPosition(const Vector3& position, Space relativeTo) {
    Transform* transform = GetTransform();
    if (!transform) return;
    relativeTo == Space::World ? transform->SetPosition(position) : transform->SetLocalPosition(position);
    ResetTranslateTimer();
}

void TransformObject::SetRotation(const Quaternion& rotation, Space relativeTo) {
    Transform* transform = GetTransform();
    if (!transform) return;
    relativeTo == Space::World ? transform->SetRotation(rotation) : transform->SetLocalRotation(rotation);
    ResetRotateTimer();
}

void TransformObject::SetRotation(const Vector3& dir, const Vector3& up) {
    if (IsDirection(dir) && IsDirection(up)) SetRotation(LookRotation(dir, up), Space::World);
}

// Leaves out the height: (3, 4, 0) turns the object towards (3, 0, 0). A vertical direction
// becomes 0, which SetRotation ignores, so the object keeps its rotation.
void TransformObject::SetRotationH(const Vector3& dir) {
    SetRotation(Vector3(dir.x, 0, dir.z), UP);
}

void TransformObject::SetEulerAngles(const Vector3& eulerAngles, Space relativeTo) {
    SetRotation(FromEuler(eulerAngles), relativeTo);
}

// Replaces only the middle angle: (10, 20, 30) with 90 becomes (10, 90, 30). The rotation timer
// goes on, so the next Tick of a running RotateTo overwrites this.
void TransformObject::SetEulerAngle(float angle) {
    Transform* transform = GetTransform();
    if (!transform) return;
    const Vector3 euler = transform->Euler();
    transform->SetEuler({euler.x, angle, euler.z});
}

void TransformObject::SetForward(const Vector3& value) {
    if (Transform* transform = GetTransform()) transform->SetForward(value);
}

// The transform only takes a local scale, so a world scale is divided by the parent's: 2 under a
// parent of 4 gives 0.5. Without a parent both are the same. If an axis of the parent isn't above
// 0, the scale stays as it is, but a running ScaleTo has ended by then.
void TransformObject::SetScale(const Vector3& scale, Space relativeTo) {
    Transform* transform = GetTransform();
    if (!transform || !IsPositive(scale)) return;
    ResetScaleTimer();
    if (relativeTo == Space::Self || !transform->Parent()) return transform->SetLocalScale(scale);
    const Vector3 parent = transform->Parent()->Scale();
    if (IsPositive(parent)) transform->SetLocalScale(scale / parent);
}

// Goes through the setters, so it also ends all three gradual changes, except that a scale with an
// axis of 0 or less is ignored and leaves its timer running.
void TransformObject::ResetTransform(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    SetPosition(position, Space::Self);
    SetRotation(rotation, Space::Self);
    SetScale(scale, Space::Self);
}

void TransformObject::SetParent(Transform* parent) {
    if (!object_) return;
    GetTransform()->SetParent(parent);
    // Has to follow the change of parent, because local values refer to the new one. The object
    // ends up exactly where its parent is.
    ResetTransform({}, {}, Vector3(1));
}

void TransformObject::AttachChild(Transform* child, const Vector3& position, const Quaternion& rotation,
                                  const Vector3& scale) {
    if (!object_ || !child) return;
    child->SetParent(GetTransform());
    child->SetLocalPosition(position);
    child->SetLocalRotation(rotation);
    child->SetLocalScale(scale);
}

void TransformObject::AttachChild(const TransformObject* child, const Vector3& position, const Quaternion& rotation,
                                  const Vector3& scale) {
    if (child) AttachChild(child->GetTransform(), position, rotation, scale);
}

// Detaches the child from whatever parent it has, even if that isn't this object.
void TransformObject::DetachChild(Transform* child) {
    if (child) child->SetParent(nullptr);
}

void TransformObject::DetachChild(const TransformObject* child) {
    if (child) DetachChild(child->GetTransform());
}

// Starts from the current position, so a call during a running move changes its course without a
// jump. The target is in world space.
void TransformObject::TranslateTo(const Vector3& position, float time) {
    if (time > 0)
        translate_.Begin(GetPosition(), position, time);
    else
        SetPosition(position, Space::World);
}

void TransformObject::RotateTo(const Quaternion& rotation, float time) {
    if (time > 0)
        rotate_.Begin(GetRotation(), rotation, time);
    else
        SetRotation(rotation, Space::World);
}

void TransformObject::RotateTo(const Vector3& dir, const Vector3& up, float time) {
    if (IsDirection(dir) && IsDirection(up)) RotateTo(LookRotation(dir, up), time);
}

void TransformObject::RotateToH(const Vector3& dir, float time) {
    RotateTo(Vector3(dir.x, 0, dir.z), UP, time);
}

// Works on the local scale, unlike TranslateTo and RotateTo, which use world space. The target is
// checked here because Tick writes to the transform without the test in SetScale.
void TransformObject::ScaleTo(const Vector3& scale, float time) {
    if (!object_ || !IsPositive(scale)) return;
    if (time > 0)
        scale_.Begin(GetScale(Space::Self), scale, time);
    else
        SetScale(scale, Space::Self);
}

void TransformObject::Tick(float deltaTime) {
    Transform* transform = GetTransform();
    if (!transform) return;
    // Advances one change if its timer is running. The last step applies the target itself, so a
    // long frame can't overshoot and rounding leaves no remainder. Before that, a move from x = 0
    // to 10 stands at 2.5 when the timer is at 0.25.
    auto advance = [&](auto& change, auto between, auto apply) {
        if (!change.timer.IsNotExceed()) return;
        const bool isOver = change.timer.Increase(deltaTime);
        apply(isOver ? change.to : between(change.from, change.to, change.timer.CurrentNormalized()));
    };
    auto line = [](const Vector3& from, const Vector3& to, float t) { return base::Lerp(from, to, t); };
    auto turn = [](const Quaternion& from, const Quaternion& to, float t) { return base::Slerp(from, to, t); };
    // These write to the transform directly. SetPosition, SetRotation and SetScale would end the
    // timer and so stop the change after its first step.
    advance(translate_, line, [&](const Vector3& position) { transform->SetPosition(position); });
    advance(rotate_, turn, [&](const Quaternion& rotation) { transform->SetRotation(rotation); });
    advance(scale_, line, [&](const Vector3& scale) { transform->SetLocalScale(scale); });
}

void TransformObject::ResetTransformTimer() {
    ResetTranslateTimer();
    ResetRotateTimer();
    ResetScaleTimer();
}

DESCRIBE(Space, "Space") {
    VALUES(World, Self);
}

DESCRIBE(TransformObject, "Framework.TransformObject") {
    using Object = TransformObject;
    MEMBERS(Destroy, GetInstanceID, Tick, GetPosition, GetRotation, GetEulerAngles, GetScale, GetForward, GetUp,
            GetRight, GetParent, GetChildCount, GetChildByIndex, SetEulerAngles, SetEulerAngle, SetRotationH,
            SetForward, ResetTransform, SetParent, TranslateTo, RotateToH, ResetTransformTimer);
    PROPERTIES(IsDestroyed, QarnGameObject);
    type.property("Active", &Object::Active, &Object::SetActive);
    // Overloaded methods have no single address to register, so lambdas pick the overload here and
    // below. They carry no default arguments either, which is why defaults such as Space::World
    // are passed along.
    type.method(
        "SetPosition",
        [](Object& self, const Vector3& position, Space relativeTo) { self.SetPosition(position, relativeTo); },
        Space::World);
    type.method("SetRotation", [](Object& self, const Quaternion& rotation, Space relativeTo) {
        self.SetRotation(rotation, relativeTo);
    });
    type.method("SetRotation", [](Object& self, const Vector3& dir, const Vector3& up) { self.SetRotation(dir, up); });
    type.method("SetScale", [](Object& self, float scale, Space relativeTo) { self.SetScale(scale, relativeTo); });
    type.method("SetScale",
                [](Object& self, const Vector3& scale, Space relativeTo) { self.SetScale(scale, relativeTo); });
    type.method(
        "AttachChild",
        [](Object& self, engine::Transform* child, const Vector3& position, const Quaternion& rotation,
           const Vector3& scale) { self.AttachChild(child, position, rotation, scale); },
        Vector3(), Quaternion(), Vector3(1));
    // Scripts get only the overloads for a Transform; those for another TransformObject are left
    // to C++ callers.
    type.method("DetachChild", [](Object& self, engine::Transform* child) { self.DetachChild(child); });
    type.method("RotateTo",
                [](Object& self, const Quaternion& rotation, float time) { self.RotateTo(rotation, time); });
    type.method("ScaleTo", [](Object& self, const Vector3& scale, float time) { self.ScaleTo(scale, time); });
    type.method("ScaleTo", [](Object& self, float scale, float time) { self.ScaleTo(scale, time); });
}

}  // namespace Framework
