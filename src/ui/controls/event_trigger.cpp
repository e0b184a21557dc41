/*
 * Adds script callbacks to the entries of a wrapped trigger, each with the kind of event it waits
 * for. The methods that scripts see are instances of one template, which fixes the kind and passes
 * the callback on to Add.
 */
#include "ui/controls/event_trigger.h"

namespace XUI {

using namespace base;
using engine::EventKind;

void XUIEventTrigger::Add(EventKind kind, Callback callback) {
    if (!Get()) return log::Warning("XUIWarning: _eventTrigger is null!");
    Get()->entries.push_back({kind, std::move(callback)});
}

// As a template parameter, the kind gives each listener method a function of its own, whose
// address can be registered.
template <EventKind KIND>
static void AddListener(XUIEventTrigger& self, XUIEventTrigger::Callback callback) {
    self.Add(KIND, std::move(callback));
}

DESCRIBE(XUIEventTrigger, "XUI.XUIEventTrigger") {
    using Self = XUIEventTrigger;
    Self::Describe(type);
    type.method("AddPointerDownListener", &AddListener<EventKind::PointerDown>);
    type.method("AddPointerUpListener", &AddListener<EventKind::PointerUp>);
    type.method("AddPointerClickListener", &AddListener<EventKind::PointerClick>);
    type.method("AddPointerDragListener", &AddListener<EventKind::Drag>);
    type.method("AddBeginDragListener", &AddListener<EventKind::BeginDrag>);
    type.method("AddEndDragListener", &AddListener<EventKind::EndDrag>);
    type.property("enabled", nullptr, [](Self& self, bool enabled) { self.Get()->SetEnabled(enabled); });
}

}  // namespace XUI
