#include "engine/canvas/slider.h"

namespace engine {

void Slider::SetValue(float value) {
    value_ = std::clamp(value, 0.0f, 1.0f);
    Fill();
}

void Slider::SetFillRect(base::Ref<RectTransform> rect) {
    fillRect_ = std::move(rect);
    Fill();
}

void Slider::Fill() {
    if (fillRect_) fillRect_->SetAnchorMax({value_, fillRect_->AnchorMax().y});
}

DESCRIBE(Slider, "Slider") {
    type.base<Component>();
    type.property("value", &Slider::Value, &Slider::SetValue);
    type.property("fillRect", &Slider::FillRect, &Slider::SetFillRect);
}

}  // namespace engine
