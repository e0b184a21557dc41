// Reports presses, releases and clicks on its object to a script, and forwards them to an object underneath.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIEventFilter final : public engine::Component,
                             public engine::PointerDownHandler,
                             public engine::PointerUpHandler,
                             public engine::PointerClickHandler {
public:
    using Callback = base::Callback<void(engine::PointerEvent*)>;

    base::Ref<engine::SceneObject> target;  // the only object to forward to; null for the next one underneath
    bool isNoTargetRaycast = false;         // set by scripts, without effect
    Callback onDown, onUp, onClick;
    void Clear();

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    // For events without a position, such as keys: forwards them to what lies under the pointer, except the selected
    // object.
    void FilterBaseEvent(engine::PointerEvent& event, engine::EventKind kind);

private:
    void Filter(const Callback& call, engine::EventKind kind, engine::PointerEvent& event);
    // Forwards the event to `target` if that lies at the position. If no target is set, forwards it to the frontmost
    // object there, skipping `from`.
    void HandOn(const base::Vector2& position, const engine::SceneObject* from, engine::EventKind kind,
                engine::PointerEvent& event);

    bool isPassing_ = false;
};

}  // namespace XUI
