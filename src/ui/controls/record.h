// Turns a press, a drag and the release into one gesture for a script.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIRecord final : public engine::Component,
                        public engine::PointerDownHandler,
                        public engine::PointerUpHandler,
                        public engine::BeginDragHandler,
                        public engine::DragHandler,
                        public engine::EndDragHandler {
public:
    base::Callback<void()> onBeginRecordCall;
    base::Callback<void(base::Vector3)> onRecordCall;  // gets the pointer's offset from the object
    base::Callback<void()> onEndRecordCall;
    bool IsFinished = false;  // true while no gesture is in progress

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent&) override {}
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override { OnPointerUp(event); }

protected:
    void OnEnable() override { IsFinished = true; }  // ends a gesture whose release was missed while disabled
};

}  // namespace XUI
