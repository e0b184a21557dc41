/*
 * Runs LuaVersionedDataAgent against small Lua scripts that are put into the test package under
 * PATH. Start brings up a Lua state with the script, then Init, IsInited and Release of the agent
 * act on it, and global Lua variables such as log and runs tell what the script did. One test goes
 * through VersionedDataModule instead, and the last takes the sample script from disk with rows
 * from TipsLoader.
 */
#include "lua/versioned_data_agent.h"

#include <fstream>

#include "config/config_loader.h"
#include "config/tables/LoadingTextTemplate.h"
#include "engine/test_host.h"
#include "tests/lua/scripts.h"

namespace {

const std::string PATH = "Game/Versioned/VersionedDataControl.lua";

class VersionedScript : public ScriptTest {
protected:
    LuaVersionedDataAgent agent;
};

TEST_F(VersionedScript, LoadsTheDataOfEachVersion) {
    Start({{PATH, R"(log = log or ""
                     return {Init = function() log = log .. "+" end,
                             IsInited = function() return ready or false end,
                             Release = function() log = log .. "-" end})"}});
    // Comes before the first Init and must not reach the script: the expected log has no leading
    // minus.
    agent.Release();
    for (int version = 0; version < 2; ++version) {
        agent.Init();
        EXPECT_FALSE(agent.IsInited());
        LuaManager::Instance().Lua()->LoadBufferFenv("ready = true return {}", "test");
        EXPECT_TRUE(agent.IsInited());
        LuaManager::Instance().Lua()->LoadBufferFenv("ready = false return {}", "test");
        agent.Release();
        EXPECT_FALSE(agent.IsInited());
    }
    EXPECT_EQ(Global("log"), "+-+-");
}

TEST_F(VersionedScript, WithoutItsFunctionsNothingIsReady) {
    // A table without the function, a value that can't be called, text that doesn't compile, and a
    // script that returns nothing.
    for (const char* text : {"return {}", "return {IsInited = true}", "no script", ""}) {
        Start({{PATH, text}});
        agent.Init();
        EXPECT_FALSE(agent.IsInited());
        agent.Release();
        LuaManager::Instance().Fini();
    }
}

TEST_F(VersionedScript, MayBeReleasedAfterItsLuaState) {
    Start({{PATH, "return {IsInited = function() return true end, Release = function() end}"}});
    agent.Init();
    LuaManager::Instance().Fini();
    agent.Release();
    EXPECT_FALSE(agent.IsInited());
}

TEST_F(VersionedScript, MayChooseAnotherVersionWhileItRuns) {
    Start({{PATH, R"(runs = (runs or 0) + 1
                     if runs == 1 then VersionedDataModule.Instance:LoadVersionedData(2) end
                     return {IsInited = function() return true end})"}});
    auto& module = VersionedDataModule::Instance();
    module.SetAgent(VersionedDataModule::Tables, nullptr);
    module.SetAgent(VersionedDataModule::Texts, nullptr);
    module.SetAgent(VersionedDataModule::Scripts, std::make_unique<LuaVersionedDataAgent>());
    module.LoadVersionedData(1);
    // Nothing else runs between these calls, so IsInited itself carries the loading on. An extra
    // call anywhere would shift the count.
    for (int step = 0; step < 2 * VersionedDataModule::KINDS; ++step) EXPECT_FALSE(module.IsInited());
    EXPECT_TRUE(module.IsInited());
    EXPECT_EQ(Global("runs"), "2");
}

struct TipsLoader final : ConfigLoader {
    bool IsValid() const override { return true; }
    void OnInit() override {
        CodedOutputStream output;
        for (const char* text : {"first", "second"}) {
            GameConfiguration::LoadingTextTemplate tip;
            // Both rows share one Id, and the test expects both in LoadingTips.
            tip.Id = 5;
            tip.LocalText = text;
            output.WriteConfiguration(tip);
        }
        datas_["loadingtexttemplate"] = std::make_shared<std::string>(output.Bytes().begin(), output.Bytes().end());
    }
    void OnFini() override {}
};

TEST_F(VersionedScript, TheSampleReadsItsTips) {
    // The path is relative to the working directory. If the file can't be opened, the script is
    // empty and the test fails.
    std::ifstream file("sample/scripts/" + PATH);
    Start({{PATH, std::string(std::istreambuf_iterator<char>(file), {})}});
    ConfigLoader::Make<TipsLoader>()->Init();
    agent.Init();
    EXPECT_TRUE(agent.IsInited());
    EXPECT_EQ(Global("#LoadingTips .. LoadingTips[1] .. LoadingTips[2]"), "2firstsecond");
    agent.Release();
    EXPECT_EQ(Global("LoadingTips"), "nil");
    LuaManager::Instance().Fini();
}

}  // namespace
