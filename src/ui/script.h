// The Lua script of a widget, "UI/NAME.lua". It returns a table with its callbacks. XUIScript sets the table's field
// `Widget` to the widget.
#pragma once

#include "lua/lua_script.h"

namespace XUI {

class XUIWidget;

class XUIScript {
public:
    enum class LoadState { None, Loading, Ok };

    // The widget is notified when the script is loaded, fails to load, and is unloaded.
    XUIScript(std::string resName, XUIWidget& widget);
    ~XUIScript() { Clear(); }
    XUIScript(const XUIScript&) = delete;

    const std::string& ResName() const { return resName_; }
    LoadState State() const { return state_; }

    void Load();  // synchronous; an invalid script logs a warning, and the next Load tries again
    void Unload();
    void ReLoad();  // reads the file again, unless the scripts are packed

    // These call the loaded script. Missing callbacks are skipped and errors logged, so the widget always goes on.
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
    // Both hold a reference to what they call, because it may unload the script.
    void Call(const char* name);
    void Tell(const char* hook);

    std::string resName_;
    XUIWidget& widget_;
    LoadState state_ = LoadState::None;
    std::unique_ptr<LuaScript> script_;
    base::OrderedMap<std::string, LuaFunction> functions_;
};

}  // namespace XUI
