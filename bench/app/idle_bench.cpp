// Measures how long a frame of the client takes while nothing happens.
#include <thread>

#include "app/game.h"
#include "app/startup/entry.h"
#include "bench/ratio.h"
#include "core/game_state.h"
#include "core/net_data_manager.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace {

constexpr double FRAME = 1.0 / 60;

bench::Figure idle("an idle frame with every module up, percent of a 60 Hz frame", 0.05, [] {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    Client::NetDataManager::Instance().RuntimeEnvironmentData.OfflineMode = true;
    engine::SceneObject::Create("Client").Add<Client::Main>();
    // The state pointer can be null, so it is tested before its name is read.
    auto isUp = [] {
        auto state = Client::GameStateManager::Instance().CurrentState();
        return state && state->Name() == "OfflineState";
    };
    // Each pass sleeps for at least 1 ms, so the error comes after 10 seconds or more.
    for (int frames = 0; !isUp(); ++frames) {
        if (frames == 10000) throw std::runtime_error("the client doesn't start");
        engine.Step(FRAME);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // assets load on other threads
    }
    double seconds = bench::Seconds([&] { engine.Step(FRAME); });
    // The engine still exists here, as it is destroyed when the lambda returns.
    Client::Game::Instance().Fini();
    // The share of the frame that the step uses up: 5 microseconds of 16.67 ms give 0.03.
    return 100 * seconds / FRAME;
});

}  // namespace
