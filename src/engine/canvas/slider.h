// Sliders and scroll bars: controls with a part that moves along them.
#pragma once

#include "engine/canvas/selectable.h"

namespace engine {

enum class SlideDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// A value between two limits, shown by a handle, by the length of a bar or by both. The player can move either.
class Slider : public Selectable, public DragHandler {
public:
    base::Event<float> onValueChanged;

    // The bar from the lowest value to the present one.
    base::Ref<RectTransform> FillRect() const { return fillRect_; }
    void SetFillRect(base::Ref<RectTransform> part) { Change(fillRect_, std::move(part), &Slider::ShowValue, this); }
    // The handle at the present value.
    base::Ref<RectTransform> HandleRect() const { return handleRect_; }
    void SetHandleRect(base::Ref<RectTransform> part) {
        Change(handleRect_, std::move(part), &Slider::ShowValue, this);
    }
    SlideDirection Direction() const { return direction_; }
    void SetDirection(SlideDirection direction) { Change(direction_, direction, &Slider::ShowValue, this); }

    float MinValue() const { return minValue_; }
    float MaxValue() const { return maxValue_; }
    void SetMinValue(float value) { Change(minValue_, value, &Slider::TellValue, this); }
    void SetMaxValue(float value) { Change(maxValue_, value, &Slider::TellValue, this); }
    bool WholeNumbers() const { return wholeNumbers_; }
    void SetWholeNumbers(bool whole) { Change(wholeNumbers_, whole, &Slider::TellValue, this); }
    float Value() const;
    void SetValue(float value) { Change(value_, value, &Slider::TellValue, this); }
    float NormalizedValue() const;  // from 0 to 1
    void SetNormalizedValue(float value);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void Follow(PointerEvent& event);
    void ShowValue();
    void TellValue();  // shows the value, and calls onValueChanged if it has changed

    base::Ref<RectTransform> fillRect_, handleRect_;
    SlideDirection direction_ = SlideDirection::LeftToRight;
    float minValue_ = 0;
    float maxValue_ = 1;
    bool wholeNumbers_ = false;
    float value_ = 0;  // as it was set, not clamped: the limits may be set later
    float told_ = 0;
    base::Ref<PointerEvent> finger_;
    float grip_ = 0;  // where the finger holds the handle, relative to the handle's middle
};

// Shows which part of a larger content is visible, and lets the player move it.
class Scrollbar : public Selectable, public DragHandler {
public:
    base::Event<float> onValueChanged;

    base::Ref<RectTransform> HandleRect() const { return handleRect_; }
    void SetHandleRect(base::Ref<RectTransform> part) {
        Change(handleRect_, std::move(part), &Scrollbar::ShowValue, this);
    }
    SlideDirection Direction() const { return direction_; }
    void SetDirection(SlideDirection direction) { Change(direction_, direction, &Scrollbar::ShowValue, this); }
    float Value() const { return value_; }  // from 0 to 1
    void SetValue(float value);
    float Size() const { return size_; }  // length of the handle, as a fraction of the bar
    void SetSize(float size);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void ShowValue();

    base::Ref<RectTransform> handleRect_;
    SlideDirection direction_ = SlideDirection::LeftToRight;
    float value_ = 0;
    float size_ = 0.2f;
    base::Ref<PointerEvent> finger_;
    float grip_ = 0;
};

}  // namespace engine
