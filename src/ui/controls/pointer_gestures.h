// Reports drags and wheel movement over an element, and pinches anywhere, to scripts that pan and zoom the element's
// content themselves.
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
    // Gets the pointer's position on the screen; OnScrollCallBack gets the wheel's movement as x, and OnEndDragCallBack
    // zero.
    using PointCallback = base::Callback<void(base::Vector3)>;
    // Gets the horizontal and vertical distance between the two fingers: the previous one as x and y, the current one
    // as z and w.
    using PinchCallback = base::Callback<void(base::Vector4)>;

    base::Ref<engine::ScrollRect> scroll;  // receives drags and wheel movement as well
    PointCallback OnPointerDownCallBack, OnBeginDragCallBack, OnDragCallBack, OnClickCallBack, OnScrollCallBack;
    PointCallback OnEndDragCallBack;  // called in every frame without a drag, pinch or wheel movement
    PinchCallback FingerBigCallBack, FingerSmallCallBack;
    base::Callback<void()> FingerBigEndCallBack;  // called after a pinch, and when the wheel stops
    // Scripts may set these; nothing calls them.
    PointCallback OnEndDragLateCallBack;
    PinchCallback FingerSmallEndCallBack;
    void Release();  // drops all callbacks

    // Whether two fingers have moved apart, from their old positions (o) to the new ones (n).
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
    float apart_ = 0;         // distance between the fingers when the second one touched down
    bool wasZoomed_ = false;  // a pinch has happened since the first finger touched down, so its release is no click
    std::pair<int, int> pinching_;  // the two fingers
    base::Vector2 oldPosition1_{1, 1}, oldPosition2_{0, 0};
};

class XUIPointDownScale final : public engine::Component, public engine::ScrollHandler {
public:
    XUIPointerDownDrag::PointCallback OnScrollCallBack;
    void OnScroll(engine::PointerEvent& event) override;
};

}  // namespace XUI
