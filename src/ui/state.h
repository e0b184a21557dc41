// A screen of the game: its main page, and the windows that were opened over it. Only the last of them is shown, or
// else the page.
#pragma once

#include "ui/widget_kinds.h"

namespace XUI {

class XUIState {
public:
    explicit XUIState(std::string stateName) : stateName_(std::move(stateName)) {}
    void Init();  // the page has the state's name
    void Finish();

    const std::string& StateName() const { return stateName_; }
    bool Active() const { return isActive_; }
    void SetActive(bool isActive);  // shows or closes what it shows

    // What is shown; nothing for a state without a page.
    std::shared_ptr<XUIWidget> GetCurrentUI() const;
    std::shared_ptr<XUIWindow> GetOpenWindow() const;  // the last window, when it is open

    // Closes what was shown. One that is further down comes back, and those over it are gone.
    void PushWindow(const std::shared_ptr<XUIWindow>& window);
    // The last window, if it has this name. Either way what is to be shown then is shown.
    void PopWindow(const std::string& resName = "");
    void ForgetWindow(const std::string& resName);       // which won't come back from below another one
    void ChangeToWindow(const std::string& windowName);  // or to the page, when there is no such window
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
