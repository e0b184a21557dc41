/*
 * Keeps toggles, their graphics and their group in agreement. A toggle is in its group's list from
 * OnEnable to OnDisable, and an active one that is switched on switches the listed others off. The
 * group also remembers its latest choice, which settles who stays on when several toggles that are
 * on become active in turn.
 */
#include "engine/canvas/toggle.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(ToggleGroup, "ToggleGroup") {
    type.base<Component>();
    MEMBERS(allowSwitchOff, AnyTogglesOn, SetAllTogglesOff);
}

DESCRIBE(Toggle, "Toggle") {
    type.base<Selectable>();
    MEMBERS(graphic);
    type.stored("isOn", &Toggle::IsOn, &Toggle::SetIsOn);
    type.stored("group", &Toggle::Group, &Toggle::SetGroup);
    MEMBERS(onValueChanged, SetIsOnWithoutNotify);
}

bool ToggleGroup::AnyTogglesOn() const {
    return std::any_of(toggles_.begin(), toggles_.end(), [](auto& toggle) { return toggle && toggle->IsOn(); });
}

void ToggleGroup::SetAllTogglesOff() {
    // Set refuses to switch off an active toggle of a group while this is false.
    const bool mayBeOff = std::exchange(allowSwitchOff, true);
    for (const Ref<Toggle>& toggle : std::vector(toggles_))
        if (toggle) toggle->SetIsOn(false);
    allowSwitchOff = mayBeOff;
}

void Toggle::SetGroup(Ref<ToggleGroup> group) {
    Leave();
    group_ = std::move(group);
    // Has to come before Join, which would otherwise switch this toggle off in favour of the
    // group's earlier choice.
    if (group_ && isOn_) group_->chosen_ = this;
    if (IsActiveAndEnabled()) Join();
}

void Toggle::Join() {
    if (!group_) return;
    group_->toggles_.emplace_back(this);
    const Ref<Toggle>& chosen = group_->chosen_;
    // The choice wins only if it is still on, in this group and active. Otherwise the newcomer
    // stays on and silently switches the others off.
    if (chosen && chosen != this && chosen->isOn_ && chosen->group_ == group_ && chosen->IsActiveAndEnabled())
        isOn_ = false;
    if (isOn_) SwitchOthersOff(false);
}

void Toggle::Leave() {
    if (group_) std::erase_if(group_->toggles_, [this](auto& each) { return !each || each == this; });
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    Join();
    ShowValue();
}

void Toggle::OnDisable() {
    Leave();
    Selectable::OnDisable();
}

void Toggle::Set(bool isOn, bool tells) {
    const bool hasChanged = isOn != isOn_;
    const bool isInGroup = group_ && IsActiveAndEnabled();
    if (hasChanged && !isOn && isInGroup && !group_->allowSwitchOff) return;  // one of the group has to stay on
    isOn_ = isOn;
    if (isOn && group_) group_->chosen_ = this;
    if (isOn && isInGroup) SwitchOthersOff(tells);
    ShowValue();
    if (hasChanged && tells) onValueChanged.CallEach(isOn);
}

void Toggle::SwitchOthersOff(bool tells) {
    // Loops over a copy, because listeners may enable or disable toggles and so change the list.
    for (const Ref<Toggle>& other : std::vector(group_->toggles_)) {
        if (!other || other == this || !other->isOn_) continue;
        // Set directly, as Set would refuse this without allowSwitchOff.
        other->isOn_ = false;
        other->ShowValue();
        if (tells) other->onValueChanged.CallEach(false);
    }
}

void Toggle::ShowValue() {
    if (graphic) graphic->GetRenderer().SetAlpha(isOn_ ? 1.0f : 0.0f);
}

void Toggle::OnPointerClick(PointerEvent&) {
    if (MayUse()) SetIsOn(!isOn_);
}

}  // namespace engine
