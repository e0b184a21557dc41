/*
 * Runs the modules that connect the client to its Lua scripts: the boot script with its frame
 * callbacks, the widget hooks, the message tools, the preloader and the general SupportModule. The
 * tests start a Lua state with small scripts, call Init on the module, drive it and read the
 * globals that the scripts have left. Most modules here are singletons that outlast a test, so
 * Fini is called on the module before LuaManager ends the state beneath it. What a missing script
 * means differs: the tools and SupportModule start anyway, while the boot script and the preloader
 * hold the client back.
 */
#include "lua/script_logic_manager.h"
#include "lua/support_modules.h"
#include "tests/lua/scripts.h"

using base::LogLevel;

namespace {

// A script whose functions count their calls in global variables.
std::string Counting(std::initializer_list<const char*> names) {
    std::string text = "local env = {}\n";
    // For "OnInit" this writes `env.OnInit = function() OnInit = (OnInit or 0) + 1 end`. A counter
    // is therefore nil, not 0, until the first call.
    for (std::string name : names) text += "env." + name + " = function() " + name + " = (" + name + " or 0) + 1 end\n";
    return text + "return env";
}

class MainScript : public ScriptTest {
protected:
    ScriptLogicManager& module = ScriptLogicManager::Instance();
    double now = 100;
    int alerts = 0;
    MainScript() {
        // The module is shared between tests, so each new fixture must replace these functions,
        // which point into the fixture. The clock stands still unless a test moves `now`.
        module.TotalSecond = [this] { return now; };
        module.OpenAlertReconnectFailed = [this] { ++alerts; };
    }
};

TEST_F(MainScript, GetsItsFrameCallbacksAndSurvivesAReset) {
    Start({{"main.lua", Counting({"OnInit", "OnTick", "OnUpdate", "OnLateUpdate", "OnFini"})}});
    for (int round = 0; round < 2; ++round) {
        module.Init();
        EXPECT_TRUE(module.IsInited());
        module.Tick();
        module.Update();
        module.Update();
        module.LateUpdate();
        // One call each of OnInit and OnTick, two of OnUpdate, one of OnLateUpdate and none yet of
        // OnFini. The second round gives the same numbers because it counts in a new state.
        EXPECT_EQ(Global("OnInit .. OnTick .. OnUpdate .. OnLateUpdate .. tostring(OnFini)"), "1121nil");
        module.Fini();
        EXPECT_EQ(Global("OnFini"), "1");
        LuaManager::Instance().Fini();
        Restart();
    }
}

TEST_F(MainScript, SkipsWhatItLacks) {
    // OnTick is no function and the other callbacks but OnUpdate are absent; both cases are passed
    // over without an error.
    Start({{"main.lua", "return {OnTick = 5, OnUpdate = function() updated = true end}"}});
    module.Init();
    module.Tick();
    module.Update();
    module.Fini();
    EXPECT_EQ(Global("updated"), "true");
}

TEST_F(MainScript, MayRefuseNamesThatItLacks) {
    // With this metatable, merely asking for an absent name raises an error. Init already looks
    // the callbacks up, so the error about OnLateUpdate is logged there, before any frame, and
    // must not undo the start.
    const std::string refuse = "{__index = function(_, name) error('no ' .. name) end})";
    Start({{"main.lua", "return setmetatable({OnInit = print, OnUpdate = function() updated = true end}, " + refuse},
           {"UI/Common/XUIWidgetTool.lua", "return setmetatable({OnLoaded = print}, " + refuse}});
    module.Init();
    EXPECT_TRUE(module.IsInited());
    EXPECT_TRUE(log.Has(LogLevel::Error, "no OnLateUpdate"));
    module.Update();
    EXPECT_EQ(Global("updated"), "true");
    LuaWidgetTool::Instance().Init();
    EXPECT_TRUE(LuaWidgetTool::Instance().IsInited());
    LuaWidgetTool::Instance().Fini();
    module.Fini();
}

TEST_F(MainScript, ThatDoesNotRunKeepsTheClientWaiting) {
    // The missing `end` makes this a syntax error. Unlike an error inside OnInit, it leaves the
    // module uninitialised.
    Start({{"main.lua", "return {OnInit = function() }"}});
    module.Init();
    EXPECT_FALSE(module.IsInited());
    EXPECT_TRUE(
        log.Has(LogLevel::Error, "The boot script main.lua doesn't run, so the client doesn't start: main.lua:1:"));
}

TEST_F(MainScript, ABurstOfErrorsOpensTheAlert) {
    Start({{"main.lua",
            "return {OnInit = function() error('init') end, OnUpdate = function() error('frame') end, "
            "OnFini = function() error('end') end}"}});
    module.Init();
    EXPECT_TRUE(module.IsInited());
    EXPECT_TRUE(
        log.Has(LogLevel::Error, "LuaManager::Init(), Startup failed! bootScriptPath == main.lua, message == "));
    // Errors 2.5 seconds apart, 24 a minute, are no burst, and neither are 28 more at 2 seconds
    // apart. By then `now` is 100 + 40 * 2.5 + 28 * 2 = 256 and stays there, so the next errors
    // fall on one instant: the alert is open after two of them and opens again with the third.
    for (int i = 0; i < 40; ++i, now += 2.5) module.Update();
    EXPECT_EQ(alerts, 0);
    for (int i = 0; i < 28; ++i, now += 2) module.Update();
    EXPECT_EQ(alerts, 0);
    module.Update();
    module.Update();
    EXPECT_EQ(alerts, 1);
    module.Update();
    EXPECT_EQ(alerts, 2);
    // The error of OnFini reaches the caller, yet the boot script has been let go by then.
    EXPECT_THROW(module.Fini(), LuaException);
    EXPECT_EQ(module.GetBootScript(), nullptr);
}

using SupportScripts = ScriptTest;

TEST_F(SupportScripts, HooksOfWidgets) {
    Start(
        {{"UI/Common/XUIWidgetTool.lua", "loads = (loads or 0) + 1 return {OnLoaded = function(w) w.seen = true end}"},
         {"widget.lua", "return {}"}});
    LuaWidgetTool& tool = LuaWidgetTool::Instance();
    tool.Init();
    // A second Init must not load the script again; `loads` reaches 2 only because Fini comes
    // before the last Init.
    tool.Init();
    EXPECT_TRUE(tool.IsInited());
    LuaScript widget("widget.lua");
    widget.Load();
    tool.Call("OnLoaded", widget.Env());
    tool.Call("OnPrevOpen", widget.Env());
    EXPECT_TRUE(widget.Env().Get<bool>("seen"));
    tool.Fini();
    EXPECT_FALSE(tool.IsInited());
    tool.Call("OnLoaded", widget.Env());
    tool.Init();
    EXPECT_EQ(Global("loads"), "2");
    tool.Fini();
}

TEST_F(SupportScripts, MessagesAndGuides) {
    LuaHandlerTools& tools = LuaHandlerTools::Instance();
    Start({});
    tools.Init();
    EXPECT_TRUE(tools.IsInited());
    EXPECT_TRUE(log.Has(LogLevel::Warning, "CSHandlerTools script load error"));
    // Without the script a call gives false rather than an error. With it, errors raised by the
    // script's function do reach the caller, as GuideRecheck shows.
    EXPECT_FALSE(tools.Call<bool>("IsTriggerGuide"));
    tools.Fini();
    LuaManager::Instance().Fini();

    Start({{"Game/Tools/CSHandlerTools.lua",
            "return {SendMessageNoParameter = function(name) message = name end, IsTriggerGuide = function() return "
            "true end, "
            "GuideCheck = function(widget) return widget == 7 end, GuideRecheck = function() error('again') end}"}});
    tools.Init();
    tools.Call("SendMessageNoParameter", std::string("FactionViewMap"));
    EXPECT_EQ(Global("message"), "FactionViewMap");
    EXPECT_TRUE(tools.Call<bool>("IsTriggerGuide"));
    EXPECT_TRUE(tools.Call<bool>("GuideCheck", 7));
    EXPECT_FALSE(tools.Call<bool>("GuideCheck", 8));
    EXPECT_THROW(tools.Call("GuideRecheck"), LuaException);
    tools.Fini();
}

TEST_F(SupportScripts, ThePreloaderHoldsTheStartBack) {
    LuaConfigPreLoader& loader = LuaConfigPreLoader::Instance();
    Start({{"Game/GameLogic/LuaConfigPreLoader.lua",
            "polls = 0 return {IsInited = function() polls = polls + 1 return polls > 10 end}"}});
    loader.Init();
    for (int i = 0; i < 10; ++i) EXPECT_FALSE(loader.IsInited());
    // The eleventh poll is the first with polls > 10. The answer is then kept, so the following
    // call doesn't ask the script and `polls` stays at 11.
    EXPECT_TRUE(loader.IsInited());
    EXPECT_TRUE(loader.IsInited());
    EXPECT_EQ(Global("polls"), "11");
    loader.Fini();
    LuaManager::Instance().Fini();

    Start({{"Game/GameLogic/LuaConfigPreLoader.lua", "return {}"}});
    loader.Init();
    // A script that offers no IsInited has nothing to wait for, whereas a script that isn't there
    // at all keeps the loader waiting.
    EXPECT_TRUE(loader.IsInited());
    loader.Fini();
    LuaManager::Instance().Fini();

    Start({});
    loader.Init();
    EXPECT_FALSE(loader.IsInited());
    loader.Fini();
}

const SupportScript SIMPLE{
    .module = "Simple", .path = "simple.lua", .functions = {"OnInit", "OnTick", "OnUpdate", "OnFini"}};

TEST_F(SupportScripts, StartWithAndWithoutTheirScript) {
    SupportModule logic(SIMPLE);
    Start({});
    logic.Init();
    EXPECT_TRUE(logic.IsInited());
    logic.Tick();
    logic.Fini();
    LuaManager::Instance().Fini();

    Start({{"simple.lua", Counting({"OnInit", "OnTick", "OnFini"})}});
    logic.Init();
    logic.Tick();
    logic.Update();
    logic.Fini();
    logic.Init();
    // The state lives on between the two Inits, so OnInit has counted to 2. OnUpdate is listed in
    // SIMPLE but absent from the script, and its call is skipped.
    EXPECT_EQ(Global("OnInit .. OnTick .. OnFini"), "211");
    logic.Fini();
}

}  // namespace
