/*
 * Checks components that change a renderer's material, a tween or an animation while they are
 * enabled. The fixture gives one object a renderer with a shared material, and the tests read the
 * effect from the renderer's own material after stepping the engine by chosen times. Frame lengths
 * are picked so that start times and intervals fall on known frames. The last tests check that
 * random values differ between copies and that an animator state changes the playing speed only
 * while it lasts.
 */
#include "framework/visual/animators.h"

#include <gtest/gtest.h>

#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "framework/tween/tweens.h"

namespace Framework {
namespace {

using base::Vector2;
using engine::Material;
using engine::SceneObject;

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() { renderer.SetSharedMaterial(&shared); }
    Material& Own() { return *renderer.OwnMaterial(); }
    // Sets the animator's fields before it is enabled.
    template <class T>
    T& Add(std::function<void(T&)> set) {
        // The component must not be enabled before its fields are set, since some read them at
        // that moment. T has to be named by the caller because it can't be deduced from a lambda.
        object.SetActive(false);
        T& added = object.Add<T>();
        set(added);
        object.SetActive(true);
        return added;
    }
    void Near(const Vector2& value, const Vector2& expected) { EXPECT_LT(glm::distance(value, expected), 1e-5f); }

    engine::TestEngine engine;
    Material& shared = engine::Asset::Make<Material>(*engine::Shader::Find("Unlit"));
    SceneObject& object = SceneObject::Create("object");
    engine::MeshRenderer& renderer = object.Add<engine::MeshRenderer>();
};

TEST_F(AnimatorTest, ScrollsRoundAndRound) {
    auto& scroll = Add<TextureCoordinateAnimator>([](auto& self) {
        self.Speed = {0.5f, -0.1f};
        self.StartTime = 1;
    });
    // At 0.9 s the start time of 1 s is not yet reached, so nothing moves.
    engine.StepFrames(1, 0.9);
    Near(Own().MainTextureOffset(), {0, 0});
    engine.StepFrames(1, 1);
    // The whole frame of 1 s counts, though the start time fell within it. The offset is kept in
    // the range from 0 to 1, so -0.1 becomes 0.9.
    Near(Own().MainTextureOffset(), {0.5f, 0.9f});
    scroll.SetEnabled(false);
    scroll.SetEnabled(true);
    // Scrolling goes on from (0.5, 0.9) without a new wait: two seconds add (1, -0.2), which wraps
    // to (0.5, 0.7).
    engine.StepFrames(2, 1);
    Near(Own().MainTextureOffset(), {0.5f, 0.7f});
    Near(shared.MainTextureOffset(), {0, 0});
}

TEST_F(AnimatorTest, StepsThroughCells) {
    Add<TextureCoordinateAnimatorFrame>([](auto& self) {
        self.Interval = 0.125f;
        self.Plot = {4, 2};
    });
    struct Case {
        int frames;
        Vector2 offset;
    };
    // Each cell is shown for two intervals.
    for (auto [frames, offset] : {Case{1, {0.25f, 0.5f}}, Case{1, {0.25f, 0.5f}}, Case{1, {0.5f, 0.5f}},
                                  Case{6, {0.25f, 0}}, Case{6, {0, 0.5f}}}) {
        engine.StepFrames(frames, 0.125);
        Near(Own().MainTextureOffset(), offset);
        Near(Own().MainTextureScale(), {0.25f, 0.5f});
    }
    // A single long frame goes from cell 0 to cell 3, so cells can be skipped.
    engine.StepFrames(1, 0.625);  // the next cell was due three intervals earlier
    Near(Own().MainTextureOffset(), {0.75f, 0.5f});
}

TEST_F(AnimatorTest, WithoutCellsOrTimeNothingIsStepped) {
    for (auto [interval, plot] : {std::pair(0.0f, Vector2(4, 2)), std::pair(1.0f, Vector2(0.5f, 2))}) {
        auto& frames = Add<TextureCoordinateAnimatorFrame>([interval = interval, plot = plot](auto& self) {
            self.Interval = interval;
            self.Plot = plot;
        });
        // The component switches itself off when it has no interval or less than one whole column.
        EXPECT_FALSE(frames.IsEnabled());
    }
}

TEST_F(AnimatorTest, ScrollsSeveralTexturesOfAMaterial) {
    auto& multi = Add<TextureCoordinateAnimatorMulti>([](auto& self) {
        // Two entries drive the same texture, and the one with speed 0.5 must show. The last entry
        // names a texture "_No" and must not hinder the others.
        self.texCoordAniList = {{0, "_MainTex", 0, {0, 0}},
                                {0, "_MainTex", 0, {0.5f, 0}},
                                {0, "_Detail", 1, {0, 0.25f}},
                                {7, "_No", 0, {1, 1}}};
    });
    engine.StepFrames(1, 0.5);
    Near(Own().MainTextureOffset(), {0.25f, 0});
    Near(Own().GetTextureOffset("_Detail"), {0, 0});
    engine.StepFrames(1, 0.5);
    // The second frame brings the time to exactly 1 s, which already counts as started: 0.25 * 0.5
    // = 0.125.
    Near(Own().GetTextureOffset("_Detail"), {0, 0.125f});
    multi.SetEnabled(false);
    multi.SetEnabled(true);
    engine.StepFrames(1, 0.5);
    // Enabling again starts from zero. Had the offset been kept, it would now be 0.75.
    Near(Own().MainTextureOffset(), {0.25f, 0});
}

TEST_F(AnimatorTest, TintsWhileItIsEnabled) {
    auto& lit = engine::Asset::Make<Material>(*engine::Shader::Find("Lit"));
    renderer.SetSharedMaterial(&lit);
    auto& tint = Add<TintColorModifier>([](auto& self) { self.TintColor = {1, 0, 0, 1}; });
    engine.Step(0.1);
    EXPECT_EQ(Own().GetColor("_TintColor"), base::Color(1, 0, 0, 1));
    tint.SetEnabled(false);
    // The default colour is put back by disabling itself, with no step in between.
    EXPECT_EQ(Own().GetColor("_TintColor"), TintColorModifier::DEFAULT_TINT_COLOR);
    tint.SetEnabled(true);
    engine.Step(0.1);
    EXPECT_EQ(Own().GetColor("_TintColor"), base::Color(1, 0, 0, 1));
}

TEST_F(AnimatorTest, CopiesTurnOutOfStep) {
    std::set<float> delays;
    for (int i = 0; i < 5; ++i) {
        auto& copy = SceneObject::Create("copy");
        auto& tween = copy.Add<TweenRotation>();
        copy.Add<Land07TweenRandomRotation>();
        // No time passes in this step, so a factor above zero can't come from playing.
        engine.Step(0);
        EXPECT_TRUE(tween.delay >= 0 && tween.delay <= 1);
        EXPECT_GT(tween.TweenFactor(), 0);
        delays.insert(tween.delay);
    }
    EXPECT_EQ(delays.size(), 5u);
}

TEST_F(AnimatorTest, CopiesOfAModelPlayAtSpeedsOfTheirOwn) {
    using Track = engine::AnimationClip::Track;
    auto& clip = engine::Asset::Make<engine::AnimationClip>(
        std::vector<Track>{{"", Track::Target::Position, {0, 1}, {{0, 0, 0, 0}, {1, 0, 0, 0}}}});
    std::set<float> speeds;
    for (int i = 0; i < 5; ++i) {
        SceneObject& copy = SceneObject::Create("copy");
        auto& animation = SceneObject::Create("model", &copy.GetTransform()).Add<engine::Animation>();
        animation.AddClip(&clip, "idle");
        animation.AddClip(&clip, "wave");
        copy.Add<Land09BoneRandomAnim>();
        engine.Step(0);
        const float speed = animation.State("idle")->speed;
        EXPECT_TRUE(speed >= 0.5f && speed <= 1.2f) << speed;
        // One speed is drawn for each copy and given to all its clips, so they stay in step with
        // each other.
        EXPECT_EQ(animation.State("wave")->speed, speed);
        speeds.insert(speed);
    }
    EXPECT_EQ(speeds.size(), 5u);
}

TEST_F(AnimatorTest, AStateSetsTheAnimatorsSpeed) {
    auto& controller = engine::Asset::Make<engine::AnimatorController>();
    controller.parameters = {{"animatorSpeed", engine::AnimatorParameterType::Float, 3}};
    controller.states = {{.name = "Idle"}, {.name = "Attack", .behaviours = {{{"type", "SMBAnimatorSpeedAdjust"}}}}};
    auto& animator = object.Add<engine::Animator>();
    animator.speed = 0.5f;
    animator.SetController(&controller);
    animator.Play("Attack");
    EXPECT_EQ(animator.speed, 3);
    // The parameter changes while the state is active, yet leaving the state must bring back the
    // 0.5 from before it, not 7.
    animator.SetFloat("animatorSpeed", 7);
    animator.Play("Idle");
    EXPECT_EQ(animator.speed, 0.5f);
}

}  // namespace
}  // namespace Framework
