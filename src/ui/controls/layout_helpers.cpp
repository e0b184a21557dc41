/*
 * Limits the preferred size of layout elements and refits grids when the width of a watched
 * rectangle changes. An enabled element computes its limited size before each layout pass and
 * marks itself as changed when the result differs from the last one. The grid components share one
 * polling OnUpdate, which hands a new width to the Fit of the concrete class: one makes its own
 * rectangle as wide as whole cells, the other changes the cells. Both leave the grid alone and log
 * a warning if it is missing or has another constraint than they need.
 */
#include "ui/controls/layout_helpers.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::Axis;
using engine::DescribeMember;
using engine::GridLayoutGroup;

// Scene templates use the names that begin with "m_".
DESCRIBE(XUILayoutElement, "XUI.XUILayoutElement") {
    using Self = XUILayoutElement;
    type.base<engine::LayoutElement>();
    type.field("m_IsByChild", &Self::byChild).field("m_ContentLayout", &Self::contentLayout);
    DescribeMember(type, "m_IsMaxWidth", &Self::isMaxWidth);
    DescribeMember(type, "m_IsMaxHeight", &Self::isMaxHeight);
    DescribeMember(type, "m_MaxWidth", &Self::maxWidth);
    DescribeMember(type, "m_MaxHeight", &Self::maxHeight);
    type.field("m_MaxWidthParent", &Self::maxWidthParent).field("m_MaxHeightParent", &Self::maxHeightParent);
    type.field("m_PaddingWidth", &Self::paddingWidth).field("m_PaddingHeight", &Self::paddingHeight);
    MEMBERS(Update);
    type.property(
        "ByChild", [](const Self& self) { return self.byChild; }, [](Self& self, bool is) { self.byChild = is; });
    type.property(
        "maxWidth", [](const Self& self) { return float(self.maxWidth); },
        [](Self& self, float width) { self.maxWidth = width; });
    type.property(
        "maxHeight", [](const Self& self) { return float(self.maxHeight); },
        [](Self& self, float height) { self.maxHeight = height; });
    // Reading gives the limited size, while writing sets the base value that the limits start
    // from, so a script may read back another number than it wrote.
    type.property(
        "preferredWidth", [](const Self& self) { return self.PreferredSize(Axis::Horizontal); },
        [](Self& self, float width) { self.preferredWidth = width; });
    type.property(
        "preferredHeight", [](const Self& self) { return self.PreferredSize(Axis::Vertical); },
        [](Self& self, float height) { self.preferredHeight = height; });
}

DESCRIBE(XUIGridFitter, "XUI.XUIGridFitter") {
    type.base<engine::Component>();
    MEMBERS(RectTransformTarget, GridBind);
}
DESCRIBE(XUIGridFixPadding, "XUI.XUIGridFixPadding") {
    type.base<XUIGridFitter>();
    MEMBERS(minPaddingX);
}
DESCRIBE(XUIGridFixWidth, "XUI.XUIGridFixWidth") {
    type.base<XUIGridFitter>();
}

// Applies the limits one after the other. Example: with maxWidth 300, a parent 280 wide and
// paddingWidth -20, the size goes from 300 to 260; a text that prefers 120 lowers it to 120, one
// that prefers 400 leaves 260.
float XUILayoutElement::PreferredSize(Axis axis) const {
    const bool isWidth = axis == Axis::Horizontal;
    float size = LayoutElement::PreferredSize(axis);
    if (!(isWidth ? isMaxWidth : isMaxHeight)) return size;
    // A size of zero or less counts as not set, so the next limit replaces it even though it is
    // larger.
    auto limit = [&size](float most) {
        if (size <= 0 || most < size) size = most;
    };
    // This replaces the base size instead of limiting it: preferredWidth 100 with maxWidth 300
    // starts at 300. The default of -1 keeps the base size.
    if (const float most = isWidth ? maxWidth : maxHeight; most > 0) size = most;
    if (const auto& parent = isWidth ? maxWidthParent : maxHeightParent)
        limit(parent->Size()[int(axis)] + (isWidth ? paddingWidth : paddingHeight));
    if (contentLayout) limit(isWidth ? contentLayout->PreferredWidth() : contentLayout->PreferredHeight());
    return size;
}

// The objects that limit the size may stand anywhere, so their changes have to be polled before each layout pass.
void XUILayoutElement::OnEnable() {
    LayoutElement::OnEnable();
    engine::Layout::BeforeLayout().Add({this, &XUILayoutElement::Compare});
}
void XUILayoutElement::OnDisable() {
    engine::Layout::BeforeLayout().Remove({this, &XUILayoutElement::Compare});
    LayoutElement::OnDisable();
}
void XUILayoutElement::Compare() {
    const Vector2 needs(PreferredSize(Axis::Horizontal), PreferredSize(Axis::Vertical));
    // The exchange stores the new size in the same step, so one change marks the layout once and
    // not before every pass.
    if (std::exchange(asked_, needs) != needs) engine::Layout::MarkChanged(GetTransform());
}

void XUILayoutElement::Update() {
    // Polled, so that a child added later counts as well. Nothing here enables the element again
    // when the child goes.
    if (byChild && GetTransform().ChildCount() > 0) SetEnabled(false);
}

void XUIGridFitter::OnUpdate() {
    // width_ starts at 0, so a target without a width causes no Fit. A change to the grid alone
    // doesn't cause one either.
    if (!RectTransformTarget || RectTransformTarget->Size().x == width_) return;
    // Stored before the call, so a grid that Fit rejects gives one warning per new width instead
    // of one per frame.
    width_ = RectTransformTarget->Size().x;
    Fit(width_);
}

void XUIGridFixPadding::Fit(float width) {
    if (!GridBind || GridBind->constraint != GridLayoutGroup::Constraint::Flexible)
        return log::Warning("XUIWarning: XUIGridFixPadding GridBind invalid");
    engine::RectOffset padding = GridBind->padding;
    // Side padding would take room from the cells that are counted below. The top and bottom
    // padding stay.
    padding.left = padding.right = 0;
    GridBind->padding = padding;
    const float cell = Vector2(GridBind->cellSize).x, gap = Vector2(GridBind->spacing).x, step = cell + gap;
    const float room = width - 2 * minPaddingX;
    // Example with cells of 100, gaps of 10 and minPaddingX 10: a width of 340 leaves room for
    // 320, which holds 2 steps of 110, and a third cell ends exactly at 320, so 320 is used. A
    // width of 330 leaves 310; the third cell doesn't fit, and 2 * 110 - 10 = 210 remains. The
    // check of step prevents a division by zero.
    const float cells = step > 0 ? std::trunc(room / step) : 0;
    float used = cell;
    if (cells >= 2) {
        used = cells * step + cell;  // tries one cell more, because the last one needs no gap behind it
        if (used > room) used = cells * step - gap;
    }
    if (auto* own = dynamic_cast<engine::RectTransform*>(&GetTransform())) own->SetSize(Axis::Horizontal, used);
}

void XUIGridFixWidth::Fit(float width) {
    if (!GridBind || GridBind->constraint != GridLayoutGroup::Constraint::FixedColumnCount)
        return log::Warning("XUIWarning: XUIGridFixWidth GridBind invalid");
    // At least one column, because the count is a divisor below.
    const auto columns = float(std::max(int(GridBind->constraintCount), 1));
    const float room = width - float(GridBind->padding->left + GridBind->padding->right);
    const Vector2 cell = GridBind->cellSize, gap = GridBind->spacing;
    // Only the width changes. Example: a target of 430 with padding of 10 on both sides leaves
    // 410; four columns have three gaps of 10, so each cell gets (410 - 30) / 4 = 95.
    GridBind->cellSize = Vector2((room - gap.x * (columns - 1)) / columns, cell.y);
}

}  // namespace XUI
