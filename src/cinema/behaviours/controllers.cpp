/*
 * Lets tracks steer the interface, the engine's settings and the order of frames. The property
 * setters pass animated values on to the client's interface proxy or to the global settings; the
 * interface controllers also keep a copy of what they have set. Jumps to tags arrive as the
 * command "GotoTag" and the end of the cinema as the event "AftPlay", both registered through the
 * hooks of CinemaBehaviour. The descriptions give the names under which the properties are
 * reached.
 */
#include "cinema/behaviours/controllers.h"

#include "cinema/client/proxies.h"
#include "engine/graphics/settings.h"

namespace Cinema {

using engine::RenderSettings, engine::QualitySettings;

// Jumps and events

void CinemaController::Register(CinemaUnit& cinemaUnit) {
    cinemaUnit.cmdParse.Register("GotoTag", {base::Ref(this), &CinemaController::CmdGotoTag});
}

void CinemaController::UnRegister(CinemaUnit& cinemaUnit) {
    cinemaUnit.cmdParse.UnRegister("GotoTag", {base::Ref(this), &CinemaController::CmdGotoTag});
}

void CinemaController::NotifyEvent(const std::string& evtName) {
    if (auto unit = GetCinemaUnit()) unit->evtNotify.Notify(evtName);
}

// The tags are the keys of the component's TagName track.
void CinemaController::CmdGotoTag(const std::vector<base::Value>& args) {
    // Exactly one string argument is accepted. With anything else the pointer is null and the
    // command does nothing.
    auto* tag = args.size() == 1 ? std::get_if<std::string>(&args[0]) : nullptr;
    auto unit = GetCinemaUnit();
    // The lookup goes by the literal names of class and member, so the strings have to change
    // together with the described names.
    const TrackNode* track = tag && unit ? unit->FindTrackNode(GetTransform(), "CinemaController", "TagName") : nullptr;
    if (!track) return;
    // The first key with the tag wins. With the keys "a" at frame 10 and "b" at frame 40, the
    // argument "b" leads to frame 40; an unknown tag leaves the cinema where it is. The cast is
    // unchecked and relies on TagName being a string, so that its keys hold string data.
    for (auto& key : track->Data()->mFrameList)
        if (static_cast<const StringParamData&>(*key->mParamData).mVal == *tag) return unit->GotoFrame(key->mFrameIdx);
}

// The user interface

void CinemaUIController::ShowMainUI(bool show) {
    mShowMainUI = show;
    IClientProxy::Get().UI().MainUIShow(show);
}

void CinemaUIController::ShowTopMask(bool show) {
    mBlackScreen = show;
    if (show) SetTopMaskColor(mBlackScreenColor);  // an earlier cinema may have left the mask transparent
    IClientProxy::Get().UI().TopMaskShow(show);
}

void CinemaUIController::SetTopMaskColor(const base::Color& color) {
    mBlackScreenColor = color;
    IClientProxy::Get().UI().TopMaskColor(color);
}

void CinemaUIController::Register(CinemaUnit& cinemaUnit) {
    cinemaUnit.evtNotify.Register("AftPlay", {base::Ref(this), &CinemaUIController::GiveBack});
}

void CinemaUIController::UnRegister(CinemaUnit& cinemaUnit) {
    cinemaUnit.evtNotify.UnRegister("AftPlay", {base::Ref(this), &CinemaUIController::GiveBack});
}

// Takes back only what still differs from the normal state, so an interface that is neither
// covered nor hidden gets no calls.
void CinemaUIController::GiveBack() {
    if (mBlackScreen) ShowTopMask(false);
    if (!mShowMainUI) ShowMainUI(true);
}

void CinemaSubtitle::ShowSubTitle(bool show) {
    mShow = show;
    IClientProxy::Get().UI().SubtitleShow(show);
}

void CinemaSubtitle::SetSubTitle(const std::string& text) {
    mText = text;
    IClientProxy::Get().UI().SubtitleText(text);
}

// The members that can be animated by a cinema's tracks

DESCRIBE(CinemaController, "Cinema.CinemaController") {
    type.base<CinemaBehaviour>();
    MEMBERS(GotoFrame, TagName);
    // This property stores nothing: writing it sends the event, and reading it gives an empty
    // string.
    type.property(
        "EvtName", [](const CinemaController&) { return std::string(); }, &CinemaController::NotifyEvent);
}

DESCRIBE(CinemaUIController, "Cinema.CinemaUIController") {
    type.base<CinemaBehaviour>();
    type.property("showMainUI", &CinemaUIController::IsMainUIShown, &CinemaUIController::ShowMainUI);
    type.property("blackScreen", &CinemaUIController::IsBlackScreen, &CinemaUIController::ShowTopMask);
    type.property("blackScreenColor", &CinemaUIController::BlackScreenColor, &CinemaUIController::SetTopMaskColor);
}

DESCRIBE(CinemaSubtitle, "Cinema.CinemaSubtitle") {
    type.base<CinemaBehaviour>();
    type.property("show", &CinemaSubtitle::IsShown, &CinemaSubtitle::ShowSubTitle);
    type.property("text", &CinemaSubtitle::Text, &CinemaSubtitle::SetSubTitle);
}

namespace {

// Describes a setting of the engine as a property of the controller.
template <class Controller, class Settings, class Value>
void Offer(base::TypeBuilder<Controller>& type, const char* name, Value Settings::*setting) {
    // The settings are one global object, so the controller passed in is ignored, and two
    // controllers of the same class change the same values. The lambdas capture the member pointer
    // by value because they are called long after Offer() has returned.
    type.property(
        name, [setting](const Controller&) { return Settings::Get().*setting; },
        [setting](Controller&, Value value) { Settings::Get().*setting = value; });
}

}  // namespace

DESCRIBE(CinemaFogController, "Cinema.CinemaFogController") {
    type.base<CinemaBehaviour>();
    Offer(type, "fogEnable", &RenderSettings::fog);
    Offer(type, "fogColor", &RenderSettings::fogColor);
    Offer(type, "fogDensity", &RenderSettings::fogDensity);
    Offer(type, "fogEndDist", &RenderSettings::fogEndDistance);
    Offer(type, "fogBegDist", &RenderSettings::fogStartDistance);
    Offer(type, "fogMode", &RenderSettings::fogMode);
}

DESCRIBE(CinemaAmbientController, "Cinema.CinemaAmbientController") {
    type.base<CinemaBehaviour>();
    Offer(type, "ambientMode", &RenderSettings::ambientMode);
    Offer(type, "groundColor", &RenderSettings::ambientGroundColor);
    Offer(type, "skyColor", &RenderSettings::ambientSkyColor);
}

DESCRIBE(CinemaShadowController, "Cinema.CinemaShadowController") {
    type.base<CinemaBehaviour>();
    Offer(type, "shadowDistance", &QualitySettings::shadowDistance);
    Offer(type, "shadowProjection", &QualitySettings::shadowProjection);
}

}  // namespace Cinema
