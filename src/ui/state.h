// A screen of the game: its main page, and the stack of windows that were opened over it. Only the last window is
// shown, or the page if there is none.
#pragma once

#include "ui/widget_kinds.h"

namespace XUI {

class XUIState {
public:
    explicit XUIState(std::string stateName) : stateName_(std::move(stateName)) {}
    void Init();  // gets the main page, a widget with the state's name
    void Finish();

    const std::string& StateName() const { return stateName_; }
    bool Active() const { return isActive_; }
    void SetActive(bool isActive);  // shows or closes the current widget

    // The widget to show: the last window, or else the page, which may be missing.
    std::shared_ptr<XUIWidget> GetCurrentUI() const;
    std::shared_ptr<XUIWindow> GetOpenWindow() const;  // the last window, or null if it isn't open

    // Puts the window on the stack, and closes the widget below it. If it is in the stack already, closes the windows
    // over it instead.
    void PushWindow(const std::shared_ptr<XUIWindow>& window);
    // Removes the last window if it has this name. In any case, shows the current widget afterwards.
    void PopWindow(const std::string& resName = "");
    void ForgetWindow(const std::string& resName);       // removes it without closing it
    void ChangeToWindow(const std::string& windowName);  // or to the page, if there is no such window
    void ClearWindow();

private:
    void OpenCurrentUI() const;
    void DropLastWindow();
    static void CleanWidgetPool();

    std::string stateName_;
    bool isActive_ = false;
    std::shared_ptr<XUIMain> main_;
    std::vector<std::shared_ptr<XUIWindow>> windows_;  // the last is on top
};

}  // namespace XUI
