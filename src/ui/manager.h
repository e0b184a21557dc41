// Owns the widgets of the interface, and decides what opening and closing one means for the others. Mostly called by
// scripts.
#pragma once

#include "core/world_picture.h"
#include "framework/module.h"
#include "ui/extensions.h"
#include "ui/layers.h"
#include "ui/state.h"
#include "ui/widget_group.h"

class XUIScreens;

namespace XUI {

class XUIManager final : public Framework::IModule {
public:
    using IsObject = void;
    using Widget = std::shared_ptr<XUIWidget>;
    static XUIManager& Instance() { return engine::Current().Service<XUIManager>(); }

    void Init() override;
    bool IsInited() override { return isInit_; }
    void Fini() override;
    void Tick() override;
    void Update() override;
    void LateUpdate() override;

    // Opening and closing. Main pages are opened and closed by their states instead.
    static void OpenUI(const std::string& resName) { OpenUI(GetUI(resName)); }
    static void OpenUI(const Widget& widget);
    static void CloseUI(const std::string& resName);
    static void CloseUI(const Widget& widget);
    static void CloseAllDialog() { Instance().ClearKind(UIType::Dialog); }
    static void CloseAllMessageBox() { Instance().ClearKind(UIType::MessageBox); }
    static void CloseAllPop() { Instance().ClearKind(UIType::Pop); }

    // States: a main page with the windows over it
    static void ChangeState(const std::string& stateName);
    static void ChangeStateToMain(const std::string& stateName);  // to the state's page, without windows
    static void ClearStateToMain(const std::string& stateName);   // only closes the state's windows
    static void ResetStateToMain();
    static void ChangeToWindow(const std::string& windowName);  // closes the windows over it
    static std::string CurrentStateName();

    // The widget of that name, created on first use
    static Widget GetUI(const std::string& resName);
    // Pooled widgets, of which there may be several of the same name
    static Widget CreateWidgetFromGroup(const std::string& resName);
    static void ReleaseWidgetToGroup(const Widget& widget);
    static bool IsWidgetCreateFromGroup(const std::string& resName) { return Instance().groups_.Contains(resName); }
    void ClearWidgetFromGroup();  // destroys the idle widgets of all pools
    // Widgets below a parent that the caller chooses, at most one of each name
    static Widget CreateSingleWidget(const std::string& resName, engine::Transform* parent);
    static void ReleaseSingleWidget(Widget widget);
    static bool IsWidgetSingle(const std::string& resName) { return Instance().singles_.Contains(resName); }

    // Masks, and the visibility of the layers
    static void MaskWindowEnable(bool enable) { Instance().layers_.EnableWindowMask(enable); }
    static void MaskRootEnable(bool enable);
    static void RootEnable(bool enable) { Instance().layers_.Enable(enable); }
    static engine::Graphic* MaskCinema() { return Instance().layers_.maskCinema.Get(); }

    // Wide screens
    static bool IsEx() { return Instance().isEx_; }
    static bool CheckViewMatch(const std::string& uiName) { return Instance().extensions_.HasWideVariant(uiName); }

    static void GuideCheck();  // checks one open widget after the other, until a guide starts
    static XUIColor* ColorDefault() { return Instance().extensions_.Color(); }
    static void PlayDefaultAudio(XUIAudioType audioType);

    // For development: these load scripts and views again
    static void ReloadScript();
    static void ReloadWidget();

    static engine::SceneObject* XUIRoot() { return Instance().layers_.root.Get(); }
    static engine::SceneObject* XUIRootScene() { return Instance().layers_.rootScene.Get(); }
    static engine::SceneObject* XUIRootBoard() { return Instance().layers_.rootBoard.Get(); }
    static engine::Camera* XUISceneCamera() { return Instance().layers_.sceneCamera.Get(); }
    static engine::Camera* XUIBoardCamera() { return Instance().layers_.boardCamera.Get(); }
    static engine::SceneObject& XUIWidgetPool();

    // For libraries that this one uses: they open and close widgets through XUIScreens
    static std::shared_ptr<XUIScreens> MakeScreens();
    void CloseForGood(const std::string& resName);  // also removes a window that is covered by another one

    // For the other classes of the interface, and for scripts
    static Widget CreateWidgetBase(const std::string& resName);
    static void ReleaseWidgetBase(const Widget& widget);
    Widget CreateWidgetForGroup(const std::string& resName);
    void ReleaseWidgetForGroup(const Widget& widget);
    void PutOnLayer(XUIWidget& widget) const;
    void WorldRenderControl(const std::string& uiName);

private:
    template <class T>
    using ByType = std::array<T, XUIType::KINDS.size()>;
    bool CheckScreenEx() const;

    std::vector<Widget> AllWidgets() const;  // inGroups_, then singles_, then widgets_
    void ClearKind(UIType type);
    void ClearKinds(std::initializer_list<UIType> types);
    Widget FindOpen(UIType type) const;
    void CheckMaskEnable(UIType type);
    void OnBindRes();
    void OnKeyBack();
    void OnMaskDialog();
    std::shared_ptr<XUIState> GetState(const std::string& stateName);

    bool isInit_ = false;
    bool isEx_ = false;

    base::OrderedMap<std::string, Widget> widgets_;  // those created by GetUI
    base::OrderedMap<std::string, Widget> singles_;
    base::OrderedMap<std::string, std::unique_ptr<XUIWidgetGroup>> groups_;
    std::vector<Widget> inGroups_;                         // all pooled widgets
    std::vector<Widget> guideWidgets_;                     // widgets that may start a guide
    ByType<std::vector<std::weak_ptr<XUIWidget>>> kinds_;  // all widgets, oldest first

    base::OrderedMap<std::string, std::shared_ptr<XUIState>> states_;
    std::shared_ptr<XUIState> currentState_;

    XUILayers layers_;
    XUIExtensions extensions_;
    base::Ref<engine::SceneObject> widgetPool_;
    WorldPicture::Hold worldHidden_;  // set while the open page or window hides the world
};

}  // namespace XUI
