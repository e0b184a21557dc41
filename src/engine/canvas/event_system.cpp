/*
 * Turns the touches and the mouse state of each frame into events for objects on canvases.
 * Update() sends each finger, and the mouse when it counts as present, down one path: a raycast
 * finds what is under it, Enter reports what was left and entered, then Press, Move and Release
 * run in that order. The PointerEvent kept for each pointer carries the pressed and dragged
 * objects from frame to frame, so that a release can be matched with its press. The selection is
 * shared by all pointers.
 */
#include "engine/canvas/event_system.h"

#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

DESCRIBE(EventSystem, "EventSystem") {
    type.staticProperty("current", []() -> EventSystem& { return EventSystem::Get(); });
    type.method("IsPointerOverGameObject", &EventSystem::IsPointerOverGameObject, PointerEvent::MOUSE);
    type.property("currentSelectedGameObject", &EventSystem::Selected);
    type.method("SetSelectedGameObject", &EventSystem::Select);
}

EventSystem& EventSystem::Get() {
    return Current().Service<EventSystem>();
}

EventSystem::EventSystem(Engine& engine) {
    Input::Touches();  // creates Input's state, whose step has to run before this one
    engine.AddStep(Engine::Stage::Input, [this] { Update(); });
}

// Answers from the raycast of the pointer's latest Update and casts no ray of its own.
bool EventSystem::IsPointerOverGameObject(int pointer) const {
    auto found = pointers_.find(pointer);
    if (found == pointers_.end() && pointer == PointerEvent::MOUSE) found = pointers_.begin();
    return found != pointers_.end() && found->second->event.hit;
}

void EventSystem::Select(SceneObject* object) {
    wanted_ = object;
    // A call from inside a handler only leaves its wish in wanted_. The loop of the outer call
    // carries it out.
    if (isSelecting_) return;
    isSelecting_ = true;
    // Handlers may select another object in turn: leaving one input field often selects the next. The rounds are
    // limited, because some handlers never agree.
    for (int rounds = 0; rounds < 5 && wanted_ != selected_; ++rounds) {
        PointerEvent event;
        if (const Ref<SceneObject> left = std::exchange(selected_, nullptr)) Tell(*left, EventKind::Deselect, event);
        // wanted_ is read only after the Deselect handler has run. If A is selected, Select(B) is
        // called and A's handler asks for C, then C is selected at once and B hears nothing.
        selected_ = wanted_;
        if (selected_) Tell(*selected_, EventKind::Select, event);
    }
    isSelecting_ = false;
}

// Pointers

void EventSystem::Update() {
    const std::vector<Touch>& touches = Input::Touches();
    for (const Touch& touch : touches) {
        const Button button = touch.phase == TouchPhase::Began       ? Button::WentDown
                              : touch.phase == TouchPhase::Ended     ? Button::WentUp
                              : touch.phase == TouchPhase::Cancelled ? Button::Cancelled
                                                                     : Button::Down;
        Update(touch.finger, touch.position, button);
    }
    // A finger that is lifted is still listed with its last phase, so its entry outlives that
    // frame and goes when the list no longer has it.
    std::erase_if(pointers_, [&](auto& entry) {
        return entry.first != PointerEvent::MOUSE &&
               std::none_of(touches.begin(), touches.end(), [&](auto& touch) { return touch.finger == entry.first; });
    });

    // Touches change Input::PointerPosition, too. So after a touch, the mouse counts as absent until the position
    // changes while no finger touches the screen.
    const Vector2 position = Input::PointerPosition();
    // If a finger was lifted at (100, 200), the mouse stays absent while the position is (100,
    // 200). The first frame at (101, 200) clears touched_ and updates the mouse again.
    if (!touches.empty()) touched_ = position;
    if (touched_ != position) touched_.reset();
    if (touched_) {
        if (auto mouse = pointers_.find(PointerEvent::MOUSE); mouse != pointers_.end()) {
            // What the mouse held is let go as cancelled, without a click or a drop, and what it
            // was over is left. Both must happen before the entry that remembers them is erased.
            if (mouse->second->event.pressed || mouse->second->event.dragged) Release(mouse->second->event, true);
            Enter(*mouse->second, nullptr);
            pointers_.erase(mouse);
        }
    } else {
        Update(PointerEvent::MOUSE, position,
               Input::WentDown(Input::POINTER) ? Button::WentDown
               : Input::WentUp(Input::POINTER) ? Button::WentUp
               : Input::IsDown(Input::POINTER) ? Button::Down
                                               : Button::Up);
    }

    // Comes after the pointers, so a press in this frame that clears the selection also keeps the
    // key from the object that had it.
    if (selected_ && (Input::WentDown("return") || Input::WentDown("keypad enter"))) {
        PointerEvent event;
        Tell(*selected_, EventKind::Submit, event);
    }
}

void EventSystem::Update(int number, const Vector2& position, Button button) {
    std::unique_ptr<Pointer>& made = pointers_[number];
    if (!made) {
        made = std::make_unique<Pointer>();
        made->event.pointer = number;
        // A new pointer starts where it is first seen. Otherwise a finger landing at (300, 400)
        // would seem to have moved there from elsewhere.
        made->event.position = position;
    }
    Pointer& pointer = *made;
    PointerEvent& event = pointer.event;
    event.movement = position - event.position;
    event.position = position;
    const std::vector<CanvasHit> hits = GraphicRaycaster::RaycastAll(position);
    event.hit = hits.empty() ? CanvasHit() : hits.front();
    // Entering comes before pressing, so an object hears PointerEnter before PointerDown. Moving
    // comes before releasing, so the last stretch of a drag is still reported when the finger is
    // lifted in the same frame.
    Enter(pointer, event.hit.object.Get());

    if (button == Button::WentDown) Press(event);
    if (event.movement != Vector2(0)) Move(event);
    if (button == Button::WentUp || button == Button::Cancelled) Release(event, button == Button::Cancelled);
    // A lifted finger isn't over anything any more.
    if (number != PointerEvent::MOUSE && (button == Button::WentUp || button == Button::Cancelled))
        Enter(pointer, nullptr);

    if (number == PointerEvent::MOUSE && Input::Wheel() != 0) {
        event.scroll = {0, Input::Wheel()};
        if (SceneObject* scrolled = FindHandler(event.hit.object.Get(), EventKind::Scroll))
            Tell(*scrolled, EventKind::Scroll, event);
        // The event lives on into later frames, so the scroll is cleared lest other events carry
        // it.
        event.scroll = {};
    }
}

// Compares the chains from the hit object up to its root. Going from a label in button A to button
// B on the same panel changes [label, A, panel] to [B, panel]: label and A are exited, B is
// entered, and the panel hears nothing. With nullptr, everything is exited.
void EventSystem::Enter(Pointer& pointer, SceneObject* object) {
    std::vector<Ref<SceneObject>> entered;
    for (Transform* at = object ? &object->GetTransform() : nullptr; at; at = at->Parent())
        entered.emplace_back(&at->GetObject());
    if (entered == pointer.entered) return;
    const std::vector<Ref<SceneObject>> left = std::exchange(pointer.entered, entered);
    auto tell = [&](const std::vector<Ref<SceneObject>>& all, const std::vector<Ref<SceneObject>>& others,
                    EventKind kind) {
        for (const Ref<SceneObject>& each : all)
            if (each && std::find(others.begin(), others.end(), each) == others.end()) Tell(*each, kind, pointer.event);
    };
    tell(left, entered, EventKind::PointerExit);
    tell(entered, left, EventKind::PointerEnter);
}

void EventSystem::Press(PointerEvent& event) {
    SceneObject* object = event.hit.object.Get();
    event.pressPosition = event.position;
    event.pressHit = event.hit;
    event.mayClick = true;
    event.isDragging = false;
    // A press outside the selected object takes the selection away. Nothing here selects the new
    // object; that is left to handlers.
    if (FindHandler(object, EventKind::Select) != selected_.Get()) Select(nullptr);

    event.dragged = FindHandler(object, EventKind::Drag);
    if (event.dragged) Tell(*event.dragged, EventKind::PotentialDrag, event);
    // The innermost object that handles presses or clicks is pressed: a link inside a button rather than the button.
    SceneObject *pressed = FindHandler(object, EventKind::PointerDown),
                *clicked = FindHandler(object, EventKind::PointerClick);
    // If one object handles both, either outcome names it.
    const bool isClickedFirst = clicked && (!pressed || clicked->GetTransform().IsChildOf(pressed->GetTransform()));
    event.pressed = isClickedFirst ? clicked : pressed;
    // A second tap still presses the object that the first one clicked, but no other. A different
    // object around it can still be dragged, so a list that has just appeared can be scrolled.
    if (IsSecondTap(event.position) && lastClick_->object != event.pressed) {
        if (event.dragged == event.pressed) event.dragged = nullptr;  // a slider's press says where it is held
        event.pressed = nullptr;
    }
    if (event.pressed) Tell(*event.pressed, EventKind::PointerDown, event);
}

// If a click in frame 100 is followed by a frame of 0.4 seconds, a press in frame 101 still counts
// as soon, though 0.15 seconds have passed. In frame 102 only the time decides.
bool EventSystem::IsSecondTap(const Vector2& position) const {
    constexpr double DOUBLE_TAP = 0.15;  // seconds between the taps
    if (!lastClick_) return false;
    // What a click has brought is seen only after its frame, which may have taken long.
    const bool isSoon =
        Time::UnscaledNow() - lastClick_->time < DOUBLE_TAP || Time::FrameCount() <= lastClick_->frame + 1;
    return isSoon && glm::distance(position, lastClick_->position) <= 2 * Screen::Get().TapSlack();
}

void EventSystem::Move(PointerEvent& event) {
    if (!event.dragged) return;
    if (!event.isDragging) {
        // Measured from the place of the press, not from the last frame, so slow movement adds up:
        // with a slack of 10, steps of 3 to one side begin the drag at the fourth, at 12.
        if (glm::distance(event.position, event.pressPosition) <= Screen::Get().TapSlack()) return;
        event.isDragging = true;
        Tell(*event.dragged, EventKind::BeginDrag, event);
    }
    // When another object is dragged, such as the list around a button, the button is released without a click.
    if (event.pressed && event.pressed != event.dragged) {
        Tell(*event.pressed, EventKind::PointerUp, event);
        event.pressed = nullptr;
        event.mayClick = false;
    }
    // Tested again because the handlers above receive this same event and can change it.
    if (event.dragged) Tell(*event.dragged, EventKind::Drag, event);
}

// A click needs the release to be over the object that was pressed, so sliding off a button before
// letting go gives PointerUp alone. A drag that doesn't end in a click may end in a drop.
void EventSystem::Release(PointerEvent& event, bool isCancelled) {
    SceneObject* object = event.hit.object.Get();
    if (event.pressed) Tell(*event.pressed, EventKind::PointerUp, event);
    const bool isClick = event.pressed && event.mayClick && !isCancelled &&
                         event.pressed == FindHandler(object, EventKind::PointerClick);
    if (isClick) {
        // Other fingers that press the same object don't click it once more.
        for (auto& [number, other] : pointers_)
            if (other->event.pressed == event.pressed) other->event.mayClick = false;
        // Recorded before the handler runs, so that IsSecondTap already knows of this click if the
        // handler asks.
        lastClick_ = {Time::UnscaledNow(), Time::FrameCount(), event.position, event.pressed};
        Tell(*event.pressed, EventKind::PointerClick, event);
    } else if (event.isDragging && !isCancelled) {
        if (SceneObject* taker = FindHandler(object, EventKind::Drop)) Tell(*taker, EventKind::Drop, event);
    }
    // EndDrag follows Drop, so the taker still finds the dragged object in the event.
    if (event.isDragging && event.dragged) Tell(*event.dragged, EventKind::EndDrag, event);
    event.pressed = nullptr;
    event.dragged = nullptr;
    event.isDragging = false;
    event.mayClick = false;
}

}  // namespace engine
