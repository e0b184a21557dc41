// Lets the player drag an object and drop it on another one.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_event.h"

namespace XUI {

class XUIDrag final : public engine::Component,
                      public engine::BeginDragHandler,
                      public engine::DragHandler,
                      public engine::EndDragHandler {
public:
    base::Ref<engine::Transform> TransDrag;  // parent during the drag; null for no change
    // Called with the object on which this one is dropped, after this one has returned to its place. If the callback is
    // set, this object also shrinks during the drag.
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
    base::Ref<engine::PointerEvent> finger_;  // the pointer that drags the object
    // Parent and local placement before the drag.
    base::Ref<engine::Transform> parent_;
    base::Vector3 start_, startScale_;
};

}  // namespace XUI
