// The place and size of a rectangle, tied to the rectangle of its parent.
#pragma once

#include "base/geometry.h"
#include "engine/transform.h"

namespace engine {

enum class Axis { Horizontal, Vertical };

// All positions and sizes here are one state seen in several ways: each setter keeps the anchors and the pivot, unless
// it sets them, and whatever is read afterwards fits. A parent that is no rectangle counts as one without size.
class RectTransform : public Transform {
public:
    // The part of the parent's rectangle that its corners are tied to, from (0, 0) to (1, 1). Where the two are apart,
    // it grows with its parent.
    const base::Vector2& AnchorMin() const { return anchorMin_; }
    const base::Vector2& AnchorMax() const { return anchorMax_; }
    void SetAnchorMin(const base::Vector2& anchor) { Set(anchorMin_, anchor); }
    void SetAnchorMax(const base::Vector2& anchor) { Set(anchorMax_, anchor); }
    // The point of its own rectangle that stands at its position, about which it turns and grows.
    const base::Vector2& Pivot() const { return pivot_; }
    void SetPivot(const base::Vector2& pivot) { Set(pivot_, pivot); }

    // The pivot's place, from the place that it has between the anchors.
    const base::Vector2& AnchoredPosition() const { return anchoredPosition_; }
    void SetAnchoredPosition(const base::Vector2& position) { Set(anchoredPosition_, position); }
    base::Vector3 AnchoredPosition3D() const { return {anchoredPosition_, LocalPosition().z}; }
    void SetAnchoredPosition3D(const base::Vector3& position);
    // How much larger it is than the part between its anchors.
    const base::Vector2& SizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(const base::Vector2& delta) { Set(sizeDelta_, delta); }
    // Its lower left corner from the lower anchor, its upper right corner from the upper one.
    base::Vector2 OffsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
    base::Vector2 OffsetMax() const { return anchoredPosition_ + sizeDelta_ * (base::Vector2(1) - pivot_); }
    void SetOffsetMin(const base::Vector2& offset);
    void SetOffsetMax(const base::Vector2& offset);

    const base::Vector2& Size() const { return size_; }
    void SetSize(const base::Vector2& size);
    void SetSize(Axis axis, float size);
    // In its own space, where the pivot is at (0, 0).
    base::Rect GetRect() const;
    std::array<base::Vector3, 4> WorldCorners() const;  // clockwise from the lower left one
    base::Rect RectIn(const Transform& other) const;    // around it in another's space, whatever the scale above both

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
    // What comes of it.
    base::Vector2 size_{100, 100};
    base::Vector2 corner_{-50, -50};
    base::Ref<Transform> parent_;  // that may arrange it, until it finds another one
};

}  // namespace engine
