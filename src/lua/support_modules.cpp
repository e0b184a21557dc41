#include "lua/support_modules.h"

#include "base/format.h"

using base::Format;

LuaWidgetTool& LuaWidgetTool::Instance() {
    static auto* instance = new LuaWidgetTool;
    return *instance;
}

void LuaWidgetTool::Init() {
    if (std::exchange(_isInit, true)) return;
    if (!LoadScript("UI/Common/XUIWidgetTool.lua",
                    {"OnLoaded", "OnUnload", "OnPrevOpen", "OnLateOpen", "OnPrevClose", "OnLateClose"}))
        base::log::Warning("XUIWidgetTool script load error");
}

void LuaWidgetTool::Fini() {
    ReleaseScript();
    _isInit = false;
}

LuaHandlerTools& LuaHandlerTools::Instance() {
    static auto* instance = new LuaHandlerTools;
    return *instance;
}

void LuaHandlerTools::Init() {
    if (std::exchange(_isInit, true)) return;
    if (!LoadScript("Game/Tools/CSHandlerTools.lua",
                    {"SendMessageNoParameter", "GuideCheck", "GuideRecheck", "IsTriggerGuide"}))
        base::log::Warning("CSHandlerTools script load error");
}

void LuaHandlerTools::Fini() {
    ReleaseScript();
    _isInit = false;
}

LuaConfigPreLoader& LuaConfigPreLoader::Instance() {
    static auto* instance = new LuaConfigPreLoader;
    return *instance;
}

void LuaConfigPreLoader::Init() {
    _isInited = false;
    if (!LoadScript("Game/GameLogic/LuaConfigPreLoader.lua",
                    {"OnInit", "IsInited", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"}))
        return;
    _isInited = !Has("IsInited");
    try {
        Call("OnInit");
    } catch (const std::exception& error) {
        base::log::Error(Format("LuaConfigPreLoader::Init(), {0}, message == {1}", _script->AssetPath(), error));
    }
}

bool LuaConfigPreLoader::IsInited() {
    if (!_isInited) _isInited = Call<bool>("IsInited");
    return _isInited;
}

void LuaConfigPreLoader::Fini() {
    _isInited = false;
    FinishScript();
}

void XUIWorldLogic::Init() {
    if (std::exchange(_IsInited, true)) return;
    if (!LoadScript("UI/Common/XUIWorldLogic.lua", {"OnInit", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"})) return;
    try {
        Call("OnInit");
    } catch (const std::exception& error) {
        base::log::Error(Format("XUIWorldLogic::Init(), {0}, message == {1}", _script->AssetPath(), error));
    }
}

void XUIWorldLogic::Fini() {
    _IsInited = false;
    FinishScript();
}
