#include "ui/controls/drag.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::PointerEvent;

DESCRIBE(XUIDrag, "XUI.XUIDrag") {
    type.base<engine::Component>();
    MEMBERS(TransDrag, OnDropToGameObject, OnBeginDragCallBack, OnDragCallBack, OnBeginDrag, OnDrag, OnEndDrag);
}

// While it is dragged, the object lets ray casts through, so that hit tests find what lies under it.
void XUIDrag::SetCarried(bool isCarried) {
    isCarried_ = isCarried;
    GetObject().GetOrAdd<engine::CanvasGroup>().blocksRaycasts = !isCarried;
}

// Puts the object back if it or its page was disabled during a drag.
void XUIDrag::OnEnable() {
    OnDropToGameObject = nullptr;
    if (!isCarried_) return;
    if (!parent_) return GetObject().Destroy();  // its page has been destroyed
    finger_ = nullptr;
    GetTransform().SetParent(parent_.Get());
    GetTransform().SetLocalPosition(start_);
    GetTransform().SetLocalScale(startScale_);
    SetCarried(false);
}

void XUIDrag::OnBeginDrag(PointerEvent& event) {
    if (isCarried_) return;  // another finger drags it already
    finger_ = &event;
    constexpr float CARRIED = 0.9f;
    parent_ = GetTransform().Parent();
    start_ = GetTransform().LocalPosition();
    startScale_ = GetTransform().LocalScale();
    if (OnDropToGameObject) GetTransform().SetLocalScale(Vector3(CARRIED));
    if (TransDrag) GetTransform().SetParent(TransDrag.Get());
    SetCarried(true);
    if (auto call = OnBeginDragCallBack) call();
}

void XUIDrag::OnDrag(PointerEvent& event) {
    if (finger_ != &event) return;
    GetTransform().SetPosition({event.position, 0});
    if (auto call = OnDragCallBack) call();
}

void XUIDrag::OnEndDrag(PointerEvent& event) {
    if (finger_ != &event) return;
    finger_ = nullptr;
    if (!parent_) return GetObject().Destroy();  // its page has been destroyed
    GetTransform().SetParent(parent_.Get());
    if (!IsActiveAndEnabled()) return;  // its page has closed; OnEnable puts the object back when the page opens
    SetCarried(false);
    const Ref<engine::SceneObject> under = event.hit.object;
    if (!OnDropToGameObject || !under) return;
    GetTransform().SetLocalPosition(start_);
    GetTransform().SetLocalScale(Vector3(1));
    const auto call = OnDropToGameObject;
    call(under.Get());
}

}  // namespace XUI
