// Layout groups arrange their children in a row, a column or a grid.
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
    LayoutSetting<RectOffset> padding = RectOffset();  // kept free inside its edges
    LayoutSetting<TextAnchor> childAlignment = TextAnchor::UpperLeft;

    float MinSize(Axis axis) const override { return Needs(axis).min; }
    float PreferredSize(Axis axis) const override { return Needs(axis).preferred; }
    float FlexibleSize(Axis axis) const override { return Needs(axis).flexible; }

protected:
    virtual LayoutSize Needs(Axis axis) const = 0;

    RectTransform& Own() const { return dynamic_cast<RectTransform&>(GetTransform()); }
    std::vector<RectTransform*> Children() const;  // those that it arranges
    float PaddingAlong(Axis axis) const;
    // Where content of that length begins, from the left or upper edge.
    float StartOf(Axis axis, float length) const;
    float AlignmentAlong(Axis axis) const;  // 0 to 1
    static void Place(RectTransform& child, Axis axis, float start);
};

class LinearLayoutGroup : public LayoutGroup {
public:
    LayoutSetting<float> spacing = 0;
    // Whether it sets the sizes of its children, or leaves them as they are.
    LayoutSetting<bool> childControlWidth = true, childControlHeight = true;
    // Whether all children share the room that is left over.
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
    LayoutSetting<Axis> startAxis = Axis::Horizontal;  // along which cells are filled first
    LayoutSetting<Constraint> constraint = Constraint::Flexible;
    LayoutSetting<int> constraintCount = 2;

    void Arrange(Axis axis) override;

protected:
    LayoutSize Needs(Axis axis) const override;

private:
    int CellsThatFit(Axis axis) const;
};

}  // namespace engine
