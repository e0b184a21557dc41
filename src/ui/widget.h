// The unit of the interface: a view and a script of one name, opened and closed together. XUIManager makes and keeps
// widgets.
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

    // Opens it as soon as view and script are there, which it loads where needed. An open one is refreshed.
    void ShowWidget();
    void OpenWidget() { ShowWidget(); }
    virtual void Open() { ShowWidget(); }
    // These close it at once for its script, and hide it at the end of the frame. Closed, it may give back what it has
    // loaded; hidden, it keeps it.
    void HideWidget();
    void CloseWidget();
    virtual void Close();  // with what follows for the others on the screen
    void Refresh();

    bool IsOpen() const { return state_ == State::Open; }
    bool IsOpenInLogic() const { return state_ >= State::Opening; }
    bool CheckState() const;  // whether view and script are loaded

    // Every tick and frame, whether it is open or not.
    void Tick();
    void Update();
    void LateUpdate();

    void Load();
    void Unload();
    void UnloadScript();  // closes it; the view stays
    void Reload();        // as its files are now
    void ReloadScript();
    // After the screen was turned: whether the view has to change for it. It opens again with the other one.
    bool OnBindRes();
    bool GuideCheck();

    // The view; none while it isn't loaded.
    engine::SceneObject* XUIObject() const { return view_.XUIObject(); }
    engine::RectTransform* XUIRectTrans() const { return view_.XUIRectTrans(); }
    void SetParent(engine::Transform* parent) { view_.SetParent(parent); }
    base::Object GetComponent(const std::string& name, const std::string& typeName) const;
    base::Object GetComponent(const LuaTable& componentInfo) const;  // {Name = ..., Type = ...}
    XUIAudio* GetAudioComponent(const std::string& name) const;
    void EnableEventComponent(bool enabled);
    // Lets the player use this one; none when there is nothing to use.
    engine::Component* EnableSingleComponent(const std::string& name, const std::string& typeName);
    std::shared_ptr<XUITweenGroup> CreateTweenGroup(int group) const { return view_.CreateTweenGroup(group); }
    void PlayOpenTween();

    // What others hand to the widget. All are made when they are first asked for.
    std::shared_ptr<VariableTable> Context();
    std::shared_ptr<VariableTable> ContextTemp();
    LuaTable ContextLuaTable();
    void SetContextLuaTable(LuaTable table) { contextLuaTable_ = std::move(table); }
    void ClearContextLuaTable() { contextLuaTable_ = {}; }
    void ClearContext();
    void OnBack();  // what going back leaves of them
    bool IsKeepContext = false;

    // Where the player has pressed (or let go) in this frame: -1 nowhere, 1 on the object, 0 elsewhere. What is pressed
    // counts for those above it, too, unless said otherwise; only the front one of all under the pointer counts.
    static int CheckClick(engine::SceneObject* target, bool isAllRaycastCheck = false, bool isUpTraversing = true,
                          bool checkUp = false);
    static int CheckClickUp(engine::SceneObject* target) { return CheckClick(target, false, true, true); }

protected:
    // The steps of its life. Classes for kinds of widgets add to them.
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
    enum class State { Hidden, Closed, Opening, Open } state_ = State::Hidden;  // Opening: as soon as it is loaded
    bool isClosing_ = false;  // the rest follows at the end of the frame
};

}  // namespace XUI
