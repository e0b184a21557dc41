// Toggles that can also be closed to the player and say so.
#pragma once

#include "engine/canvas/selectable.h"

namespace XUI {

class XUIToggle;

// Of its toggles, the player chooses one.
class XUIToggleGroup final : public engine::Component {
public:
    bool allowSelectUnEnable = false;  // closed ones can be chosen, too

    void NotifyToggleOn(XUIToggle* toggle);  // chooses it; fails for one of another group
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
    base::Event<> onUnEnable;  // a touch while it is closed
    // Each is seen in one state.
    base::Ref<engine::SceneObject> selectObj, unSelectObj, unEnableObj;

    bool IsOn() const { return isOn_; }
    void Set(bool isOn);  // tells nobody
    bool Enable() const { return isOpen_; }
    void SetEnable(bool isOpen);
    XUIToggleGroup* Group() const { return group_.Get(); }
    void SetGroup(base::Ref<XUIToggleGroup> group) { group_ = std::move(group); }  // for templates
    bool IsSelectable() const { return isOpen_ || (group_ && group_->allowSelectUnEnable); }
    void Fini();  // nobody listens any more

    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowState() const;

    bool isOn_ = false;
    bool isOpen_ = true;
    base::Ref<XUIToggleGroup> group_;
};

}  // namespace XUI
