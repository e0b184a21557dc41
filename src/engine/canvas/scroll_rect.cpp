/*
 * Scrolling comes down to writing the content's anchored position, whether the cause is a drag,
 * the wheel, a scroll bar, a script or the speed left after a swipe. The pointer handlers move the
 * content directly. OnFollow then takes over changes of the scroll bars, measures the speed of a
 * drag or glides on, and finally updates the bars and tells the listeners. Gap measures how far
 * the content is past its limits, and dragging, wheel and gliding each decide what to do with
 * that.
 */
#include "engine/canvas/scroll_rect.h"

#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

DESCRIBE(ScrollRect::MovementType, "ScrollRect.MovementType") {
    VALUES(Unrestricted, Elastic, Clamped);
}

DESCRIBE(ScrollRect, "ScrollRect") {
    using Self = ScrollRect;
    type.base<Component>();
    MEMBERS(content, viewport, horizontal, vertical, movementType, elasticity, inertia, decelerationRate,
            scrollSensitivity, horizontalScrollbar, verticalScrollbar, onValueChanged, StopMovement);
    type.property("velocity", &Self::Velocity, &Self::SetVelocity);
    type.property(
        "normalizedPosition", [](const Self& self) { return self.NormalizedPosition(); },
        [](Self& self, const Vector2& position) { self.SetNormalizedPosition(position); });
    type.property(
        "horizontalNormalizedPosition", [](const Self& self) { return self.NormalizedPosition(Axis::Horizontal); },
        [](Self& self, float position) { self.SetNormalizedPosition(Axis::Horizontal, position); });
    type.property(
        "verticalNormalizedPosition", [](const Self& self) { return self.NormalizedPosition(Axis::Vertical); },
        [](Self& self, float position) { self.SetNormalizedPosition(Axis::Vertical, position); });
}

void ScrollRect::OnAttach() {
    // Window casts this object's transform to a RectTransform by reference, which would throw for
    // another kind.
    GetObject().GetOrAdd<RectTransform>();
}

// Positions

RectTransform& ScrollRect::Window() const {
    return viewport ? *viewport : dynamic_cast<RectTransform&>(GetTransform());
}

Vector2 ScrollRect::NormalizedPosition() const {
    if (!content) return {};
    const Rect window = Window().GetRect(), inside = ContentInWindow();
    // A content of 300 that starts 50 before a window of 100 hides 200, so its position is 50 /
    // 200 = 0.25. A content that fits hides nothing and counts as 1 if it starts before the
    // window, otherwise as 0.
    const Vector2 hidden = inside.Size() - window.Size(), left = window.Position() - inside.Position();
    Vector2 position;
    for (int axis : {0, 1}) position[axis] = hidden[axis] > 0 ? left[axis] / hidden[axis] : float(left[axis] > 0);
    return position;
}

void ScrollRect::SetNormalizedPosition(const Vector2& position) {
    SetNormalizedPosition(Axis::Horizontal, position.x);
    SetNormalizedPosition(Axis::Vertical, position.y);
}

void ScrollRect::SetNormalizedPosition(Axis which, float position) {
    if (!content) return;
    const int axis = int(which);
    const Rect window = Window().GetRect(), inside = ContentInWindow();
    const float hidden = std::max(inside.Size()[axis] - window.Size()[axis], 0.0f);
    const float shift = window.Position()[axis] - position * hidden - inside.Position()[axis];
    // A position that isn't finite is ignored, such as row / (rows - 1) in a list with a single row.
    if (std::abs(shift) < 0.01f || !std::isfinite(shift)) return;
    Vector2 place = content->AnchoredPosition();
    place[axis] += shift;
    content->SetAnchoredPosition(place);
    // Otherwise the glide would carry the content away from the place just set.
    velocity_[axis] = 0;
}

// The sign is the direction to go: a content that would start 20 to the right of the window's left
// edge has a gap of -20. An axis that is switched off has none.
Vector2 ScrollRect::Gap(const Vector2& movement) const {
    if (movementType == MovementType::Unrestricted) return {};
    const Rect window = Window().GetRect(), inside = ContentInWindow();
    Vector2 gap;
    for (int axis : {0, 1}) {
        if (!(axis == 0 ? horizontal : vertical)) continue;
        float min = inside.Position()[axis] + movement[axis], max = min + inside.Size()[axis];
        const float windowMin = window.Position()[axis], windowMax = windowMin + window.Size()[axis];
        // A content smaller than the window stays at the side that its pivot is on.
        const float spare = std::max(windowMax - windowMin - (max - min), 0.0f);
        // With a window of 100, a content of 60 and a pivot of 0.25, this adds 10 before and 30
        // after the content, which rests with those margins. The widened content is at least as
        // long as the window, so at most one of the two tests below holds.
        min -= spare * content->Pivot()[axis];
        max += spare * (1 - content->Pivot()[axis]);
        if (min > windowMin) gap[axis] = windowMin - min;
        if (max < windowMax) gap[axis] = windowMax - max;
    }
    return gap;
}

void ScrollRect::MoveTo(Vector2 position) {
    const Vector2 present = content->AnchoredPosition();
    if (!horizontal) position.x = present.x;
    if (!vertical) position.y = present.y;
    if (position != present) content->SetAnchoredPosition(position);
}

// Scrolling by finger and wheel

void ScrollRect::OnPotentialDrag(PointerEvent& event) {
    constexpr float GLIDE = 100;  // units a second
    // A touch that stops a gliding list isn't meant for what glides under the finger.
    const bool isOnContent = content && event.hit && event.hit.object->GetTransform().IsChildOf(*content);
    if (isOnContent && length(velocity_) > GLIDE) event.mayClick = false;
    StopMovement();
}

void ScrollRect::OnBeginDrag(PointerEvent& event) {
    // Later fingers wait until OnEndDrag begins their drag anew, so the content follows one at a
    // time.
    if (IsDragged() && finger_ != &event) return waiting_.push_back(&event);
    const Camera* camera = event.pressHit.camera.Get();
    const auto point = PointOn(Window(), event.position, camera);
    if (!IsActiveAndEnabled() || !content || !point) return;
    finger_ = &event;
    pointerStart_ = *point;
    contentStart_ = content->AnchoredPosition();
    // The movement that begins the drag counts for the speed: in a slow frame, it may be the whole swipe.
    const Vector2 way = *point - PointOn(Window(), event.position - event.movement, camera).value_or(*point);
    // With the content at 40 and a movement of 12, the last position becomes 28, and MeasureSpeed
    // sees the 12. Axes that are switched off are left out, as MoveTo holds the content there.
    lastPosition_ = contentStart_ - way * Vector2(horizontal, vertical);
}

void ScrollRect::OnDrag(PointerEvent& event) {
    if (finger_ != &event || !content) return;
    const auto point = PointOn(Window(), event.position, event.pressHit.camera.Get());
    if (!point) return;
    Vector2 position = contentStart_ + *point - pointerStart_;
    // Gap expects a movement from where the content is now, not from where the drag began.
    const Vector2 gap = Gap(position - content->AnchoredPosition());
    position += gap;
    if (movementType == MovementType::Elastic)
        for (int axis : {0, 1}) {
            // The farther the content is pulled beyond its end, the less it follows the finger.
            const float size = Window().GetRect().Size()[axis];
            if (gap[axis] == 0 || size <= 0) continue;
            const float pulled = std::abs(gap[axis]);
            // In a window of 100, a pull of 20 moves the content 9.9 beyond its end and a pull of
            // 200 moves it 52.4. The window's size is the limit that it approaches.
            position[axis] -= std::copysign((1 - 1 / (pulled * 0.55f / size + 1)) * size, gap[axis]);
        }
    MoveTo(position);
}

void ScrollRect::OnEndDrag(PointerEvent& event) {
    std::erase(waiting_, &event);
    if (finger_ != &event) return;
    finger_ = nullptr;
    // The last frame can't slow the content down, as nobody knows for how much of it the finger was there.
    const Vector2 before = velocity_;
    if (content) MeasureSpeed(Time::UnscaledDelta());
    if (length(velocity_) < length(before)) velocity_ = before;
    // The list is emptied first, because the first finger that can begin takes the content and
    // OnBeginDrag queues the others again.
    for (const Ref<PointerEvent>& next : std::exchange(waiting_, {}))
        if (next && next->isDragging) OnBeginDrag(*next);
}

void ScrollRect::OnScroll(PointerEvent& event) {
    if (!IsActiveAndEnabled() || !content) return;
    Vector2 movement = -event.scroll * scrollSensitivity;
    // A vertical step also scrolls a horizontal list: -1 at a sensitivity of 20 gives y = 20 and
    // so x = -20, which reveals what is farther right.
    if (horizontal && !vertical && movement.x == 0) movement.x = -movement.y;
    movement += movementType == MovementType::Unrestricted ? Vector2() : Gap(movement);
    MoveTo(content->AnchoredPosition() + movement);
}

// Updates in each frame

void ScrollRect::OnFollow() {
    if (!content) return;
    // The bars come first, as TellMoved overwrites their values and a change by the player would
    // be lost.
    FollowBars();
    if (const float seconds = Time::UnscaledDelta(); seconds > 0) Glide(seconds);
    TellMoved();
}

void ScrollRect::OnDisable() {
    finger_ = nullptr;
    waiting_.clear();
    StopMovement();
}

void ScrollRect::MeasureSpeed(float seconds) {
    const Vector2 position = content->AnchoredPosition();
    // Smooths the speed over several frames: in a frame of 0.02 seconds the new speed weighs 0.2,
    // so a movement of 10 units, or 500 a second, raises a speed of 0 to 100.
    if (inertia && seconds > 0) velocity_ = Lerp(velocity_, (position - lastPosition_) / seconds, seconds * 10);
    lastPosition_ = position;
}

void ScrollRect::Glide(float seconds) {
    if (IsDragged()) return MeasureSpeed(seconds);
    Vector2 position = content->AnchoredPosition();
    const Vector2 gap = Gap({});
    if (gap == Vector2(0) && velocity_ == Vector2(0)) return;
    for (int axis : {0, 1}) {
        float& speed = velocity_[axis];
        if (movementType == MovementType::Elastic && gap[axis] != 0) {
            // A critically damped spring, which doesn't overshoot.
            const float stiffness = 2 / std::max(elasticity, 0.001f), fading = std::exp(-stiffness * seconds);
            // This is the exact solution for the spring, not a step-by-step estimate. With an
            // elasticity of 0.1 the stiffness is 20. For a content at rest 20 beyond its end,
            // after 0.1 seconds, pull is 40 and fading 0.135, which leaves (40 + 20) * 0.135 =
            // 8.1.
            const float pull = (speed - stiffness * gap[axis]) * seconds;
            position[axis] += gap[axis] + (pull - gap[axis]) * fading;
            speed = (speed - stiffness * pull) * fading;
            if (std::abs(speed) < 1) speed = 0;
            // The spring alone would come ever closer without arriving, and Glide could not rest.
            if (speed == 0 && std::abs(gap[axis]) < 0.5f)
                position[axis] = content->AnchoredPosition()[axis] + gap[axis];
        } else if (inertia) {
            // The power makes the loss independent of the frame rate: at 0.135, a speed of 500 is
            // 67.5 after a second.
            speed *= std::pow(decelerationRate, seconds);
            if (std::abs(speed) < 1) speed = 0;
            position[axis] += speed * seconds;
        } else {
            speed = 0;
        }
    }
    if (movementType == MovementType::Clamped) {
        // Without a spring, the whole excess is taken back in the same frame.
        const Vector2 back = Gap(position - content->AnchoredPosition());
        position += back;
        for (int axis : {0, 1})
            if (back[axis] != 0) velocity_[axis] = 0;  // it has come to its end
    }
    MoveTo(position);
}

// A scroll bar whose value isn't the one last shown was moved by the player or a script.
void ScrollRect::FollowBars() {
    for (int axis : {0, 1}) {
        const Ref<Scrollbar>& bar = axis == 0 ? horizontalScrollbar : verticalScrollbar;
        // Until the first TellMoved, the bars don't show this content yet, so their values must
        // not move it.
        if (bar && told_ && bar->Value() != barValues_[axis]) SetNormalizedPosition(Axis(axis), bar->Value());
    }
}

void ScrollRect::TellMoved() {
    const Vector2 position = NormalizedPosition();
    const Vector2 part = Window().GetRect().Size() / max(ContentInWindow().Size(), Vector2(0.01f));
    for (int axis : {0, 1})
        if (const Ref<Scrollbar>& bar = axis == 0 ? horizontalScrollbar : verticalScrollbar) {
            // The handle shrinks while the content is pulled beyond its end.
            const float beyond = std::max({0.0f, -position[axis], position[axis] - 1});
            // At a position of -0.2, a handle of 0.25 shrinks to 0.2. However far the pull, a
            // tenth of the handle is left.
            bar->SetSize(part[axis] * (1 - std::min(beyond, 0.9f)));
            bar->SetValue(position[axis]);
            // Read back because the bar clamps: for a position of 1.2 it holds 1, and a remembered
            // 1.2 would look like a move by the player in the next frame.
            barValues_[axis] = bar->Value();
        }
    if (told_ == position) return;
    const bool isFirst = !told_;
    // Stored before the listeners run, so if one of them moves the content, the next frame reports
    // that too.
    told_ = position;
    if (!isFirst) onValueChanged.CallEach(position);
}

}  // namespace engine
