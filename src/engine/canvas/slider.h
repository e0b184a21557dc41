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
    void SetMinValue(float value) { Set(minValue_, value); }
    void SetMaxValue(float value) { Set(maxValue_, value); }
    bool WholeNumbers() const { return wholeNumbers_; }
    void SetWholeNumbers(bool whole) { Set(wholeNumbers_, whole); }
    float Value() const;
    void SetValue(float value) { Set(value_, value); }
    float NormalizedValue() const;  // from 0 to 1
    void SetNormalizedValue(float value);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    // Shown each time, also when it is the same: its parts may be others than before.
    template <class T>
    void Set(T& setting, T value) {
        if (base::IsNumber(value)) setting = value;
        TellValue();
    }
    void Follow(PointerEvent& event);
    void ShowValue();
    void TellValue();  // shows it, and tells when it is another one

    float minValue_ = 0;
    float maxValue_ = 1;
    bool wholeNumbers_ = false;
    float value_ = 0;  // as it was set: the bounds may come later
    float told_ = 0;
    base::Ref<PointerEvent> finger_;
    float grip_ = 0;  // where it holds the handle, from its middle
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
    base::Ref<PointerEvent> finger_;
    float grip_ = 0;
};

}  // namespace engine
