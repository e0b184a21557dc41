#pragma once

#include "engine/canvas/slider.h"

namespace engine {

// Moves a large content behind a smaller window, by finger, wheel or scroll bars.
class ScrollRect : public Component,
                   public PotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    enum class MovementType { Unrestricted, Elastic, Clamped };

    base::Event<base::Vector2> onValueChanged;  // with the new normalized position
    base::Ref<RectTransform> content;
    base::Ref<RectTransform> viewport;  // the window; if null, this object's own rectangle
    bool horizontal = true;
    bool vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  // seconds in which it springs back more than half of the way
    bool inertia = true;
    float decelerationRate = 0.135f;  // part of the speed that is left after a second
    float scrollSensitivity = 20;     // units for a step of the wheel
    base::Ref<Scrollbar> horizontalScrollbar;
    base::Ref<Scrollbar> verticalScrollbar;

    RectTransform& Window() const;  // `viewport`, or this object's own rectangle

    const base::Vector2& Velocity() const { return velocity_; }  // units a second
    void SetVelocity(const base::Vector2& velocity) {
        if (base::IsNumber(velocity)) velocity_ = velocity;
    }
    void StopMovement() { velocity_ = {}; }

    // 0 at the left and lower end, 1 at the other; less or more while the content is pulled beyond its end.
    base::Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(const base::Vector2& position);
    float NormalizedPosition(Axis axis) const { return NormalizedPosition()[int(axis)]; }
    void SetNormalizedPosition(Axis axis, float position);

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

protected:
    void OnAttach() override;
    void OnFollow() override;
    void OnDisable() override;

private:
    // Also asks the pointer, because OnEndDrag may never be called: a row that passes its drag events on to this
    // component may be destroyed before the drag ends.
    bool IsDragged() const { return finger_ && finger_->isDragging; }
    base::Rect ContentInWindow() const { return content->RectIn(Window()); }
    // How far the content, once moved by `movement`, has to go to fill the window again.
    base::Vector2 Gap(const base::Vector2& movement) const;
    void MoveTo(base::Vector2 position);
    void MeasureSpeed(float seconds);
    void Glide(float seconds);
    void FollowBars();
    void TellMoved();

    base::Vector2 velocity_;
    base::Ref<PointerEvent> finger_;                // the one that drags the content: the first of several
    std::vector<base::Ref<PointerEvent>> waiting_;  // other fingers, which take over when that one leaves
    base::Vector2 pointerStart_;                    // in the window, when the drag began
    base::Vector2 contentStart_;
    base::Vector2 lastPosition_;
    std::optional<base::Vector2> told_;
    base::Vector2 barValues_;  // of the scroll bars, as last shown
};

}  // namespace engine
