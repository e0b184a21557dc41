/*
 * Checks two components that load a model named in a shared context and hang it on their own
 * object: a soul in a cutscene and an effect on a boss. The context's path has to be set before
 * the component loads. For the soul, the stage's client stands in for the loader and its Answer
 * delivers what was requested; for the boss, a real resource manager loads from a folder. Both
 * tests of loading also check that the model is given back once it is no longer needed.
 */
#include "preview/soul_model_shell.h"

#include "resources/back_ends.h"
#include "tests/cinema/stage.h"
#include "tests/engine/assets/asset_folder.h"

namespace {

using engine::SceneObject;

class SoulShell : public testing::Test {
protected:
    SoulShell() {
        for (const char* name : {"fox", "owl"}) {
            auto& soul = SceneObject::CreateTemplate(name);
            auto& animation = soul.Add<engine::Animation>();
            // No clip starts by itself, so whatever plays was started by the component under test.
            animation.playOnAwake = false;
            AddClip(animation, "idle_01", 2);
            AddClip(animation, "selection_01", 1.5f);
            stage.client.assets[name] = &soul;
        }
        SoulModelCurveShellContext::Get().SetSoulModelPath("fox");
    }
    static void AddClip(engine::Animation& animation, const char* name, float seconds) {
        using Track = engine::AnimationClip::Track;
        // The last key sets the clip's length, which is why the time goes in here.
        const Track track{"", Track::Target::Position, {0, seconds}, {{0, 0, 0, 0}, {0, 1, 0, 0}}};
        animation.AddClip(&engine::Asset::Make<engine::AnimationClip>(std::vector{track}), name);
    }

    Cinema::Stage stage;
};

// The cutscene is hidden until it starts, but loads the soul's model all the same.
TEST_F(SoulShell, TheCinemaWaitsForTheSoul) {
    stage.hero.Add<Cinema::CinemaAssetLoader>();
    stage.hero.Add<SoulModelCurveShell>();
    stage.Write(R"("fps": 10, "length": 10)");
    // The soul has to be in place by the time the cutscene reports that its loading is finished,
    // not some frames later.
    stage.unit->evtNotify.Register("OnLoadFinish", [&] { EXPECT_TRUE(stage.Hero().Find("fox")); });
    stage.Start();
    stage.Step(0.1, 3);
    EXPECT_GT(stage.unit->Frame(), 0);
    ASSERT_TRUE(stage.Hero().Find("fox"));
    const int loaded = stage.client.loaded;

    SoulModelCurveShellContext::Get().SetSoulModelPath("owl");
    stage.client.Answer();
    EXPECT_FALSE(stage.Hero().Find("fox"));
    EXPECT_TRUE(stage.Hero().Find("owl"));
    // The count is unchanged if the owl was added and the fox was returned; a forgotten fox would
    // make it one more.
    EXPECT_EQ(stage.client.loaded, loaded) << "the other one was given back";
}

// The selection clip (1.5 seconds) plays again after every three to five loops of the idle clip (2 seconds each).
TEST_F(SoulShell, NowAndThenItShowsHowItWasChosen) {
    stage.hero.Add<SoulModelCurveShell>();
    stage.Write(R"("fps": 10, "length": 1000)");
    stage.Start();
    stage.client.Answer();
    auto isChosen = [&] {
        return stage.Hero().Find("fox")->GetObject().Get<engine::Animation>()->IsPlaying("selection_01");
    };
    std::set<int> pauses;  // in half seconds
    for (int i = 0; i < 20; ++i) {
        float seconds = 0;
        // Counts from one start of the selection clip to the next. The loop goes on while the clip
        // still plays and then until it plays again, with 20 s as a limit in case it never does.
        for (bool wasChosen = true; seconds < 20 && (wasChosen || !isChosen()); seconds += 0.05f) {
            wasChosen = isChosen();
            stage.Step(0.05);
        }
        // The first round is left out because it doesn't begin at the start of a clip that was
        // observed. Rounding evens out the steps of 0.05 s.
        if (i > 0) pauses.insert(int(std::round(seconds * 2)));
    }
    // 1.5 s and three, four or five times 2 s are 7.5, 9.5 and 11.5 s.
    EXPECT_THAT(pauses, testing::ElementsAre(15, 19, 23));
}

using BossEffect = engine::AssetTest;

TEST_F(BossEffect, HangsOnItsBossAndIsGivenBackWithHim) {
    auto& resources = Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
    Write("glow.template.json", R"({"position": [1, 2, 3]})");
    BOSSEffectLoader::SingleContext().Path = "glow";
    auto& boss = SceneObject::Create("Boss");
    boss.GetTransform().SetPosition({10, 0, 0});
    boss.Add<BOSSEffectLoader>();
    Await([&] {
        resources.Update();
        return boss.GetTransform().ChildCount() > 0;
    });
    const engine::Transform* glow = boss.GetTransform().Find("glow");
    ASSERT_TRUE(glow);
    // The effect sits exactly on the boss: its template's own position is dropped, or it would be
    // at (11, 2, 3).
    EXPECT_EQ(glow->Position(), base::Vector3(10, 0, 0));
    EXPECT_THAT(resources.AssetNames(), testing::ElementsAre("glow"));
    boss.Destroy();
    // The step lets the destruction take effect, and the Update after it releases the asset that
    // the effect had used.
    engine.Step(0.1);
    resources.Update();
    EXPECT_THAT(resources.AssetNames(), testing::IsEmpty());
}

}  // namespace
