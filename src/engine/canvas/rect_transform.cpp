/*
 * Works out a rectangle's position and size from its anchors, pivot, size delta and anchored
 * position, relative to the parent's rectangle. Changes to these inputs end in Arrange, which
 * caches the result in size_ and corner_ and tells the children if it is new. SetLocalPosition
 * goes the other way and derives the anchored position.
 */
#include "engine/canvas/rect_transform.h"

#include "engine/canvas/layout.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(Axis, "Axis") {
    VALUES(Horizontal, Vertical);
}

DESCRIBE(RectTransform, "RectTransform") {
    using Self = RectTransform;
    type.base<Transform>();
    type.stored("anchorMin", &Self::AnchorMin, &Self::SetAnchorMin);
    type.stored("anchorMax", &Self::AnchorMax, &Self::SetAnchorMax);
    type.stored("pivot", &Self::Pivot, &Self::SetPivot);
    type.stored("sizeDelta", &Self::SizeDelta, &Self::SetSizeDelta);
    type.stored("anchoredPosition", &Self::AnchoredPosition, &Self::SetAnchoredPosition);
    type.property("anchoredPosition3D", &Self::AnchoredPosition3D, &Self::SetAnchoredPosition3D);
    type.property("offsetMin", &Self::OffsetMin, &Self::SetOffsetMin);
    type.property("offsetMax", &Self::OffsetMax, &Self::SetOffsetMax);
    type.property("rect", &Self::GetRect);
    type.method("SetSizeWithCurrentAnchors", [](Self& self, Axis axis, float size) { self.SetSize(axis, size); });
}

void RectTransform::Set(Vector2& part, const Vector2& value) {
    if (!IsNumber(value)) return;
    part = value;
    Arrange();
}

// The base call is there for z; the second call sets x and y through the anchors and leaves z
// alone.
void RectTransform::SetAnchoredPosition3D(const Vector3& position) {
    Transform::SetLocalPosition(position);
    SetAnchoredPosition(position);
}

// Both setters move one corner and keep the opposite one.
void RectTransform::SetOffsetMin(const Vector2& offset) {
    if (!IsNumber(offset)) return;
    // With a pivot of 0.5 and a shift of 10, the pivot moves by 5 and the size shrinks by 10, so
    // the opposite edge stays.
    const Vector2 shift = offset - OffsetMin();
    anchoredPosition_ += shift * (Vector2(1) - pivot_);
    SetSizeDelta(sizeDelta_ - shift);
}
void RectTransform::SetOffsetMax(const Vector2& offset) {
    if (!IsNumber(offset)) return;
    const Vector2 shift = offset - OffsetMax();
    anchoredPosition_ += shift * pivot_;
    SetSizeDelta(sizeDelta_ + shift);
}

// Reverses the size formula in Arrange: in a parent 200 wide with anchors at 0 and 1, a width of
// 150 needs a delta of -50.
void RectTransform::SetSize(const Vector2& size) {
    SetSizeDelta(size - ParentRect().Size() * (anchorMax_ - anchorMin_));
}
void RectTransform::SetSize(Axis axis, float size) {
    SetSize(axis == Axis::Horizontal ? Vector2(size, size_.y) : Vector2(size_.x, size));
}

Rect RectTransform::GetRect() const {
    return {corner_.x, corner_.y, size_.x, size_.y};
}

// Clockwise from the lower left corner.
std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const Rect rect = GetRect();
    return {TransformPoint({rect.x, rect.y, 0}), TransformPoint({rect.x, rect.Top(), 0}),
            TransformPoint({rect.Right(), rect.Top(), 0}), TransformPoint({rect.Right(), rect.y, 0})};
}

// The upright box around the rectangle: a square of 100 turned by 45 degrees gives about 141. A
// negative size counts by its absolute value.
Rect RectTransform::RectIn(const Transform& other) const {
    const Rect own = GetRect();
    const Bounds whole{Vector3(own.Center(), 0), Vector3(abs(own.Size()) / 2.0f, 0)};
    const Bounds inside = whole.Transformed(LocalTo(other));
    const Vector3 min = inside.Min(), size = inside.Size();
    return {min.x, min.y, size.x, size.y};
}

// The pivot's local position when the anchored position is zero.
static Vector2 Origin(const Rect& parent, const RectTransform& rect) {
    // The pivot also picks the point between the anchors: 0.2 and 0.6 with a pivot of 0.5 give
    // 0.4.
    const Vector2 anchor = rect.AnchorMin() + (rect.AnchorMax() - rect.AnchorMin()) * rect.Pivot();
    return parent.Position() + parent.Size() * anchor;
}

void RectTransform::SetLocalPosition(const Vector3& position) noexcept {
    if (!IsNumber(position)) return;
    // Without this, the next Arrange would undo the move.
    anchoredPosition_ = Vector2(position) - Origin(ParentRect(), *this);
    Transform::SetLocalPosition(position);
}

void RectTransform::OnEnable() {
    parent_ = Parent();
    Layout::MarkChanged(*this);
}
void RectTransform::OnDisable() {
    Layout::MarkChanged(*this);
}

void RectTransform::FollowParent(bool keepSize) {
    // The former parent has lost a child, so its layout changes too.
    if (const Ref<Transform> left = std::exchange(parent_, Parent()); left && left != parent_)
        Layout::MarkChanged(*left);
    Layout::MarkChanged(*this);
    // Keeping the size means a new size delta against the new parent; otherwise the delta stays
    // and the size may change.
    keepSize ? SetSize(Vector2(size_)) : Arrange();
}

Rect RectTransform::ParentRect() const {
    auto* parent = dynamic_cast<const RectTransform*>(Parent());
    return parent ? parent->GetRect() : Rect();
}

void RectTransform::Arrange() {
    const Rect parent = ParentRect();
    const Vector3 position(Origin(parent, *this) + anchoredPosition_, LocalPosition().z);
    // The override would derive the anchored position again, so the base version is called.
    if (position != LocalPosition()) Transform::SetLocalPosition(position);

    const Vector2 size = parent.Size() * (anchorMax_ - anchorMin_) + sizeDelta_;
    // Coordinates count from the pivot: a width of 100 with a pivot of 0.25 runs from -25 to 75.
    const Vector2 corner = -pivot_ * size;
    if (size == size_ && corner == corner_) return;
    // Stored before the children are told, since they read them through ParentRect.
    size_ = size;
    corner_ = corner;
    Layout::MarkChanged(*this);
    TellChildren();
}

}  // namespace engine
