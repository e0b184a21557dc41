// The whole client on the sample data, from its start to a long talk with the sample server. The client's clock moves
// with the frames; only the network takes real time.
#include <gtest/gtest.h>

#include <thread>

#include "app/game.h"
#include "app/startup/entry.h"
#include "app/startup/start_states.h"
#include "config/config_data_manager.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "engine/audio/sound_list.h"
#include "engine/graphics/drawing.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "game_server.h"
#include "lua/lua_manager.h"
#include "ui/manager.h"
#include "worldmap/data/map_data_manager.h"

namespace Client {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Steps a client in the test's process and talks to a server that each test starts, stops or
// replaces. The constructor leaves the port open, so Serve has to come before the first frame.
class Road : public testing::Test {
protected:
    Road() {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        NetDataManager::Instance().NetMessageData.CommonKey = COMMON_KEY;
        auto& server = NetDataManager::Instance().NetMessageData;
        server.HostName = "127.0.0.1";
        engine::SceneObject::Create("Client").Add<Main>();
    }
    // The game ends here while all members still exist. After that they go in reverse order: the
    // server, the log and, last of all, the engine.
    ~Road() override { Game::Instance().Fini(); }

    void Serve(base::Json script = base::Json::object()) {
        auto& data = NetDataManager::Instance().NetMessageData;
        // The old server has to go before the new one can listen on the same port. The port really
        // used is then written back, so the client finds each later server at the address it
        // knows.
        server.reset();
        server = std::make_unique<sample::GameServer>(sample::GameServer::Settings{
            .commonKey = COMMON_KEY, .port = uint16_t(data.HostPort), .script = std::move(script)});
        data.HostPort = server->Port();
    }
    void Frame(double seconds = 1.0 / 30) {
        engine.Step(seconds);
        std::this_thread::sleep_for(500us);
    }
    bool Until(const std::function<bool()>& condition) {
        // The limit is 30 seconds of real time, unlike the client's clock, which moves by a
        // thirtieth of a second with each frame.
        for (auto end = Clock::now() + 30s; Clock::now() < end; Frame())
            if (condition()) return true;
        return false;
    }
    static int Talk(const std::string& counter) {
        auto lua = LuaManager::Instance().Lua();
        // Zero stands for no talk yet, so tests can ask from the first frame on, and also during a
        // reset.
        if (!lua) return 0;
        return lua->LoadBufferFenv("return {value = require('Game.Talk')." + counter + "}", "talk").Get<int>("value");
    }
    static std::string State() {
        auto state = GameStateManager::Instance().CurrentState();
        return state ? state->Name() : "";
    }

    static constexpr const char* COMMON_KEY = "0123456789012345678";
    engine::TestEngine engine;
    base::LogCapture log;
    std::unique_ptr<sample::GameServer> server;
};

TEST_F(Road, FromTheStartToALinkThatLivesOn) {
    engine::Scene::Load("scenes/interface.json");
    engine::SceneObject::Create("Client").Add<Main>();
    Serve();
    ASSERT_TRUE(Until([] { return State() == "WorldState"; }));
    EXPECT_GT(ConfigDataManager::Instance().RechargePackageTemplates.size(), 0u);
    EXPECT_NE(NetDataManager::Instance().roleInfo.UserID, 0);
    ASSERT_TRUE(Until([] { return Talk("answered") == 3; }));
    EXPECT_TRUE(Until([] { return engine::Sound::LastFrame().size() == 2; }));  // two layers of background music

    // Ten minutes for the client in about 6000 frames, which take at least three seconds of real
    // time.
    for (double passed = 0; passed < 600; passed += 0.1) Frame(0.1);
    // A question may still be on its way when the ten minutes end, so the answers get time to
    // catch up before the counts are compared.
    ASSERT_TRUE(Until([] { return Talk("answered") == Talk("asked"); }));
    EXPECT_GE(Talk("asked"), 12);
    EXPECT_EQ(State(), "WorldState");
    EXPECT_EQ(log.Count("GameState: "), 9);
    for (auto& line : log.Lines()) EXPECT_TRUE(line.level < base::LogLevel::Error) << line.text;
}

TEST_F(Road, AResetBringsTheClientBack) {
    Serve();
    ASSERT_TRUE(Until([] { return State() == "WorldState"; }));
    GameStateManager::Instance().Change(std::make_shared<ResetState>());
    // Right after the change the old WorldState could still be the current one. Seeing the login
    // first proves that the next wait is met by a new WorldState.
    ASSERT_TRUE(Until([] { return State() == "LoginAccountState"; }));
    ASSERT_TRUE(Until([] { return State() == "WorldState"; }));
    EXPECT_TRUE(Until([] { return Talk("answered") == 3; }));
}

TEST_F(Road, AResetAtAnyMomentOfTheStart) {
    Serve();
    // Thirteen resets, after 2, 5 and so on up to 38 frames. Each count starts at the reset
    // before, so they strike the start at different stages. Only after the last one is the client
    // left alone.
    for (int frames = 2; frames < 40; frames += 3) {
        for (int i = 0; i < frames; ++i) Frame();
        GameStateManager::Instance().Change(std::make_shared<ResetState>());
    }
    ASSERT_TRUE(Until([] { return State() == "WorldState"; }));
    EXPECT_TRUE(Until([] { return Talk("answered") == 3; }));
}

TEST_F(Road, AServerThatIsAwayIsTriedAgain) {
    Serve();
    // Starting a server and stopping it at once leaves the client with a real port where nobody
    // listens.
    server.reset();
    auto isOpen = [](const char* alert) { return XUI::XUIManager::GetUI(alert)->IsOpen(); };
    ASSERT_TRUE(Until([&] { return isOpen("XUIAlertConnectFailed"); }));
    // The next server is there again, but its script drops `ClientAsk`, so the client has to get
    // past a second kind of failure, with another alert.
    Serve({{"answers", {{{"on", "ClientAsk"}, {"drop", "unheard"}}}}});
    ASSERT_TRUE(Until([&] { return isOpen("XUIAlertReconnectTimeout"); }));
    Serve();
    EXPECT_TRUE(Until([] { return State() == "WorldState"; }));
    EXPECT_FALSE(isOpen("XUIAlertConnectFailed") || isOpen("XUIAlertReconnectTimeout"));
}

// Counts what is drawn over the ground, such as borders and marches.
static int DrawnOnTheMap() {
    return int(
        std::count_if(engine::Graphics::LastFrame().begin(), engine::Graphics::LastFrame().end(), [](auto& entry) {
            auto* draw = std::get_if<engine::DrawCommand>(&entry);
            return draw && draw->layer == MapConstant::RENDER_LAYER;
        }));
}

TEST_F(Road, TheWorldMapIsThereBeforeTheLoginAndAfterAReset) {
    Serve();
    // No scene is loaded in this test, so it makes the objects itself: a root for the map and a
    // tagged camera that looks straight down from a height of 12.
    engine::SceneObject::Create("World");
    auto& camera = engine::SceneObject::Create("MainCamera");
    camera.SetTag("MainCamera");
    camera.Add<engine::Camera>();
    camera.GetTransform().SetPosition({9, 12, 9});
    camera.GetTransform().SetRotation(base::FromEuler(90, 0, 0));
    // The first round sees the map of the start, the second the one after a reset. Each round ends
    // with a reset of its own.
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(Until([] { return engine::Scene::Find("Worldmap/City 3") && DrawnOnTheMap() > 0; }));
        EXPECT_GE(DrawnOnTheMap(), 4) << "the borders by squares, two marches and the ring around a city";
        EXPECT_EQ(MapDataController::MapSize(), Point(26, 18));
        GameStateManager::Instance().Change(std::make_shared<ResetState>());
        // The old city has to be gone before the next round, or that round would find it and pass
        // without a new map.
        ASSERT_TRUE(Until([] { return !engine::Scene::Find("Worldmap/City 3"); }));
    }
    EXPECT_EQ(log.Count("Lua state that is closed"), 0) << "scripts that have ended aren't told what leaves the view";
}

}  // namespace
}  // namespace Client
