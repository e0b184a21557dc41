// The screens of a client without an interface, and of tests.
#pragma once

#include <set>

#include "core/xui_logic.h"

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
