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
    if (isCarried_) SetCarried(false);
}

void XUIDrag::OnBeginDrag(PointerEvent&) {
    constexpr float CARRIED = 0.9f;
    parent_ = GetTransform().Parent();
    start_ = GetTransform().Position();
    if (OnDropToGameObject) GetTransform().SetLocalScale(Vector3(CARRIED));
    if (TransDrag) GetTransform().SetParent(TransDrag.Get());
    SetCarried(true);
    if (auto call = OnBeginDragCallBack) call();
}

void XUIDrag::OnDrag(PointerEvent& event) {
    GetTransform().SetPosition({event.position, 0});
    if (auto call = OnDragCallBack) call();
}

void XUIDrag::OnEndDrag(PointerEvent& event) {
    GetTransform().SetParent(parent_.Get());
    SetCarried(false);
    const Ref<engine::SceneObject> under = event.hit.object;
    if (!OnDropToGameObject || !under) return;
    GetTransform().SetPosition(start_);
    GetTransform().SetLocalScale(Vector3(1));
    const auto call = OnDropToGameObject;
    call(under.Get());
}

}  // namespace XUI
