// Lets the player carry an object away and drop it on another.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIDrag final : public engine::Component,
                      public engine::BeginDragHandler,
                      public engine::DragHandler,
                      public engine::EndDragHandler {
public:
    base::Ref<engine::Transform> TransDrag;  // what it moves under meanwhile
    // With it, the object shrinks while it is carried, and goes back once it is dropped on something.
    base::Callback<void(engine::SceneObject*)> OnDropToGameObject;
    base::Callback<void()> OnBeginDragCallBack;
    base::Callback<void()> OnDragCallBack;

    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override { OnDropToGameObject = nullptr; }

private:
    void SetCarried(bool isCarried);

    bool isCarried_ = false;
    base::Ref<engine::PointerEvent> finger_;  // that carries it
    base::Ref<engine::Transform> parent_;     // before the drag, and its place there
    base::Vector3 start_, startScale_;
};

}  // namespace XUI
