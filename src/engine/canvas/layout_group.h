// Arrange the rectangles directly below them, one beside the other.
#pragma once

#include "engine/canvas/layout.h"
#include "engine/canvas/text.h"

namespace engine {

struct RectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const RectOffset&) const = default;
};

class LayoutGroup : public LayoutController, public LayoutSource {
public:
    LayoutSetting<RectOffset> padding = RectOffset();  // kept free at its sides
    LayoutSetting<TextAnchor> childAlignment = TextAnchor::UpperLeft;

    float MinSize(Axis axis) const override { return Needs(axis).min; }
    float PreferredSize(Axis axis) const override { return Needs(axis).preferred; }
    float FlexibleSize(Axis axis) const override { return Needs(axis).flexible; }

protected:
    virtual LayoutSize Needs(Axis axis) const = 0;

    RectTransform& Own() const { return dynamic_cast<RectTransform&>(GetTransform()); }
    std::vector<RectTransform*> Children() const;  // that take part
    float PaddingAlong(Axis axis) const;
    // Where something as long as that begins, from the left or upper side.
    float StartOf(Axis axis, float length) const;
    float AlignmentAlong(Axis axis) const;  // 0 to 1
    static void Place(RectTransform& child, Axis axis, float start);
};

class LinearLayoutGroup : public LayoutGroup {
public:
    LayoutSetting<float> spacing = 0;
    // Whether it sets their sizes, or leaves them as they are.
    LayoutSetting<bool> childControlWidth = true, childControlHeight = true;
    // Whether they share all that is left over.
    LayoutSetting<bool> childForceExpandWidth = true, childForceExpandHeight = true;

    void Arrange(Axis axis) override;

protected:
    explicit LinearLayoutGroup(Axis along) : along_(along) {}
    LayoutSize Needs(Axis axis) const override;

private:
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? childControlWidth : childControlHeight; }
    LayoutSize SizeOfChild(const RectTransform& child, Axis axis) const;
    void ArrangeInRow(Axis axis);
    void ArrangeAcross(Axis axis);

    Axis along_;
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
public:
    HorizontalLayoutGroup() : LinearLayoutGroup(Axis::Horizontal) {}
};

class VerticalLayoutGroup : public LinearLayoutGroup {
public:
    VerticalLayoutGroup() : LinearLayoutGroup(Axis::Vertical) {}
};

// Rows and columns of equal cells.
class GridLayoutGroup : public LayoutGroup {
public:
    enum class Corner { UpperLeft, UpperRight, LowerLeft, LowerRight };
    enum class Constraint { Flexible, FixedColumnCount, FixedRowCount };

    LayoutSetting<base::Vector2> cellSize = base::Vector2(100, 100);
    LayoutSetting<base::Vector2> spacing = base::Vector2(0, 0);
    LayoutSetting<Corner> startCorner = Corner::UpperLeft;
    LayoutSetting<Axis> startAxis = Axis::Horizontal;  // along which it goes on first
    LayoutSetting<Constraint> constraint = Constraint::Flexible;
    LayoutSetting<int> constraintCount = 2;

    void Arrange(Axis axis) override;

protected:
    LayoutSize Needs(Axis axis) const override;

private:
    int CellsThatFit(Axis axis) const;
};

}  // namespace engine
