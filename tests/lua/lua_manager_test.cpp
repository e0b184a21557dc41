/*
 * Follows scripts from asset packages through the loader into the Lua state, and then checks how
 * that state starts, fails and ends. TestAssets holds requests back until Answer is called, so a
 * test decides when lists and packages arrive. ScriptLoader and LuaManager are shared singletons:
 * a loader is set before loading begins, and a test that wants a new state ends the old one with
 * Fini first. Once the answers are in, IsInited is the call that brings up the state and reports
 * errors of the configuration script.
 */
#include "engine/scene.h"
#include "engine/scene_object.h"
#include "tests/lua/scripts.h"

using base::LogLevel;

namespace {

TEST(ScriptPackages, AreFoundByTheListsAndFillTheStore) {
    engine::TestEngine engine;
    base::LogCapture log;
    TestAssets assets;
    // Line ends may be \r\n or \n, blank lines are skipped and the suffix .asset is dropped, so
    // the first entry leads to the package "Lua32/Lua/one".
    assets.texts["Lua32/GameLuaScripts"] = "one.asset\r\n\r\ntwo\nmissing";
    assets.packages["Lua32/Lua/one"] = {{"main.lua", "first"}, {"UI/Tips.lua", "tips"}};
    assets.packages["Lua32/Lua/two"] = {{"main.lua", "second"}};
    ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets, 32));
    LuaScriptLoader reader;
    reader.Load();
    EXPECT_FALSE(reader.IsLoaded());
    // Loading takes two rounds. The first answer brings the lists, and only they tell which
    // packages to ask for; the second brings the packages. A list or package that fails is logged
    // and doesn't keep the loader from being loaded.
    assets.Answer();
    EXPECT_FALSE(reader.IsLoaded());
    assets.Answer();
    EXPECT_TRUE(reader.IsLoaded());

    // Both packages contain main.lua, and the one listed first wins. ReadFile adds .lua to a name
    // without that suffix. The comparison minds case, so "UI/Tips.LUA" is looked up as
    // "UI/Tips.LUA.lua" and not found.
    EXPECT_EQ(reader.ReadFile("main"), "first");
    EXPECT_EQ(reader.ReadFile("UI/Tips.lua"), "tips");
    EXPECT_EQ(reader.ReadFile("UI/Tips.LUA"), std::nullopt);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "加载Lua脚本文件失败: UI/Tips.LUA.lua"));
    EXPECT_TRUE(log.Has(LogLevel::Error, "加载Lua脚本文件列表失败: Lua32/BindingScripts"));
    EXPECT_TRUE(log.Has(LogLevel::Error, "加载Lua脚本文件失败: Lua32/Lua/missing"));

    // An installed game can't reload its scripts.
    LuaScriptReloader::ReloadScript("UI.Tips");
    LuaScriptReloader::ReloadAllScripts();
    EXPECT_TRUE(log.Has(LogLevel::Error, "AssetBundle模式下不支持Reload脚本: UI/Tips"));
    EXPECT_EQ(reader.ReadFile("main"), "first");
}

TEST(ScriptPackages, LateAnswersToALoaderThatIsGoneAreDropped) {
    engine::TestEngine engine;
    TestAssets assets;
    assets.texts["Lua64/GameLuaScripts"] = "one";
    assets.packages["Lua64/Lua/one"] = {{"main.lua", "old"}};
    ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets, 64));
    ScriptLoader::Instance().Load();
    assets.Answer();
    // The list has been answered and the request for the package is still open. Its answer arrives
    // after Unload and must not put "old" back into the store.
    ScriptLoader::Instance().Unload();
    assets.Answer();
    EXPECT_EQ(ScriptLoader::Instance().GetScript("main.lua"), std::nullopt);
    EXPECT_TRUE(ScriptLoader::Instance().IsLoaded());
}

using LuaManagerTest = ScriptTest;

TEST_F(LuaManagerTest, MakesOneStateOnceTheScriptsAreThere) {
    Start({});
    EXPECT_TRUE(LuaManager::Instance().IsInited());
    EXPECT_EQ(Global("configured"), "1");
    EXPECT_EQ(Global("require('socket.core')._VERSION ~= nil"), "true");
    LuaManager::Instance().Fini();
    EXPECT_FALSE(LuaManager::Instance().IsInited());
    EXPECT_EQ(LuaManager::Instance().Lua(), nullptr);
    // Without a state, Tick and Collect must simply do nothing.
    LuaManager::Instance().Tick();
    LuaManager::Instance().Collect();
    Restart();
    // The globals of the old state went with it, so this value was set anew.
    EXPECT_EQ(Global("configured"), "1");
}

TEST_F(LuaManagerTest, LivesAsLongAsALauncherInTheScene) {
    assets.texts = {{"Lua64/BindingScripts", ""}, {"Lua64/GameLuaScripts", "game"}};
    assets.packages = {{"Lua64/Lua/game", {{"own.lua", "configured = 'by the scene'"}}}};
    ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets, 64));
    const char* scene = R"({"objects": [{"name": "Launcher", "components": [
        {"type": "LuaManagerLanucher", "configScriptPath": "own.lua", "bootScriptPath": "boot.lua"}]}]})";
    engine::Scene::Load(base::ParseJson(scene, "scene"), "scene");
    while (assets.Answer()) engine.Step(0.1);
    ASSERT_TRUE(LuaManager::Instance().IsInited());
    // The component works as frames pass, and so does Destroy below: the state is gone only after
    // the next step.
    engine.Step(0.1);
    EXPECT_EQ(Global("configured"), "by the scene");
    EXPECT_EQ(LuaManager::Instance().BootScriptPath, "boot.lua");
    engine::Scene::Find("Launcher")->Destroy();
    engine.Step(0.1);
    EXPECT_EQ(LuaManager::Instance().Lua(), nullptr);
}

TEST_F(LuaManagerTest, SocketsAreNoWayToWhatElseTheClientHasOpen) {
    Start({});
    // Global takes an expression, so the statements are wrapped in a function that is called on
    // the spot. The sockets become globals to outlast this call. Port 0 lets the system choose a
    // free port, and connecting needs no accept, since the system completes the connection for a
    // listening socket.
    Global(
        "(function() socket = require('socket.core') tcp, udp = socket.tcp(), socket.udp() "
        "server = socket.tcp() server:bind('127.0.0.1', 0) server:listen() tcp:connect(server:getsockname()) end)()");
    EXPECT_EQ(Global("socket.__unload or tcp.setfd or udp.setfd or server.setfd"), "nil");
    EXPECT_EQ(Global("tcp.class .. udp.class"), "tcp{client}udp{unconnected}");
    // A boolean in place of a table means that the metatables are hidden by `__metatable`, so
    // scripts can't change the methods of sockets through them.
    EXPECT_EQ(Global("type(getmetatable(tcp)) .. type(getmetatable(udp)) .. type(getmetatable(server))"),
              "booleanbooleanboolean");
    // The waiting connection makes `server` readable and `tcp` is writable, which gives one entry
    // in both result lists.
    EXPECT_EQ(Global("#socket.select({server}, {tcp}, 1) .. #select(2, socket.select({server}, {tcp}, 1))"), "11");
    // `select` refuses this forged socket, whose descriptor would make it write far out of bounds.
    EXPECT_EQ(Global("pcall(socket.select, {{getfd = function() return 3e9 end, dirty = print}}, nil, 0)"), "false");
    // A negative count skips nothing, so one value is left. Skipping one of 2 and 3 leaves the 3.
    EXPECT_EQ(Global("select('#', socket.skip(-9, 1)) .. socket.skip(1, 2, 3)"), "13");
}

TEST_F(LuaManagerTest, TriesAgainAfterAConfigurationScriptThatFails) {
    Start({});
    assets.packages["Lua64/Lua/game"] = {{"config.lua", "tries = (tries or 0) + 1; error('not yet')"}};
    LuaManager::Instance().Fini();
    // The old loader has already taken in its packages, so the changed script is seen only through
    // a new one.
    ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets, 64));
    LuaManager::Instance().Init();
    while (assets.Answer()) {
    }
    EXPECT_THROW(LuaManager::Instance().IsInited(), LuaException);
    EXPECT_EQ(LuaManager::Instance().Lua(), nullptr);
    // The failure isn't remembered as a finished start: asking again runs into the error again
    // instead of returning false.
    EXPECT_THROW(LuaManager::Instance().IsInited(), LuaException);
}

TEST_F(LuaManagerTest, AScriptIsUsedThroughTheTableThatItReturns) {
    Start({{"good.lua", "return {n = 1}"},
           {"last.lua", "return 5, {n = 2}"},
           {"number.lua", "return 5"},
           {"broken.lua", "return {"},
           {"failing.lua", "local function deep() error('oh') end deep()"}});
    struct Case {
        std::string path;
        bool isDone, isValid;
        std::string error;
    };
    // The last returned value counts, so "return 5, {n = 2}" is valid. A script that exists but
    // fails is done without being valid, while a missing one isn't even done. OnLoaded is raised
    // once in all these cases, so listeners must check IsValid.
    for (auto& [path, isDone, isValid, error] : std::vector<Case>{{"good.lua", true, true, ""},
                                                                  {"last", true, true, ""},
                                                                  {"number.lua", true, false, "it returns no table"},
                                                                  {"broken.lua", true, false, "broken.lua:1: "},
                                                                  {"failing.lua", true, false, "in function 'deep'"},
                                                                  {"missing.lua", false, false, "there is no such"}}) {
        LuaScript script(path);
        int raised = 0;
        script.OnLoaded.Add([&](LuaScript& loaded) { raised += &loaded == &script; });
        script.Load();
        EXPECT_EQ(script.IsDone(), isDone) << path;
        EXPECT_EQ(script.IsValid(), isValid) << path;
        EXPECT_EQ(raised, 1) << path;
        EXPECT_TRUE(isValid || script.Error().find(error) != std::string::npos) << script.Error();
        script.Dispose();
        EXPECT_FALSE(script.IsDone() || script.IsValid());
        script.Dispose();
    }
    // The second Dispose in each of the six rounds logs this and does no more.
    EXPECT_EQ(log.Count("Invalid dispose!"), 6);
    LuaScript old("good.lua");
    LuaManager::Instance().Fini();
    old.Load();
    EXPECT_FALSE(old.IsValid());
}

TEST_F(LuaManagerTest, HoldsOnATableEndWithTheScript) {
    // `alive` has weak keys, so it lists the returned tables without keeping them from being
    // collected. Being global, it is shared by repeated runs of the script.
    Start({{"heavy.lua",
            "alive = alive or setmetatable({}, {__mode = 'k'}); local t = {f = function() end}; alive[t] = true; "
            "return t"},
           {"count.lua", "count = 0; for _ in next, alive do count = count + 1 end"}});
    LuaScript script("heavy.lua");
    script.Load();
    // Loading twice must still leave a single table after a collection.
    script.Load();
    LuaManager::Instance().Collect();
    LuaManager::Instance().Lua()->DoFile("count");
    EXPECT_EQ(Global("count"), "1");
    script.Dispose();
    LuaManager::Instance().Collect();
    LuaManager::Instance().Lua()->DoFile("count");
    EXPECT_EQ(Global("count"), "0");
}

}  // namespace
