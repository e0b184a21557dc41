// Opens and closes screens for code that can't depend on the user interface. While there is no user interface, the
// calls are only recorded and logged.
#pragma once

#include "base/color.h"

// Implemented by the user interface, and by RecordedScreens, which stands in for it.
class XUIScreens {
public:
    virtual ~XUIScreens() = default;
    virtual bool IsUp() const = 0;  // while false, RecordedScreens is used instead
    virtual void OpenUI(const std::string& name) = 0;
    virtual void CloseUI(const std::string& name) = 0;  // does nothing if it isn't open
    virtual void VisibleMaskCinema(bool isShow) = 0;
    virtual void SetMaskCinemaColor(const base::Color& color) = 0;
};

class RecordedScreens;

struct XUILogic {
    static void SetScreens(std::shared_ptr<XUIScreens> screens);
    static RecordedScreens& Record();  // replaces the RecordedScreens with a new, empty one

    static void OpenLoading() { Switch("XUILoading", true); }
    static void CloseLoading() { Switch("XUILoading", false); }
    static void OpenWaitMask() { Switch("XUILoadingWait", true); }
    static void CloseWaitMask() { Switch("XUILoadingWait", false); }
    static void OpenRechargeMask() { Switch("XUILoadingRecharge", true); }
    static void CloseRechargeMask() { Switch("XUILoadingRecharge", false); }

    static void OpenAlertLoginByOthers() { Switch("XUIAlertLoginByOthers", true); }
    static void OpenAlertConnectFailed() { Switch("XUIAlertConnectFailed", true); }
    static void OpenAlertReconnectFailed() { Switch("XUIAlertReconnectFailed", true); }
    static void OpenAlertReconnectTimeout() { Switch("XUIAlertReconnectTimeout", true); }

    static void VisibleMaskCinema(bool isShow);
    static void SetMaskCinemaColor(const base::Color& color);
    static void VisibleSubtitle(bool isShow) { Switch("XUIWindowSubtitle", isShow); }

private:
    static void Switch(const char* screen, bool isOpen);
};
