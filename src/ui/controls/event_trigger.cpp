#include "ui/controls/event_trigger.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::EventKind;

std::shared_ptr<XUIEventTrigger> XUIEventTrigger::Create(engine::EventTrigger* trigger) {
    if (trigger) return std::make_shared<XUIEventTrigger>(*trigger);
    log::Warning("XUIWarning: Create EventTrigger using null!");
    return nullptr;
}

XUIEventTrigger::XUIEventTrigger(engine::EventTrigger& trigger) : trigger_(&trigger) {
    trigger.entries.clear();
}

void XUIEventTrigger::Release(const std::shared_ptr<XUIEventTrigger>& trigger) {
    if (!trigger) return;
    if (trigger->trigger_) trigger->trigger_->entries.clear();
    trigger->trigger_ = nullptr;
}

void XUIEventTrigger::Add(EventKind kind, Callback callback) {
    if (!trigger_) return log::Warning("XUIWarning: _eventTrigger is null!");
    trigger_->entries.push_back({kind, std::move(callback)});
}

template <EventKind KIND>
static void AddListener(XUIEventTrigger& self, XUIEventTrigger::Callback callback) {
    self.Add(KIND, std::move(callback));
}

DESCRIBE(XUIEventTrigger, "XUI.XUIEventTrigger") {
    using Self = XUIEventTrigger;
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.method("AddPointerDownListener", &AddListener<EventKind::PointerDown>);
    type.method("AddPointerUpListener", &AddListener<EventKind::PointerUp>);
    type.method("AddPointerClickListener", &AddListener<EventKind::PointerClick>);
    type.method("AddPointerDragListener", &AddListener<EventKind::Drag>);
    type.method("AddBeginDragListener", &AddListener<EventKind::BeginDrag>);
    type.method("AddEndDragListener", &AddListener<EventKind::EndDrag>);
    type.property("gameObject", [](const Self& self) { return &self.Trigger()->GetObject(); });
    type.property("transform", [](const Self& self) { return &self.Trigger()->GetTransform(); });
    type.property("enabled", nullptr, [](Self& self, bool enabled) { self.Trigger()->SetEnabled(enabled); });
}

}  // namespace XUI
