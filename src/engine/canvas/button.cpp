/*
 * Answers clicks with the stored calls first and the event second, one click at a time.
 */
#include "engine/canvas/button.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(BoundCall, "BoundCall") {
    MEMBERS(target, method);
}

DESCRIBE(Button, "Button") {
    type.base<Selectable>();
    MEMBERS(onClick, calls, Click);
}

void BoundCall::operator()() const {
    if (target) target->Send(method);
}

void Button::Click() {
    if (std::exchange(isClicking_, true)) return;
    // Iterates over a copy, because a call may change `calls`.
    CallEach(std::vector(calls));
    onClick.CallEach();
    isClicking_ = false;
}

void Button::OnPointerClick(PointerEvent&) {
    if (MayUse()) Click();
}

}  // namespace engine
