// A bar that shows a value.
#pragma once

#include "engine/canvas/rect_transform.h"

namespace engine {

class Slider : public Component {
public:
    float Value() const { return value_; }
    void SetValue(float value);  // from 0 to 1

    // Covers so much of its parent, from the left.
    base::Ref<RectTransform> FillRect() const { return fillRect_; }
    void SetFillRect(base::Ref<RectTransform> rect);

private:
    void Fill();

    float value_ = 0;
    base::Ref<RectTransform> fillRect_;
};

}  // namespace engine
