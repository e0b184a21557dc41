// The base of buttons, sliders and other controls that show whether they are normal, highlighted, pressed or disabled.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer_event.h"

namespace engine {

enum class Transition { None, ColorTint, SpriteSwap };

struct ColorBlock {
    base::Color normalColor = base::Color::WHITE;
    base::Color highlightedColor{0.96f, 0.96f, 0.96f};
    base::Color pressedColor{0.78f, 0.78f, 0.78f};
    base::Color disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.1f;
};

// In a state that has no sprite here, Selectable::targetGraphic shows its own.
struct SpriteState {
    base::Ref<Sprite> highlightedSprite;
    base::Ref<Sprite> pressedSprite;
    base::Ref<Sprite> disabledSprite;
};

class Selectable : public Component,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public SelectHandler,
                   public DeselectHandler {
public:
    bool interactable = true;
    bool IsInteractable() const;  // also false if a CanvasGroup on or above its object forbids it

    Transition transition = Transition::ColorTint;
    base::Ref<Graphic> targetGraphic;  // shows the state; the one on the same object unless another is set
    ColorBlock colors;
    SpriteState spriteState;

    void OnPointerEnter(PointerEvent&) override { ++pointersOver_; }
    void OnPointerExit(PointerEvent&) override { pointersOver_ = std::max(pointersOver_ - 1, 0); }
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { pointersDown_ = std::max(pointersDown_ - 1, 0); }
    void OnSelect(PointerEvent&) override { isSelected_ = true; }
    void OnDeselect(PointerEvent&) override { isSelected_ = false; }

protected:
    bool MayUse() const { return IsActiveAndEnabled() && IsInteractable(); }
    bool IsSelected() const { return isSelected_; }

    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    enum class Look { Normal, Highlighted, Pressed, Disabled };
    Look LookNow() const;
    void Show(Look look, bool atOnce);
    base::Color Tint(Look look) const;
    void Fade();
    Graphic* Target() const;

    int pointersOver_ = 0;
    int pointersDown_ = 0;
    bool isSelected_ = false;
    Look look_ = Look::Normal;
    base::Color tint_;  // the present tint, or the one that it fades to
    float fading_ = 1;  // how far the fade is, from 0 to 1
    base::Color fadesFrom_;
};

}  // namespace engine
