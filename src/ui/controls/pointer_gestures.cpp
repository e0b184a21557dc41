/*
 * Turns pointer events and polled touches into script callbacks for presses, clicks, drags, wheel
 * movement and pinches, and passes drags and wheel movement on to an optional scroll view. The
 * event handlers share their flags with OnUpdate, which looks for a second finger in each frame. A
 * pinch takes precedence: it cancels a running drag and blocks new ones. A drag, or a pinch that
 * moved far enough, also keeps the release from counting as a click.
 */
#include "ui/controls/pointer_gestures.h"

#include "engine/graphics/screen.h"
#include "engine/input.h"

namespace XUI {

using namespace base;
namespace Input = engine::Input;
using engine::PointerEvent;
using engine::TouchPhase;

DESCRIBE(XUIPointerDownDrag, "XUI.XUIPointerDownDrag") {
    type.base<engine::Component>();
    MEMBERS(scroll, OnPointerDownCallBack, OnBeginDragCallBack, OnDragCallBack, OnEndDragCallBack,
            OnEndDragLateCallBack, OnClickCallBack, OnScrollCallBack, FingerBigCallBack, FingerSmallCallBack,
            FingerBigEndCallBack, FingerSmallEndCallBack, Release, isEnlarge, OnPointerDown, OnPointerUp, OnBeginDrag,
            OnDrag, OnEndDrag, OnScroll);
}

DESCRIBE(XUIPointDownScale, "XUI.XUIPointDownScale") {
    type.base<engine::Component>();
    MEMBERS(OnScrollCallBack, OnScroll);
}

// Takes a copy, because a callback may replace itself.
template <class... Args>
static void Call(Callback<void(Args...)> callback, std::type_identity_t<Args>... args) {
    if (callback) callback(args...);
}

static Vector3 Pointer() {
    return {Input::PointerPosition(), 0};
}

// The reference to the scroll view stays, so it still receives drags and wheel movement
// afterwards.
void XUIPointerDownDrag::Release() {
    for (PointCallback* each : {&OnPointerDownCallBack, &OnBeginDragCallBack, &OnDragCallBack, &OnEndDragCallBack,
                                &OnEndDragLateCallBack, &OnClickCallBack, &OnScrollCallBack})
        *each = nullptr;
    for (PinchCallback* each : {&FingerBigCallBack, &FingerSmallCallBack, &FingerSmallEndCallBack}) *each = nullptr;
    FingerBigEndCallBack = nullptr;
}

void XUIPointerDownDrag::OnPointerDown(PointerEvent&) {
    isDrag_ = false;
    // A finger that joins others must not reset this, or its release after a pinch would count as
    // a click.
    if (Input::Touches().size() < 2) wasZoomed_ = false;
    Call(OnPointerDownCallBack, Pointer());
}

void XUIPointerDownDrag::OnPointerUp(PointerEvent&) {
    // This needs the release to arrive before OnEndDrag, which clears isDrag_.
    if (isDrag_ || wasZoomed_) return;
    try {
        Call(OnClickCallBack, Pointer());
    } catch (const std::exception& error) {
        log::Error(error.what());  // caught, so that a script that calls OnPointerUp itself goes on
    }
}

void XUIPointerDownDrag::OnBeginDrag(PointerEvent& event) {
    if (isZoom_) return;
    isScroll_ = false;
    isDrag_ = true;
    Call(OnBeginDragCallBack, Pointer());
    if (scroll) scroll->OnBeginDrag(event);
}

void XUIPointerDownDrag::OnDrag(PointerEvent& event) {
    // Pinch and OnScroll clear isDrag_, so a drag that they interrupted stays silent until a new
    // OnBeginDrag.
    if (isZoom_ || !isDrag_) return;
    Call(OnDragCallBack, Pointer());
    if (scroll) scroll->OnDrag(event);
}

void XUIPointerDownDrag::OnEndDrag(PointerEvent& event) {
    // Also during a pinch: otherwise the scroll view would remain in its drag.
    if (scroll) scroll->OnEndDrag(event);
    if (!isZoom_) isDrag_ = false;
}

void XUIPointerDownDrag::OnScroll(PointerEvent& event) {
    isDrag_ = false;
    isScroll_ = true;
    Call(OnScrollCallBack, {Input::Wheel(), 0, 0});
    if (scroll) scroll->OnScroll(event);
}

void XUIPointerDownDrag::OnUpdate() {
    // No event tells that the wheel has stopped; the first frame without movement counts as the
    // end.
    if (isScroll_ && Input::Wheel() == 0) {
        isScroll_ = false;
        Call(FingerBigEndCallBack);
    }
    if (Input::Touches().size() >= 2) return Pinch();
    isZoom_ = false;
    if (!isDrag_ && !isScroll_) Call(OnEndDragCallBack, Vector3(0));
}

void XUIPointerDownDrag::Pinch() {
    isDrag_ = false;
    const engine::Touch first = Input::Touches()[0], second = Input::Touches()[1];
    auto either = [&](TouchPhase phase) { return first.phase == phase || second.phase == phase; };
    // When one of three fingers leaves, the others begin a new pinch.
    const std::pair fingers(first.finger, second.finger);
    const bool isOther = std::exchange(pinching_, fingers) != fingers;
    // Both exchanges must run in every frame. That is why the one above has its own statement and
    // this one comes first, where || can't skip it.
    const bool begins = !std::exchange(isZoom_, true) || isOther || either(TouchPhase::Began);
    // The frame in which a pinch begins only records the positions, since the old ones may belong
    // to other fingers.
    if (!begins && either(TouchPhase::Moved)) {
        // Distances per axis. Example: fingers at (100, 200) and (160, 120) that move to (90, 200)
        // and (170, 120) give (60, 80) and (80, 80). The direct distance grows from 100 to about
        // 113, so FingerBigCallBack is called.
        const Vector2 before = abs(oldPosition1_ - oldPosition2_), now = abs(first.position - second.position);
        const bool grows = isEnlarge(oldPosition1_, oldPosition2_, first.position, second.position);
        Call(grows ? FingerBigCallBack : FingerSmallCallBack, {before, now});
    }
    if (begins || either(TouchPhase::Moved)) {
        oldPosition1_ = first.position;
        oldPosition2_ = second.position;
    }
    const float apart = distance(first.position, second.position);
    if (begins) apart_ = apart;
    // Compared with the distance at the start, not in the previous frame, so that a slow pinch
    // adds up. A tap with two fingers that stays within the slack can still be a click.
    if (std::abs(apart - apart_) > engine::Screen::Get().TapSlack()) wasZoomed_ = true;
    if (either(TouchPhase::Ended)) Call(FingerBigEndCallBack);
}

bool XUIPointerDownDrag::isEnlarge(const Vector2& oP1, const Vector2& oP2, const Vector2& nP1,
                                   const Vector2& nP2) const {
    // An equal distance is no enlargement, so two fingers that move in parallel are reported as
    // shrinking.
    return distance(nP1, nP2) > distance(oP1, oP2);
}

void XUIPointDownScale::OnScroll(PointerEvent&) {
    Call(OnScrollCallBack, {Input::Wheel(), 0, 0});
}

}  // namespace XUI
