// Stands in for the user interface while that isn't running, and in tests.
#pragma once

#include <set>

#include "core/xui_logic.h"

// Records which screens are open, and logs them.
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
    // The last logged screen. No screen is logged twice in a row, because the wait mask opens at every request.
    std::string lastTold_;
};
