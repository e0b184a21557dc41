#include "ui/controls/button.h"

#include "engine/scene_object.h"
#include "engine/time.h"
#include "ui/controls/tool.h"
#include "utils/analytics_util.h"

namespace XUI {

using namespace base;

std::shared_ptr<XUIButton> XUIButton::Create(engine::Button* button) {
    if (button) return std::make_shared<XUIButton>(*button);
    log::Warning("XUIWarning: Create Button using null!");
    return nullptr;
}

void XUIButton::Release(const std::shared_ptr<XUIButton>& button) {
    if (button) button->Fini();
}

XUIButton::XUIButton(engine::Button& button) : button_(&button) {
    button.onClick.Add({this, &XUIButton::OnButtonClick});
}

XUIButton::~XUIButton() {
    if (button_) button_->onClick.Remove({this, &XUIButton::OnButtonClick});
}

void XUIButton::Fini() {
    RemoveAllListeners();
    if (button_) button_->onClick.Clear();
    button_ = nullptr;
    renderImage_ = nullptr;
}

void XUIButton::RemoveAllListeners() {
    onDisable_ = nullptr;
    onClick.Clear();
}

void XUIButton::OnButtonClick() {
    if (!isEnabled_) {
        if (auto onDisable = onDisable_) onDisable();
        return;
    }
    const double now = engine::Time::Now();
    if (lastClick_ && now - *lastClick_ <= CLICK_PAUSE) return;
    lastClick_ = now;
    auto& analytics = AnalyticsUtil::Instance();
    analytics.CreateEvent("XUIButton");
    analytics.SetEventParam("Name", button_->Name());
    analytics.SendEvent();
    onClick();
}

void XUIButton::SetEnabled(bool isEnabled) {
    isEnabled_ = isEnabled;
    if (renderImage_)
        XUITool::SetGrayForImage(renderImage_, !isEnabled);
    else if (button_)
        XUITool::SetGray(&button_->GetObject(), !isEnabled);
    if (button_ && !onDisable_) button_->interactable = isEnabled;
}

void XUIButton::SetOnDisable(Callback<void()> onDisable) {
    onDisable_ = std::move(onDisable);
    if (button_) button_->interactable = true;
}

DESCRIBE(XUIButton, "XUI.XUIButton") {
    using Self = XUIButton;
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.event("onClick", &Self::onClick).method("RemoveAllListeners", &Self::RemoveAllListeners);
    type.property("enable", &Self::IsEnabled, &Self::SetEnabled).property("onDisable", nullptr, &Self::SetOnDisable);
    type.property("renderImage", nullptr, &Self::SetRenderImage);
    type.property(
        "interactable", [](const Self& self) { return self.GetButton()->interactable; },
        [](Self& self, bool interactable) { self.GetButton()->interactable = interactable; });
    type.property("gameObject", [](const Self& self) { return &self.GetButton()->GetObject(); });
    type.property("transform", [](const Self& self) { return &self.GetButton()->GetTransform(); });
}

}  // namespace XUI
