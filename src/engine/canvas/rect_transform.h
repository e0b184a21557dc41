// A transform with a size: a rectangle that is anchored to the rectangle of its parent.
#pragma once

#include "base/geometry.h"
#include "engine/transform.h"

namespace engine {

enum class Axis { Horizontal, Vertical };

// Positions, sizes and offsets describe the same rectangle: setting one updates the others, and leaves the anchors and
// the pivot alone. A parent that isn't a RectTransform, or is missing, counts as a rectangle of size 0.
class RectTransform : public Transform {
public:
    // The anchors of this rectangle's lower left and upper right corners: points of the parent's rectangle, which runs
    // from (0, 0) to (1, 1). Along an axis on which the anchors differ, this rectangle grows with its parent.
    const base::Vector2& AnchorMin() const { return anchorMin_; }
    const base::Vector2& AnchorMax() const { return anchorMax_; }
    void SetAnchorMin(const base::Vector2& anchor) { Set(anchorMin_, anchor); }
    void SetAnchorMax(const base::Vector2& anchor) { Set(anchorMax_, anchor); }
    // The point of this rectangle, from (0, 0) to (1, 1), that lies at the transform's position. The rectangle rotates,
    // scales and is resized about this point.
    const base::Vector2& Pivot() const { return pivot_; }
    void SetPivot(const base::Vector2& pivot) { Set(pivot_, pivot); }

    // The pivot's position relative to the area between the anchors: to its lower left corner if the pivot is (0, 0),
    // to its centre if the pivot is (0.5, 0.5), and so on.
    const base::Vector2& AnchoredPosition() const { return anchoredPosition_; }
    void SetAnchoredPosition(const base::Vector2& position) { Set(anchoredPosition_, position); }
    base::Vector3 AnchoredPosition3D() const { return {anchoredPosition_, LocalPosition().z}; }
    void SetAnchoredPosition3D(const base::Vector3& position);
    // How much larger the rectangle is than the area between its anchors.
    const base::Vector2& SizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(const base::Vector2& delta) { Set(sizeDelta_, delta); }
    // The lower left corner relative to AnchorMin, and the upper right corner relative to AnchorMax.
    base::Vector2 OffsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
    base::Vector2 OffsetMax() const { return anchoredPosition_ + sizeDelta_ * (base::Vector2(1) - pivot_); }
    void SetOffsetMin(const base::Vector2& offset);
    void SetOffsetMax(const base::Vector2& offset);

    const base::Vector2& Size() const { return size_; }
    void SetSize(const base::Vector2& size);
    void SetSize(Axis axis, float size);
    // The rectangle in its own space, where the pivot is at (0, 0).
    base::Rect GetRect() const;
    std::array<base::Vector3, 4> WorldCorners() const;  // clockwise from the lower left one
    // The bounding box in the space of another transform. The scale of their common ancestors has no influence.
    base::Rect RectIn(const Transform& other) const;

    void SetLocalPosition(const base::Vector3& position) noexcept override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void FollowParent(bool keepSize) override;

private:
    void Set(base::Vector2& part, const base::Vector2& value);
    base::Rect ParentRect() const;
    void Arrange();

    base::Vector2 anchorMin_{0.5f, 0.5f};
    base::Vector2 anchorMax_{0.5f, 0.5f};
    base::Vector2 pivot_{0.5f, 0.5f};
    base::Vector2 anchoredPosition_{0, 0};
    base::Vector2 sizeDelta_{100, 100};
    // Cached results of the layout.
    base::Vector2 size_{100, 100};
    base::Vector2 corner_{-50, -50};
    base::Ref<Transform> parent_;  // the last known parent, whose layout is updated when this object gets another
};

}  // namespace engine
