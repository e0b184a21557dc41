// Toggles that report clicks even while they are disabled.
#pragma once

#include "engine/canvas/selectable.h"

namespace XUI {

class XUIToggle;

// A group of toggles of which the player selects one.
class XUIToggleGroup final : public engine::Component {
public:
    bool allowSelectUnEnable = false;  // disabled toggles can be selected, too

    void NotifyToggleOn(XUIToggle* toggle);  // selects it unless it is the only choice; throws if it isn't in the group
    void SetAllOff();
    void RegisterToggle(XUIToggle& toggle);
    void UnRegisterToggle(XUIToggle& toggle);

protected:
    void OnDisable() override { toggles_.clear(); }

private:
    std::vector<base::Ref<XUIToggle>> toggles_;
};

class XUIToggle final : public engine::Selectable, public engine::PointerClickHandler {
public:
    base::Event<bool> onValueChanged;
    base::Event<> onUnEnable;  // click on the disabled toggle
    // Shown while the toggle is on, off or disabled, respectively.
    base::Ref<engine::SceneObject> selectObj, unSelectObj, unEnableObj;

    bool IsOn() const { return isOn_; }
    void Set(bool isOn);  // doesn't raise onValueChanged
    bool Enable() const { return isUsable_; }
    void SetEnable(bool isUsable);
    XUIToggleGroup* Group() const { return group_.Get(); }
    void SetGroup(base::Ref<XUIToggleGroup> group) { group_ = std::move(group); }  // used by scene templates only
    bool IsSelectable() const { return isUsable_ || (group_ && group_->allowSelectUnEnable); }
    void Fini();  // removes all listeners

    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowState() const;

    bool isOn_ = false;
    bool isUsable_ = true;
    base::Ref<XUIToggleGroup> group_;
};

}  // namespace XUI
