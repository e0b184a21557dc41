/*
 * Finds the components that handle an event and calls them. Ordinary components are tested and
 * called through KINDS, a table indexed by EventKind, while an EventTrigger answers from its own
 * entries. FindHandler picks the object to tell by climbing the tree, and Tell calls the handlers
 * on one object without climbing further.
 */
#include "engine/canvas/pointer_event.h"

#include "engine/frame_loop.h"

namespace engine {

using namespace base;

DESCRIBE(EventKind, "EventKind") {
    VALUES(PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, PotentialDrag, BeginDrag, Drag, EndDrag,
           Drop, Scroll, Select, Deselect, Submit);
}

DESCRIBE(PointerEvent, "PointerEventData") {
    type.field("pointerId", &PointerEvent::pointer);
    MEMBERS(position);
    type.field("delta", &PointerEvent::movement).field("scrollDelta", &PointerEvent::scroll);
    MEMBERS(pressPosition);
    type.field("dragging", &PointerEvent::isDragging);
    type.property("pointerEnter", [](const PointerEvent& self) { return self.hit.object; });
    type.field("pointerPress", &PointerEvent::pressed).field("pointerDrag", &PointerEvent::dragged);
    type.property("pressEventCamera", [](const PointerEvent& self) { return self.pressHit.camera; });
}

DESCRIBE(EventTrigger, "EventTrigger") {
    type.base<Component>();
}

namespace {

// How to find out whether a component handles a kind of event, and how to call its handler.
struct Kind {
    const char* name;
    bool (*takes)(const Component& component);
    void (*tell)(Component& component, PointerEvent& event);
};

// The handler interfaces don't derive from Component, so dynamic_cast has to cross from one base
// to the other. CALL is a template argument because the lambdas must capture nothing to become
// plain function pointers.
template <class Handler, void (Handler::*CALL)(PointerEvent&)>
constexpr Kind By(const char* name) {
    return {name, [](const Component& component) { return dynamic_cast<const Handler*>(&component) != nullptr; },
            [](Component& component, PointerEvent& event) { (dynamic_cast<Handler&>(component).*CALL)(event); }};
}

// The order must be that of EventKind, whose values are the indices.
constexpr std::array KINDS{
    By<PointerEnterHandler, &PointerEnterHandler::OnPointerEnter>("OnPointerEnter"),
    By<PointerExitHandler, &PointerExitHandler::OnPointerExit>("OnPointerExit"),
    By<PointerDownHandler, &PointerDownHandler::OnPointerDown>("OnPointerDown"),
    By<PointerUpHandler, &PointerUpHandler::OnPointerUp>("OnPointerUp"),
    By<PointerClickHandler, &PointerClickHandler::OnPointerClick>("OnPointerClick"),
    By<PotentialDragHandler, &PotentialDragHandler::OnPotentialDrag>("OnPotentialDrag"),
    By<BeginDragHandler, &BeginDragHandler::OnBeginDrag>("OnBeginDrag"),
    By<DragHandler, &DragHandler::OnDrag>("OnDrag"),
    By<EndDragHandler, &EndDragHandler::OnEndDrag>("OnEndDrag"),
    By<DropHandler, &DropHandler::OnDrop>("OnDrop"),
    By<ScrollHandler, &ScrollHandler::OnScroll>("OnScroll"),
    By<SelectHandler, &SelectHandler::OnSelect>("OnSelect"),
    By<DeselectHandler, &DeselectHandler::OnDeselect>("OnDeselect"),
    By<SubmitHandler, &SubmitHandler::OnSubmit>("OnSubmit"),
};
// Catches a missing entry, but not two that are swapped. It relies on Submit staying the last
// kind.
static_assert(KINDS.size() == size_t(EventKind::Submit) + 1);

}  // namespace

// For a trigger only its entries count, even if a class derived from it also has handler
// interfaces.
bool Handles(const Component& component, EventKind kind) {
    if (auto* trigger = dynamic_cast<const EventTrigger*>(&component)) return trigger->Takes(kind);
    return KINDS[size_t(kind)].takes(component);
}

// A trigger counts here even while it has no entries, unlike in Handles.
bool HandlesAny(const Component& component) {
    return dynamic_cast<const EventTrigger*>(&component) ||
           std::any_of(KINDS.begin(), KINDS.end(), [&](const Kind& kind) { return kind.takes(component); });
}

// The object's active components that handle events of this kind.
static std::vector<Component*> HandlersOn(const SceneObject& object, EventKind kind) {
    std::vector<Component*> handlers = object.GetAll<Component>();
    std::erase_if(handlers,
                  [&](const Component* each) { return !each->IsActiveAndEnabled() || !Handles(*each, kind); });
    return handlers;
}

bool Handles(const SceneObject& object, EventKind kind) {
    return !HandlersOn(object, kind).empty();
}

// The result depends on the handlers found at the start, so it is true even if one of them throws
// or disables the others. Components that a handler adds don't get this event.
bool Tell(SceneObject& object, EventKind kind, PointerEvent& event) {
    const std::vector<Component*> handlers = HandlersOn(object, kind);
    for (Component* each : handlers) {
        if (!each->IsActiveAndEnabled()) continue;  // an earlier handler has disabled it
        const Kind& known = KINDS[size_t(kind)];
        Guarded(*each, known.name, [&] {
            if (auto* trigger = dynamic_cast<EventTrigger*>(each)) return trigger->Tell(kind, event);
            known.tell(*each, event);
        });
    }
    return !handlers.empty();
}

// Disabled handlers don't stop the climb, so the event can go to an ancestor instead. A null
// object gives nullptr.
SceneObject* FindHandler(SceneObject* object, EventKind kind) {
    while (object && !Handles(*object, kind)) {
        const Transform* parent = object->GetTransform().Parent();
        object = parent ? &parent->GetObject() : nullptr;
    }
    return object;
}

// An entry with an empty callback counts too, so its object can be chosen by FindHandler though
// nothing is called.
bool EventTrigger::Takes(EventKind kind) const {
    return std::any_of(entries.begin(), entries.end(), [&](const Entry& entry) { return entry.kind == kind; });
}

// Errors are caught for each callback, so that one that throws doesn't keep the later entries from
// being called.
void EventTrigger::Tell(EventKind kind, PointerEvent& event) {
    // Callbacks may change the list, so this goes through a copy.
    for (const Entry& entry : std::vector(entries))
        if (entry.kind == kind && entry.call) LogErrors([&] { entry.call(&event); });
}

}  // namespace engine
