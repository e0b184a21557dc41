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

void Button::Click() {
    if (std::exchange(isClicking_, true)) return;
    for (const BoundCall& call : std::vector(calls))
        if (call.target) LogErrors([&] { call.target->Send(call.method); });
    onClick.CallEach();
    isClicking_ = false;
}

void Button::OnPointerClick(PointerEvent&) {
    if (MayUse()) Click();
}
void Button::OnSubmit(PointerEvent&) {
    if (MayUse()) Click();
}

}  // namespace engine
