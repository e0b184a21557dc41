// What the player does over an element, for scripts that move and zoom what is in it themselves.
#pragma once

#include "engine/canvas/scroll_rect.h"

namespace XUI {

class XUIPointerDownDrag final : public engine::Component,
                                 public engine::PointerDownHandler,
                                 public engine::PointerUpHandler,
                                 public engine::BeginDragHandler,
                                 public engine::DragHandler,
                                 public engine::EndDragHandler,
                                 public engine::ScrollHandler {
public:
    // With the place of the pointer on the screen; OnScrollCallBack with the wheel's turn as x.
    using PointCallback = base::Callback<void(base::Vector3)>;
    // With how far apart the fingers are, in width and height, before and now.
    using PinchCallback = base::Callback<void(base::Vector4)>;

    base::Ref<engine::ScrollRect> scroll;  // gets the drags and the wheel as well
    PointCallback OnPointerDownCallBack, OnBeginDragCallBack, OnDragCallBack, OnClickCallBack, OnScrollCallBack;
    PointCallback OnEndDragCallBack;  // in each frame in which nothing goes on
    PinchCallback FingerBigCallBack, FingerSmallCallBack;
    base::Callback<void()> FingerBigEndCallBack;  // after a pinch or the wheel
    // Scripts may set these; nothing calls them.
    PointCallback OnEndDragLateCallBack;
    PinchCallback FingerSmallEndCallBack;
    void Release();  // drops all callbacks

    // Whether two fingers have moved apart.
    bool isEnlarge(const base::Vector2& oP1, const base::Vector2& oP2, const base::Vector2& nP1,
                   const base::Vector2& nP2) const;

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;

protected:
    void OnEnable() override { isDrag_ = isZoom_ = isScroll_ = false; }
    void OnUpdate() override;

private:
    void Pinch();

    bool isDrag_ = false, isZoom_ = false, isScroll_ = false;
    float apart_ = 0;         // how far two fingers were when the second came
    bool wasZoomed_ = false;  // since the first finger came: that is no click
    base::Vector2 oldPosition1_{1, 1}, oldPosition2_{0, 0};
};

class XUIPointDownScale final : public engine::Component, public engine::ScrollHandler {
public:
    XUIPointerDownDrag::PointCallback OnScrollCallBack;
    void OnScroll(engine::PointerEvent& event) override;
};

}  // namespace XUI
