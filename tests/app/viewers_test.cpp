// Tests of the viewers: scenes in which artists look at characters and effects without starting the game.
#include <gtest/gtest.h>

#include "app/game.h"
#include "app/opening_scene.h"
#include "app/viewers/character_animation_viewer.h"
#include "app/viewers/gfx_action_viewer.h"
#include "battle/units/battle_unit_manager.h"
#include "cinema/cinema_manager.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "engine/time.h"

namespace Client {
namespace {

// Opens the viewers' scenes on the sample data and steps them at 30 frames a second until a hit,
// slow motion or an attack shows. Until gives up after 3000 frames, 100 seconds of game time, and
// sleeps between frames so that loading can go on. The destructor checks for every test that no
// game module has been started, since viewers have to work without the game.
class Viewers : public testing::Test {
protected:
    void Open(const char* scene) {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        EXPECT_FALSE(OpenScene(FindScene(scene)));
    }
    ~Viewers() override { EXPECT_EQ(Game::Instance().GetInitedModuleCount(), 0); }
    bool Until(const std::function<bool()>& condition) {
        for (int i = 0; i < 3000; ++i) {
            if (condition()) return true;
            engine.Step(1.0 / 30);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    engine::TestEngine engine;
};

TEST_F(Viewers, AnEffectActionHitsTheOtherHero) {
    Open("effect_actions");
    EXPECT_TRUE(Until([] {
        // The defender is missing until the scene has created it, so the condition allows for
        // null.
        auto* defender = Battle::Unit::BattleUnitManager::Instance().GetBattleUnit(100002);
        return defender && defender->CheckAnimationPlaying(Battle::Unit::Unit::ActionType::Hit);
    }));
}

TEST_F(Viewers, SlowMotionEndsByItself) {
    Open("effect_actions");
    auto* viewer = engine::Scene::FindFirst<GFXActionViewer>();
    ASSERT_TRUE(viewer);
    viewer->GFXActionId = 3;
    // The slowdown must be seen first. At normal speed the wait for scale 1 would succeed at once
    // and prove nothing.
    EXPECT_TRUE(Until([] { return engine::Time::Scale() < 1; }));
    EXPECT_TRUE(Until([] { return engine::Time::Scale() == 1; }));
    EXPECT_TRUE(Cinema::CinemaManager::Instance().FindCinema("battle/focus")) << "what the cast does to the picture";
}

TEST_F(Viewers, AHeroRunsToItsTargetAndAttacks) {
    Open("animations");
    auto* viewer = engine::Scene::FindFirst<CharacterAnimationViewer>();
    auto* unit = engine::Scene::Find("UnitNode");
    auto* target = engine::Scene::Find("TargetNode");
    ASSERT_TRUE(viewer && unit && target);
    // The model arrives some frames after the scene, and before that there is no animation to
    // find.
    ASSERT_TRUE(Until([&] { return unit->GetBelow<engine::Animation>(true) != nullptr; }));
    engine.StepFrames(1);
    const float ground = unit->GetTransform().Position().y;
    viewer->PlayAttack();
    EXPECT_TRUE(Until([&] { return unit->GetBelow<engine::Animation>(true)->IsPlaying("attack"); }));
    engine.StepFrames(10);
    EXPECT_NEAR(unit->GetTransform().Position().y, ground, 1e-4f);
    // The hero stops 1.6 short of its target along z, at the height where it stood before.
    EXPECT_NEAR(target->GetTransform().Position().z - unit->GetTransform().Position().z, 1.6f, 0.01f);
}

}  // namespace
}  // namespace Client
