/*
 * Reports the start, the movement and the end of a press to a script, with IsFinished ensuring
 * that a second press or a second end during the same gesture is ignored.
 */
#include "ui/controls/record.h"

#include "engine/input.h"
#include "engine/scene_object.h"

namespace XUI {

using base::Vector3;

void XUIRecord::OnPointerDown(engine::PointerEvent&) {
    if (!std::exchange(IsFinished, false)) return;
    if (auto call = onBeginRecordCall) call();
}

void XUIRecord::OnDrag(engine::PointerEvent&) {
    if (IsFinished) return;
    if (auto call = onRecordCall) call(Vector3(engine::Input::PointerPosition(), 0) - GetTransform().Position());
}

void XUIRecord::OnPointerUp(engine::PointerEvent&) {
    if (IsFinished) return;
    if (auto call = onEndRecordCall) call();
    // Set last, so the script still sees a gesture in progress during onEndRecordCall.
    IsFinished = true;
}

DESCRIBE(XUIRecord, "XUI.XUIRecord") {
    type.base<engine::Component>();
    MEMBERS(onBeginRecordCall, onRecordCall, onEndRecordCall, IsFinished);
}

}  // namespace XUI
