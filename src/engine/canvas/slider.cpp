/*
 * Both controls translate between a value and a place along the parent of their handle or bar.
 * Setters end in ShowValue, which places the parts by their anchors, and pointer events go the
 * other way through PlaceOnWay to a setter. A press decides the grip, the offset between finger
 * and handle that the following drag events subtract. Slider keeps its value as set and limits it
 * on reading, while Scrollbar limits it on storing.
 */
#include "engine/canvas/slider.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(SlideDirection, "SlideDirection") {
    VALUES(LeftToRight, RightToLeft, BottomToTop, TopToBottom);
}

DESCRIBE(Slider, "Slider") {
    type.base<Selectable>();
    type.stored("fillRect", &Slider::FillRect, &Slider::SetFillRect);
    type.stored("handleRect", &Slider::HandleRect, &Slider::SetHandleRect);
    type.stored("direction", &Slider::Direction, &Slider::SetDirection);
    type.stored("minValue", &Slider::MinValue, &Slider::SetMinValue);
    type.stored("maxValue", &Slider::MaxValue, &Slider::SetMaxValue);
    type.stored("wholeNumbers", &Slider::WholeNumbers, &Slider::SetWholeNumbers);
    type.stored("value", &Slider::Value, &Slider::SetValue);
    MEMBERS(onValueChanged);
    type.property("normalizedValue", &Slider::NormalizedValue, &Slider::SetNormalizedValue);
}

DESCRIBE(Scrollbar, "Scrollbar") {
    type.base<Selectable>();
    type.stored("handleRect", &Scrollbar::HandleRect, &Scrollbar::SetHandleRect);
    type.stored("direction", &Scrollbar::Direction, &Scrollbar::SetDirection);
    type.stored("size", &Scrollbar::Size, &Scrollbar::SetSize);
    type.stored("value", &Scrollbar::Value, &Scrollbar::SetValue);
    MEMBERS(onValueChanged);
}

namespace {

int AxisOf(SlideDirection direction) {
    // The result is an index into a Vector2: 0 for x, 1 for y. It relies on the two vertical
    // directions being last in the enum.
    return direction >= SlideDirection::BottomToTop;
}
bool IsReversed(SlideDirection direction) {
    return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
}

// Anchors a handle or bar to a section of its parent, whose ends are given from 0 to 1 in the slide direction.
void Stretch(RectTransform& part, SlideDirection direction, float from, float to) {
    // From 0.2 to 0.5 becomes 0.5 to 0.8. The ends also swap, so that the lower one stays the
    // minimum.
    if (IsReversed(direction)) std::tie(from, to) = std::pair(1 - to, 1 - from);
    Vector2 min(0), max(1);
    min[AxisOf(direction)] = from;
    max[AxisOf(direction)] = to;
    part.SetAnchorMin(min);
    part.SetAnchorMax(max);
}

// Where the pointer is along the parent of a handle or bar: from 0 to 1 in the slide direction, and less or more beyond
// its ends. None when the parent has no length.
std::optional<float> PlaceOnWay(const PointerEvent& event, const RectTransform& part, SlideDirection direction) {
    const auto* way = dynamic_cast<const RectTransform*>(part.Parent());
    const auto point = way ? PointOn(*way, event.position, event.pressHit.camera.Get()) : std::nullopt;
    const int axis = AxisOf(direction);
    if (!point || way->GetRect().Size()[axis] <= 0) return std::nullopt;
    // The point is relative to the parent's pivot, so the rectangle's start is subtracted: at 50
    // in a parent from -100 to 100, the place is 150 / 200 = 0.75, or 0.25 if reversed.
    const float place = ((*point)[axis] - way->GetRect().Position()[axis]) / way->GetRect().Size()[axis];
    return IsReversed(direction) ? 1 - place : place;
}

// Of several fingers on a control, the first one moves it until it lets go.
bool IsMovedBy(PointerEvent& event, Ref<PointerEvent>& finger) {
    // Nothing clears the finger when it lets go. It is replaced here once its `dragged` differs
    // from that of the event.
    if (!finger || finger->dragged != event.dragged) finger = &event;
    return finger == &event;
}

bool IsHeld(const PointerEvent& event, const RectTransform& handle) {
    const auto point = PointOn(handle, event.position, event.pressHit.camera.Get());
    return point && handle.GetRect().Contains(*point);
}

}  // namespace

// Slider

float Slider::Value() const {
    // std::clamp needs ordered limits, so a maximum below the minimum counts as the minimum. A
    // value of 5 reads as 1 while the maximum is 1, and as 5 once that is 10.
    const float value = std::clamp(value_, minValue_, std::max(minValue_, maxValue_));
    return wholeNumbers_ ? std::round(value) : value;
}

float Slider::NormalizedValue() const {
    return InverseLerp(minValue_, maxValue_, Value());
}
void Slider::SetNormalizedValue(float value) {
    SetValue(Lerp(minValue_, maxValue_, value));
}

void Slider::OnEnable() {
    Selectable::OnEnable();
    ShowValue();
}

void Slider::ShowValue() {
    const float place = NormalizedValue();
    if (fillRect_) Stretch(*fillRect_, direction_, 0, place);
    if (handleRect_) Stretch(*handleRect_, direction_, place, place);
}

void Slider::TellValue() {
    ShowValue();
    // Compares what Value returns, not what was set: going from 5 to 7 under a maximum of 1 calls
    // nobody. A new limit can move the handle without changing the value, so ShowValue runs in
    // either case.
    if (const float value = Value(); std::exchange(told_, value) != value) onValueChanged.CallEach(value);
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsMovedBy(event, finger_)) return;
    grip_ = 0;
    // A held handle doesn't jump to the finger: pressed at 0.55 with the value at 0.5, the grip is
    // 0.05, and dragging to 0.75 gives 0.7. A press elsewhere brings the handle to the finger with
    // a grip of 0.
    if (handleRect_ && IsHeld(event, *handleRect_))
        grip_ = PlaceOnWay(event, *handleRect_, direction_).value_or(0) - NormalizedValue();
    else
        Follow(event);
}

void Slider::OnDrag(PointerEvent& event) {
    Follow(event);
}

void Slider::Follow(PointerEvent& event) {
    const RectTransform* part = handleRect_ ? handleRect_.Get() : fillRect_.Get();
    if (!MayUse() || !part || !IsMovedBy(event, finger_)) return;
    if (const auto place = PlaceOnWay(event, *part, direction_)) SetNormalizedValue(*place - grip_);
}

// Scrollbar

void Scrollbar::SetValue(float value) {
    // ScrollRect passes positions below 0 or above 1 while its content is pulled beyond the end.
    Change(value_, Clamp01(value), [this] {
        ShowValue();
        onValueChanged.CallEach(value_);
    });
}

void Scrollbar::SetSize(float size) {
    Change(size_, Clamp01(size), &Scrollbar::ShowValue, this);
}

void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    ShowValue();
}

void Scrollbar::ShowValue() {
    // The handle's start moves over the part of the bar that the handle leaves free: with a size
    // of 0.2, a value of 0.5 covers 0.4 to 0.6 and a value of 1 covers 0.8 to 1.
    const float start = value_ * (1 - size_);
    if (handleRect_) Stretch(*handleRect_, direction_, start, start + size_);
}

void Scrollbar::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!handleRect_ || !IsMovedBy(event, finger_)) return;
    // Here the grip counts from the handle's start, so half the size centres the handle on a
    // finger that presses beside it.
    grip_ = size_ / 2;
    if (IsHeld(event, *handleRect_))
        grip_ = PlaceOnWay(event, *handleRect_, direction_).value_or(0) - value_ * (1 - size_);
    else
        OnDrag(event);
}

void Scrollbar::OnDrag(PointerEvent& event) {
    // A handle that fills the bar has no room to move, and the division below would be by 0.
    if (!MayUse() || !handleRect_ || size_ >= 1 || !IsMovedBy(event, finger_)) return;
    // The reverse of ShowValue: with a size of 0.2 and a grip of 0.1, a finger at 0.7 gives 0.6 /
    // 0.8 = 0.75.
    if (const auto place = PlaceOnWay(event, *handleRect_, direction_)) SetValue((*place - grip_) / (1 - size_));
}

}  // namespace engine
