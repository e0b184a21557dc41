// Tells a script of presses, releases and clicks on its object, and hands them on to what lies underneath.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIEventFilter final : public engine::Component,
                             public engine::PointerDownHandler,
                             public engine::PointerUpHandler,
                             public engine::PointerClickHandler {
public:
    using Callback = base::Callback<void(engine::PointerEvent*)>;

    base::Ref<engine::SceneObject> target;  // the only one to get them; without it, the next one underneath
    bool isNoTargetRaycast = false;         // for scripts
    Callback onDown, onUp, onClick;
    void Clear();

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    // Hands an event on that isn't a pointer's, to what lies under the pointer and isn't selected.
    void FilterBaseEvent(engine::PointerEvent& event, engine::EventKind kind);

private:
    void Filter(const Callback& call, engine::EventKind kind, engine::PointerEvent& event);
    // To what lies there under the object that has it.
    void HandOn(const base::Vector2& position, const engine::SceneObject* from, engine::EventKind kind,
                engine::PointerEvent& event);

    bool isPassing_ = false;
};

}  // namespace XUI
