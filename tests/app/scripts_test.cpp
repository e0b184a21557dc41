// Scripts in the running client: malicious ones, faulty ones, and those that a developer edits while they run.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "app/startup/services.h"
#include "base/text.h"
#include "engine/files.h"
#include "lua/lua_manager.h"
#include "tests/app/player.h"

namespace Client {
namespace {

// Drives a whole running client through Player and feeds it Lua text or edited script files, then
// checks that the pages still open and react. Each test first waits for the XUIMainCity page,
// because the scripts need a client that has started. Failures are read from the player's list of
// errors or from the log, and results inside Lua by a small chunk that returns a table. Scripts
// run for one Player share its Lua globals, so their order matters: what one removes is gone for
// those after it.
TEST(GameScripts, EndAloneAndThePlayerPlaysOn) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    struct Case {
        const char *script, *answer;
    };
    // The answer is a piece of the error that the script has to cause. An empty answer allows the
    // script to end without an error.
    for (auto [script, answer] : std::initializer_list<Case>{
             {"local end_ = newproxy(true) getmetatable(end_).__gc = function() gone.x = 1 end", "global 'newproxy'"},
             {"getmetatable(io.stdout).__gc = function() gone.x = 1 end", "a boolean value"},
             {"getmetatable(require('socket.core').tcp()).__gc = function() gone.x = 1 end", "a boolean value"},
             {"local buffer = require('string.buffer').new()", "module 'string.buffer' not found"},
             {"require('ffi').cast('int*', 0)[0] = 1", "module 'ffi' not found"},
             {"require('jit.util')", "module 'jit.util' not found"},
             {"assert(loadstring('\\27LJ\\2\\0'))()", "wrong mode"},
             {"require('socket.core').tcp():setfd(0)", "'setfd'"},
             {"require('socket.core').select({{getfd = function() return 3e9 end}}, nil, 0)", "a list of sockets"},
             {"io.stdout:__gc()", "'__gc'"},
             {"package.loadlib('libc.so.6', '*')", "'loadlib'"},
             {"SceneObject.Find('World'):GetComponent({__class = io.stdout})", "GetComponent"},
             {"local place = SceneObject.Find('World').transform place:Destroy(place, place.x.y)", "no such member"},
             {"local function deep() return 1 + deep() end deep()", "stack overflow"},
             {"error(setmetatable({}, {__tostring = function() error('again') end}))", "error"},
             {"Vector3.x.y = 5 Vector3 = nil", "Vector3.x"},
             {"coroutine.wrap(function() Client.GameStateManager.Instance:Change(coroutine.yield) end)()", ""},
         }) {
        // The list grows from case to case, so its length before the script is the index of the
        // first new error. With three old errors, errors[3] is the one compared.
        const size_t before = player.Errors().size();
        // The last collection runs finalizers of whatever the script left unreachable, so that
        // their errors fall into this case and not a later one. A script that fails midway doesn't
        // get that far.
        player.RunScript(std::string("collectgarbage() ") + script + " collectgarbage()");
        player.Wait(0.2);
        const auto errors = player.Errors();
        // Has to stop the test when an expected error is missing, because the next line would read
        // past the end of the list.
        ASSERT_TRUE(errors.size() > before || !*answer) << script;
        if (*answer) EXPECT_NE(errors[before].find(answer), std::string::npos) << script << ": " << errors[before];
    }
    // Removes or replaces library functions that scripts use. The client has its own references to those that it needs.
    player.RunScript(
        "for _, library in ipairs {string, table, math} do local known = {} "
        "for name in pairs(library) do known[#known + 1] = name end "
        "for i = 1, #known do if known[i] ~= 'format' then library[known[i]] = nil end end end "
        "assert, getmetatable, loadstring, select = nil, function() return {} end, print, nil");
    // Runs after the library functions are gone, so it fails if the arithmetic or the constructors
    // of these types look them up in the globals.
    player.RunScript("made = Color(1, 0, 0) + Color(0, 1, 0) Rect(1, 2, 3, 4) local ray = Ray(Vector3(), Vector3())");
    EXPECT_TRUE(player.Press("ButtonMail") && player.Await("XUIWindowMail"));
    // Red plus green adds the components: g is 0 + 1 = 1. The value is readable here because the
    // script left made as a global.
    EXPECT_EQ(LuaManager::Instance().Lua()->LoadBufferFenv("return {made = made.g}", "test").Get<int>("made"), 1);
}

TEST(GameScripts, TryDownloadsThatKeepFailingMoreAndMoreRarely) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    // Starts after the city is open, so that downloads on the way there don't add to the count.
    base::LogCapture log;
    player.RunScript(
        "Framework.AssetBundleDownloadManager.Instance:Download('gone.bundle', Hash128.Parse(''), 0, 1000000) "
        "local home, minute = require('Game.State.WorldState'), 600 "
        "for _ = 1, 60 * minute do home.OnTick() end");
    // The loop makes 60 * 600 = 36000 ticks, an hour at ten a second. Retries at a short, constant
    // pause would give far more than six.
    const int tries = log.Count("begin Download");
    EXPECT_TRUE(tries == 5 || tries == 6) << tries << " in an hour";
}

TEST(GameScripts, OfADeveloperCountAsSoonAsTheyAreReadAgain) {
    engine::TestHost folders;
    const std::string scripts = folders.WritableFolder() + "/scripts", page = scripts + "/UI/XUIMainCity.lua";
    // The test overwrites pages, so it works on a copy and leaves the sample as it is.
    std::filesystem::copy("sample/scripts", scripts, std::filesystem::copy_options::recursive);
    Player player;
    UseLooseScripts(scripts);
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_TRUE(player.Sees("Lord 1001"));
    const std::string city = engine::Files::Read(page);
    // Both calls are in one chunk, so wasRun is set only if Reload comes back to the script that
    // called it.
    auto readAgain = [&](const std::string& text) {
        engine::Files::Write(page, text);
        player.RunScript("require('Game.Command.GmCommand').Reload() LuaScriptUtility.DoString('wasRun = 1')");
    };
    // The quotes belong to the search text, so the literal in the page's code changes and no other
    // mention of the word.
    const std::string promoted = base::Replace(city, "\"Lord \"", "\"Duke \"");
    readAgain(promoted);
    EXPECT_TRUE(player.Sees("Duke 1001"));
    EXPECT_EQ(LuaManager::Instance().Lua()->LoadBufferFenv("return {wasRun = wasRun}", "test").Get<int>("wasRun"), 1);
    EXPECT_TRUE(player.Errors().empty());
    // This isn't Lua. The next call must still be able to load a good page over the failed one.
    readAgain("a slip of the pen");
    readAgain(city);
    EXPECT_TRUE(player.Sees("Lord 1001"));
    EXPECT_TRUE(player.Press("ButtonMail") && player.Await("XUIWindowMail"));
    // Reloads with the mail window on top: the window has to come back, and the city below it has
    // to show the new text after ButtonBack.
    readAgain(promoted);
    EXPECT_TRUE(player.Await("XUIWindowMail") && player.Sees("The scouts"));
    EXPECT_TRUE(player.Press("ButtonBack") && player.Sees("Duke 1001"));
    const std::string talk = scripts + "/UI/XUIWindowTalk.lua";
    engine::Files::Write(talk, base::Replace(engine::Files::Read(talk), "\"Talk\"", "\"Gossip\""));
    readAgain(city);
    EXPECT_TRUE(player.Await("XUIMainCity") && player.Press("ButtonTalk") && player.Sees("Gossip"))
        << "a page that has never been open";

    std::ifstream game(scripts + "/main.lua");
    // Puts a failing call at the start of the function's body, so that each update of the reloaded
    // game raises an error.
    engine::Files::Write(scripts + "/main.lua",
                         base::Replace(std::string(std::istreambuf_iterator<char>(game), {}),
                                       "function game.OnUpdate()", "function game.OnUpdate() error('oh')"));
    // The reset makes the client start again and read the changed main.lua.
    player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
    player.Wait(1);
    EXPECT_TRUE(player.Await("XUIAlertReconnectFailed")) << "whoever can't play is told";
}

}  // namespace
}  // namespace Client
