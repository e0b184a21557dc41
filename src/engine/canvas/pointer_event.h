// What the player does to the things on canvases, and how components take part in it: they derive from the handlers of
// what concerns them.
#pragma once

#include "engine/canvas/raycaster.h"

namespace engine {

enum class EventKind {
    PointerEnter,  // also told to all objects above the one that is entered or left
    PointerExit,
    PointerDown,
    PointerUp,  // told to the one that went down, wherever the pointer is now
    PointerClick,
    PotentialDrag,  // a press on something that can be dragged
    BeginDrag,      // told, like the rest of the drag, to the one that it began on
    Drag,
    EndDrag,
    Drop,  // told to the one that something is let go over
    Scroll,
    Select,
    Deselect,
    Submit  // the enter key, told to the selected object
};

// One for the mouse and one for each finger, the same as long as it is there. Positions are in pixels from the lower
// left corner of the screen.
class PointerEvent : public base::Living {
public:
    static constexpr int MOUSE = -1;

    int pointer = MOUSE;  // or the number of the finger
    base::Vector2 position;
    base::Vector2 movement;  // since the last frame
    base::Vector2 scroll;    // of the wheel
    CanvasHit hit;           // what is under it
    base::Vector2 pressPosition;
    CanvasHit pressHit;
    base::Ref<SceneObject> pressed;  // whoever takes the press
    base::Ref<SceneObject> dragged;  // whoever takes the drag
    bool isDragging = false;
    bool mayClick = false;  // a press that became something else is no click any more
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
bool HandlesAny(const Component& component);  // whether it takes part in events at all

// Only components that run take part. An exception that escapes one is logged, and the next is told.
bool Handles(const SceneObject& object, EventKind kind);
bool Tell(SceneObject& object, EventKind kind, PointerEvent& event);  // says whether anybody took it
// The object itself or the nearest above it that takes such events.
SceneObject* FindHandler(SceneObject* object, EventKind kind);

// Hands events to functions. It takes only those kinds that it has functions for.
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
