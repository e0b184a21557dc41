// The sample's own cinema, from its file to the end, in the client as it is.
#include <gtest/gtest.h>

#include "cinema/cinema_manager.h"
#include "cinema/client/client_proxy.h"
#include "engine/animation/animation.h"
#include "engine/graphics/light.h"
#include "engine/graphics/settings.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "framework/xui_logic.h"

namespace Cinema {
namespace {

TEST(SampleCinema, MovesEverythingAndGivesItBack) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    auto& screens = XUILogic::Record();
    auto& lamp = engine::SceneObject::Create("Lamp").Add<engine::Light>();
    auto& settings = engine::RenderSettings::Get();
    settings.fog = false;
    const base::Color sky = settings.ambientSkyColor;
    auto& manager = CinemaManager::Instance();
    manager.Init();

    auto unit = LuaCinemaUnit::Create();
    auto wait = [&](auto isOver) {
        for (int i = 0; i < 2000 && !isOver(); ++i) {
            engine.Step(1.0 / 30);
            Framework::ResourceManager::Instance().Update();
            manager.Update();
            if (!unit->IsDone()) engine.GetHost().Wait(0.001);
        }
        ASSERT_TRUE(isOver()) << unit->Error();
    };
    bool hasArrived = false;
    unit->evtNotify.Register("arrived", [&] { hasArrived = true; });
    unit->PlayCinema("arrival");
    unit->AutoDestroy();

    wait([&] { return unit->Frame() >= 75; });
    EXPECT_EQ(manager.FindCinema("arrival"), unit);
    EXPECT_TRUE(screens.IsOpen("XUIWindowSubtitle"));
    EXPECT_EQ(CinemaUIDataCache::Instance().subTitle.alpha, 1);
    EXPECT_FALSE(lamp.IsActiveAndEnabled());
    EXPECT_TRUE(settings.fog);
    engine::Transform* hero = unit->GetActor("Hero");
    const base::Vector3 onTheWay = hero->Position();
    EXPECT_NEAR(onTheWay.x, -2.95f, 0.1f);
    EXPECT_TRUE(hero->Find("hero")->GetObject().Get<engine::Animation>()->IsPlaying("run"));
    const base::Vector3 camera = unit->GetCamera()->GetTransform().Position();

    wait([&] { return unit->Frame() >= 240; });
    EXPECT_TRUE(hasArrived);
    EXPECT_GT(distance(hero->Position(), onTheWay), 3);
    EXPECT_GT(distance(unit->GetCamera()->GetTransform().Position(), camera), 1);
    EXPECT_TRUE(hero->Find("hero")->GetObject().Get<engine::Animation>()->IsPlaying("attack"));
    EXPECT_LT(settings.ambientSkyColor.g, sky.g);

    wait([&] { return !unit->IsPlay(); });
    EXPECT_TRUE(lamp.IsActiveAndEnabled());
    EXPECT_FALSE(settings.fog);
    EXPECT_EQ(settings.ambientSkyColor, sky);
    EXPECT_FALSE(screens.IsOpen("XUIWindowSubtitle"));
    EXPECT_EQ(engine::Scene::Find("Cinema_arrival"), nullptr);
    engine.Step(0);
    manager.Update();
    EXPECT_EQ(unit.use_count(), 1) << "nobody keeps it";
}

}  // namespace
}  // namespace Cinema
