/*
 * Places a panel beside a target and keeps it on the screen. OnOpen works out the permitted area
 * and hides the panel; OnTick counts down and calls Show, which reads the target from the context,
 * picks a side, moves the panel there and lets ReadjustPos push it back inside the area. OnUpdate
 * closes the panel on a press. Positions are those of a rectangle's pivot, with y growing upwards.
 */
#include "ui/tips.h"

#include "base/text.h"
#include "core/safe_area.h"
#include "engine/graphics/screen.h"
#include "ui/manager.h"

namespace XUI {

using namespace base;
using engine::RectTransform;

namespace {

constexpr int LAYOUT_DELAY = 3;      // in calls of OnTick
constexpr float CENTER_OFFSET = 50;  // the screen's quadrants meet this far to the left of its centre, and above it
constexpr float SCREEN_MARGIN = 20;

struct Side {
    Vector2 anchor;                // point on the target, from {0, 0} at its lower left to {1, 1} at its upper right
    std::optional<Vector2> pivot;  // pivot for the panel; if empty, the panel's pivot stays as it is
};
Side SideOf(XUITips::PosType type) {
    // Indexed by PosType. The pivot mirrors the anchor, so that the panel lies outside the target:
    // for LT, the panel's lower right corner {1, 0} sits on the target's upper left corner {0, 1}.
    static const std::array<Side, 10> SIDES{{
        {{0.5f, 0.5f}, {}},
        {{0, 1}, {{1, 0}}},
        {{0, 0.5f}, {{1, 0.5f}}},
        {{0, 0}, {{1, 1}}},
        {{0.5f, 1}, {{0.5f, 0}}},
        {{0.5f, 0.5f}, {{0.5f, 0.5f}}},
        {{0.5f, 0}, {{0.5f, 1}}},
        {{1, 1}, {{0, 0}}},
        {{1, 0.5f}, {{0, 0.5f}}},
        {{1, 0}, {{0, 1}}},
    }};
    // The type may be any integer from the context; negative ones become huge here and also take
    // this fallback.
    return size_t(type) < SIDES.size() ? SIDES[size_t(type)] : Side{{0, 0}, {}};
}

}  // namespace

void XUITips::OnOpen() {
    const Rect safe = SafeArea::GetSafeArea();  // its y is measured from the upper edge
    // Turns y upwards: with a screen 1000 high and a safe area from 40 to 940 below the upper
    // edge, `bottom` is 60.
    const float bottom = float(engine::Screen::Get().height) - safe.Top();
    screen_ = {safe.x + SCREEN_MARGIN, bottom + SCREEN_MARGIN, safe.width - 2 * SCREEN_MARGIN,
               safe.height - 2 * SCREEN_MARGIN};
    XUIWidget::OnOpen();
    ticksToLayout_ = LAYOUT_DELAY;
    // Zero scale hides the panel but leaves it active until Show restores the scale.
    if (XUIObject()) XUIObject()->GetTransform().SetLocalScale({0, 0, 0});
}

void XUITips::OnTick() {
    XUIWidget::OnTick();
    // Counts 3, 2, 1, 0, so Show runs in the fourth call; the counter then stays at -1 and Show
    // isn't repeated.
    if (ticksToLayout_ >= 0 && ticksToLayout_-- == 0) Show();
}

void XUITips::Show() {
    const Box target = ReadTarget();
    auto& context = *Context();
    auto type = PosType(context.HasIntegerParameter("postype") ? context.GetIntegerParameter("postype") : 0);
    // Without a valid size the panel isn't moved to the target, but it is still shown and kept on
    // the screen.
    if (target.size.x > 0 && target.size.y > 0) {
        if (type == PosType::NONE) type = GetTipsPosType(GetRectPos(type, target));
        ShowTips(type, GetRectPos(type, target));
    }
    if (XUIObject()) XUIObject()->GetTransform().SetLocalScale({1, 1, 1});
    ReadjustPos();
}

XUITips::Box XUITips::ReadTarget() {
    auto context = Context();
    auto number = [&](const char* name) {
        const Text text = context->HasStringParameter(name) ? context->GetStringParameter(name) : Text();
        // Missing or unreadable numbers become -1, which Show rejects as a size.
        return Parse<float>(text).value_or(-1);
    };
    return {
        {number("posX"), number("posY")}, {number("width"), number("height")}, {number("pivotX"), number("pivotY")}};
}

// Returns the world position of the box's corner, side or middle that `type` names.
Vector2 XUITips::GetRectPos(PosType type, const Box& box) {
    const engine::SceneObject* root = XUIManager::XUIRoot();
    const Vector2 scale = root ? Vector2(root->GetTransform().LocalScale()) : Vector2(1);
    // For a box of size {40, 20} with its pivot {0.5, 0.5} at {100, 100}, RT gives {120, 110} at
    // scale 1 and {140, 120} at scale 2.
    return box.position + (SideOf(type).anchor - box.pivot) * box.size * scale;
}

// The side of the target that faces the middle of the screen.
XUITips::PosType XUITips::GetTipsPosType(const Vector2& position) {
    const auto& screen = engine::Screen::Get();
    const int halfWidth = screen.width / 2, halfHeight = screen.height / 2;
    // On a screen of 1920 x 1080 the quadrants meet at {910, 590}, so a target at {300, 200} gets
    // RT.
    const float middleX = float(halfWidth) - CENTER_OFFSET, middleY = float(halfHeight) + CENTER_OFFSET;
    if (position.y <= middleY) return position.x <= middleX ? PosType::RT : PosType::LT;
    return position.x < middleX ? PosType::RB : PosType::LB;
}

void XUITips::ShowTips(PosType type, const Vector2& basePosition) const {
    auto* rect = XUIObject() ? XUIObject()->Get<RectTransform>() : nullptr;
    if (!rect) return;
    if (auto pivot = SideOf(type).pivot) rect->SetPivot(*pivot);
    rect->SetPosition(Vector3(basePosition, 0));
}

void XUITips::ReadjustPos() const {
    auto* rect = XUIObject() ? XUIObject()->Get<RectTransform>() : nullptr;
    if (!rect) return;
    const Box box{Vector2(rect->Position()), rect->Size(), rect->Pivot()};
    const Vector2 leftTop = GetRectPos(PosType::LT, box), rightBottom = GetRectPos(PosType::RB, box);
    // Puts the pivot on the panel's own edge and then that edge on the screen's: a panel 200 wide
    // that reaches 1950 where 1900 is the limit ends up from 1700 to 1900. The other axis keeps
    // its values.
    auto keepAt = [&](int axis, float pivotOnAxis, float edge) {
        Vector2 pivot = rect->Pivot();
        Vector3 position(Vector2(rect->Position()), 0);
        pivot[axis] = pivotOnAxis;
        position[axis] = edge;
        rect->SetPivot(pivot);
        rect->SetPosition(position);
    };
    // All four checks use the corners measured above. If the panel is too large for the area, the
    // later checks win, so its right and lower edges are the ones that fit.
    if (leftTop.x <= screen_.x) keepAt(0, 0, screen_.x);
    if (leftTop.y >= screen_.Top()) keepAt(1, 1, screen_.Top());
    if (rightBottom.x >= screen_.Right()) keepAt(0, 1, screen_.Right());
    if (rightBottom.y <= screen_.y) keepAt(1, 0, screen_.y);
}

void XUITips::OnUpdate() {
    XUIWidget::OnUpdate();
    if (TouchObject && CheckClick(TouchObject.Get()) == 1) return;
    if (CheckClick(XUIObject()) >= 0) Close();
}

void XUITips::OnClose() {
    TouchObject = nullptr;
    XUIWidget::OnClose();
}

DESCRIBE(XUITips::PosType, "XUI.XUITips.PosType") {
    VALUES(NONE, LT, LM, LB, MT, MM, MB, RT, RM, RB);
}

DESCRIBE(XUITips, "XUI.XUITips") {
    type.base<XUIWidget>();
    type.property(
        "TouchObject", [](const XUITips& self) { return self.TouchObject; },
        [](XUITips& self, base::Ref<engine::SceneObject> object) { self.TouchObject = std::move(object); });
}

}  // namespace XUI
