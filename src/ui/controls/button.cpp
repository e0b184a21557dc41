/*
 * Passes the clicks of an engine button on to script listeners, or to `onDisable` while the button
 * is disabled.
 */
#include "ui/controls/button.h"

#include "engine/time.h"
#include "ui/controls/tool.h"
#include "utils/analytics_util.h"

namespace XUI {

using namespace base;

void XUIButton::RemoveAllListeners() {
    onDisable_ = nullptr;
    onClick.Clear();
}

void XUIButton::Forget() {
    RemoveAllListeners();
    renderImage_ = nullptr;
}

void XUIButton::OnButtonClick() {
    if (!isEnabled_) {
        // Calls a copy, as the callback may itself replace or clear `onDisable_`.
        if (auto onDisable = onDisable_) onDisable();
        return;
    }
    const double now = engine::Time::UnscaledNow();
    // Ignored clicks don't restart the pause: of clicks at 0, 0.15 and 0.3 seconds, the first and
    // the third count. Unscaled time keeps the pause the same when the game is slowed down.
    if (lastClick_ && now - *lastClick_ <= CLICK_PAUSE) return;
    lastClick_ = now;
    auto& analytics = AnalyticsUtil::Instance();
    analytics.CreateEvent("XUIButton");
    analytics.SetEventParam("Name", Get()->Name());
    analytics.SendEvent();
    onClick.CallEach();
}

void XUIButton::SetEnabled(bool isEnabled) {
    isEnabled_ = isEnabled;
    if (renderImage_)
        XUITool::SetGrayForImage(renderImage_, !isEnabled);
    else if (Get())
        XUITool::SetGray(&Get()->GetObject(), !isEnabled);
    // With an `onDisable`, the button must stay pressable, or the click would never reach it.
    if (Get() && !onDisable_) Get()->interactable = isEnabled;
}

void XUIButton::SetOnDisable(Callback<void()> onDisable) {
    onDisable_ = std::move(onDisable);
    // SetEnabled may have made the button unpressable before there was a callback.
    if (Get()) Get()->interactable = true;
}

DESCRIBE(XUIButton, "XUI.XUIButton") {
    using Self = XUIButton;
    Self::Describe(type);
    MEMBERS(onClick, RemoveAllListeners);
    type.property("enable", &Self::IsEnabled, &Self::SetEnabled).property("onDisable", nullptr, &Self::SetOnDisable);
    type.property("renderImage", nullptr, &Self::SetRenderImage);
    type.property(
        "interactable", [](const Self& self) { return self.Get()->interactable; },
        [](Self& self, bool interactable) { self.Get()->interactable = interactable; });
}

}  // namespace XUI
