#include "ui/manager.h"

#include "base/format.h"
#include "bridges/distribution_manager.h"
#include "core/xui_logic.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "ui/guide_manager.h"
#include "ui/tips.h"

namespace XUI {

using namespace base;
using engine::SceneObject, engine::Transform;

namespace {

// Lets libraries that this one uses open and close widgets.
class Screens final : public XUIScreens {
public:
    bool IsUp() const override { return XUIManager::Instance().IsInited(); }
    void OpenUI(const std::string& name) override { XUIManager::OpenUI(name); }
    void CloseUI(const std::string& name) override { XUIManager::Instance().CloseForGood(name); }
    void VisibleMaskCinema(bool isShow) override {
        if (auto* mask = XUIManager::MaskCinema()) mask->GetObject().SetActive(isShow);
    }
    void SetMaskCinemaColor(const Color& color) override {
        if (auto* mask = XUIManager::MaskCinema()) mask->SetColor(color);
    }
};

}  // namespace

// Start and end

void XUIManager::Init() {
    if (std::exchange(isInit_, true)) return;
    layers_.Init({this, &XUIManager::OnMaskDialog});
    extensions_.Load();
    isEx_ = CheckScreenEx();
}

std::shared_ptr<XUIScreens> XUIManager::MakeScreens() {
    return std::make_shared<Screens>();
}

// Unloads all scripts before any view: until a script ends, it may use its own controls and those of other widgets.
void XUIManager::Fini() {
    isInit_ = false;
    XUILogic::Record();
    currentState_ = nullptr;
    for (auto& [name, state] : std::exchange(states_, {})) state->Finish();
    for (void (XUIWidget::*end)() : {&XUIWidget::UnloadScript, &XUIWidget::Unload}) {
        const std::vector<Widget> all = AllWidgets();
        for (auto widget = all.rbegin(); widget != all.rend(); ++widget) (**widget.*end)();
    }
    for (auto& [name, group] : std::exchange(groups_, {})) group->Destroy();
    worldHidden_ = nullptr;
    widgets_ = singles_ = {};
    inGroups_.clear();
    guideWidgets_.clear();
    for (auto& kind : kinds_) kind.clear();
    layers_.Fini();
    extensions_.Release();
}

// Every frame

std::vector<XUIManager::Widget> XUIManager::AllWidgets() const {
    std::vector<Widget> all = inGroups_;
    for (auto* byName : {&singles_, &widgets_})
        for (auto& [name, widget] : *byName) all.push_back(widget);
    return all;
}

void XUIManager::Tick() {
    for (auto& widget : AllWidgets()) widget->Tick();
}

void XUIManager::Update() {
    if (engine::Input::WentDown("escape")) OnKeyBack();
    if (CheckScreenEx() != isEx_) {
        isEx_ = !isEx_;
        OnBindRes();
    }
    for (auto& widget : AllWidgets()) widget->Update();
}

void XUIManager::LateUpdate() {
    for (auto& widget : AllWidgets()) widget->LateUpdate();
}

bool XUIManager::CheckScreenEx() const {
    const auto& screen = engine::Screen::Get();
    const bool isWide = screen.width > screen.height;
    layers_.FitScreen(isWide);
    return isWide;
}

void XUIManager::OnBindRes() {
    std::vector<Widget> open;
    for (auto& [name, widget] : widgets_)
        if (widget->IsOpen()) open.push_back(widget);
    bool hasChanged = false;
    for (auto& widget : open) hasChanged |= widget->OnBindRes();
    if (hasChanged) XUIGuideManager::Instance().GuideRecheck();
}

// Closes the topmost of what the player can leave: tips, a message box, a dialog or a window, or else the game.
void XUIManager::OnKeyBack() {
    if (auto tips = FindOpen(UIType::Tips)) return tips->Close();
    if (layers_.IsMasked(UIType::Alert) || layers_.IsMasked(UIType::Loading)) return;
    if (XUIGuideManager::Instance().IsTriggerGuide()) return;
    if (auto box = FindOpen(UIType::MessageBox)) return box->Close();
    if (auto dialog = FindOpen(UIType::Dialog)) return static_cast<XUIDialog&>(*dialog).KeyBack();
    if (auto window = currentState_ ? currentState_->GetOpenWindow() : nullptr) return window->KeyBack();
    DistributionManager::Instance().KillGame();
}

// Widgets

XUIManager::Widget XUIManager::CreateWidgetBase(const std::string& resName) {
    XUIManager& self = Instance();
    const auto type = size_t(XUIType::GetUIType(resName));
    Widget widget = XUIType::KINDS[type].make(resName);
    std::erase_if(self.kinds_[type], [](auto& other) { return other.expired(); });
    self.kinds_[type].push_back(widget);
    if (!XUIType::IsGuidWidget(resName)) self.guideWidgets_.push_back(widget);
    return widget;
}

void XUIManager::ReleaseWidgetBase(const Widget& widget) {
    if (!widget) return;
    std::erase(Instance().guideWidgets_, widget);
    widget->Unload();
}

XUIManager::Widget XUIManager::GetUI(const std::string& resName) {
    if (Widget* known = Instance().widgets_.Find(resName)) return *known;
    Widget widget = CreateWidgetBase(resName);
    return Instance().widgets_[resName] = widget;
}

XUIManager::Widget XUIManager::CreateWidgetFromGroup(const std::string& resName) {
    auto& group = Instance().groups_[resName];
    if (!group) group = std::make_unique<XUIWidgetGroup>(resName);
    return group->SpawnWidget();
}

void XUIManager::ReleaseWidgetToGroup(const Widget& widget) {
    if (!widget) return;
    if (auto* group = Instance().groups_.Find(widget->ResName())) return (*group)->RecycleWidget(widget);
    log::Warning("XUIWarning: widget is not create from group! res name = " + widget->ResName());
    ReleaseWidgetBase(widget);
}

XUIManager::Widget XUIManager::CreateWidgetForGroup(const std::string& resName) {
    return inGroups_.emplace_back(CreateWidgetBase(resName));
}

void XUIManager::ReleaseWidgetForGroup(const Widget& widget) {
    std::erase(inGroups_, widget);
    ReleaseWidgetBase(widget);
}

void XUIManager::ClearWidgetFromGroup() {
    // Iterates by index, because Clear runs scripts, which may add groups.
    for (size_t i = 0; i < groups_.size(); ++i) groups_.begin()[i].second->Clear();
}

XUIManager::Widget XUIManager::CreateSingleWidget(const std::string& resName, Transform* parent) {
    Widget& widget = Instance().singles_[resName];
    if (!widget) widget = CreateWidgetBase(resName);
    widget->SetParent(parent);
    return widget;
}

void XUIManager::ReleaseSingleWidget(Widget widget) {
    if (!widget) return;
    Instance().singles_.Remove(widget->ResName());
    ReleaseWidgetBase(widget);
}

// Opening and closing

void XUIManager::OpenUI(const Widget& widget) {
    if (!widget) throw std::invalid_argument("XUIManager.OpenUI: there is no widget to open");
    XUIManager& self = Instance();
    const UIType type = XUIType::GetUIType(widget->ResName());
    if (!widget->IsOpenInLogic()) {
        switch (type) {
            case UIType::Main:
                return log::Error("XUIError:Can not open XUIMain, Use ChangeState Instand");
            case UIType::Window:
                self.ClearKinds({UIType::Dialog, UIType::MessageBox, UIType::Tips});
                if (self.currentState_) self.currentState_->PushWindow(std::static_pointer_cast<XUIWindow>(widget));
                self.WorldRenderControl(widget->ResName());
                break;
            case UIType::Dialog:
            case UIType::MessageBox:
            case UIType::Tips:
            case UIType::Alert:
                self.ClearKind(type);
                // Logged, because without a display nobody sees what the client is waiting for.
                if (type == UIType::MessageBox || type == UIType::Alert) log::Info("Message box: " + widget->ResName());
                break;
            default:
                break;
        }
        self.layers_.EnableMask(type, true);
        self.PutOnLayer(*widget);
    }
    widget->ShowWidget();
}

void XUIManager::PutOnLayer(XUIWidget& widget) const {
    if (Transform* layer = layers_.Of(XUIType::GetUIType(widget.ResName()))) widget.SetParent(layer);
}

// The world needn't be drawn behind a window that hides it.
void XUIManager::WorldRenderControl(const std::string& uiName) {
    worldHidden_ = extensions_.ShowsWorld(uiName) ? nullptr : WorldPicture::Instance().Hide();
}

void XUIManager::CloseUI(const std::string& resName) {
    if (Widget* known = Instance().widgets_.Find(resName)) CloseUI(Widget(*known));
}

void XUIManager::CloseUI(const Widget& widget) {
    if (!widget) return;
    XUIManager& self = Instance();
    const std::string& name = widget->ResName();
    const UIType type = XUIType::GetUIType(name);
    if (type == UIType::Main) return log::Error("XUIError:Can not close XUIMain, Use ChangeState Instand");
    if (IsWidgetCreateFromGroup(name) || IsWidgetSingle(name)) return widget->HideWidget();
    widget->CloseWidget();
    if (type == UIType::Window && self.currentState_) self.currentState_->PopWindow(name);
    self.CheckMaskEnable(type);
}

void XUIManager::CloseForGood(const std::string& resName) {
    CloseUI(resName);
    for (auto& [name, state] : states_) state->ForgetWindow(resName);
}

void XUIManager::ClearKind(UIType type) {
    for (auto& known : std::vector(kinds_[size_t(type)]))
        if (Widget widget = known.lock()) widget->CloseWidget();
    CheckMaskEnable(type);
}

void XUIManager::ClearKinds(std::initializer_list<UIType> types) {
    for (UIType type : types) ClearKind(type);
}

XUIManager::Widget XUIManager::FindOpen(UIType type) const {
    for (auto& known : kinds_[size_t(type)])
        if (Widget widget = known.lock(); widget && widget->IsOpenInLogic()) return widget;
    return nullptr;
}

// Masks

void XUIManager::CheckMaskEnable(UIType type) {
    layers_.EnableMask(type, FindOpen(type) != nullptr);
}

void XUIManager::OnMaskDialog() {
    if (!layers_.maskRoot || !layers_.maskRoot->IsActive()) ClearKind(UIType::Dialog);
}

void XUIManager::MaskRootEnable(bool enable) {
    if (auto& mask = Instance().layers_.maskRoot) mask->SetActive(enable);
}

// States

std::shared_ptr<XUIState> XUIManager::GetState(const std::string& stateName) {
    if (auto* known = states_.Find(stateName)) return *known;
    auto state = std::make_shared<XUIState>(stateName);
    state->Init();
    return states_[stateName] = state;
}

void XUIManager::ChangeState(const std::string& stateName) {
    XUIManager& self = Instance();
    if (CurrentStateName() == stateName && self.currentState_) return;
    if (self.currentState_) {
        self.currentState_->SetActive(false);
        self.ClearKinds({UIType::Dialog, UIType::MessageBox, UIType::Tips, UIType::Pop});
    }
    self.currentState_ = self.GetState(stateName);
    self.currentState_->SetActive(true);
}

void XUIManager::ChangeStateToMain(const std::string& stateName) {
    XUIManager& self = Instance();
    if (self.currentState_ && CurrentStateName() == stateName) return ResetStateToMain();
    if (self.currentState_) {
        self.currentState_->SetActive(false);
        self.ClearKinds({UIType::Dialog, UIType::MessageBox, UIType::Tips});
    }
    self.currentState_ = self.GetState(stateName);
    self.currentState_->ClearWindow();
    self.currentState_->SetActive(true);
}

void XUIManager::ClearStateToMain(const std::string& stateName) {
    Instance().GetState(stateName)->ClearWindow();
}

void XUIManager::ResetStateToMain() {
    XUIManager& self = Instance();
    if (!self.currentState_) return;
    self.ClearKinds({UIType::Dialog, UIType::MessageBox, UIType::Tips});
    self.currentState_->ClearWindow();
    self.currentState_->PopWindow();
}

void XUIManager::ChangeToWindow(const std::string& windowName) {
    XUIManager& self = Instance();
    if (!self.currentState_) return;
    self.ClearKinds({UIType::Dialog, UIType::MessageBox, UIType::Tips});
    self.currentState_->ChangeToWindow(windowName);
}

std::string XUIManager::CurrentStateName() {
    auto& current = Instance().currentState_;
    return current ? current->StateName() : "";
}

// Other functions for scripts

void XUIManager::GuideCheck() {
    for (auto& widget : std::vector(Instance().guideWidgets_))
        if (widget->GuideCheck()) return;
}

void XUIManager::PlayDefaultAudio(XUIAudioType audioType) {
    if (auto* sounds = Instance().extensions_.Audio()) sounds->PlayAny(audioType);
}

void XUIManager::ReloadScript() {
    for (auto& widget : Instance().AllWidgets()) widget->ReloadScript();
}

void XUIManager::ReloadWidget() {
    for (auto& widget : Instance().AllWidgets()) widget->Reload();
}

SceneObject& XUIManager::XUIWidgetPool() {
    auto& pool = Instance().widgetPool_;
    if (!pool) {
        pool = &SceneObject::Create("XUIWidgetPool");
        pool->KeepAcrossScenes();
    }
    return *pool;
}

DESCRIBE(XUIManager, "XUI.XUIManager") {
    using Self = XUIManager;
    MEMBERS(CloseAllDialog, CloseAllMessageBox, CloseAllPop, ChangeState, ChangeStateToMain, ClearStateToMain,
            ResetStateToMain, ChangeToWindow, GetUI, ClearWidgetFromGroup, CreateWidgetBase, ReleaseWidgetBase,
            CreateWidgetFromGroup, ReleaseWidgetToGroup, IsWidgetCreateFromGroup, CreateSingleWidget,
            ReleaseSingleWidget, IsWidgetSingle, MaskWindowEnable, MaskRootEnable, RootEnable, CheckViewMatch,
            GuideCheck, PlayDefaultAudio, ReloadScript, ReloadWidget);
    PROPERTIES(Instance, CurrentStateName, MaskCinema, IsEx, ColorDefault, XUIRoot, XUIRootScene, XUIRootBoard,
               XUIWidgetPool, XUISceneCamera, XUIBoardCamera);
    type.function("OpenUI", [](const std::string& resName) { Self::OpenUI(resName); });
    type.function("OpenUI", [](const Self::Widget& widget) { Self::OpenUI(widget); });
    type.function("CloseUI", [](const std::string& resName) { Self::CloseUI(resName); });
    type.function("CloseUI", [](const Self::Widget& widget) { Self::CloseUI(widget); });
    type.function("GuideCheckWidget", &Self::GuideCheck);
}

}  // namespace XUI
