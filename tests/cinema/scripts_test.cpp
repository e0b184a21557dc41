// Cinemas as the game's scripts use them.
#include "tests/lua/scripts.h"
#include "cinema/cinema_manager.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

// Combines the stage with the script environment and makes Start the one from Scripts, which takes
// the script files.
class CinemaScripts : public testing::Test, protected Stage, protected Scripts {
protected:
    using Scripts::Start;
};

TEST_F(CinemaScripts, LoadPlayTellAndHear) {
    hero.Add(*base::Type::Find("Cinema.CinemaController"));
    // At 10 frames a second the three steps of 0.1 seconds below stay before frame 7, so the tag
    // is reached only by the script's GotoTag.
    Write(R"("fps": 10, "length": 100)",
          R"({"object": "Hero/hero", "component": "CinemaController", "member": "TagName",
                                            "keys": [{"frame": 7, "value": "loop"}]})");
    // The script loads "arrival", so the written cinema also has to be found under that path.
    client.assets["Resources/Cinema/arrival"] = client.assets["cinema"];
    Start({{"play.lua", R"(
        heard = ""
        local function hear() heard = heard .. "a" end
        unit = Cinema.LuaCinemaUnit()
        unit:RegEvtCb("PrePlayFinish", hear)
        unit:RegEvtCb("PrePlayFinish", function() heard = heard .. "b" end)
        unit:RegEvtCb("AftPlay", hear)
        unit:UnRegEvt("AftPlay", hear)
        unit:Load("arrival", function(result) fault = result.error; unit:Play() end)
        unit:SetParent(nil))"}});
    LuaManager::Instance().Lua()->LoadBufferFenv("require('play')", "test");
    // Delivers the requested cinema, which lets the script's callback run and start playing.
    client.Answer();
    auto cinema = CinemaManager::Instance().FindCinema("arrival");
    ASSERT_TRUE(cinema);
    auto step = [&] {
        engine.Step(0.1);
        CinemaManager::Instance().Update();
    };
    for (int i = 0; i < 3; ++i) step();
    // Both handlers of the same event run, in the order of their registration. A further "a" would
    // come from the handler that was taken off AftPlay.
    EXPECT_EQ(Global("heard"), "ab");
    EXPECT_EQ(Global("fault"), "");
    LuaManager::Instance().Lua()->LoadBufferFenv(R"(
        unit:ExeCmd("GotoTag", {"loop"})
        place = unit:GetActor("Hero").name
        same = Cinema.LuaCinemaUnit.GetCinemaUnit("arrival") == unit
        flag = Cinema.CinemaManager.Instance.IsTakeOverFog
        length = unit.length
        unit:Destroy())",
                                                 "test");
    // The four results in a row: "Hero", "true", "false" and "100". The second needs the unit that
    // is looked up to equal the script's own one in Lua.
    EXPECT_EQ(Global("place") + Global("same") + Global("flag") + Global("length"), "Herotruefalse100");
    EXPECT_FALSE(cinema->IsPlay());
    // Destroy ends the playing at once, but the manager lets go of the unit only in an update.
    step();
    EXPECT_EQ(CinemaManager::Instance().FindCinema("arrival"), nullptr);
}

}  // namespace
}  // namespace Cinema
