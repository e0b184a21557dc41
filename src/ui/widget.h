// The unit of the interface: a view and a script of the same name, opened and closed together. XUIManager creates and
// owns widgets.
#pragma once

#include "ui/script.h"
#include "ui/view.h"
#include "utils/variable_table.h"

namespace XUI {

class XUIWidget : public std::enable_shared_from_this<XUIWidget> {
public:
    explicit XUIWidget(std::string resName);
    virtual ~XUIWidget() = default;
    XUIWidget(const XUIWidget&) = delete;

    const std::string& ResName() const { return resName_; }

    // Opens the widget as soon as its view and script are loaded, and loads them if necessary. An open widget is
    // refreshed.
    void ShowWidget();
    void OpenWidget() { ShowWidget(); }
    virtual void Open() { ShowWidget(); }
    // Both call the script's OnClose at once, and hide the view in the next LateUpdate. A closed widget may be
    // unloaded, a hidden one stays loaded.
    void HideWidget();
    void CloseWidget();
    virtual void Close();  // through XUIManager, which updates the other widgets
    void Refresh();

    bool IsOpen() const { return state_ == State::Open; }
    bool IsOpenInLogic() const { return state_ >= State::Opening; }
    bool CheckState() const;  // whether view and script are loaded

    // Called every tick or frame, whether the widget is open or not.
    void Tick();
    void Update();
    void LateUpdate();

    void Load();
    void Unload();
    void UnloadScript();  // closes the widget, but keeps the view loaded
    void Reload();        // reloads the script, and makes a new copy of the view's template
    void ReloadScript();
    // Called after the screen was rotated. If the view has a variant for wide screens, an open widget opens again with
    // the variant that fits now, and the result is true.
    bool OnBindRes();
    bool GuideCheck();

    // The view. Null until it is loaded.
    engine::SceneObject* XUIObject() const { return view_.XUIObject(); }
    engine::RectTransform* XUIRectTrans() const { return view_.XUIRectTrans(); }
    void SetParent(engine::Transform* parent) { view_.SetParent(parent); }
    base::Object GetComponent(const std::string& name, const std::string& typeName) const;
    base::Object GetComponent(const LuaTable& componentInfo) const;  // {Name = ..., Type = ...}
    XUIAudio* GetAudioComponent(const std::string& name) const;
    void EnableEventComponent(bool enabled);
    // Enables player input for one component. Null if there is none that takes input.
    engine::Component* EnableSingleComponent(const std::string& name, const std::string& typeName);
    std::shared_ptr<XUITweenGroup> CreateTweenGroup(int group) const { return view_.CreateTweenGroup(group); }
    void PlayOpenTween();

    // Data that others pass to the widget. Each table is created on first use.
    std::shared_ptr<VariableTable> Context();
    std::shared_ptr<VariableTable> ContextTemp();
    LuaTable ContextLuaTable();
    void SetContextLuaTable(LuaTable table) { contextLuaTable_ = std::move(table); }
    void ClearContextLuaTable() { contextLuaTable_ = {}; }
    void ClearContext();
    // AddDefalutBackListener makes a window's back button call this. Drops the temporary context if it holds anything;
    // otherwise drops all contexts, unless IsKeepContext is set.
    void OnBack();
    bool IsKeepContext = false;

    // Whether the player has pressed the target in this frame, or released it (checkUp): 1 for yes, 0 for a press
    // elsewhere, -1 for no press or no target. With isUpTraversing, presses on the target's descendants count, too.
    // Only the front object under the pointer is checked, or all of them with isAllRaycastCheck.
    static int CheckClick(engine::SceneObject* target, bool isAllRaycastCheck = false, bool isUpTraversing = true,
                          bool checkUp = false);
    static int CheckClickUp(engine::SceneObject* target) { return CheckClick(target, false, true, true); }

protected:
    // The life cycle. Derived classes extend these steps.
    virtual void OnLoaded();
    virtual void OnUnload();
    virtual void OnOpen();
    virtual void OnPrevClose();
    virtual void OnClose();
    virtual void OnTick() { script_.OnTick(); }
    virtual void OnUpdate() { script_.OnUpdate(); }
    virtual void OnLateUpdate() { script_.OnLateUpdate(); }
    virtual void OnRefresh() { script_.OnRefresh(); }

    void RecordOpenTime() const;

private:
    friend XUIView;
    friend XUIScript;
    void OnLoadedPart();
    void OnUnloadedPart();
    void OnLostView();
    void GiveUp();
    void Release();
    void LoadAgain(const std::function<void()>& letGo);
    void Interrupt();

    std::string resName_;
    XUIView view_;
    XUIScript script_;
    std::shared_ptr<VariableTable> context_, contextTemp_;
    LuaTable contextLuaTable_;
    double openTime_ = 0;
    enum class State { Hidden, Closed, Opening, Open } state_ = State::Hidden;  // Opening: opens once it is loaded
    bool isClosing_ = false;  // the view is hidden in the next LateUpdate
};

}  // namespace XUI
