/*
 * Calls the script's callback for a pointer event, then looks for one other object at the same
 * position and passes the event on to it. Pointer events and FilterBaseEvent differ in where the
 * position and the object to skip come from; HandOn does the search for both.
 */
#include "ui/controls/event_filter.h"

#include "engine/canvas/event_system.h"
#include "engine/input.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using namespace engine;

DESCRIBE(XUIEventFilter, "XUI.XUIEventFilter") {
    using Self = XUIEventFilter;
    type.base<Component>();
    MEMBERS(Clear);
    type.method("Init", &Self::Clear);
    type.method("Fini", &Self::Clear);
    type.field("_targetObject", &Self::target);
    MEMBERS(OnPointerDown, OnPointerUp, OnPointerClick, FilterBaseEvent);
    type.property("TargetObject", nullptr, [](Self& self, Ref<SceneObject> target) { self.target = target; });
    type.property("IsNoTargetRaycast", nullptr, [](Self& self, bool isSo) { self.isNoTargetRaycast = isSo; });
    type.property("OnDown", nullptr, [](Self& self, Self::Callback call) { self.onDown = std::move(call); });
    type.property("OnUp", nullptr, [](Self& self, Self::Callback call) { self.onUp = std::move(call); });
    type.property("OnClick", nullptr, [](Self& self, Self::Callback call) { self.onClick = std::move(call); });
}

// Serves scripts as Init and Fini too, so a filter starts and ends without callbacks or a target.
void XUIEventFilter::Clear() {
    target = nullptr;
    onDown = onUp = onClick = nullptr;
}

void XUIEventFilter::OnPointerDown(PointerEvent& event) {
    Filter(onDown, EventKind::PointerDown, event);
}
void XUIEventFilter::OnPointerUp(PointerEvent& event) {
    Filter(onUp, EventKind::PointerUp, event);
}
void XUIEventFilter::OnPointerClick(PointerEvent& event) {
    Filter(onClick, EventKind::PointerClick, event);
}

void XUIEventFilter::Filter(const Callback& call, EventKind kind, PointerEvent& event) {
    if (call) Callback{call}(&event);  // a copy, because the callback may replace itself
    // The callback may have destroyed this filter, so its members are used only if it is still
    // alive.
    if (IsAlive()) HandOn(event.position, event.hit.object.Get(), kind, event);
}

void XUIEventFilter::FilterBaseEvent(PointerEvent& event, EventKind kind) {
    HandOn(Input::PointerPosition(), EventSystem::Get().Selected(), kind, event);
}

void XUIEventFilter::HandOn(const Vector2& position, const SceneObject* from, EventKind kind, PointerEvent& event) {
    // The flag keeps filters that lie over each other from passing the event back and forth.
    isPassing_ = true;
    for (const CanvasHit& hit : GraphicRaycaster::RaycastAll(position)) {
        const auto* filter = hit.object->Get<XUIEventFilter>();
        // With filter A over filter B over a button, and no targets, A tells B. While B searches,
        // both are flagged, so the button is next.
        if (filter && filter->isPassing_) continue;
        // Only a target is asked whether it handles the event. If it is not hit, nobody is told.
        if (target ? hit.object != target || !Handles(*hit.object, kind) : hit.object == from) continue;
        Tell(*hit.object, kind, event);
        break;
    }
    isPassing_ = false;
}

}  // namespace XUI
