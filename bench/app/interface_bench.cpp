// Measures how long a frame takes while much of the user interface is open.
#include <thread>

#include "app/game.h"
#include "app/startup/entry.h"
#include "bench/ratio.h"
#include "core/game_state.h"
#include "core/net_data_manager.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "ui/manager.h"

namespace {

constexpr double FRAME = 1.0 / 60;

bench::Figure page("a frame with a page and ten other widgets open, percent of a 60 Hz frame", 0.3, [] {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    engine::Scene::Load("scenes/interface.json");
    Client::NetDataManager::Instance().RuntimeEnvironmentData.OfflineMode = true;
    engine::SceneObject::Create("Client").Add<Client::Main>();
    // Steps the engine until the condition holds, and gives up after 10,000 frames. The condition
    // is tested before each step, so one that already holds costs no frame.
    auto await = [&](const std::function<bool()>& condition) {
        for (int frames = 0; !condition(); ++frames) {
            if (frames == 10000) throw std::runtime_error("the page doesn't open");
            engine.Step(FRAME);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // assets load on other threads
        }
    };
    await([] {
        auto state = Client::GameStateManager::Instance().CurrentState();
        return state && state->Name() == "OfflineState";
    });
    XUI::XUIManager::ChangeStateToMain("XUIMainCity");
    std::vector<std::shared_ptr<XUI::XUIWidget>> widgets{XUI::XUIManager::GetUI("XUIMainCity")};
    for (int i = 0; i < 10; ++i) widgets.push_back(XUI::XUIManager::CreateWidgetFromGroup("XUILoadingWait"));
    // Starts at 1 because widgets[0] is the page itself, which ChangeStateToMain has been asked to
    // show. The ten others have only been created so far and have to be opened here.
    for (size_t i = 1; i < widgets.size(); ++i) XUI::XUIManager::OpenUI(widgets[i]);
    // Opening may take several frames, so the measurement waits until all eleven widgets report
    // that they are open.
    await([&] { return std::all_of(widgets.begin(), widgets.end(), [](auto& widget) { return widget->IsOpen(); }); });
    double seconds = bench::Seconds([&] { engine.Step(FRAME); });
    Client::Game::Instance().Fini();
    // A step of 40 microseconds gives 0.24 percent.
    return 100 * seconds / FRAME;
});

}  // namespace
