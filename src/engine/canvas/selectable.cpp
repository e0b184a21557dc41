/*
 * Turns pointer counts and interactability into one of four looks and shows it on a graphic, by a
 * colour fade or another sprite. The pointer handlers merely count. OnUpdate compares the look
 * that follows from the counts with the one shown, lets Show begin a transition if they differ,
 * and advances a running fade. Enabling and disabling skip the fade.
 */
#include "engine/canvas/selectable.h"

#include "engine/canvas/event_system.h"
#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

DESCRIBE(Transition, "Transition") {
    VALUES(None, ColorTint, SpriteSwap);
}

DESCRIBE(ColorBlock, "ColorBlock") {
    MEMBERS(normalColor, highlightedColor, pressedColor, disabledColor, colorMultiplier, fadeDuration);
}

DESCRIBE(SpriteState, "SpriteState") {
    MEMBERS(highlightedSprite, pressedSprite, disabledSprite);
}

DESCRIBE(Selectable, "Selectable") {
    type.base<Component>();
    MEMBERS(interactable, IsInteractable, transition, targetGraphic, colors, spriteState);
}

bool Selectable::IsInteractable() const {
    return interactable && CanvasGroup::AllowsInteraction(GetObject());
}

void Selectable::OnPointerDown(PointerEvent&) {
    // Counted even if the control can't be used, so that it matches the later OnPointerUp.
    ++pointersDown_;
    if (MayUse()) EventSystem::Get().Select(&GetObject());
}
void Selectable::OnEnable() {
    Show(LookNow(), true);
}

void Selectable::OnDisable() {
    // The exit and up events may not come while disabled. If they do, the handlers stop at 0.
    pointersOver_ = pointersDown_ = 0;
    // A listener of InputField::onEndEdit may just have selected another object, which has to stay selected.
    if (EventSystem::Get().Selected() == &GetObject()) EventSystem::Get().Select(nullptr);
    isSelected_ = false;
    Show(Look::Normal, true);
}

void Selectable::OnUpdate() {
    const Look look = LookNow();
    // Comparing the tint as well makes a change to `colors` visible without a change of look. A
    // changed sprite waits for the next look.
    if (look != look_ || (transition == Transition::ColorTint && Tint(look) != tint_)) Show(look, false);
    if (fading_ < 1) Fade();
}

Selectable::Look Selectable::LookNow() const {
    if (!IsInteractable()) return Look::Disabled;
    // A pointer that is pressed and then leaves shows Normal, and Pressed again when it returns.
    if (pointersDown_ > 0 && pointersOver_ > 0) return Look::Pressed;
    return pointersOver_ > 0 ? Look::Highlighted : Look::Normal;
}

Color Selectable::Tint(Look look) const {
    // In the order of Look, which is the index.
    const Color tints[] = {colors.normalColor, colors.highlightedColor, colors.pressedColor, colors.disabledColor};
    return tints[int(look)] * colors.colorMultiplier;
}

Graphic* Selectable::Target() const {
    return targetGraphic ? targetGraphic.Get() : GetObject().Get<Graphic>();
}

void Selectable::Show(Look look, bool atOnce) {
    look_ = look;
    Graphic* target = Target();
    if (!target) return;
    if (transition == Transition::ColorTint) {
        tint_ = Tint(look);
        // Starting from the colour on screen lets a new fade take over from an unfinished one
        // without a jump.
        fadesFrom_ = target->GetRenderer().GetColor();
        fading_ = atOnce || colors.fadeDuration <= 0 ? 1.0f : 0.0f;
        // OnUpdate calls Fade only below 1, so a finished fade has to be applied here.
        if (fading_ == 1) Fade();
    } else if (auto* image = dynamic_cast<SpriteImage*>(target); image && transition == Transition::SpriteSwap) {
        const Ref<Sprite> sprites[] = {nullptr, spriteState.highlightedSprite, spriteState.pressedSprite,
                                       spriteState.disabledSprite};
        image->ShowInstead(sprites[int(look)]);
    }
}

void Selectable::Fade() {
    Graphic* target = Target();
    if (!target) return;
    // With a duration of 0.1 seconds, a frame of 0.02 adds 0.2, so the fade takes five frames.
    if (fading_ < 1) fading_ = std::min(fading_ + Time::UnscaledDelta() / colors.fadeDuration, 1.0f);
    target->GetRenderer().SetColor(Lerp(fadesFrom_, tint_, fading_));
}

}  // namespace engine
