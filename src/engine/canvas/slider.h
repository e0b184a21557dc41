// Controls with a part that runs along them.
#pragma once

#include "engine/canvas/selectable.h"

namespace engine {

enum class SlideDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// A value that the player sets by moving a handle, or that a bar shows as its length.
class Slider : public Selectable, public DragHandler {
public:
    base::Event<float> onValueChanged;
    base::Ref<RectTransform> fillRect;    // reaches from the lowest value to the present one
    base::Ref<RectTransform> handleRect;  // stands at it
    SlideDirection direction = SlideDirection::LeftToRight;

    float MinValue() const { return minValue_; }
    float MaxValue() const { return maxValue_; }
    void SetMinValue(float value) { Change(minValue_, value); }
    void SetMaxValue(float value) { Change(maxValue_, value); }
    bool WholeNumbers() const { return wholeNumbers_; }
    void SetWholeNumbers(bool whole) { Change(wholeNumbers_, whole); }
    float Value() const;
    void SetValue(float value) { Change(value_, value); }
    float NormalizedValue() const;  // from 0 to 1
    void SetNormalizedValue(float value);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    template <class T>
    void Change(T& setting, T value) {
        const float before = Value();
        setting = value;
        ShowValue();
        if (Value() != before) onValueChanged(Value());
    }
    void Follow(const PointerEvent& event);
    void ShowValue();

    float minValue_ = 0;
    float maxValue_ = 1;
    bool wholeNumbers_ = false;
    float value_ = 0;  // as it was set: the bounds may come later
    float grip_ = 0;   // where the handle is held, from its middle
};

// Shows and moves the part that is seen of something larger.
class Scrollbar : public Selectable, public DragHandler {
public:
    base::Event<float> onValueChanged;
    base::Ref<RectTransform> handleRect;
    SlideDirection direction = SlideDirection::LeftToRight;

    float Value() const { return value_; }  // from 0 to 1
    void SetValue(float value);
    float Size() const { return size_; }  // of the handle, as a part of the whole
    void SetSize(float size);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void ShowValue();

    float value_ = 0;
    float size_ = 0.2f;
    float grip_ = 0;
};

}  // namespace engine
