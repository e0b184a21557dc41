/*
 * Takes single effects through their life: GFXManager creates them, they load from a pool, play,
 * fade and go back to be used again. Tests call Preload first, so that the object of an effect is
 * there as soon as Loaded returns, and then let time pass with Run. The manager and the pools are
 * shared, and this is how one effect can get the object of an earlier one.
 */
#include "config/tables/GFXTemplate.h"
#include "tests/battle/gfx_fixture.h"

namespace Client::GFXProcessor {
namespace {

class Effects : public GFXTest {
protected:
    GFXRef Loaded(float life, float disapper, float speed = 1) {
        GFXTemplate record;
        record.EffectiveTime = life;
        record.DisapperTime = disapper;
        auto gfx = GFXManager::Instance().CreateGFX(&record, speed);
        gfx->Load("spark");
        return gfx;
    }
};

TEST_F(Effects, PlayFadeAndGo) {
    Preload();
    // Speed 2 halves both times: the effect plays for 1 second instead of 2 and fades for 0.25
    // instead of 0.5. So it still plays at 0.9 seconds, fades at 1.1 and is gone at 1.3.
    const GFXRef gfx = Loaded(2, 0.5f, 2);
    auto& particles = *gfx->ResourceObject()->Get<engine::ParticleSystem>();
    EXPECT_FALSE(gfx->ResourceObject()->IsActive());
    Run(3);  // nothing happens before Play
    gfx->Play();
    EXPECT_TRUE(gfx->IsPlaying() && particles.IsPlaying());
    EXPECT_EQ(particles.playbackSpeed, 2);
    EXPECT_EQ(gfx->ResourceObject()->Get<engine::Animator>()->speed, 2);
    Run(0.9f);
    EXPECT_TRUE(gfx->IsPlaying());
    Run(0.2f);
    EXPECT_FALSE(gfx->IsPlaying());
    EXPECT_TRUE(particles.IsStopped() && GFXManager::Instance().HasGFX(gfx));
    Run(0.2f);
    EXPECT_TRUE(gfx->IsDestroyed());
    EXPECT_FALSE(GFXManager::Instance().HasGFX(gfx));
}

TEST_F(Effects, WhatIsHiddenNeedsNoFade) {
    Preload();
    // A visible effect would last until 5.3 seconds, so being gone after 0.5 shows that the fade
    // was left out.
    const GFXRef gfx = Loaded(0.3f, 5);
    gfx->Play();
    gfx->SetVisible(false);
    Run(0.5f);
    EXPECT_TRUE(gfx->IsDestroyed());
}

TEST_F(Effects, StandStillWhileTheBattleIsPaused) {
    Preload();
    const GFXRef gfx = Loaded(0.3f, 0);
    gfx->Play();
    GFXManager::Instance().Speed = 0;
    Run(1);
    EXPECT_TRUE(gfx->IsPlaying());
}

TEST_F(Effects, BeginTheirClipsAnewWhenTheyAreUsedAgain) {
    Preload();
    // The clip is 9 seconds long, so after one second it is still under way and its time can't
    // have come back to 0 by itself.
    engine::AnimationClip clip({{"", engine::AnimationClip::Track::Target::Scale, {0, 9}, {{}, {}}}});
    GFXRef gfx = Loaded(-1, 0);
    auto& animation = *gfx->ResourceObject()->Get<engine::Animation>();
    animation.AddClip(animation.clip = &clip, "burn");
    gfx->Play();
    Run(1);
    EXPECT_GT(animation.State("burn")->time, 0.5f);
    GFXManager::Instance().DestroyGFX(gfx);
    // The pool hands out the same object again, so the reference to its animation is still the
    // right one.
    gfx = Loaded(-1, 0);
    gfx->Play();
    EXPECT_TRUE(animation.IsPlaying());
    EXPECT_EQ(animation.State("burn")->time, 0);
}

TEST_F(Effects, AreUsedAgainUntilThePoolsAreCleared) {
    Preload();
    GFXRef gfx = Loaded(-1, 0);
    gfx->Play();
    Ref<engine::SceneObject> instance = gfx->ResourceObject();
    Run(1);
    GFXManager::Instance().DestroyGFX(gfx);
    gfx = Loaded(-1, 0);
    EXPECT_EQ(gfx->ResourceObject(), instance.Get());
    EXPECT_EQ(instance->Get<engine::ParticleSystem>()->ParticleCount(), 0);
    GFXManager::Instance().Fini();
    EXPECT_FALSE(instance);
    EXPECT_EQ(Framework::GameObjectPool::GetPool("spark"), nullptr);
}

}  // namespace
}  // namespace Client::GFXProcessor
