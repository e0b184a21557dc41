#include "ui/manager.h"

#include "base/format.h"
#include "bridges/distribution_manager.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "framework/xui_logic.h"
#include "ui/guide_manager.h"
#include "ui/tips.h"

namespace XUI {

using namespace base;
using engine::SceneObject, engine::Transform;
using Framework::ResourceManager, Framework::ResourceRef;

namespace {

// What belongs to the kinds of widgets.
struct Kind {
    std::shared_ptr<XUIWidget> (*make)(const std::string& resName);
    const char* layer;  // below the kind's root
    const char* mask;   // on that layer; it lies behind what is open
};
template <class T>
std::shared_ptr<XUIWidget> Make(const std::string& resName) {
    return std::make_shared<T>(resName);
}
constexpr std::array<Kind, XUIType::MARKERS.size()> KINDS{{
    {&Make<XUIWidget>, nullptr, nullptr},
    {&Make<XUIScene>, "LayerScene", nullptr},
    {&Make<XUIBoard>, "LayerBoard", nullptr},
    {&Make<XUIMain>, "XUIRootSafe/LayerMain", nullptr},
    {&Make<XUIWidget>, nullptr, nullptr},  // pages
    {&Make<XUIWindow>, "XUIRootSafe/LayerWindow", nullptr},
    {&Make<XUIDialog>, "XUIRootSafe/LayerDialog", "MaskDialog"},
    {&Make<XUIMessageBox>, "XUIRootSafe/LayerMessageBox", "MaskMessageBox"},
    {&Make<XUIPop>, "XUIRootSafe/LayerPop", nullptr},
    {&Make<XUITips>, "XUIRootSafe/LayerTips", nullptr},
    {&Make<XUIWidget>, "XUIRootSafe/LayerGuide", nullptr},
    {&Make<XUIWidget>, "XUIRootSafe/LayerLoading", "MaskLoading"},
    {&Make<XUIWidget>, "XUIRootSafe/LayerAlert", "MaskAlert"},
}};

// The way for the rooms below.
class Screens final : public XUIScreens {
public:
    bool IsUp() const override { return XUIManager::Instance().IsInited(); }
    void OpenUI(const std::string& name) override { XUIManager::OpenUI(name); }
    void CloseUI(const std::string& name) override { XUIManager::CloseUI(name); }
    void VisibleMaskCinema(bool isShow) override {
        if (auto* mask = XUIManager::Instance().MaskCinema()) mask->GetObject().SetActive(isShow);
    }
    void SetMaskCinemaColor(const Color& color) override {
        if (auto* mask = XUIManager::Instance().MaskCinema()) mask->SetColor(color);
    }
};

SceneObject* FindRoot(const char* name) {
    SceneObject* root = engine::Scene::Find(name);
    if (root) root->KeepAcrossScenes();
    return root;
}

SceneObject* ObjectAt(const Transform* parent, const char* path) {
    Transform* found = parent ? parent->Find(path) : nullptr;
    return found ? &found->GetObject() : nullptr;
}

engine::Camera* CameraOf(const SceneObject* root) {
    auto* canvas = root ? root->Get<engine::Canvas>() : nullptr;
    return canvas ? canvas->EventCamera() : nullptr;
}

}  // namespace

// Start and end

void XUIManager::Init() {
    if (std::exchange(isInit_, true)) return;
    FindRoots();
    LoadExtension(audio_, "XUIAudioDefault", "XUIAudio");
    LoadExtension(color_, "XUIColor", "XUIColor");
    LoadList<XUIWorldRenderControl>(worldRender_, "XUIWorldRenderControl");
    LoadList<XUIViewMatch>(viewMatch_, "XUIViewMatch");
    isEx_ = CheckScreenEx();
}

std::shared_ptr<XUIScreens> XUIManager::MakeScreens() {
    return std::make_shared<Screens>();
}

void XUIManager::FindRoots() {
    root_ = FindRoot("XUIRoot");
    FindRoot("XUIRootScreen");
    rootScene_ = FindRoot("XUIRootScene");
    rootBoard_ = FindRoot("XUIRootBoard");
    sceneCamera_ = CameraOf(rootScene_.Get());
    boardCamera_ = CameraOf(rootBoard_.Get());
    for (size_t type = 0; type < KINDS.size(); ++type) {
        auto& root = UIType(type) == UIType::Scene ? rootScene_ : UIType(type) == UIType::Board ? rootBoard_ : root_;
        const Kind& kind = KINDS[type];
        if (!root || !kind.layer) continue;
        layers_[type] = root->GetTransform().Find(kind.layer);
        if (!kind.mask) continue;
        Callback<void()> onTouch;
        if (UIType(type) == UIType::Dialog) onTouch = {this, &XUIManager::OnMaskDialog};
        masks_[type] = std::make_unique<XUITouchMask>(ObjectAt(layers_[type].Get(), kind.mask), onTouch);
    }
    if (!root_) return;
    canvasScaler_ = root_->Get<engine::CanvasScaler>();
    maskWindow_ = ObjectAt(layers_[size_t(UIType::Window)].Get(), "MaskWindow");
    tweenMaskWindow_ = XUITweenGroup::Create(maskWindow_.Get());
    if (SceneObject* mask = ObjectAt(layers_[size_t(UIType::Loading)].Get(), "MaskCinema"))
        maskCinema_ = mask->Get<engine::Graphic>();
    maskRoot_ = ObjectAt(&root_->GetTransform(), "MaskRoot");
    MaskRootEnable(false);
}

template <class T>
void XUIManager::LoadExtension(Extension<T>& extension, const char* name, const char* componentName) {
    const std::string path = std::string("prefabs/ui/Extend/") + name;
    extension.resource = ResourceManager::Instance().LoadAsync(path, [=, &extension](const ResourceRef& resource) {
        auto* original = dynamic_cast<SceneObject*>(resource->Asset());
        if (!original) return log::Warning(Format("XUI Error:Load {0} resource faild!", name));
        extension.object = &original->Clone();
        extension.object->KeepAcrossScenes();
        extension.component = extension.object->template Get<T>();
        if (!extension.component) log::Error(Format("XUI Error:{0} No Have {1} Component!!!", name, componentName));
    });
}

template <class T>
void XUIManager::Release(Extension<T>& extension) {
    if (extension.object) extension.object->Destroy();
    ResourceManager::Instance().Unload(extension.resource);
    extension = {};
}

template <class T>
void XUIManager::LoadList(ResourceRef& resource, const char* name) {
    const std::string path = std::string("prefabs/ui/Extend/") + name;
    resource = ResourceManager::Instance().LoadAsync(path, [name](const ResourceRef& loaded) {
        if (!ListOf<T>(loaded)) log::Warning(Format("XUI Error:Load {0} resource faild!", name));
    });
}

template <class T>
T* XUIManager::ListOf(const ResourceRef& resource) {
    return resource ? dynamic_cast<T*>(resource->Asset()) : nullptr;
}

void XUIManager::Fini() {
    isInit_ = false;
    XUILogic::Record();
    guideWidgets_.clear();
    currentState_ = nullptr;
    worldHidden_ = nullptr;
    for (auto& [name, state] : states_) state->Finish();
    states_.Clear();
    for (auto& kind : kinds_) kind.clear();
    for (auto& [name, widget] : std::exchange(widgets_, {})) ReleaseWidgetBase(widget);
    for (auto& [name, widget] : std::exchange(singles_, {})) ReleaseWidgetBase(widget);
    std::exchange(groups_, {}).Clear();
    inGroups_.clear();

    for (auto& mask : masks_) mask = nullptr;
    if (maskCinema_) maskCinema_->GetObject().SetActive(false);
    MaskRootEnable(false);
    XUITweenGroup::Release(std::exchange(tweenMaskWindow_, nullptr));
    if (maskWindow_) maskWindow_->SetActive(false);

    Release(audio_);
    Release(color_);
    for (auto* resource : {&worldRender_, &viewMatch_})
        ResourceManager::Instance().Unload(std::exchange(*resource, nullptr));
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
    if (canvasScaler_) canvasScaler_->referenceResolution = isWide ? Vector2(1280, 720) : Vector2(720, 1280);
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

// The innermost thing that the player could want to leave.
void XUIManager::OnKeyBack() {
    if (auto tips = FindOpen(UIType::Tips)) return tips->Close();
    if (IsMasked(UIType::Alert) || IsMasked(UIType::Loading)) return;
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
    Widget widget = KINDS[type].make(resName);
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
    for (size_t i = 0; i < groups_.size(); ++i) groups_.begin()[i].second->Clear();  // scripts may make more of them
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
                break;
            default:
                break;
        }
        if (auto& mask = self.masks_[size_t(type)]) mask->SetEnabled(true);
        self.PutOnLayer(*widget);
    }
    widget->ShowWidget();
}

void XUIManager::PutOnLayer(XUIWidget& widget) const {
    const auto type = size_t(XUIType::GetUIType(widget.ResName()));
    if (KINDS[type].layer) widget.SetParent(layers_[type].Get());
}

// The world needn't be drawn behind a window that hides it.
void XUIManager::WorldRenderControl(const std::string& uiName) {
    auto* list = ListOf<XUIWorldRenderControl>(worldRender_);
    worldHidden_ = !list || list->Has(uiName) ? nullptr : WorldPicture::Instance().Hide();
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
    if (auto& mask = masks_[size_t(type)]) mask->SetEnabled(FindOpen(type) != nullptr);
}

bool XUIManager::IsMasked(UIType type) const {
    return masks_[size_t(type)] && masks_[size_t(type)]->IsEnabled();
}

void XUIManager::OnMaskDialog() {
    if (!maskRoot_ || !maskRoot_->IsActive()) ClearKind(UIType::Dialog);
}

void XUIManager::MaskWindowEnable(bool enable) {
    XUIManager& self = Instance();
    if (!self.maskWindow_) return;
    self.maskWindow_->SetActive(enable);
    if (enable && self.tweenMaskWindow_) self.tweenMaskWindow_->PlayStartToEnd();
}

void XUIManager::MaskRootEnable(bool enable) {
    if (auto& mask = Instance().maskRoot_) mask->SetActive(enable);
}

void XUIManager::RootEnable(bool enable) {
    for (UIType type : {UIType::Main, UIType::Window, UIType::Dialog, UIType::MessageBox, UIType::Pop, UIType::Tips,
                        UIType::Guide, UIType::Loading})
        if (auto& layer = Instance().layers_[size_t(type)]) layer->GetObject().SetActive(enable);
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

// What else scripts ask for

bool XUIManager::CheckViewMatch(const std::string& uiName) {
    auto* list = ListOf<XUIViewMatch>(Instance().viewMatch_);
    return list && list->Has(uiName);
}

void XUIManager::GuideCheck() {
    for (auto& widget : std::vector(Instance().guideWidgets_))
        if (widget->GuideCheck()) return;
}

void XUIManager::PlayDefaultAudio(XUIAudioType audioType) {
    if (auto& sounds = Instance().audio_.component) sounds->PlayAny(audioType);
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

DESCRIBE(XUINameList, "XUI.XUINameList") {
    type.base<engine::Asset>().field("listName", &XUINameList::listName);
}
DESCRIBE(XUIViewMatch, "XUI.XUIViewMatch") {
    type.base<XUINameList>();
}
DESCRIBE(XUIWorldRenderControl, "XUI.XUIWorldRenderControl") {
    type.base<XUINameList>();
}

DESCRIBE(XUIManager, "XUI.XUIManager") {
    using Self = XUIManager;
    type.staticProperty("Instance", &Self::Instance);
    type.function("OpenUI", [](const std::string& resName) { Self::OpenUI(resName); });
    type.function("OpenUI", [](const Self::Widget& widget) { Self::OpenUI(widget); });
    type.function("CloseUI", [](const std::string& resName) { Self::CloseUI(resName); });
    type.function("CloseUI", [](const Self::Widget& widget) { Self::CloseUI(widget); });
    type.function("CloseAllDialog", &Self::CloseAllDialog).function("CloseAllMessageBox", &Self::CloseAllMessageBox);
    type.function("CloseAllPop", &Self::CloseAllPop);

    type.function("ChangeState", &Self::ChangeState).function("ChangeStateToMain", &Self::ChangeStateToMain);
    type.function("ClearStateToMain", &Self::ClearStateToMain).function("ResetStateToMain", &Self::ResetStateToMain);
    type.function("ChangeToWindow", &Self::ChangeToWindow).staticProperty("CurrentStateName", &Self::CurrentStateName);

    type.function("GetUI", &Self::GetUI).method("ClearWidgetFromGroup", &Self::ClearWidgetFromGroup);
    type.function("CreateWidgetBase", &Self::CreateWidgetBase).function("ReleaseWidgetBase", &Self::ReleaseWidgetBase);
    type.function("CreateWidgetFromGroup", &Self::CreateWidgetFromGroup);
    type.function("ReleaseWidgetToGroup", &Self::ReleaseWidgetToGroup);
    type.function("IsWidgetCreateFromGroup", &Self::IsWidgetCreateFromGroup);
    type.function("CreateSingleWidget", &Self::CreateSingleWidget);
    type.function("ReleaseSingleWidget", &Self::ReleaseSingleWidget).function("IsWidgetSingle", &Self::IsWidgetSingle);

    type.function("MaskWindowEnable", &Self::MaskWindowEnable).function("MaskRootEnable", &Self::MaskRootEnable);
    type.function("RootEnable", &Self::RootEnable).staticProperty("IsEx", &Self::IsEx);
    type.function("CheckViewMatch", &Self::CheckViewMatch);
    type.function("GuideCheck", &Self::GuideCheck).function("GuideCheckWidget", &Self::GuideCheck);
    type.staticProperty("ColorDefault", &Self::ColorDefault).function("PlayDefaultAudio", &Self::PlayDefaultAudio);
    type.function("ReloadScript", &Self::ReloadScript).function("ReloadWidget", &Self::ReloadWidget);

    type.staticProperty("XUIRoot", &Self::XUIRoot).staticProperty("XUIRootScene", &Self::XUIRootScene);
    type.staticProperty("XUIRootBoard", &Self::XUIRootBoard).staticProperty("XUIWidgetPool", &Self::XUIWidgetPool);
    type.staticProperty("XUISceneCamera", &Self::XUISceneCamera);
    type.staticProperty("XUIBoardCamera", &Self::XUIBoardCamera);
}

}  // namespace XUI
