// Tests the client's console modes with small scripts in place of the game's.
#include "console/console_log.h"
#include "console/console_mode.h"
#include "console/lua_cmd.h"
#include "tests/console/console_test.h"

namespace DebugConsole {
namespace {

using base::LogLevel;
using testing::ElementsAre;
using testing::HasSubstr;

// Reads a mode as a view would, by going through its ranges of serial numbers, but without a
// console or a frame around it.
class ModeTest : public ConsoleTest {
protected:
    // Goes through the registered modes and makes them one after the other until the name fits.
    // The bounds leave only priorities 1 to 99, which keeps out modes that other tests register,
    // one of which throws when it is made.
    static std::unique_ptr<ConsoleCustomMode> Make(const std::string& name) {
        for (auto& each : CustomModeAttribute::InOrder())
            if (each.priority > 0 && each.priority < 100)
                if (auto mode = each.make(); mode->GetName() == name) return mode;
        throw std::invalid_argument("There is no mode " + name);
    }
    // Both ends are included, so a mode without texts, whose end lies before its start, gives an
    // empty list.
    static std::vector<std::string> Texts(const ConsoleCustomMode& mode) {
        std::vector<std::string> texts;
        for (int i = mode.GetStartTextSerial(); i <= mode.GetEndTextSerial(); ++i) texts.push_back(mode.GetText(i));
        return texts;
    }
    static std::vector<std::string> Buttons(const ConsoleCustomMode& mode) {
        std::vector<std::string> names;
        for (int i = mode.GetStartButtonSerial(); i <= mode.GetEndButtonSerial(); ++i)
            names.push_back(mode.GetButtonName(i));
        return names;
    }
};

TEST_F(ModeTest, GmCommandsAreCompletedAndRun) {
    Start({{"Game/Command/Command.lua", "return {['AddGold(1)'] = 'gold'}"},
           {"Game/Command/GmCommand.lua", "return {AddGold = function(n) gold = (gold or 0) + n end}"}});
    auto mode = Make("展现神迹");
    // Showing alone already blocks the camera, before the mode is enabled; hiding releases it at
    // the end.
    mode->OnShow();
    EXPECT_FALSE(CanMoveWorld());
    mode->OnEnable();
    EXPECT_THAT(Buttons(*mode), ElementsAre("gold"));
    // The button only puts its command into the input line and marks that as changed.
    // GetInput(true) hands the text over and clears the mark, so it is taken once.
    mode->OnButton(0);
    EXPECT_TRUE(mode->IsDirtyInput);
    EXPECT_EQ(mode->GetInput(true), "AddGold(1)");
    EXPECT_FALSE(mode->IsDirtyInput);
    // AddGold adds to what is there. The result is 7 and not 8, which shows that the button itself
    // hasn't run AddGold(1).
    mode->OnTextInput("AddGold(7)");
    EXPECT_EQ(Global("gold"), "7");
    EXPECT_TRUE(log.Has(LogLevel::Info, "Input : AddGold(7)"));
    // Errors of a command leave the mode as exceptions; dealing with them is up to the caller.
    EXPECT_THROW(mode->OnTextInput("Nothing()"), LuaException);
    mode->OnDisable();
    EXPECT_THAT(Buttons(*mode), ElementsAre());
    mode->OnHide();
    EXPECT_TRUE(CanMoveWorld());
}

TEST_F(ModeTest, HiddenServersCanBeChosen) {
    // Servers with state 5 are the hidden ones, whether the script gives the state as a number or
    // as a string; "two" with state 3 must be missing. The second script stands in for the game's
    // messages and writes type and parameters into one string, which the test can compare.
    Start({{"Game/Link/ServerListManager.lua", R"(return {GetServerList = function() return {
               {ServerState = 5, ID = 11, ServerName = "one"}, {ServerState = 3, ID = 12, ServerName = "two"},
               {ServerState = "5", ID = "13", ServerName = "three"}} end})"},
           {"UI/Common/XUIMessage.lua", R"(local M = {Type = {CurServerRefresh = 7, SetCurServerIP = 8}}
               function M.CreateMessage(type)
                   return {text = tostring(type), SetParameter = function(self, key, value)
                       self.text = self.text .. " " .. key .. "=" .. value
                   end}
               end
               function M.SendMessage(message) sent = message.text end
               return M)"}});
    auto mode = Make("隐藏服务器列表");
    mode->OnEnable();
    EXPECT_THAT(Buttons(*mode), ElementsAre("one", "three"));
    // Counts the servers shown, not those in the list: button 1 is "three" with the ID 13.
    mode->OnButton(1);
    EXPECT_EQ(Global("sent"), "7 currID=13");
    // Split at the first colon only, so all of "25:7" is taken as the port.
    mode->OnTextInput("10.0.0.1:25:7");
    EXPECT_EQ(Global("sent"), "8 serverIP=10.0.0.1 serverPort=25:7");
    // Without a colon there is nothing to send, so `sent` keeps the value of the message before.
    mode->OnTextInput("nowhere");
    EXPECT_TRUE(log.Has(LogLevel::Error, "input serverIP or serverPort error!"));
    EXPECT_EQ(Global("sent"), "8 serverIP=10.0.0.1 serverPort=25:7");
}

TEST_F(ModeTest, AGameThatLacksSomethingIsToldWhat) {
    struct Case {
        const char *script, *error;
    };
    // Each case supplies what the one before lacked, so the code gets one step further and the
    // error has to name the next missing thing.
    for (auto [script, error] :
         std::initializer_list<Case>{{"", "Type: expected a table, got nothing"},
                                     {"Type = {}", "SetCurServerIP: expected an integer, got nothing"},
                                     {"Type = {SetCurServerIP = 1}", "CreateMessage: expected a function, got nothing"},
                                     {"Type = {SetCurServerIP = 1}, CreateMessage = function() end",
                                      "There is no table to read SetParameter from"}}) {
        // Each case needs a new Lua state, because the module of the case before would still be
        // loaded in this one.
        LuaManager::Instance().Fini();
        Start({{"UI/Common/XUIMessage.lua", "return {" + std::string(script) + "}"}});
        try {
            Make("隐藏服务器列表")->OnTextInput("10.0.0.1:25");
            FAIL() << script;
        } catch (const LuaException& caught) {
            EXPECT_STREQ(caught.what(), error);
        }
    }
    // Even `require` may be missing; that too must end in a LuaException.
    Global("(function() require = nil end)()");
    EXPECT_THROW(Make("隐藏服务器列表")->OnEnable(), LuaException);
}

TEST_F(ModeTest, TheMonitorWalksThroughTables) {
    // `far` raises an error if it is turned into text. It is the sixth entry of its list, and the
    // preview stops after four, so it must not be touched. The list of exactly four entries is
    // shown without the dots.
    Start({{"UI/Common/XUIMessage.lua",
            R"(local far = setmetatable({}, {__tostring = function() error("nobody sees it") end})
               return {n = 1, list = {{a = 1}, {10, 20, 30, 40}, {1, 2, 3, 4, 5, far}}})"},
           {"Number.lua", "return 5"}});
    auto mode = Make("Lua监视器");
    mode->OnEnable();
    EXPECT_EQ(Buttons(*mode).size(), 10u);
    EXPECT_EQ(mode->GetButtonName(6), "UI.Common.XUIMessage");
    mode->OnButton(6);
    // New buttons go on counting behind the old ones: the first page had 0 to 9, so this one has
    // 10 to 12, and 12 is "list".
    EXPECT_EQ(mode->GetStartButtonSerial(), 10);
    EXPECT_THAT(Texts(*mode), ElementsAre("n = 1"));
    EXPECT_THAT(Buttons(*mode), ElementsAre("require(\"UI.Common.XUIMessage\")\n\t**REBUILD**", "...",
                                            "list = {\n1=[table], \n2=[table], \n3=[table], \n}"));
    mode->OnButton(12);
    EXPECT_THAT(Buttons(*mode),
                ElementsAre("require(\"UI.Common.XUIMessage\")[\"list\"]\n\t**REBUILD**", "...", "1 = {\na=1, \n}",
                            "2 = {\n1=10, \n2=20, \n3=30, \n4=40, \n}", "3 = {\n1=1, \n2=2, \n3=3, \n4=4, \n...\n}"));
    // Typed text is a path from the table now shown, so this opens the second entry of "list".
    mode->OnTextInput("[2]");
    EXPECT_THAT(Texts(*mode), ElementsAre("1 = 10", "2 = 20", "3 = 30", "4 = 40"));
    EXPECT_THAT(Buttons(*mode)[0], HasSubstr("[\"list\"][2]"));
    // A key that leads nowhere shows "nil" and is no error.
    mode->OnTextInput("[NaN]");
    EXPECT_THAT(Texts(*mode), ElementsAre("nil"));
    // The second button of a page leads back to the page above.
    mode->OnButton(mode->GetStartButtonSerial() + 1);
    mode->OnTextInput("x.y");
    EXPECT_EQ(Texts(*mode).size(), 2u);
    EXPECT_EQ(Texts(*mode)[1], "nil");
    // Going up again and again ends at the first page with its ten modules.
    for (int i = 0; i < 5; ++i) mode->OnButton(mode->GetStartButtonSerial() + 1);
    EXPECT_EQ(Buttons(*mode).size(), 10u);

    mode->OnTextInput("require(\"UI.Common.XUIMessage\")[\"list\"]");
    // On the first page the text begins with the name of a module. Here `require` is taken for
    // that name, and the failure is shown as a text instead of being thrown.
    EXPECT_THAT(Texts(*mode)[0], HasSubstr("module 'require' not found"));
    mode->OnDisable();
    mode->OnEnable();
    // Enabling again starts from the first page. The quotes around the module and the missing one
    // before `list` don't matter: the page is the one with five buttons seen above.
    mode->OnTextInput("\"UI.Common.XUIMessage\"[list]");
    EXPECT_EQ(Buttons(*mode).size(), 5u);
    mode->OnEnable();
    // This module returns a number instead of a table, so there is nothing to walk through.
    mode->OnTextInput("Number");
    EXPECT_THAT(Texts(*mode), ElementsAre("nil"));
}

TEST_F(ModeTest, TheLogIsShownAndKeptShort) {
    Start({});
    auto mode = Make("控制台");
    engine::SceneObject::Create("Log").Add<ConsoleLog>();
    for (int i = 0; i < 40; ++i) base::log::Info(std::to_string(i));
    engine.Step(0.1);
    // Serial numbers aren't used again. The 40 messages have 0 to 39, and shortening the log only
    // moves the start: 9 to 39 are left, and the text of a dropped number is empty.
    EXPECT_EQ(mode->GetStartTextSerial(), 9);
    EXPECT_EQ(mode->GetEndTextSerial(), 39);
    EXPECT_EQ(mode->GetText(9), "9");
    EXPECT_EQ(mode->GetText(8), "");
    // After a series of errors the log is expected to allow 300 entries, so that more of what led
    // to them is kept.
    for (int i = 0; i < 12; ++i) base::log::Error("fault");
    engine.Step(0.1);
    EXPECT_EQ(ConsoleLog::Get().MaxLogAmount, 300);
    mode->OnTextInput("abc");  // fails without settings for mails
    EXPECT_TRUE(log.Has(LogLevel::Info, "Exception caught in send e-mail: "));
    // When the mail can't be sent, the client opens a URL instead, with the subject
    // percent-encoded.
    ASSERT_EQ(engine.GetHost().openedUrls.size(), 1u);
    EXPECT_THAT(engine.GetHost().openedUrls[0], HasSubstr("subject=Sign%20me%20up%20for%20the%20Beta%21&body="));
}

TEST_F(ModeTest, PreparedCommandsRunOnce) {
    Start({});
    auto& commands = engine::SceneObject::Create("Commands").Add<LuaCmd>();
    // The two lines of "count" form one statement, so they must be joined before they are run.
    // Three frames pass, but `runs` is 1, because a command is run once. "off" isn't marked to be
    // sent and would have set 9.
    commands.cmdList = {
        {"none", {}, true}, {"count", {"runs = (runs or 0)", "  + 1"}, true}, {"off", {"runs = 9"}, false}};
    engine.StepFrames(3);
    EXPECT_EQ(Global("runs"), "1");
    // A command without lines isn't run, and so keeps its mark.
    EXPECT_TRUE(commands.cmdList[0].send);
}

}  // namespace
}  // namespace DebugConsole
