/*
 * Keeps the tree of transforms and works out their placement in the world. Setters change the
 * local values and call MarkMoved, which marks the transform and those below it; Place later
 * rebuilds the cached matrix from the parent's placement and clears the mark. An animation pose
 * can still have values waiting for a transform, so the setters and Place call Settled before they
 * use the local fields. SetParent moves a transform with Detach and Attach, which keep the parent,
 * the lists of siblings and the world's treeVersion in step.
 */
#include "engine/transform.h"

#include "engine/animation/pose.h"
#include "engine/world.h"

namespace engine {

using namespace base;

// Only the local values are registered as stored. The world values are worked out from them and
// the parents, and the world scale has no setter.
DESCRIBE(Transform, "Transform") {
    type.base<Component>();
    type.stored("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition);
    type.stored("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation);
    type.stored("localScale", &Transform::LocalScale, &Transform::SetLocalScale);
    MEMBERS(SetSiblingIndex, IsChildOf, Find, TransformPoint, InverseTransformPoint, TransformDirection,
            InverseTransformDirection);
    type.property("localEulerAngles", &Transform::LocalEuler, &Transform::SetLocalEuler);
    type.property("position", &Transform::Position, &Transform::SetPosition);
    type.property("rotation", &Transform::Rotation, &Transform::SetRotation);
    type.property("eulerAngles", &Transform::Euler, &Transform::SetEuler);
    type.property("scale", &Transform::Scale);
    type.property("right", &Transform::Right).property("up", &Transform::Up);
    type.property("forward", &Transform::Forward, &Transform::SetForward);
    type.property("parent", &Transform::Parent, [](Transform& self, Transform* parent) { self.SetParent(parent); });
    type.property("root", &Transform::Root);
    type.property("childCount", &Transform::ChildCount);
    type.method("SetParent", &Transform::SetParent, true);
    type.method("GetChild", &Transform::Child);
    type.method("GetSiblingIndex", &Transform::SiblingIndex);
    type.method("LookAt", &Transform::LookAt, UP);
    type.method("Rotate", &Transform::Rotate, false).method("Translate", &Transform::Translate, false);
}

// The tree

Transform& Transform::Root() {
    Transform* at = this;
    while (at->parent_) at = at->parent_;
    return *at;
}

Transform& Transform::Child(int index) const {
    if (index >= 0 && index < ChildCount()) return *children_[index];
    throw std::out_of_range(Path() + " has " + std::to_string(ChildCount()) + " children, none at " +
                            std::to_string(index));
}

// A transform counts as its own child here, which LocalTo relies on.
bool Transform::IsChildOf(const Transform& ancestor) const {
    for (const Transform* at = this; at; at = at->parent_)
        if (at == &ancestor) return true;
    return false;
}

void Transform::SetParent(Transform* parent, bool keepWorldPlacement) {
    if (parent == parent_ || !IsAlive() || GetObject().ending_) return;
    // Checked before anything changes, so a refusal leaves the tree as it was.
    RefuseBelow(parent);
    // A copy, taken while the old parent still applies; StandAs needs it after the move.
    const Placement world = World();
    Detach();
    // Has to stand between Detach and Attach. Siblings() chooses between templates and roots by
    // this flag: Detach must find the old list, Attach the new one.
    GetObject().isTemplate_ = false;
    Attach(parent);
    FollowParent(keepWorldPlacement);
    MarkMoved();
    if (keepWorldPlacement) StandAs(world);
    GetObject().FollowTree();
}

// The greatest depth of a tree. It is limited because most functions that go through a tree are recursive.
constexpr int MOST_LEVELS = 1000;

static int LevelsOf(const Transform& top) {
    int below = 0;
    for (const Transform* child : top.Children()) below = std::max(below, LevelsOf(*child));
    return below + 1;
}

void Transform::RefuseBelow(const Transform* parent) const {
    if (!parent) return;
    // Starts with the height of this subtree and gains one for each transform above it: 3 levels
    // below a parent that has 2 ancestors make 6. The same walk finds a cycle if it meets this
    // transform.
    int levels = LevelsOf(*this);
    for (const Transform* at = parent; at; at = at->parent_, ++levels)
        if (at == this)
            throw std::invalid_argument(Path() + " can't stand below " + (parent == this ? "itself" : parent->Path()));
    if (levels > MOST_LEVELS) throw std::length_error(Name() + " would stand too deep below " + parent->Name());
}

std::vector<Transform*>& Transform::Siblings() const {
    if (parent_) return parent_->children_;
    return GetObject().isTemplate_ ? World::Get().templates : World::Get().roots;
}

void Transform::Attach(Transform* parent) {
    parent_ = parent;
    Siblings().push_back(this);
    ++World::Get().treeVersion;
}

void Transform::Detach() {
    // Needs the old parent_, since Siblings() looks there, so parent_ is cleared only afterwards.
    std::erase(Siblings(), this);
    parent_ = nullptr;
    ++World::Get().treeVersion;
}

int Transform::SiblingIndex() const {
    auto& siblings = Siblings();
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    std::erase(siblings, this);
    // The index counts without this transform, which has just been taken out. Among 4 siblings, 9
    // becomes 3, the end, and -1 becomes 0.
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
    ++World::Get().treeVersion;
    FollowParent(false);
}

// "Crown/Top" asks each child named "Crown" for "Top" until one has it, so several children may
// share a name. An empty path looks for a child with an empty name, not for this transform.
Transform* Transform::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    for (Transform* child : children_) {
        if (child->Name() != path.substr(0, slash)) continue;
        if (slash == path.npos) return child;
        if (Transform* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

// Goes depth first: a match far below the first child comes before a second child that has the
// name itself.
Transform* Transform::FindDeep(std::string_view name) const {
    for (Transform* child : children_) {
        if (child->Name() == name) return child;
        if (Transform* found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

std::string Transform::Path() const {
    return parent_ ? parent_->Path() + "/" + Name() : Name();
}

// Puts this transform in the exact place of the other one: the same position among the siblings,
// the same children and local values.
void Transform::TakeOver(Transform& replaced) {
    parent_ = replaced.parent_;
    std::replace(Siblings().begin(), Siblings().end(), &replaced, this);
    children_ = std::exchange(replaced.children_, {});
    for (Transform* child : children_) {
        child->parent_ = this;
        child->MarkMoved();
    }
    SetLocalPosition(replaced.LocalPosition());
    localRotation_ = replaced.localRotation_;
    localScale_ = replaced.localScale_;
    // The assignment is meant: the flag's address moves over, and if there is one, the flag is
    // raised so that its reader notices the change.
    if ((moveFlag_ = replaced.moveFlag_)) *moveFlag_ = true;
    TellChildren();
}

void Transform::TellChildren() {
    for (Transform* child : children_) child->FollowParent(false);
}

// Placement

// NaN is ignored: most code moves things relative to where they are, so an object would never get rid of it.

void Transform::SetLocalPosition(const Vector3& position) noexcept {
    if (!IsNumber(position)) return;
    // Values waiting in a pose are dealt with first, so that they can't replace the new one
    // afterwards.
    Settled();
    localPosition_ = position;
    MarkMoved();
}
void Transform::SetLocalRotation(const Quaternion& rotation) noexcept {
    const float square = dot(rotation, rotation);
    // Refuses NaN and infinity, and also numbers so large that their square overflows.
    if (!std::isfinite(square)) return;
    Settled();
    // Normalized, since the rounding errors of many small rotations would add up and distort the object. A rotation
    // that is precise enough is kept as it is, so that it still compares equal.
    localRotation_ = std::abs(square - 1) < 1e-6f ? rotation : glm::normalize(rotation);
    MarkMoved();
}
void Transform::SetLocalScale(const Vector3& scale) noexcept {
    if (!IsNumber(scale)) return;
    Settled();
    localScale_ = scale;
    MarkMoved();
}

void Transform::MarkMoved() {
    // Whatever is below a marked transform is marked already, so the walk can stop here. Place
    // keeps this true by asking for the parent's placement before it clears its own mark.
    if (moved_) return;
    moved_ = true;
    if (moveFlag_) *moveFlag_ = true;
    for (Transform* child : children_) child->MarkMoved();
}

void Transform::PlaceLater(Pose& pose) {
    // Values waiting in another pose have to be written before that pose is forgotten.
    if (pose_ != &pose) Settled();  // equal if the pose contains this transform twice, under two paths
    pose_ = &pose;
    MarkMoved();
}

void Transform::Settle() const {
    pose_->PlaceAll();
}

void Transform::Place() const {
    Settled();
    world_.matrix = TRS(localPosition_, localRotation_, localScale_);
    // The rotation is carried along separately, because it can't be read cleanly from a matrix
    // that also contains scales.
    world_.rotation = localRotation_;
    if (parent_) {
        const Placement& above = parent_->World();
        world_.matrix = above.matrix * world_.matrix;
        world_.rotation = above.rotation * localRotation_;
    }
    world_.position = Vector3(world_.matrix[3]);
    // Goes up with each rebuilt placement, so a kept version tells whether a result is out of
    // date.
    ++version_;
    moved_ = false;
}

Vector3 Transform::Scale() const {
    // Takes the rotation out of the world matrix and reads the diagonal: 3 below a parent of scale
    // 2 gives 6. A turned object below an unevenly scaled parent is skewed, and then the diagonal
    // is only an approximation.
    glm::mat3 axes = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(LocalToWorld());
    return {axes[0][0], axes[1][1], axes[2][2]};
}

float Transform::LargestScale() const {
    const Matrix4& matrix = LocalToWorld();
    float square = 0;
    // The length of a column is the world length of a local unit axis. Comparing squares leaves a
    // single root: scales of 2, 1 and 3 give 9, then 3.
    for (int axis = 0; axis < 3; ++axis) square = std::max(square, dot(Vector3(matrix[axis]), Vector3(matrix[axis])));
    return std::sqrt(square);
}

// Leads from the space of `above` into this transform's own. `above` must be this transform, one
// of its ancestors, or null for the world, or the walk would run past the root.
Matrix4 Transform::FromAbove(const Transform* above) const {
    Matrix4 matrix;
    for (const Transform* at = this; at != above; at = at->parent_)
        matrix = matrix * InverseTRS(at->LocalPosition(), at->LocalRotation(), at->LocalScale());
    return matrix;
}

// Goes up only to the nearest common ancestor, so for two siblings the parent's placement never
// enters, nor do its rounding errors. In separate trees `above` becomes null and the way leads
// through the world.
Matrix4 Transform::LocalTo(const Transform& other) const {
    const Transform* above = &other;
    while (above && !IsChildOf(*above)) above = above->parent_;
    Matrix4 matrix;
    for (const Transform* at = this; at != above; at = at->parent_)
        matrix = TRS(at->LocalPosition(), at->LocalRotation(), at->LocalScale()) * matrix;
    return other.FromAbove(above) * matrix;
}

void Transform::SetPosition(const Vector3& position) noexcept {
    SetLocalPosition(parent_ ? parent_->InverseTransformPoint(position) : position);
}
void Transform::SetRotation(const Quaternion& rotation) noexcept {
    // The conjugate of a unit quaternion is its inverse. For 120 degrees below a parent at 90
    // about the same axis, the local rotation is 30.
    SetLocalRotation(parent_ ? glm::conjugate(parent_->Rotation()) * rotation : rotation);
}

void Transform::StandAs(const Placement& world) {
    // Comes first, because the scale is measured along the axes of the new local rotation, read
    // just below.
    SetRotation(world.rotation);
    const Matrix4 toParent = parent_ ? parent_->WorldToLocal() : Matrix4();
    const Vector3 place = base::TransformPoint(toParent, world.position);
    const glm::mat3 turn = glm::mat3_cast(localRotation_);
    // What remains of the wanted matrix without the parent and the rotation is the local scale, on
    // the diagonal: size 6 below a parent of scale 2 gives 3. Skew beside the diagonal can't be
    // expressed and is dropped.
    const glm::mat3 axes = glm::transpose(turn) * glm::mat3(toParent) * glm::mat3(world.matrix);
    // Along an axis that the parent scales to 0, no local value leads to the wanted place or size, so the old one is
    // kept.
    const glm::mat3 above = parent_ ? glm::mat3(parent_->LocalToWorld()) : glm::mat3();
    Vector3 position = localPosition_, scale = localScale_;
    // The position is tested along the parent's axes, but the scale along this transform's own, as
    // turned within the parent.
    for (int axis = 0; axis < 3; ++axis) {
        if (above[axis] != Vector3(0)) position[axis] = place[axis];
        if (above * turn[axis] != Vector3(0)) scale[axis] = axes[axis][axis];
    }
    SetLocalPosition(position);
    SetLocalScale(scale);
}

void Transform::LookAt(const Vector3& point, const Vector3& up) {
    SetRotation(LookRotation(point - Position(), up));
}

void Transform::Rotate(const Vector3& degrees, bool inWorldAxes) {
    // Multiplying from the left turns about the world's axes, from the right about the object's
    // own.
    if (inWorldAxes)
        SetRotation(FromEuler(degrees) * Rotation());
    else
        SetLocalRotation(LocalRotation() * FromEuler(degrees));
}

void Transform::Translate(const Vector3& offset, bool inWorldAxes) {
    SetPosition(Position() + (inWorldAxes ? offset : TransformDirection(offset)));
}

Vector3 Transform::TransformPoint(const Vector3& local) const {
    return base::TransformPoint(LocalToWorld(), local);
}
Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
    return base::TransformPoint(WorldToLocal(), world);
}
Vector3 Transform::InverseTransformDirection(const Vector3& world) const {
    // Undoes the rotation only, so scales don't change the length.
    return glm::conjugate(Rotation()) * world;
}

}  // namespace engine
