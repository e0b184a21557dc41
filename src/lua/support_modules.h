// Hooks and preparations that the client leaves to scripts. Errors in them reach the caller.
#pragma once

#include "lua/lua_module.h"

// "UI/Common/XUIWidgetTool.lua": called around every step of a widget, with the widget's table.
class LuaWidgetTool final : public LuaModule {
public:
    static LuaWidgetTool& Instance();

    void Init() override;
    bool IsInited() override { return _isInit; }
    void Fini() override;

    void OnLoaded(const LuaTable& widgetLua) const { Call("OnLoaded", widgetLua); }
    void OnUnload(const LuaTable& widgetLua) const { Call("OnUnload", widgetLua); }
    void OnPrevOpen(const LuaTable& widgetLua) const { Call("OnPrevOpen", widgetLua); }
    void OnLateOpen(const LuaTable& widgetLua) const { Call("OnLateOpen", widgetLua); }
    void OnPrevClose(const LuaTable& widgetLua) const { Call("OnPrevClose", widgetLua); }
    void OnLateClose(const LuaTable& widgetLua) const { Call("OnLateClose", widgetLua); }

private:
    LuaWidgetTool() = default;
    bool _isInit = false;
};

// "Game/Tools/CSHandlerTools.lua": messages and guides.
class LuaHandlerTools final : public LuaModule {
public:
    static LuaHandlerTools& Instance();

    void Init() override;
    bool IsInited() override { return _isInit; }
    void Fini() override;

    void SendMessageNoParameter(const std::string& msgName) const { Call("SendMessageNoParameter", msgName); }
    template <class Widget>
    bool GuideCheck(const Widget& widget) const {
        return Call<bool>("GuideCheck", widget);
    }
    void GuideRecheck() const { Call("GuideRecheck"); }
    bool IsTriggerGuide() const { return Call<bool>("IsTriggerGuide"); }

private:
    LuaHandlerTools() = default;
    bool _isInit = false;
};

// "Game/GameLogic/LuaConfigPreLoader.lua": holds the start of the client back until its IsInited says true.
class LuaConfigPreLoader final : public LuaModule {
public:
    static LuaConfigPreLoader& Instance();

    void Init() override;
    bool IsInited() override;
    void Fini() override;
    void Tick() override { Call("OnTick"); }
    void Update() override { Call("OnUpdate"); }
    void LateUpdate() override { Call("OnLateUpdate"); }

private:
    LuaConfigPreLoader() = default;
    bool _isInited = false;
};

// "UI/Common/XUIWorldLogic.lua": the part of the UI that belongs to the world.
class XUIWorldLogic final : public LuaModule {
public:
    void Init() override;
    bool IsInited() override { return _IsInited; }  // also without a valid script
    void Fini() override;
    void Tick() override { Call("OnTick"); }
    void Update() override { Call("OnUpdate"); }
    void LateUpdate() override { Call("OnLateUpdate"); }

private:
    bool _IsInited = false;
};
