/*
 * Turns the touches and the mouse of each frame into drags, taps, long presses and pinches. Update
 * begins and moves the fingers, lets Follow report drags and long presses, has End remove lifted
 * fingers and report taps, and finally compares the distance of two fingers in FollowPinch. They
 * share fingers_, which holds a finger from Begin to End. Follow has to come before End, so that
 * the last movement of a finger is reported before its drag ends.
 */
#include "engine/gestures/gestures.h"

#include "engine/canvas/event_system.h"
#include "engine/engine.h"
#include "engine/graphics/screen.h"
#include "engine/time.h"

namespace engine {

using namespace base;

// Seconds without a move after which a dragging finger counts as standing still. It isn't 0, since screens report moves
// less often than frames come.
constexpr double STANDSTILL = 0.05;

Gestures& Gestures::Get() {
    return Current().Service<Gestures>();
}

Gestures::Gestures(Engine& engine) {
    Input::Touches();  // creates Input, whose step of the frame has to come before the one added here
    engine.AddStep(Engine::Stage::Input, [this] { Update(); });
}

// Whether the finger leaves the screen in this frame. If the frame is slow, nobody knows when it did: it may have moved
// or tapped a moment before, so the frame's length doesn't count as rest.
static bool IsLeaving(int id) {
    if (id == Gestures::MOUSE) return !Input::IsDown(Input::POINTER);
    // The comparison takes in cancelled touches as well as ended ones, so it relies on the order
    // of the phases.
    return std::ranges::any_of(Input::Touches(),
                               [&](auto& touch) { return touch.finger == id && touch.phase >= TouchPhase::Ended; });
}

void Gestures::Update() {
    const std::vector<Touch>& touches = Input::Touches();
    for (const Touch& touch : touches) {
        if (touch.phase == TouchPhase::Began) Begin(touch.finger, touch.position);
        Move(touch.finger, touch.position);
    }
    // Without touches, the pointer is the mouse.
    if (touches.empty() && Input::WentDown(Input::POINTER)) Begin(MOUSE, Input::PointerPosition());
    // Does nothing while the mouse isn't among the fingers, so no check is needed. The same goes
    // for End below.
    Move(MOUSE, Input::PointerPosition());

    // Follows the fingers only after all have begun: two that land in the same frame already count
    // as not alone.
    for (Finger& finger : fingers_) Follow(finger);
    for (const Touch& touch : touches)
        if (touch.phase >= TouchPhase::Ended) End(touch.finger, touch.phase == TouchPhase::Cancelled);
    if (!Input::IsDown(Input::POINTER)) End(MOUSE, false);
    FollowPinch();

    const Vector2 pointer = Input::PointerPosition();
    // A turn of the wheel is a single Ended event without a Started before it, so listeners have
    // to use the delta of Ended events, too. One step gives 50 pixels.
    if (Input::Wheel() != 0 && (!filter || filter(MOUSE, pointer)))
        OnPinch.CallEach({GesturePhase::Ended, pointer, Input::Wheel() * PIXELS_PER_STEP});
}

void Gestures::Begin(int id, const Vector2& position) {
    // The filter is asked once for each touch, and its answer holds until the finger leaves.
    const bool isFiltered = filter && !filter(id, position);
    const bool isResting = !EventSystem::Get().IsSecondTap(position);
    fingers_.push_back(
        {id, position, position, position, Time::UnscaledNow(), Time::UnscaledNow(), isFiltered, isResting});
    // With a second unfiltered finger, all of them lose the chance to tap or press. Nothing gives
    // it back, so the finger that stays longer doesn't cause a tap either.
    if (std::count_if(fingers_.begin(), fingers_.end(), [](auto& finger) { return !finger.isFiltered; }) > 1)
        for (Finger& finger : fingers_) finger.isResting = false;
}

void Gestures::Move(int id, const Vector2& position) {
    for (Finger& finger : fingers_) {
        // An unchanged position must not renew lastMoved, by which Follow recognizes a finger that
        // stands still.
        if (finger.id != id || finger.position == position) continue;
        finger.position = position;
        finger.lastMoved = Time::UnscaledNow();
    }
}

void Gestures::Follow(Finger& finger) {
    if (finger.isFiltered) return;
    const bool isStaying = !IsLeaving(finger.id);
    // Measured from the last event, so the way within the slack isn't lost: with a slack of 10, a
    // finger moving from 100 to 104 reports nothing, and at 112 the drag starts with a movement of
    // 12.
    const Vector2 movement = finger.position - finger.reported;
    if (finger.isDragging) {
        // A finger that stands still sends events with zero movement in each frame, so that
        // listeners notice the rest. After a pause of only 0.03 seconds, nothing is sent yet.
        const bool standsStill = isStaying && Time::UnscaledNow() - finger.lastMoved >= STANDSTILL;
        if (movement == Vector2() && !standsStill) return;
        finger.reported = finger.position;
        OnDrag.CallEach({GesturePhase::Updated, finger.id, finger.position, movement});
    } else if (distance(finger.start, finger.position) > Screen::Get().TapSlack()) {
        finger.isDragging = true;
        finger.isResting = false;
        finger.reported = finger.position;
        OnDrag.CallEach({GesturePhase::Started, finger.id, finger.position, movement});
    } else if (isStaying && finger.isResting && Time::HasCome(finger.since + LONG_PRESS, Time::UnscaledNow())) {
        // Keeps the press from being reported again in the next frame, and End from adding a tap
        // when the finger is lifted.
        finger.isResting = false;
        OnLongPress.CallEach({finger.id, finger.position});
    }
}

void Gestures::End(int id, bool isCancelled) {
    auto found = std::find_if(fingers_.begin(), fingers_.end(), [&](auto& finger) { return finger.id == id; });
    if (found == fingers_.end()) return;
    // Copied because erasing invalidates the iterator. Follow has already reported the remaining
    // movement in this frame, so the Ended event carries none. A cancelled drag ends like any
    // other, but a cancelled touch is no tap.
    const Finger finger = *found;
    fingers_.erase(found);
    if (finger.isFiltered) return;
    if (finger.isDragging)
        OnDrag.CallEach({GesturePhase::Ended, id, finger.position, {}});
    else if (finger.isResting && !isCancelled)
        OnTap.CallEach({id, finger.position});
}

const Gestures::Finger* Gestures::Find(int id) const {
    auto found = std::find_if(fingers_.begin(), fingers_.end(), [&](auto& finger) { return finger.id == id; });
    return found == fingers_.end() ? nullptr : &*found;
}

void Gestures::FollowPinch() {
    if (!pinch_) {
        std::vector<const Finger*> free;
        for (const Finger& finger : fingers_)
            if (!finger.isFiltered) free.push_back(&finger);
        // The pair is kept by finger numbers, since the elements of fingers_ move when others are
        // erased. A third finger doesn't change the pair.
        if (free.size() >= 2) pinch_ = {free[0]->id, free[1]->id, distance(free[0]->position, free[1]->position)};
        return;
    }
    const Finger *first = Find(pinch_->first), *second = Find(pinch_->second);
    if (!first || !second) {
        // The pair ends as soon as either finger is gone. Listeners hear of it only if they were
        // told of a start, and a new pair can form in the next frame at the earliest.
        const Pinch ended = *std::exchange(pinch_, std::nullopt);
        const Finger* left = first ? first : second;
        if (ended.isStarted)
            OnPinch.CallEach({GesturePhase::Ended, left ? left->position : Input::PointerPosition(), 0});
        return;
    }
    const float now = distance(first->position, second->position);
    const float delta = now - pinch_->distance;
    // Until the pinch starts, the first distance is kept and small changes add up. With a slack of
    // 10 and fingers 200 apart, 206 reports nothing, 212 starts the pinch with a delta of 12, and
    // 215 then updates it with 3.
    if (delta == 0 || (!pinch_->isStarted && std::abs(delta) <= Screen::Get().TapSlack())) return;
    const GesturePhase phase = std::exchange(pinch_->isStarted, true) ? GesturePhase::Updated : GesturePhase::Started;
    pinch_->distance = now;
    OnPinch.CallEach({phase, (first->position + second->position) * 0.5f, delta});
}

}  // namespace engine
