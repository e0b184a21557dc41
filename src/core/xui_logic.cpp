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

void Switch(const char* name, bool isOpen) {
    auto screens = Screens();
    isOpen ? screens->OpenUI(name) : screens->CloseUI(name);
}

}  // namespace

void XUILogic::SetScreens(std::shared_ptr<XUIScreens> screens) {
    All().interface = std::move(screens);
}

RecordedScreens& XUILogic::Record() {
    return *(All().recorded = std::make_shared<RecordedScreens>());
}

void XUILogic::OpenLoading() {
    Switch("XUILoading", true);
}
void XUILogic::CloseLoading() {
    Switch("XUILoading", false);
}
void XUILogic::OpenWaitMask() {
    Switch("XUILoadingWait", true);
}
void XUILogic::CloseWaitMask() {
    Switch("XUILoadingWait", false);
}
void XUILogic::OpenRechargeMask() {
    Switch("XUILoadingRecharge", true);
}
void XUILogic::CloseRechargeMask() {
    Switch("XUILoadingRecharge", false);
}
void XUILogic::OpenAlertLoginByOthers() {
    Switch("XUIAlertLoginByOthers", true);
}
void XUILogic::OpenAlertConnectFailed() {
    Switch("XUIAlertConnectFailed", true);
}
void XUILogic::OpenAlertReconnectFailed() {
    Switch("XUIAlertReconnectFailed", true);
}
void XUILogic::OpenAlertReconnectTimeout() {
    Switch("XUIAlertReconnectTimeout", true);
}
void XUILogic::VisibleSubtitle(bool isShow) {
    Switch("XUIWindowSubtitle", isShow);
}
void XUILogic::VisibleMaskCinema(bool isShow) {
    Screens()->VisibleMaskCinema(isShow);
}
void XUILogic::SetMaskCinemaColor(const base::Color& color) {
    Screens()->SetMaskCinemaColor(color);
}

DESCRIBE(XUILogic, "XUI.XUILogic") {
    type.function("OpenLoading", &XUILogic::OpenLoading).function("CloseLoading", &XUILogic::CloseLoading);
    type.function("OpenWaitMask", &XUILogic::OpenWaitMask).function("CloseWaitMask", &XUILogic::CloseWaitMask);
    type.function("OpenRechargeMask", &XUILogic::OpenRechargeMask);
    type.function("CloseRechargeMask", &XUILogic::CloseRechargeMask);
    type.function("OpenAlertLoginByOthers", &XUILogic::OpenAlertLoginByOthers);
    type.function("OpenAlertConnectFailed", &XUILogic::OpenAlertConnectFailed);
    type.function("OpenAlertReconnectFailed", &XUILogic::OpenAlertReconnectFailed);
    type.function("OpenAlertReconnectTimeout", &XUILogic::OpenAlertReconnectTimeout);
    type.function("VisibleMaskCinema", &XUILogic::VisibleMaskCinema);
    type.function("SetMaskCinemaColor", &XUILogic::SetMaskCinemaColor);
    type.function("VisibleSubtitle", &XUILogic::VisibleSubtitle);
}
