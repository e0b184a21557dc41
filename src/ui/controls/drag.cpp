#include "ui/controls/drag.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::PointerEvent;

DESCRIBE(XUIDrag, "XUI.XUIDrag") {
    type.base<engine::Component>();
    MEMBERS(TransDrag, OnDropToGameObject, OnBeginDragCallBack, OnDragCallBack, OnBeginDrag, OnDrag, OnEndDrag);
}

// What lies under it is found while it is carried.
void XUIDrag::SetCarried(bool isCarried) {
    isCarried_ = isCarried;
    GetObject().GetOrAdd<engine::CanvasGroup>().blocksRaycasts = !isCarried;
}

// Nobody told it of the end of a drag while it was switched off.
void XUIDrag::OnEnable() {
    OnDropToGameObject = nullptr;
    if (!isCarried_) return;
    if (!parent_) return GetObject().Destroy();  // with its page
    finger_ = nullptr;
    GetTransform().SetParent(parent_.Get());
    GetTransform().SetLocalPosition(start_);
    GetTransform().SetLocalScale(startScale_);
    SetCarried(false);
}

void XUIDrag::OnBeginDrag(PointerEvent& event) {
    if (isCarried_) return;  // by another finger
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
    if (!parent_) return GetObject().Destroy();  // with its page
    GetTransform().SetParent(parent_.Get());
    if (!IsActiveAndEnabled()) return;  // its page has closed: it goes back when that opens
    SetCarried(false);
    const Ref<engine::SceneObject> under = event.hit.object;
    if (!OnDropToGameObject || !under) return;
    GetTransform().SetLocalPosition(start_);
    GetTransform().SetLocalScale(Vector3(1));
    const auto call = OnDropToGameObject;
    call(under.Get());
}

}  // namespace XUI
