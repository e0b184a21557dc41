// Lets scripts listen to what the player does to any object.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIEventTrigger {
public:
    using IsObject = void;
    using Callback = base::Callback<void(engine::PointerEvent*)>;

    // None, with a warning, without a trigger. Whoever listened to the trigger before doesn't any more.
    static std::shared_ptr<XUIEventTrigger> Create(engine::EventTrigger* trigger);
    static void Release(const std::shared_ptr<XUIEventTrigger>& trigger);
    explicit XUIEventTrigger(engine::EventTrigger& trigger);
    XUIEventTrigger(const XUIEventTrigger&) = delete;

    engine::EventTrigger* Trigger() const { return trigger_.Get(); }
    void Add(engine::EventKind kind, Callback callback);

private:
    base::Ref<engine::EventTrigger> trigger_;
};

}  // namespace XUI
