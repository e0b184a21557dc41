/*
 * Keeps whether a toggle is on and usable, shows the objects that match, and lets a group switch
 * its members together. A click on a toggle with a group goes to NotifyToggleOn, which sets the
 * members and raises their events; without a group, the toggle flips itself. Toggles join their
 * group in OnEnable and leave it in OnDisable. Set and SetEnable change the state and the display
 * but raise no events.
 */
#include "ui/controls/toggle.h"

#include "base/format.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;

// Scene templates use the names that begin with "m_".
DESCRIBE(XUIToggleGroup, "XUI.XUIToggleGroup") {
    using Self = XUIToggleGroup;
    type.base<engine::Component>();
    type.field("m_AllowSelectUnEnable", &Self::allowSelectUnEnable);
    MEMBERS(SetAllOff, NotifyToggleOn, RegisterToggle, UnRegisterToggle);
    type.property(
        "allowSelectUnEnable", [](const Self& self) { return self.allowSelectUnEnable; },
        [](Self& self, bool allow) { self.allowSelectUnEnable = allow; });
}

DESCRIBE(XUIToggle, "XUI.XUIToggle") {
    using Self = XUIToggle;
    type.base<engine::Selectable>();
    type.stored("m_isOn", &Self::IsOn, &Self::Set).stored("m_enable", &Self::Enable, &Self::SetEnable);
    type.stored(
        "m_group", [](const Self& self) { return Ref<XUIToggleGroup>(self.Group()); }, &Self::SetGroup);
    MEMBERS(Set);
    type.property("isOn", &Self::IsOn, &Self::Set);
    MEMBERS(SetEnable, Fini, selectObj, unSelectObj, unEnableObj, onValueChanged, onUnEnable);
    // Scripts may assign a group, but that has no effect: the toggle keeps the one from its scene template.
    type.property("group", &Self::Group, [](Self&, XUIToggleGroup*) {});
    type.property("Enable", &Self::Enable, &Self::SetEnable);
}

// The group

void XUIToggleGroup::RegisterToggle(XUIToggle& toggle) {
    // A toggle listed twice would get its events twice.
    if (std::find(toggles_.begin(), toggles_.end(), &toggle) == toggles_.end()) toggles_.emplace_back(&toggle);
}
void XUIToggleGroup::UnRegisterToggle(XUIToggle& toggle) {
    // Also drops references whose toggle no longer exists.
    std::erase_if(toggles_, [&](const Ref<XUIToggle>& each) { return !each || each == &toggle; });
}

void XUIToggleGroup::SetAllOff() {
    // Works on a copy, because showing or hiding objects can disable toggles, which then leave
    // toggles_.
    for (const Ref<XUIToggle>& toggle : std::vector(toggles_))
        if (toggle) toggle->Set(false);
}

void XUIToggleGroup::NotifyToggleOn(XUIToggle* toggle) {
    const std::vector<Ref<XUIToggle>> all = toggles_;
    if (!toggle || std::find(all.begin(), all.end(), toggle) == all.end())
        throw std::invalid_argument(
            Format("Toggle {0} is not part of ToggleGroup {1}", toggle ? toggle->Name() : "", Name()));
    auto isSelectable = [](const Ref<XUIToggle>& each) { return each && each->IsSelectable(); };
    // With a single choice nothing happens. Example: if two of three toggles are disabled and
    // allowSelectUnEnable is false, a click on the third changes no state and raises no event.
    if (std::count_if(all.begin(), all.end(), isSelectable) < 2) return;
    const Ref<XUIToggle> chosen = toggle;
    for (const Ref<XUIToggle>& each : all) {
        // Other toggles that can't be selected keep their state; the chosen one is set in any
        // case.
        if (!each || (each != chosen && !each->IsSelectable())) continue;
        each->Set(each == chosen);
        // Raised for members that were already off, too. Since each member is set just before its
        // own event, a listener may still see the old state of those later in the list.
        each->onValueChanged.CallEach(each == chosen);
    }
}

// The toggle

void XUIToggle::OnEnable() {
    Selectable::OnEnable();
    if (group_) group_->RegisterToggle(*this);
    ShowState();
}

void XUIToggle::OnDisable() {
    if (group_) group_->UnRegisterToggle(*this);
    Selectable::OnDisable();
}

void XUIToggle::Set(bool isOn) {
    isOn_ = isOn;
    ShowState();
}
void XUIToggle::SetEnable(bool isUsable) {
    isUsable_ = isUsable;
    ShowState();
}

// A disabled toggle shows only unEnableObj, unless its group allows selecting it; then the object
// for on or off appears as well.
void XUIToggle::ShowState() const {
    if (selectObj) selectObj->SetActive(isOn_ && IsSelectable());
    if (unSelectObj) unSelectObj->SetActive(!isOn_ && IsSelectable());
    if (unEnableObj) unEnableObj->SetActive(!isUsable_);
}

void XUIToggle::Fini() {
    onValueChanged.Clear();
    onUnEnable.Clear();
}

void XUIToggle::OnPointerClick(engine::PointerEvent&) {
    if (!MayUse()) return;
    if (!isUsable_) {
        onUnEnable.CallEach();
        // With allowSelectUnEnable, the click is reported as one on a disabled toggle and then
        // also selects it.
        if (!group_ || !group_->allowSelectUnEnable) return;
    }
    if (group_) {
        // A click on the toggle that is on does nothing, so clicking can't leave the group without
        // a selection.
        if (!isOn_) group_->NotifyToggleOn(this);
        return;
    }
    Set(!isOn_);
    onValueChanged.CallEach(isOn_);
}

}  // namespace XUI
