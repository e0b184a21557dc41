// Lets scripts listen to the pointer events of any object.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "ui/controls/wrapper.h"

namespace XUI {

// Wrapping a trigger removes the listeners that it had before.
class XUIEventTrigger : public Wrapper<XUIEventTrigger, engine::EventTrigger> {
public:
    static constexpr const char* KIND = "EventTrigger";
    using Callback = base::Callback<void(engine::PointerEvent*)>;

    void Add(engine::EventKind kind, Callback callback);

private:
    friend Wrapper;
    void Listen(engine::EventTrigger& trigger) { RemoveListeners(trigger); }
    void RemoveListeners(engine::EventTrigger& trigger) { trigger.entries.clear(); }
};

}  // namespace XUI
