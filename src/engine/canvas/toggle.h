#pragma once

#include "engine/canvas/selectable.h"

namespace engine {

class Toggle;

// At most one active toggle of a group is on.
class ToggleGroup : public Component {
public:
    bool allowSwitchOff = false;  // whether the toggle that is on can be switched off

    const std::vector<base::Ref<Toggle>>& Toggles() const { return toggles_; }  // the active ones
    bool AnyTogglesOn() const;
    void SetAllTogglesOff();

private:
    friend class Toggle;
    std::vector<base::Ref<Toggle>> toggles_;
    base::Ref<Toggle> chosen_;  // the last one that was switched on, perhaps while it was inactive
};

class Toggle : public Selectable, public PointerClickHandler {
public:
    base::Event<bool> onValueChanged;
    base::Ref<Graphic> graphic;  // seen while it is on

    bool IsOn() const { return isOn_; }
    void SetIsOn(bool isOn) { Set(isOn, true); }
    void SetIsOnWithoutNotify(bool isOn) { Set(isOn, false); }
    base::Ref<ToggleGroup> Group() const { return group_; }
    void SetGroup(base::Ref<ToggleGroup> group);

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Set(bool isOn, bool tells);
    void SwitchOthersOff(bool tells);
    void Join();
    void Leave();
    void ShowValue();

    bool isOn_ = false;
    base::Ref<ToggleGroup> group_;
};

}  // namespace engine
