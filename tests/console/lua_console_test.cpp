/*
 * Runs the Lua console with small scripts in place of the game's modules and types into it with
 * simulated keys. Open starts the scripts, gets the console and steps a few frames; Run types a
 * line and presses return; Global then reads the outcome back from Lua as text. The tests further
 * down use only the common fixture and cover the log buffer, the frame rate, the log on the screen
 * and printing from scripts.
 */
#include "console/lua_console.h"

#include "console/log_message_buffer.h"
#include "console/screen_overlays.h"
#include "tests/console/console_test.h"

namespace {

using base::LogLevel;
using Framework::DeveloperConsole::LogMessageBuffer;
using testing::ElementsAre;
namespace Input = engine::Input;

class LuaConsoleTest : public ConsoleTest {
protected:
    // Each key of the table is a command, and its value is the label that the console can match
    // typed text against.
    void Open(const char* commands = "return {['gm.Gold(1)'] = 'Gold', ['gm.Food()'] = 'Good food', x = 'other'}") {
        // setfenv makes the globals of a typed line land in the table passed as `env`, which is
        // what keeps them out of _G.
        Start({{"CoreUtil/ModuleLoader.lua", R"(function run_script(text, env)
                   local chunk = assert(loadstring(text)); setfenv(chunk, env); chunk()
               end)"},
               {"Game/Command/GmCommand.lua", "return {Gold = function(n) gold = n end}"},
               {"Game/Config/ConfigDataManager.lua", "return {}"},
               {"Game/Command/Command.lua", commands}});
        console = &Console::GetInstance();
        engine.StepFrames(5, 0.1);
    }
    void Type(std::string_view text) {
        Input::Type(text);
        engine.Step(0.1);
    }
    // With an empty text this only presses return, and so runs whatever recalling or completing
    // has put into the line.
    void Run(std::string_view text) {
        Type(text);
        ReleaseKey("return");
    }
    Console* console = nullptr;
};

TEST_F(LuaConsoleTest, RunsLinesInItsOwnEnvironment) {
    Open();
    EXPECT_TRUE(console->IsShowing());
    EXPECT_FALSE(CanMoveWorld());
    Run("own = 'a' .. \"b'\"");
    EXPECT_EQ(Global("consoleEnv.own"), "ab'");
    // rawget ignores metatables, so "nil" proves that the line wrote nothing into the real global
    // table.
    EXPECT_EQ(Global("rawget(_G, 'own')"), "nil");
    // Backticks are no valid Lua, so the console has to remove them before it runs the line.
    Run("`gm.Gold(5)`");
    EXPECT_EQ(Global("gold"), "5");
    // An error in a typed line is logged, and Lua must still be there afterwards.
    Run("error('oh')");
    EXPECT_TRUE(log.Has(LogLevel::Exception, "oh"));
    EXPECT_EQ(LuaManager::Instance().Lua() != nullptr, true);
    console->HandleConsoleToggle();
    EXPECT_TRUE(CanMoveWorld());
}

TEST_F(LuaConsoleTest, RecallsWhatWasTyped) {
    Open();
    Run("n = 1");
    Run("n = 10");
    // The history is "n = 1", "n = 10". Three steps up reach "n = 10", then "n = 1", and then stay
    // at the oldest.
    ReleaseKey("up");
    ReleaseKey("up");
    ReleaseKey("up");
    Run("");  // runs the first command again, and moves it to the end of the history
    EXPECT_EQ(Global("consoleEnv.n"), "1");
    // The order is now "n = 10", "n = 1", so two steps up lead to "n = 10".
    ReleaseKey("up");
    ReleaseKey("up");
    Run("");
    EXPECT_EQ(Global("consoleEnv.n"), "10");
    // Up and down again must leave an empty line, or "n = 3" would be typed behind a recalled
    // command.
    ReleaseKey("up");
    ReleaseKey("down");
    Run("n = 3");
    EXPECT_EQ(Global("consoleEnv.n"), "3");
}

TEST_F(LuaConsoleTest, CompletesCommands) {
    Open();
    Type("go");
    // "go" fits both "Gold" and "Good food". Moving down more often than there are suggestions,
    // and up again, must leave a valid choice, and it must still be valid when the list shrinks to
    // one.
    for (int i = 0; i < 4; ++i) ReleaseKey("down");
    ReleaseKey("up");
    ReleaseKey("up");
    Type("l");  // only one command is still suggested
    ReleaseKey("tab");
    Run("");
    EXPECT_EQ(Global("gold"), "1");
}

// Without any modules the console must stay closed and, above all, must not block the camera.
TEST_F(LuaConsoleTest, StaysShutWithoutItsScripts) {
    Start({});
    console = &Console::GetInstance();
    engine.StepFrames(3);
    EXPECT_FALSE(console->IsShowing());
    EXPECT_TRUE(CanMoveWorld());
}

// Here the module exists but doesn't define run_script, and the log has to name what is missing.
TEST_F(LuaConsoleTest, SaysWhatTheGameLacks) {
    Start({{"CoreUtil/ModuleLoader.lua", "return {}"}});
    console = &Console::GetInstance();
    engine.StepFrames(3);
    EXPECT_FALSE(console->IsShowing());
    EXPECT_TRUE(log.Has(LogLevel::Exception, "run_script: expected a function, got nothing"));
}

TEST_F(ConsoleTest, TheBufferKeepsTheLatestLines) {
    LogMessageBuffer& buffer = LogMessageBuffer::Instance();
    EXPECT_EQ(&buffer, &LogMessageBuffer::Instance());
    int messages = 0;
    buffer.OnNewLogAdded.Add([&] { ++messages; });
    // Two messages make four lines: empty lines are dropped, and what follows the first line of an
    // error is indented by eight spaces. The event comes once for each message, not for each line.
    base::log::Info("one\r\n\ntwo");
    base::log::Error("three\ncalled here");
    engine.StepFrames(2);
    EXPECT_THAT(buffer.ConsoleOutput(), ElementsAre("one", "two", "three", "        called here"));
    EXPECT_EQ(messages, 2);
    // With the four lines from before, 154 have been added, of which the latest 100 are kept.
    for (int i = 0; i < 150; ++i) base::log::Info(std::to_string(i));
    engine.StepFrames(2);
    EXPECT_EQ(buffer.ConsoleOutput().size(), 100u);
    EXPECT_EQ(buffer.ConsoleOutput().back(), "149");
}

TEST_F(ConsoleTest, TheFrameRateIsCounted) {
    auto& rate = engine::SceneObject::Create("Code").Add<ScreenFrameRate>();
    // 32 frames of 1/30 s last a little longer than a second, enough to complete one count.
    engine.StepFrames(32, 1.0 / 30);
    EXPECT_EQ(rate.Current, 30);
}

TEST_F(ConsoleTest, TheLogFillsTheScreen) {
    engine::SceneObject::Create("First").Add<ScreenLogger>();
    engine::SceneObject::Create("Second").Add<ScreenLogger>();
    // Two loggers must share a single text, or the messages would be drawn over each other.
    auto texts = engine::Scene::FindAll<ScreenLogText>();
    ASSERT_EQ(texts.size(), 1u);
    base::log::Warning("careful");
    base::log::Error("wrong\nhere\nand there");
    engine.StepFrames(2);
    EXPECT_THAT(texts[0]->Lines(), ElementsAre("[Warning] careful", "", "[Error] wrong", "here", "and there", ""));
}

TEST_F(ConsoleTest, ScriptsPrintWhenSomebodyWantsToSeeIt) {
    Start({});
    Global("CustomConsole.Print('hidden')");
    // Printing does nothing until Enable is set, so "hidden" is lost for good and isn't printed
    // later.
    Global("(function() CustomConsole.Enable = true; CustomConsole.Print('seen', 'tag') end)()");
    EXPECT_FALSE(log.Has(LogLevel::Info, "hidden"));
    EXPECT_TRUE(log.Has(LogLevel::Info, "seen"));
    // Assigning the static Instance from Lua and reading it back must give the same object.
    EXPECT_EQ(Global("(function() local own = CustomConsole() CustomConsole.Instance = own "
                     "return CustomConsole.Instance == own end)()"),
              "true");
}

}  // namespace
