/*
 * Passes each call on to the user interface if one is set and up, and otherwise to a recorder. The
 * choice is made anew for every call, so calls made before the interface is up stay with the
 * recorder and aren't repeated.
 */
#include "core/xui_logic.h"

#include "base/describe.h"
#include "core/recorded_screens.h"
#include "engine/engine.h"

namespace {

struct Both {
    std::shared_ptr<XUIScreens> interface;
    std::shared_ptr<RecordedScreens> recorded = std::make_shared<RecordedScreens>();
};

Both& All() {
    return engine::Current().Service<Both>();
}

std::shared_ptr<XUIScreens> Screens() {
    const Both& all = All();
    return all.interface && all.interface->IsUp() ? all.interface : all.recorded;
}

}  // namespace

void XUILogic::SetScreens(std::shared_ptr<XUIScreens> screens) {
    All().interface = std::move(screens);
}

RecordedScreens& XUILogic::Record() {
    // The service owns the new recorder, so the reference shouldn't be kept beyond the next
    // Record.
    return *(All().recorded = std::make_shared<RecordedScreens>());
}

void XUILogic::Switch(const char* screen, bool isOpen) {
    // This copy keeps the screens alive during the call, even if SetScreens replaces them
    // meanwhile.
    auto screens = Screens();
    isOpen ? screens->OpenUI(screen) : screens->CloseUI(screen);
}

void XUILogic::VisibleMaskCinema(bool isShow) {
    Screens()->VisibleMaskCinema(isShow);
}
void XUILogic::SetMaskCinemaColor(const base::Color& color) {
    Screens()->SetMaskCinemaColor(color);
}

DESCRIBE(XUILogic, "XUI.XUILogic") {
    MEMBERS(OpenLoading, CloseLoading, OpenWaitMask, CloseWaitMask, OpenRechargeMask, CloseRechargeMask,
            OpenAlertLoginByOthers, OpenAlertConnectFailed, OpenAlertReconnectFailed, OpenAlertReconnectTimeout,
            VisibleMaskCinema, SetMaskCinemaColor, VisibleSubtitle);
}
