// Plays two of the sample's cinemas from their files to the end, with the client's own services.
#include "cinema/cinema_manager.h"
#include "cinema/client/client_proxy.h"
#include "core/recorded_screens.h"
#include "engine/animation/animation.h"
#include "engine/files.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/settings.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "tests/lua/scripts.h"

namespace Cinema {
namespace {

TEST(SampleCinema, MovesEverythingAndGivesItBack) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    auto& screens = XUILogic::Record();
    auto& lamp = engine::SceneObject::Create("Lamp").Add<engine::Light>();
    auto& settings = engine::RenderSettings::Get();
    settings.fog = true;
    // Copies, because settings refers to the live object that the cinema changes.
    const base::Color sky = settings.ambientSkyColor, ground = settings.ambientGroundColor;
    auto& manager = CinemaManager::Instance();
    manager.Init();

    auto unit = LuaCinemaUnit::Create();
    // Runs frames until the condition holds, but at most 2000, which is about 67 seconds of the
    // engine's time. The engine steps first, then resources are updated and then the cinemas.
    auto wait = [&](auto isOver) {
        for (int i = 0; i < 2000 && !isOver(); ++i) {
            engine.Step(1.0 / 30);
            Framework::ResourceManager::Instance().Update();
            manager.Update();
            // Loading needs real time and not only frames, so the loop sleeps briefly until the
            // unit is done. Otherwise the 2000 frames could run out first.
            if (!unit->IsDone()) engine.GetHost().Wait(0.001);
        }
        // This leaves only the lambda when it fails; the test itself goes on behind the call.
        ASSERT_TRUE(isOver()) << unit->Error();
    };
    bool hasArrived = false;
    // Registered before the cinema starts, so that the event can't be missed.
    unit->evtNotify.Register("arrived", [&] { hasArrived = true; });
    unit->PlayCinema("arrival");
    unit->AutoDestroy();

    wait([&] { return unit->Frame() >= 75; });
    EXPECT_EQ(manager.FindCinema("arrival"), unit);
    EXPECT_TRUE(screens.IsOpen("XUIWindowSubtitle"));
    EXPECT_EQ(CinemaUIDataCache::Instance().subTitle.alpha, 1);
    EXPECT_FALSE(lamp.IsActiveAndEnabled());
    EXPECT_TRUE(settings.fog);
    settings.ambientGroundColor = base::Color::WHITE;  // as another track might; the cinema's end has to undo it
    engine::Transform* hero = unit->GetActor("Hero");
    const base::Vector3 onTheWay = hero->Position();
    // The wait ends at the first frame from 75 on, not exactly there, so the position is known
    // only roughly.
    EXPECT_NEAR(onTheWay.x, -2.95f, 0.1f);
    EXPECT_TRUE(hero->Find("hero")->GetObject().Get<engine::Animation>()->IsPlaying("run"));
    // A copy of the place, to be compared with the camera's place at frame 240.
    const base::Vector3 camera = unit->GetCamera()->GetTransform().Position();

    wait([&] { return unit->Frame() >= 240; });
    EXPECT_TRUE(hasArrived);
    EXPECT_GT(distance(hero->Position(), onTheWay), 3);
    EXPECT_GT(distance(unit->GetCamera()->GetTransform().Position(), camera), 1);
    EXPECT_TRUE(hero->Find("hero")->GetObject().Get<engine::Animation>()->IsPlaying("attack"));
    EXPECT_LT(settings.ambientSkyColor.g, sky.g);

    wait([&] { return !unit->IsPlay(); });
    EXPECT_TRUE(lamp.IsActiveAndEnabled());
    EXPECT_TRUE(settings.fog);
    EXPECT_TRUE(settings.ambientSkyColor == sky && settings.ambientGroundColor == ground);
    EXPECT_FALSE(screens.IsOpen("XUIWindowSubtitle"));
    EXPECT_EQ(engine::Scene::Find("Cinema_arrival"), nullptr);
    // A last step and update let the engine and the manager drop what they still hold. After that,
    // the test's own pointer must be the only one.
    engine.Step(0);
    manager.Update();
    EXPECT_EQ(unit.use_count(), 1) << "nobody keeps it";

    // The same unit can play further cinemas, even after one that doesn't exist.
    unit->PlayCinema("arival");
    unit->AutoDestroy();
    // No cinema has this name, so the failed attempt is over once the unit has lost its resource
    // name again.
    wait([&] { return unit->ResName().empty(); });
    unit->PlayCinema("arrival");
    wait([&] { return unit->Frame() > 0; });
    // Destroyed while playing and started again at once, with no frame in between to tidy up.
    unit->Destroy();
    unit->PlayCinema("arrival");
    wait([&] { return unit->Frame() > 0; });
    unit->Destroy();
}

using SampleScripts = ScriptTest;

// Plays the same cinema twice through its script, first without a touch and then with one, and
// checks what the script's callback is told.
TEST_F(SampleScripts, ATouchWakesTheSoul) {
    engine.GetHost().dataFolder = SAMPLE_DATA;
    // Fixed before the cinema starts, because the stone's place on the screen depends on the
    // resolution.
    engine::Screen::Get().SetResolution(1280, 720);
    XUILogic::Record();
    auto& manager = CinemaManager::Instance();
    manager.Init();
    Start(
        {{"awakening.lua", engine::Files::Read(SAMPLE_DATA "/Resources/Lua64/Lua/game.container/Game/Awakening.lua")}});
    for (bool isTouched : {false, true}) {
        SCOPED_TRACE(isTouched);
        // woke is reset first, as the second round would otherwise find the answer of the first
        // and stop waiting at once.
        LuaManager::Instance().Lua()->LoadBufferFenv(
            "woke = nil require('awakening').Play(function(isAwake) woke = isAwake end)", "test");
        auto frameUntil = [&](auto isOver) {
            for (int i = 0; i < 3000 && !isOver(); ++i) {
                engine.Step(1.0 / 30);
                Framework::ResourceManager::Instance().Update();
                manager.Update();
                // Before the script's cinema is known to the manager there is no unit to ask, and
                // this counts as still loading.
                if (auto unit = manager.FindCinema("awakening"); !unit || !unit->IsDone()) engine.GetHost().Wait(0.001);
            }
            ASSERT_TRUE(isOver());
        };
        frameUntil([&] {
            auto unit = manager.FindCinema("awakening");
            return unit && unit->Frame() >= 30;
        });
        // This pointer keeps the unit alive for the checks below, even after the manager has let
        // go of it.
        auto unit = manager.FindCinema("awakening");
        const engine::Transform& soul = *unit->GetActor("Soul");
        EXPECT_FALSE(soul.GetObject().IsActive());
        if (isTouched) {
            // The pointer has to hit the stone where the camera shows it now, so the place is
            // worked out just before the press.
            const base::Vector3 stone = unit->GetActor("Shrine")->Find("shrine/Stone/Block")->Position();
            const base::Vector3 place = unit->GetCamera()->WorldToScreen(stone);
            engine::Input::MovePointer({place.x, place.y});
            engine::Input::Press(engine::Input::POINTER);
            // The pointer stays down until frame 400 and is released afterwards, so that the next
            // use of the input starts without a press.
            frameUntil([&] { return unit->Frame() >= 400; });
            EXPECT_TRUE(soul.GetObject().IsActive());
            engine::Input::Release(engine::Input::POINTER);
        }
        // Global gives the value as text, so an unset variable reads "nil".
        frameUntil([&] { return Global("woke") != "nil"; });
        EXPECT_EQ(Global("woke"), isTouched ? "true" : "false");
        frameUntil([&] { return !unit->IsPlay(); });
        // Gives the manager a chance to drop the ended unit before the next round looks for the
        // same name.
        manager.Update();
    }
}

}  // namespace
}  // namespace Cinema
