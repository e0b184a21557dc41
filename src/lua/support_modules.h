// Modules that forward calls of the client to a script. They differ only in a row of data, their SupportScript.
//
//   LuaHandlerTools::Instance().Call("SendMessageNoParameter", name);
#pragma once

#include "engine/engine.h"
#include "lua/lua_module.h"

struct SupportScript {
    const char* module;
    const char* path;
    std::vector<const char*> functions;  // the client calls them by name; the script may leave any of them out
    const char* warning = nullptr;       // logged if the script doesn't run
    bool isNeeded = false;               // the client doesn't start without the script
};

// If the row lists "IsInited" and the script has that function, the start of the client waits until it returns true.
// Errors in Init are logged, all others reach the caller.
class SupportModule : public LuaModule {
public:
    explicit SupportModule(const SupportScript& script) : row_(script) {}

    void Init() override;
    bool IsInited() override;
    void Fini() override;
    void Tick() override { Call("OnTick"); }
    void Update() override { Call("OnUpdate"); }
    void LateUpdate() override { Call("OnLateUpdate"); }

private:
    const SupportScript& row_;
    bool hasBegun_ = false;
    bool isReady_ = false;
};

template <const SupportScript& SCRIPT>
class SupportModuleOf final : public SupportModule {
public:
    SupportModuleOf() : SupportModule(SCRIPT) {}
    static SupportModuleOf& Instance() { return engine::Current().Service<SupportModuleOf>(); }
};

// Hooks that are called when a widget is loaded or unloaded, and before and after it opens or closes, with the table of
// the widget's script.
inline const SupportScript WIDGET_TOOL{
    .module = "LuaWidgetTool",
    .path = "UI/Common/XUIWidgetTool.lua",
    .functions = {"OnLoaded", "OnUnload", "OnPrevOpen", "OnLateOpen", "OnPrevClose", "OnLateClose"},
    .warning = "XUIWidgetTool script load error"};
using LuaWidgetTool = SupportModuleOf<WIDGET_TOOL>;

// Sends messages to the UI's scripts, and asks them about guides (tutorials).
inline const SupportScript HANDLER_TOOLS{
    .module = "LuaHandlerTools",
    .path = "Game/Tools/CSHandlerTools.lua",
    .functions = {"SendMessageNoParameter", "GuideCheck", "GuideRecheck", "IsTriggerGuide"},
    .warning = "CSHandlerTools script load error"};
using LuaHandlerTools = SupportModuleOf<HANDLER_TOOLS>;

inline const SupportScript CONFIG_PRE_LOADER{
    .module = "LuaConfigPreLoader",
    .path = "Game/GameLogic/LuaConfigPreLoader.lua",
    .functions = {"OnInit", "IsInited", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"},
    .isNeeded = true};
using LuaConfigPreLoader = SupportModuleOf<CONFIG_PRE_LOADER>;
