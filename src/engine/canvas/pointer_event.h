// Input events on canvases. A component receives the kinds of events whose handlers it derives from.
#pragma once

#include "engine/canvas/raycaster.h"

namespace engine {

enum class EventKind {
    PointerEnter,  // this and PointerExit are also sent to the ancestors that are entered or left
    PointerExit,
    PointerDown,
    PointerUp,  // sent to the object that was pressed, wherever the pointer is now
    PointerClick,
    PotentialDrag,  // a press on something that can be dragged
    BeginDrag,      // sent, like Drag and EndDrag, to PointerEvent::dragged
    Drag,
    EndDrag,
    Drop,  // sent to the object that something is dropped on
    Scroll,
    Select,
    Deselect,
    Submit  // the enter key, sent to the selected object
};

// There is one object for the mouse and one for each finger, which stays the same as long as the pointer exists.
// Select, Deselect and Submit come with an empty one. Positions are in pixels from the lower left corner of the screen.
class PointerEvent : public base::Living {
public:
    static constexpr int MOUSE = -1;

    int pointer = MOUSE;  // or the number of the finger
    base::Vector2 position;
    base::Vector2 movement;  // since the last frame
    base::Vector2 scroll;    // of the wheel
    CanvasHit hit;           // what is under the pointer
    base::Vector2 pressPosition;
    CanvasHit pressHit;
    base::Ref<SceneObject> pressed;  // the object that handles the press or click
    base::Ref<SceneObject> dragged;  // the object that handles the drag
    bool isDragging = false;
    bool mayClick = false;  // false once the press can't become a click any more
};

struct EventHandler {
    virtual ~EventHandler() = default;
};
struct PointerEnterHandler : EventHandler {
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
struct PointerExitHandler : EventHandler {
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
struct PointerDownHandler : EventHandler {
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct PointerUpHandler : EventHandler {
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
struct PointerClickHandler : EventHandler {
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
struct PotentialDragHandler : EventHandler {
    virtual void OnPotentialDrag(PointerEvent& event) = 0;
};
struct BeginDragHandler : EventHandler {
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
struct DragHandler : EventHandler {
    virtual void OnDrag(PointerEvent& event) = 0;
};
struct EndDragHandler : EventHandler {
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
struct DropHandler : EventHandler {
    virtual void OnDrop(PointerEvent& event) = 0;
};
struct ScrollHandler : EventHandler {
    virtual void OnScroll(PointerEvent& event) = 0;
};
struct SelectHandler : EventHandler {
    virtual void OnSelect(PointerEvent& event) = 0;
};
struct DeselectHandler : EventHandler {
    virtual void OnDeselect(PointerEvent& event) = 0;
};
struct SubmitHandler : EventHandler {
    virtual void OnSubmit(PointerEvent& event) = 0;
};

bool Handles(const Component& component, EventKind kind);
bool HandlesAny(const Component& component);

// Only active components handle events. An exception that escapes a handler is logged, and the next one is called.
bool Handles(const SceneObject& object, EventKind kind);
bool Tell(SceneObject& object, EventKind kind, PointerEvent& event);  // returns whether there was a handler
// The object itself, or its nearest ancestor, that handles events of this kind; nullptr if there is none.
SceneObject* FindHandler(SceneObject* object, EventKind kind);

// Passes events on to callbacks. It handles only the kinds of events that it has entries for.
class EventTrigger : public Component {
public:
    struct Entry {
        EventKind kind;
        base::Callback<void(PointerEvent*)> call;
    };
    std::vector<Entry> entries;

    bool Takes(EventKind kind) const;
    void Tell(EventKind kind, PointerEvent& event);
};

}  // namespace engine
