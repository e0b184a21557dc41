#include "engine/canvas/button.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(BoundCall, "BoundCall") {
    type.field("target", &BoundCall::target).field("method", &BoundCall::method);
}

DESCRIBE(Button, "Button") {
    type.base<Selectable>();
    type.event("onClick", &Button::onClick).field("calls", &Button::calls).method("Click", &Button::Click);
}

void Button::Click() {
    for (const BoundCall& call : std::vector(calls))
        if (call.target) call.target->Send(call.method);
    onClick();
}

void Button::OnPointerClick(PointerEvent&) {
    if (MayUse()) Click();
}
void Button::OnSubmit(PointerEvent&) {
    if (MayUse()) Click();
}

}  // namespace engine
