/*
 * Manages a page and the windows stacked over it, so that the current widget is the one shown.
 * PushWindow closes the widget below but leaves showing the new window to others, whereas
 * PopWindow and ChangeToWindow end by showing what is current. Closing a widget can run scripts
 * that come back to this stack, so the stack is changed before dropped windows are closed.
 */
#include "ui/state.h"

#include "core/net_data_manager.h"
#include "ui/manager.h"

namespace XUI {

void XUIState::Init() {
    // Null if the widget is missing or isn't an XUIMain; the state then has nothing to show while
    // its stack is empty.
    main_ = std::dynamic_pointer_cast<XUIMain>(XUIManager::GetUI(stateName_));
    if (!main_) base::log::Error("XUI Error: Init XUIState error, xuiMain is Null. stateName = " + stateName_);
}

void XUIState::Finish() {
    windows_.clear();
    main_ = nullptr;
}

void XUIState::SetActive(bool isActive) {
    isActive_ = isActive;
    if (isActive)
        OpenCurrentUI();
    else if (auto current = GetCurrentUI())
        current->CloseWidget();
}

std::shared_ptr<XUIWidget> XUIState::GetCurrentUI() const {
    if (windows_.empty()) return main_;
    return windows_.back();
}

std::shared_ptr<XUIWindow> XUIState::GetOpenWindow() const {
    return !windows_.empty() && windows_.back()->IsOpenInLogic() ? windows_.back() : nullptr;
}

void XUIState::OpenCurrentUI() const {
    auto current = GetCurrentUI();
    if (!current) return;
    XUIManager::Instance().PutOnLayer(*current);
    XUIManager::Instance().WorldRenderControl(current->ResName());
    if (current->IsOpen()) XUIManager::MaskWindowEnable(false);  // otherwise its OnOpen does this
    current->ShowWidget();
}

void XUIState::PushWindow(const std::shared_ptr<XUIWindow>& window) {
    auto hasName = [&](auto& other) { return other->ResName() == window->ResName(); };
    // Looked up again each time, because the script of a dropped window may close `window`, too.
    while (std::any_of(windows_.begin(), windows_.end(), hasName)) {
        // With A, B and C on the stack, pushing B drops C and returns here, leaving A and B.
        if (hasName(windows_.back())) return;
        DropLastWindow();
    }
    if (auto current = GetCurrentUI()) current->CloseWidget();
    // Only for the first window over the page, not for further ones.
    if (windows_.empty()) CleanWidgetPool();
    windows_.push_back(window);
}

void XUIState::PopWindow(const std::string& resName) {
    if (!windows_.empty() && windows_.back()->ResName() == resName) {
        // Only taken off the stack, not closed here.
        windows_.pop_back();
        CleanWidgetPool();
    }
    OpenCurrentUI();
}

void XUIState::ForgetWindow(const std::string& resName) {
    std::erase_if(windows_, [&](auto& window) { return window->ResName() == resName; });
}

void XUIState::ChangeToWindow(const std::string& windowName) {
    // Without windows, the page isn't shown again either.
    if (windows_.empty()) return;
    while (!windows_.empty() && windows_.back()->ResName() != windowName) DropLastWindow();
    OpenCurrentUI();
}

void XUIState::DropLastWindow() {
    // This pointer keeps the window alive after it has left the stack.
    auto window = windows_.back();
    windows_.pop_back();
    window->ClearContext();
    window->CloseWidget();
}

void XUIState::ClearWindow() {
    // The stack is emptied first, so changes made by closing windows don't disturb the loop.
    for (auto& window : std::exchange(windows_, {})) {
        window->ClearContext();
        window->CloseWidget();
    }
}

void XUIState::CleanWidgetPool() {
    if (Client::NetDataManager::Instance().RuntimeEnvironmentData.UICleanPoolOnClose)
        XUIManager::Instance().ClearWidgetFromGroup();
}

}  // namespace XUI
