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

private:
    void Filter(const Callback& call, engine::EventKind kind, engine::PointerEvent& event);
    engine::SceneObject* NextUnder(const engine::PointerEvent& event, engine::EventKind kind) const;

    bool isPassing_ = false;
};

}  // namespace XUI
