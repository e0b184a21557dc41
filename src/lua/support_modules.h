// Modules that pass on to a script what the client asks or tells. What sets them apart is a row of data.
//
//   LuaHandlerTools::Instance().Call("SendMessageNoParameter", name);
#pragma once

#include "engine/engine.h"
#include "lua/lua_module.h"

struct SupportScript {
    const char* module;
    const char* path;
    std::vector<const char*> functions;  // that the script's table may hold
    const char* warning = nullptr;       // when it doesn't run
    bool isNeeded = false;               // the client doesn't start without it
};

// With a function "IsInited" the script holds the start of the client back until that says true. Errors of an "OnInit"
// are logged, all others reach the caller.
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

// Called around every step of a widget, with the widget's table.
inline const SupportScript WIDGET_TOOL{
    .module = "LuaWidgetTool",
    .path = "UI/Common/XUIWidgetTool.lua",
    .functions = {"OnLoaded", "OnUnload", "OnPrevOpen", "OnLateOpen", "OnPrevClose", "OnLateClose"},
    .warning = "XUIWidgetTool script load error"};
using LuaWidgetTool = SupportModuleOf<WIDGET_TOOL>;

// Messages and guides.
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
