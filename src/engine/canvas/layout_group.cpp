/*
 * Arranges the children of an object in a row, a column or a grid. The groups share the choice of
 * children, the padding and the alignment, and put each child in place by its distance from the
 * left or upper edge. Needs computes how much room a group wants from its children or cells, while
 * Arrange divides the room it really has. Both are asked for one axis at a time, and the widths
 * have to be set first, since the grid derives its rows from them.
 */
#include "engine/canvas/layout_group.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(RectOffset, "RectOffset") {
    type.constructor<>();
    MEMBERS(left, right, top, bottom);
}

DESCRIBE(LayoutGroup, "LayoutGroup") {
    type.base<LayoutController>();
    MEMBERS(padding, childAlignment);
}

// The described name differs from the class name, so a lookup by name needs this one.
DESCRIBE(LinearLayoutGroup, "HorizontalOrVerticalLayoutGroup") {
    type.base<LayoutGroup>();
    MEMBERS(spacing, childControlWidth, childControlHeight, childForceExpandWidth, childForceExpandHeight);
}

DESCRIBE(HorizontalLayoutGroup, "HorizontalLayoutGroup") {
    type.base<LinearLayoutGroup>();
}

DESCRIBE(VerticalLayoutGroup, "VerticalLayoutGroup") {
    type.base<LinearLayoutGroup>();
}

DESCRIBE(GridLayoutGroup::Corner, "GridLayoutGroup.Corner") {
    VALUES(UpperLeft, UpperRight, LowerLeft, LowerRight);
}

DESCRIBE(GridLayoutGroup::Constraint, "GridLayoutGroup.Constraint") {
    VALUES(Flexible, FixedColumnCount, FixedRowCount);
}

DESCRIBE(GridLayoutGroup, "GridLayoutGroup") {
    type.base<LayoutGroup>();
    MEMBERS(cellSize, spacing, startCorner, startAxis, constraint, constraintCount);
}

// What all groups share

std::vector<RectTransform*> LayoutGroup::Children() const {
    std::vector<RectTransform*> children;
    for (Transform* each : GetTransform().Children()) {
        auto* rect = dynamic_cast<RectTransform*>(each);
        // Inactive children take no room and leave no gap.
        if (!rect || !each->GetObject().IsActive()) continue;
        const auto* element = each->GetObject().Get<LayoutElement>();
        // A disabled LayoutElement doesn't exclude its object, even if ignoreLayout is set.
        if (!element || !element->IsEnabled() || !element->ignoreLayout) children.push_back(rect);
    }
    return children;
}

float LayoutGroup::PaddingAlong(Axis axis) const {
    return float(axis == Axis::Horizontal ? padding->left + padding->right : padding->top + padding->bottom);
}

float LayoutGroup::AlignmentAlong(Axis axis) const {
    // The anchors are numbered row by row, three to a row. Anchor 5 gives 5 % 3 = 2 and so 1
    // across, the right edge, and 5 / 3 = 1 and so 0.5 down, the middle. The division has to stay
    // one of integers.
    const int anchor = int(TextAnchor(childAlignment));
    return float(axis == Axis::Horizontal ? anchor % 3 : anchor / 3) / 2;  // NOLINT(bugprone-integer-division)
}

float LayoutGroup::StartOf(Axis axis, float length) const {
    const float before = float(axis == Axis::Horizontal ? padding->left : padding->top);
    // The room left beside the content. With a size of 300, a padding of 10 on each side and a
    // length of 100 it is 180, so centred content starts at 10 + 90 = 100. It is negative if the
    // content is too long, which then sticks out according to the alignment.
    const float left = Own().Size()[int(axis)] - PaddingAlong(axis) - length;
    return before + left * AlignmentAlong(axis);
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float start) {
    const int along = int(axis);
    const float side = axis == Axis::Horizontal ? 0.0f : 1.0f;  // the anchor: the left or upper edge
    // Read before the anchors move, as moving them changes the size; it is restored below.
    const float size = child.Size()[along];
    Vector2 min = child.AnchorMin(), max = child.AnchorMax();
    if (min[along] != side || max[along] != side) {
        min[along] = max[along] = side;
        child.SetAnchorMin(min);
        child.SetAnchorMax(max);
        child.SetSize(axis, size);
    }
    Vector2 position = child.AnchoredPosition();
    const float pivot = child.Pivot()[along];
    // Positions refer to the pivot, and y points up while start counts downwards. With start 10,
    // size 40 and pivot 0.5, this gives 30 across and -30 down.
    position[along] = axis == Axis::Horizontal ? start + size * pivot : -start - size * (1 - pivot);
    if (position != child.AnchoredPosition()) child.SetAnchoredPosition(position);
}

// Rows and columns

LayoutSize LinearLayoutGroup::SizeOfChild(const RectTransform& child, Axis axis) const {
    const float present = child.Size()[int(axis)];
    // A child whose size isn't controlled needs just the size it has.
    LayoutSize size = Controls(axis) ? SizeOf(child, axis) : LayoutSize{present, present, 0};
    const bool expands = axis == Axis::Horizontal ? childForceExpandWidth : childForceExpandHeight;
    // Forced expansion gives a share of at least 1; a larger share of its own is kept.
    if (expands) size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

// Along the group's direction the children's sizes add up; across it the largest child decides.
LayoutSize LinearLayoutGroup::Needs(Axis axis) const {
    LayoutSize all;
    const std::vector<RectTransform*> children = Children();
    for (const RectTransform* child : children) {
        const LayoutSize size = SizeOfChild(*child, axis);
        if (axis == along_) {
            all.min += size.min + spacing;
            all.preferred += size.preferred + spacing;
            all.flexible += size.flexible;
        } else {
            all.min = std::max(all.min, size.min);
            all.preferred = std::max(all.preferred, size.preferred);
            all.flexible = std::max(all.flexible, size.flexible);
        }
    }
    // Each child added a spacing, but there is none after the last, so one is taken off: three
    // children of 50 with spacing 10 and a padding of 20 need 180 + 20 - 10 = 190.
    const float rest = PaddingAlong(axis) - (axis == along_ && !children.empty() ? float(spacing) : 0.0f);
    all.min += rest;
    all.preferred = std::max(all.preferred + rest, all.min);
    return all;
}

void LinearLayoutGroup::Arrange(Axis axis) {
    axis == along_ ? ArrangeInRow(axis) : ArrangeAcross(axis);
}

void LinearLayoutGroup::ArrangeAcross(Axis axis) {
    const float room = Own().Size()[int(axis)] - PaddingAlong(axis);
    for (RectTransform* child : Children()) {
        const LayoutSize size = SizeOfChild(*child, axis);
        // Flexible children fill the room, others stop at their preferred size. In a room of 100,
        // a child with minimum 20 and preferred size 60 gets 60, or 100 if it is flexible.
        const float most = size.flexible > 0 ? std::max(room, size.min) : size.preferred;
        // The upper bound is raised to the minimum, because clamp requires bounds in order. In too
        // little room a child keeps its minimum and sticks out.
        if (Controls(axis)) child->SetSize(axis, std::clamp(room, size.min, std::max(most, size.min)));
        Place(*child, axis, StartOf(axis, child->Size()[int(axis)]));
    }
}

void LinearLayoutGroup::ArrangeInRow(Axis axis) {
    const LayoutSize needs = Needs(axis);
    const float room = Own().Size()[int(axis)];
    // Between their minimum and preferred sizes, all children grow in proportion. Room beyond that goes to the flexible
    // ones.
    const float growth = needs.preferred > needs.min ? InverseLerp(needs.min, needs.preferred, room) : 1.0f;
    const float left = std::max(room - needs.preferred, 0.0f);
    // With flexible children, or too little room, the row takes up the whole room and begins right
    // after the padding. Otherwise it is aligned as a block of its preferred size.
    const bool isFull = needs.flexible > 0 || needs.preferred > room;
    float at = StartOf(axis, (isFull ? room : needs.preferred) - PaddingAlong(axis));
    for (RectTransform* child : Children()) {
        const LayoutSize size = SizeOfChild(*child, axis);
        // If the row needs 100 to 200 and has 150, growth is 0.5, and a child with sizes 20 and 60
        // gets 40.
        float length = Lerp(size.min, size.preferred, growth);
        // The remaining room is divided by share: 90 among shares of 1 and 2 gives 30 and 60.
        if (needs.flexible > 0) length += left * size.flexible / needs.flexible;
        if (Controls(axis)) child->SetSize(axis, length);
        // A child that isn't controlled may be smaller or larger than its slot, and is aligned
        // within it: 60 in a slot of 100, centred, begins 20 later.
        Place(*child, axis, at + (length - child->Size()[int(axis)]) * AlignmentAlong(axis));
        at += length + spacing;
    }
}

// Grids

int GridLayoutGroup::CellsThatFit(Axis axis) const {
    const int along = int(axis);
    const float step = Vector2(cellSize)[along] + Vector2(spacing)[along];
    // One more spacing is added because the last cell has none after it: a room of 320 with cells
    // of 100 and spacing 10 gives 330 / 110 = 3.
    const float room = Own().Size()[along] - PaddingAlong(axis) + Vector2(spacing)[along];
    constexpr float MANY = 1e6f;
    // The small addition keeps rounding from losing a cell that just fits. The limits apply before
    // the conversion, as a float too large for an int has no defined result.
    return step > 0 ? int(std::fmin(std::fmax(room / step + 0.001f, 1.0f), MANY)) : int(MANY);
}

LayoutSize GridLayoutGroup::Needs(Axis axis) const {
    const int count = int(Children().size()), fixed = std::max(int(constraintCount), 1);
    const bool isAcross = axis == Axis::Horizontal;
    // Divides rounding up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows.
    const auto share = [&](int others) { return (count + others - 1) / std::max(others, 1); };
    // Without a constraint, the grid can do with one column but prefers about a square, such as 4
    // columns for 10 children. Its height then follows from the columns that fit its present
    // width.
    int least = 1, preferred = 1;
    if (constraint == Constraint::FixedColumnCount)
        least = preferred = isAcross ? fixed : share(fixed);
    else if (constraint == Constraint::FixedRowCount)
        least = preferred = isAcross ? share(fixed) : fixed;
    else if (isAcross)
        preferred = int(std::ceil(std::sqrt(float(count))));
    else
        least = preferred = share(std::min(CellsThatFit(Axis::Horizontal), std::max(count, 1)));
    const float cell = Vector2(cellSize)[int(axis)], gap = Vector2(spacing)[int(axis)];
    // Padding, the cells and the gaps between them: three cells of 100 with gap 10 and padding 20
    // take 20 + 330 - 10 = 340.
    auto length = [&](int cells) { return PaddingAlong(axis) + (cell + gap) * float(cells) - gap; };
    return {length(least), length(preferred), 0};
}

void GridLayoutGroup::Arrange(Axis axis) {
    const std::vector<RectTransform*> children = Children();
    const int count = int(children.size()), fixed = std::clamp(int(constraintCount), 1, std::max(count, 1));
    // The horizontal turn sets just the widths. Positions wait for the vertical turn, because the
    // lines may depend on the height too.
    if (axis == Axis::Horizontal) {
        for (RectTransform* child : children) child->SetSize(axis, cellSize->x);
        return;
    }
    int columns = CellsThatFit(Axis::Horizontal), rows = CellsThatFit(Axis::Vertical);
    if (constraint == Constraint::FixedColumnCount) {
        columns = fixed;
        rows = (count + columns - 1) / columns;
    } else if (constraint == Constraint::FixedRowCount) {
        rows = fixed;
        columns = (count + rows - 1) / rows;
    }
    const bool rowsFirst = startAxis == Axis::Horizontal;
    // At least 1, also without children, as it is divided by below.
    const int perLine = std::clamp(rowsFirst ? columns : rows, 1, std::max(count, 1));
    const int lines = (count + perLine - 1) / perLine, longest = std::min(perLine, count);
    // Only the columns and rows in use count for the alignment, so a few cells in a wide grid are
    // aligned as a small block.
    const int usedColumns = rowsFirst ? longest : lines, usedRows = rowsFirst ? lines : longest;
    const Vector2 cell = cellSize, gap = spacing, step = cell + gap;
    const Vector2 start(StartOf(Axis::Horizontal, step.x * float(usedColumns) - gap.x),
                        StartOf(Axis::Vertical, step.y * float(usedRows) - gap.y));
    const int corner = int(Corner(startCorner));
    for (int i = 0; i < count; ++i) {
        // With 3 per line and rows first, child 4 gets column 1 and row 1.
        int column = rowsFirst ? i % perLine : i / perLine, row = rowsFirst ? i / perLine : i % perLine;
        // Odd corners are the right ones, and the last two the lower ones. They mirror the order
        // within the used block: of 3 columns, column 0 becomes 2.
        if (corner % 2 == 1) column = usedColumns - 1 - column;
        if (corner / 2 == 1) row = usedRows - 1 - row;
        children[i]->SetSize(Axis::Vertical, cell.y);
        Place(*children[i], Axis::Horizontal, start.x + step.x * float(column));
        Place(*children[i], Axis::Vertical, start.y + step.y * float(row));
    }
}

}  // namespace engine
