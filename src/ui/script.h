// What a widget does: "UI/NAME.lua". The table that the script returns holds its callbacks; it gets the widget as
// `Widget`.
#pragma once

#include "lua/lua_script.h"

namespace XUI {

class XUIWidget;

class XUIScript {
public:
    enum class LoadState { None, Loading, Ok };

    XUIScript(std::string resName, XUIWidget& widget);  // which hears when it is loaded, can't be, and is unloaded
    ~XUIScript() { Clear(); }
    XUIScript(const XUIScript&) = delete;

    const std::string& ResName() const { return resName_; }
    LoadState State() const { return state_; }

    void Load();  // within this call. A script that isn't valid gives a warning, and the next Load tries again
    void Unload();
    void ReLoad();  // as its file is now

    // While it is loaded. A callback that the script lacks is skipped, an error is logged: the widget goes on.
    void OnLoaded();
    void OnUnload();
    void OnOpen();
    void OnClose();
    void OnLateClose();
    void OnUpdate() { Call("OnUpdate"); }
    void OnLateUpdate() { Call("OnLateUpdate"); }
    void OnTick() { Call("OnTick"); }
    void OnRefresh() { Call("OnRefresh"); }

private:
    void Clear();
    // Both keep what they call, which may unload the script.
    void Call(const char* name);
    void Tell(const char* hook);

    std::string resName_;
    XUIWidget& widget_;
    LoadState state_ = LoadState::None;
    std::unique_ptr<LuaScript> script_;
    base::OrderedMap<std::string, LuaFunction> functions_;
};

}  // namespace XUI
