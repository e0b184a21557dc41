// The sample scripts run in the client like the scripts of a real game.
#include "engine/test_host.h"
#include "lua/script_logic_manager.h"
#include "tests/lua/scripts.h"
#include "utils/date_time_util.h"

namespace {

// Starts and stops the Lua side for a test. Both managers are singletons that outlive the fixture,
// so each Start() needs its Stop() before the next one.
class SampleScripts : public testing::Test {
protected:
    void Start() {
        // The loader has to be in place before the managers start, since they load scripts through
        // it.
        ScriptLoader::SetInstance(std::make_unique<EditorScriptLoader>("sample/scripts/"));
        LuaManager::Instance().Init();
        ASSERT_TRUE(LuaManager::Instance().IsInited());
        main.Init();
        ASSERT_TRUE(main.IsInited());
    }
    void Stop() {
        // Shuts down in the reverse order of Start(), so the boot script ends while Lua is still
        // running.
        main.Fini();
        LuaManager::Instance().Fini();
    }
    template <class T>
    T Get(const char* name) {
        // Reads a variable from the boot script's environment, where the samples leave their
        // results.
        return main.GetBootScript()->Env().Get<T>(name);
    }

    engine::TestEngine engine;
    ScriptLogicManager& main = ScriptLogicManager::Instance();
};

TEST_F(SampleScripts, BootUseEveryKindOfMemberAndSurviveAReset) {
    // The second round shows that everything can start again after a full shutdown.
    for (int round = 0; round < 2; ++round) {
        Start();
        for (const char* sample : {"Samples.Values", "Samples.Lists", "Samples.Objects", "Samples.Services"}) {
            // Each sample reports success by setting a flag under its own module name, which is
            // read back below.
            std::string run = std::string("require('") + sample + "').Run()";
            EXPECT_NO_THROW(LuaManager::Instance().Lua()->LoadBufferFenv(run, "test"));
            EXPECT_TRUE(Get<bool>(sample)) << sample;
        }
        for (int frame = 0; frame < 5; ++frame) {
            // Of frames 0 to 4 only 0 and 3 tick, hence 2 ticks against 5 frames.
            if (frame % 3 == 0) main.Tick();
            main.Update();
            main.LateUpdate();
            LuaManager::Instance().Tick();
        }
        EXPECT_EQ(Get<int>("ticks"), 2);
        EXPECT_EQ(Get<int>("frames"), 5);
        DateTimeUtil::Sync(777, 0, 1);
        EXPECT_EQ(Get<int>("syncedAt"), 777);
        Stop();
        // No script is left to hear this; a callback that survived Stop() would run into the
        // closed Lua state.
        DateTimeUtil::Sync(778, 0, 1);
    }
}

class ScriptUtilities : public SampleScripts {
protected:
    // The base class is complete by now, so the engine exists before Lua starts; on the way out
    // Stop() runs before the engine goes.
    ScriptUtilities() { Start(); }
    ~ScriptUtilities() override { Stop(); }
    std::string Error(const std::string& chunk) {
        try {
            LuaManager::Instance().Lua()->LoadBufferFenv(chunk, "test");
            return "";
        } catch (const LuaException& error) {
            // Keeps the first line only, as the message may go on with a stack trace. Without a
            // line break, find() returns npos and the whole text stays.
            return std::string(error.what()).substr(0, std::string(error.what()).find('\n'));
        }
    }
};

TEST_F(ScriptUtilities, HelpWhereLuaLacksAForm) {
    // An empty result means that every assert in the chunk held. 9007199254740993 is 2^53 + 1,
    // which a double cannot hold, so LongToDouble gives ...992 while UserID must keep the exact
    // value. In the file patterns `?` stands for one character and brackets are literal, so
    // `*[1].*` finds `last[1].txt`.
    EXPECT_EQ(Error(R"(
        local util = Framework.LuaHelperUtil
        assert(not util.SkipGuide)
        util.SkipGuide = true
        assert(util.SkipGuide and not util.IsQarnEditor)
        assert(util.LongToDouble(9007199254740993LL, 1) == 9007199254740992)
        assert(util.IsNullObj(nil) and not util.IsNullObj(5) and not util.IsNullObj(VariableTable()))
        assert(util.GetListValue({7, 8}, 1) == 8)
        local sum = 0
        util.EnumerableForEach({1, 2, 3}, function(value) sum = sum + value end)
        assert(sum == 6 and util.IsEqualEnum(3, 3) and not util.IsEqualEnum(3, 4))
        assert(Framework.EnumUtility.EnumToInt(9) == 9)
        assert(Framework.Md5UtilsForLua.str_tolower_Md532('') == '')
        for _, name in ipairs {'notes.txt', 'noted', 'last[1].txt'} do io.open(name, 'w'):close() end
        assert(#util.GetFilesAtPath('.', 'not?s.*', true) == 1 and #util.GetFilesAtPath('.', '*[1].*', true) == 1)
        assert(not pcall(util.GetFilesAtPath, '/etc', '*', false))
        local role = LogicData.RoleInfoLogicData()
        role.UserID = 9007199254740993LL
        role.Name = 'Ada'
        assert(role.UserID == 9007199254740993LL and role.Name == 'Ada')
    )"),
              "");
    // Errors raised in native functions carry the chunk name, the line and the full name of the
    // function.
    EXPECT_EQ(Error("Framework.EnumUtility.EnumToInt(nil)"),
              "test:1: Framework.EnumUtility.EnumToInt: EnumToInt param is nil.");
    EXPECT_EQ(Error("Framework.EnumUtility.EnumToInt({})"),
              "test:1: Framework.EnumUtility.EnumToInt: EnumToInt param is not enum.");
    // Indexes count from 0 here, unlike in Lua, so index 1 is already past the end of a
    // one-element list.
    EXPECT_EQ(Error("Framework.LuaHelperUtil.GetListValue({1}, 1)"),
              "test:1: Framework.LuaHelperUtil.GetListValue: index 1 of 1");
    EXPECT_EQ(Error("UnitTest.IsTrue(false)"), "test:1: UnitTest.IsTrue: Failed!");
}

}  // namespace
