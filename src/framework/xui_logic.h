// What the rest of the client wants the player to see, whether or not there is an interface to show it yet.
#pragma once

#include <set>

#include "base/color.h"

// The interface itself, which the room that draws it offers.
class XUIScreens {
public:
    virtual ~XUIScreens() = default;
    virtual bool IsUp() const = 0;  // until it is, what is to be seen is only told in the log
    virtual void OpenUI(const std::string& name) = 0;
    virtual void CloseUI(const std::string& name) = 0;  // nothing when it isn't open
    virtual void VisibleMaskCinema(bool isShow) = 0;
    virtual void SetMaskCinemaColor(const base::Color& color) = 0;
};

// Keeps what would be on the screen, and tells it in the log.
class RecordedScreens final : public XUIScreens {
public:
    bool IsUp() const override { return true; }
    void OpenUI(const std::string& name) override;
    void CloseUI(const std::string& name) override;
    void VisibleMaskCinema(bool isShow) override { maskCinema = isShow; }
    void SetMaskCinemaColor(const base::Color& color) override { maskCinemaColor = color; }

    bool IsOpen(const std::string& name) const { return open.contains(name); }
    std::set<std::string> open;
    std::vector<std::string> history;  // "+XUILoading" and "-XUILoading", in the order in which it happened
    bool maskCinema = false;
    base::Color maskCinemaColor;

private:
    std::string lastTold_;  // the wait mask comes and goes with every request
};

struct XUILogic {
    static void SetScreens(std::shared_ptr<XUIScreens> screens);
    static RecordedScreens& Record();  // what is told while there is no interface; starts afresh with nothing open

    static void OpenLoading();
    static void CloseLoading();
    static void OpenWaitMask();
    static void CloseWaitMask();
    static void OpenRechargeMask();
    static void CloseRechargeMask();

    static void OpenAlertLoginByOthers();
    static void OpenAlertConnectFailed();
    static void OpenAlertReconnectFailed();
    static void OpenAlertReconnectTimeout();

    static void VisibleMaskCinema(bool isShow);
    static void SetMaskCinemaColor(const base::Color& color);
    static void VisibleSubtitle(bool isShow);
};
