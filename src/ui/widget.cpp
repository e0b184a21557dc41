#include "ui/widget.h"

#include "base/format.h"
#include "core/net_data_manager.h"
#include "engine/canvas/raycaster.h"
#include "engine/input.h"
#include "engine/time.h"
#include "lua/lua_manager.h"
#include "ui/guide_manager.h"
#include "ui/manager.h"
#include "utils/analytics_util.h"

namespace XUI {

using namespace base;
using engine::SceneObject, engine::Transform;

XUIWidget::XUIWidget(std::string resName)
    : resName_(std::move(resName)), view_(resName_, *this), script_(resName_, *this) {}

// Loading

bool XUIWidget::CheckState() const {
    return view_.State() == XUIView::LoadState::Ok && script_.State() == XUIScript::LoadState::Ok;
}

void XUIWidget::Load() {
    view_.Load();
    if (script_.State() == XUIScript::LoadState::None) script_.Load();
}

void XUIWidget::OnLoadedPart() {
    if (!CheckState()) return;
    OnLoaded();
    if (state_ == State::Opening) ShowWidget();
}

void XUIWidget::OnLoaded() {
    view_.OnLocalization();
    script_.OnLoaded();
}

// Called when the widget can't be shown. It is closed through XUIManager, which also hides its mask and takes it off
// the stack of windows. Main pages, which can't be closed, are hidden.
void XUIWidget::GiveUp() {
    if (!IsOpenInLogic()) return;
    XUIType::GetUIType(resName_) == UIType::Main ? HideWidget() : Close();
}

void XUIWidget::Unload() {
    ClearContext();
    Release();
}

void XUIWidget::Release() {
    script_.Unload();
    view_.Unload();
}

void XUIWidget::UnloadScript() {
    script_.Unload();
}

// Called when the view is being destroyed, usually with its parent. Ends the script at once, while it can still use
// the view's controls. The next opening loads the widget again.
void XUIWidget::OnLostView() {
    GiveUp();
    Release();
}

// Called before the script is unloaded, and again before the view is unloaded. The second call does nothing, because
// CheckState is false by then.
void XUIWidget::OnUnloadedPart() {
    if (!CheckState()) return;
    HideWidget();
    if (isClosing_) OnClose();
    OnUnload();
}

void XUIWidget::OnUnload() {
    script_.OnUnload();
    view_.OnEmptyLocalization();
}

void XUIWidget::Reload() {
    LoadAgain([this] {
        Release();
        view_.Load();
    });
}

void XUIWidget::ReloadScript() {
    LoadAgain([this] { script_.Unload(); });
}

// An open widget is closed, and opens again as soon as it is loaded. If the new script has an error, the widget stays
// closed until a later reload.
void XUIWidget::LoadAgain(const std::function<void()>& letGo) {
    const bool isWanted = IsOpenInLogic();
    Interrupt();
    letGo();
    script_.ReLoad();
    if (!isWanted) return;
    state_ = State::Opening;
    if (CheckState()) ShowWidget();
}

// Opening

void XUIWidget::ShowWidget() {
    if (!CheckState()) {
        state_ = State::Opening;
        return Load();
    }
    if (IsOpen()) return OnRefresh();
    if (!view_.CheckBindRes()) {
        state_ = State::Opening;
        if (isClosing_) OnClose();
        view_.SetVisible(false);  // still visible if the widget was closed in this frame
        OnUnload();
        return view_.BindRes();
    }
    state_ = State::Open;
    view_.SetVisible(true);
    OnOpen();
    openTime_ = engine::Time::Now();
}

void XUIWidget::OnOpen() {
    if (isClosing_) OnClose();
    script_.OnOpen();
    GuideCheck();
}

// Closes the widget for its script and the player, but keeps its context and its place among the windows.
void XUIWidget::Interrupt() {
    if (IsOpen()) {
        script_.OnClose();
        script_.OnLateClose();
    }
    if (IsOpenInLogic()) state_ = State::Hidden;
    view_.SetVisible(false);
}

bool XUIWidget::OnBindRes() {
    if (!IsOpen() || view_.CheckBindRes()) return false;
    Interrupt();
    state_ = State::Opening;
    OnUnload();
    view_.BindRes();
    return true;
}

bool XUIWidget::GuideCheck() {
    return IsOpen() && XUIGuideManager::Instance().GuideCheck(shared_from_this());
}

void XUIWidget::Refresh() {
    if (IsOpen()) OnRefresh();
}

void XUIWidget::Tick() {
    if (IsOpen()) OnTick();
}

void XUIWidget::Update() {
    if (IsOpen()) OnUpdate();
}

// Closing

void XUIWidget::Close() {
    XUIManager::CloseUI(shared_from_this());
}

void XUIWidget::HideWidget() {
    const bool wasOpen = IsOpen();
    if (IsOpenInLogic()) state_ = State::Hidden;
    if (!wasOpen) return;
    isClosing_ = true;
    OnPrevClose();
}

void XUIWidget::CloseWidget() {
    HideWidget();
    if (!IsOpenInLogic()) state_ = State::Closed;  // its script may have opened it again
}

void XUIWidget::OnPrevClose() {
    if (XUIType::GetUIType(resName_) != UIType::Window) ClearContext();
    script_.OnClose();
}

void XUIWidget::OnClose() {
    isClosing_ = false;
    script_.OnLateClose();
}

void XUIWidget::LateUpdate() {
    if (isClosing_) {
        CheckState() ? OnClose() : void(isClosing_ = false);
        if (!IsOpen()) view_.SetVisible(false);
    }
    if (IsOpen()) return OnLateUpdate();
    const bool isUnloaded = Client::NetDataManager::Instance().RuntimeEnvironmentData.UIUnloadOnClose;
    if (state_ == State::Closed && isUnloaded && CheckState()) Release();
}

void XUIWidget::RecordOpenTime() const {
    auto& analytics = AnalyticsUtil::Instance();
    analytics.CreateEvent("XUIOpen");
    analytics.SetEventParam("Name", resName_);
    analytics.SetEventParam("Time", float(engine::Time::Now() - openTime_));
    analytics.SendEvent();
}

// The view

base::Object XUIWidget::GetComponent(const std::string& name, const std::string& typeName) const {
    return view_.State() == XUIView::LoadState::Ok ? view_.GetComponent(name, typeName) : base::Object();
}

base::Object XUIWidget::GetComponent(const LuaTable& componentInfo) const {
    if (view_.State() != XUIView::LoadState::Ok) return {};
    const auto name = componentInfo.Get<std::string>("Name"), typeName = componentInfo.Get<std::string>("Type");
    if (!name.empty() && !typeName.empty()) return view_.GetComponent(name, typeName);
    log::Error("XUIError : ComponentInfo error, check 'Name' or 'Type'! prefabName = " + resName_);
    return {};
}

XUIAudio* XUIWidget::GetAudioComponent(const std::string& name) const {
    return view_.State() == XUIView::LoadState::Ok ? view_.GetAudioComponent(name) : nullptr;
}

void XUIWidget::EnableEventComponent(bool enabled) {
    if (CheckState()) view_.EnableEventComponent(enabled);
}

engine::Component* XUIWidget::EnableSingleComponent(const std::string& name, const std::string& typeName) {
    if (!CheckState()) return nullptr;
    const base::Object found = view_.GetComponent(name, typeName);
    auto* component = found.IsMissing() ? nullptr : found.type->Cast(found.address, Type::Of<engine::Component>());
    auto* wanted = static_cast<engine::Component*>(component);
    return wanted && EnableForPlayer(*wanted, true) ? wanted : nullptr;
}

void XUIWidget::PlayOpenTween() {
    if (IsOpen()) view_.PlayOpenTweener();
}

// Contexts

std::shared_ptr<VariableTable> XUIWidget::Context() {
    if (!context_) context_ = std::make_shared<VariableTable>();
    return context_;
}

std::shared_ptr<VariableTable> XUIWidget::ContextTemp() {
    if (!contextTemp_) contextTemp_ = std::make_shared<VariableTable>();
    return contextTemp_;
}

LuaTable XUIWidget::ContextLuaTable() {
    auto lua = LuaManager::Instance().Lua();
    if (!contextLuaTable_ && lua) contextLuaTable_ = lua->LoadBufferFenv("return {}", "ContextLuaTable");
    return contextLuaTable_;
}

// The dropped table is cleared, because others may still refer to it.
static void Drop(std::shared_ptr<VariableTable>& table) {
    if (auto dropped = std::exchange(table, nullptr)) dropped->Clear();
}

void XUIWidget::ClearContext() {
    Drop(context_);
    Drop(contextTemp_);
    ClearContextLuaTable();
}

void XUIWidget::OnBack() {
    if (contextTemp_ && !contextTemp_->IsEmpty())
        Drop(contextTemp_);
    else if (!IsKeepContext)
        ClearContext();
}

// Presses

int XUIWidget::CheckClick(SceneObject* target, bool isAllRaycastCheck, bool isUpTraversing, bool checkUp) {
    namespace Input = engine::Input;
    if (!target || !(checkUp ? Input::WentUp(Input::POINTER) : Input::WentDown(Input::POINTER))) return -1;
    for (auto& hit : engine::GraphicRaycaster::RaycastAll(Input::PointerPosition())) {
        const Transform& pressed = hit.object->GetTransform();
        if (isUpTraversing ? pressed.IsChildOf(target->GetTransform()) : &pressed.GetObject() == target) return 1;
        if (!isAllRaycastCheck) break;
    }
    return 0;
}

DESCRIBE(XUIWidget, "XUI.XUIWidget") {
    using Self = XUIWidget;
    MEMBERS(ShowWidget, HideWidget, OpenWidget, CloseWidget, Open, Close, Refresh, Load, Unload, Reload, ReloadScript,
            GuideCheck, SetParent, GetAudioComponent, EnableEventComponent, EnableSingleComponent, CreateTweenGroup,
            PlayOpenTween, ClearContextLuaTable, ClearContext, OnBack, IsKeepContext, CheckClickUp);
    PROPERTIES(ResName, IsOpen, IsOpenInLogic, CheckState, XUIObject, XUIRectTrans, Context, ContextTemp);
    type.method("GetCheckState", &Self::CheckState);
    type.method("GetComponent", [](const Self& self, const std::string& name, const std::string& typeName) {
        return self.GetComponent(name, typeName);
    });
    type.method("GetComponent", [](const Self& self, const LuaTable& info) { return self.GetComponent(info); });
    type.property("ContextLuaTable", &Self::ContextLuaTable, &Self::SetContextLuaTable);
    type.function("CheckClick", &Self::CheckClick, false, true, false);
}

}  // namespace XUI
