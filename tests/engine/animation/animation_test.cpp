#include "engine/animation/animation.h"

#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;
using Track = AnimationClip::Track;

// Clips that say by their place along x which one plays.
class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        Add("walk", {0, 1}, {0, 10}, AnimationWrap::Loop);
        Add("jump", {0, 0.5f}, {100, 150}, AnimationWrap::Once);
        Add("stand", {0, 1}, {1000, 1000}, AnimationWrap::Loop);
        engine.Step(0);
    }
    void Add(const std::string& name, std::vector<float> times, std::vector<float> places, AnimationWrap wrap) {
        Track track{"Hips", Track::Target::Position, std::move(times), {}};
        for (float x : places) track.values.push_back({x, 0, 0, 0});
        animation.AddClip(&Asset::Make<AnimationClip>(std::vector{track}, wrap), name);
    }
    float Place() const { return hips.LocalPosition().x; }

    TestEngine engine;
    SceneObject& object = SceneObject::Create("Soldier");
    Transform& hips = SceneObject::Create("Hips", &object.GetTransform()).GetTransform();
    Animation& animation = object.Add<Animation>();
};

TEST_F(AnimationTest, ClipsMoveTheTreeAndEnd) {
    EXPECT_FALSE(animation.Play("fly"));
    EXPECT_TRUE(animation.Play("jump"));
    engine.Step(0.25);
    EXPECT_FLOAT_EQ(Place(), 125);
    EXPECT_TRUE(animation.IsPlaying("jump") && !animation.IsPlaying("walk"));
    engine.Step(0.3);
    EXPECT_FLOAT_EQ(Place(), 150);
    EXPECT_FALSE(animation.IsPlaying());
    engine.Step(0.3);
    EXPECT_FLOAT_EQ(Place(), 150);
}

TEST_F(AnimationTest, WhatPlaysAlreadyIsNotRewound) {
    for (int i = 0; i < 13; ++i) {
        animation.Play("walk");
        engine.Step(0.1);
    }
    EXPECT_NEAR(Place(), 3, 0.001);
}

TEST_F(AnimationTest, ClipsFadeIntoEachOther) {
    animation.Play("walk");
    animation.State("walk")->speed = 0;
    animation.CrossFade("stand", 1);
    engine.Step(0.25);
    EXPECT_NEAR(Place(), 250, 0.01);
    EXPECT_TRUE(animation.IsPlaying("walk") && animation.IsPlaying("stand"));
    engine.Step(0.75);
    EXPECT_NEAR(Place(), 1000, 0.01);
    EXPECT_FALSE(animation.IsPlaying("walk"));
}

TEST_F(AnimationTest, TheQueueWaitsForTheOthers) {
    animation.Play("jump");
    animation.CrossFadeQueued("walk", 0.5f);
    engine.Step(0.4);
    EXPECT_TRUE(animation.IsPlaying("jump") && !animation.IsPlaying("walk"));
    engine.Step(0.1);
    EXPECT_TRUE(animation.IsPlaying("walk") && !animation.IsPlaying("jump"));
    engine.Step(0.25);
    EXPECT_NEAR(Place(), (150 + 2.5) / 2, 0.01);  // from the end of the jump
    engine.Step(0.25);
    EXPECT_NEAR(Place(), 5, 0.01);

    animation.Play("jump");
    animation.CrossFadeQueued("stand", 0);
    animation.Play("walk");  // forgets what was queued
    engine.StepFrames(30, 0.1);
    EXPECT_TRUE(animation.IsPlaying("walk"));
}

TEST_F(AnimationTest, AStateKeepsTheTimeThatIsWritten) {
    auto state = animation.State("walk");
    state->time = 0.7f;
    state->speed = 0;
    animation.CrossFade("walk", 0.2f);
    for (int i = 0; i < 5; ++i) engine.Step(0.1);
    EXPECT_NEAR(Place(), 7, 0.001);
    state->time = 0.2f;
    engine.Step(0.1);
    EXPECT_NEAR(Place(), 2, 0.001);
    EXPECT_EQ(state->Length(), 1);
    state->speed = 2;
    engine.Step(0.5);
    EXPECT_NEAR(Place(), 2, 0.001);  // a whole turn
}

TEST_F(AnimationTest, CopiesPlayByThemselvesFromTheStart) {
    animation.clip = animation.Clips()[1].clip;
    SceneObject& copy = object.Clone();
    EXPECT_EQ(copy.GetTransform().Find("Hips")->LocalPosition().x, 100) << "it may be seen before the next frame";
    copy.Get<Animation>()->State("jump")->speed = 0.5f;
    engine.Step(0.1);
    EXPECT_TRUE(copy.Get<Animation>()->IsPlaying("jump"));
    EXPECT_NEAR(copy.GetTransform().Find("Hips")->LocalPosition().x, 105, 0.001);
    EXPECT_EQ(copy.Get<Animation>()->ClipNames(), (std::vector<std::string>{"walk", "jump", "stand"}));
}

TEST(AnimationClipTest, TurnsTheShorterWay) {
    const float half = std::sqrt(0.5f);
    Track track{"", Track::Target::Rotation, {0, 1}, {{0, 0, 0, 1}, {0, -half, 0, -half}}};
    const Vector4 middle = track.At(0.5f);
    EXPECT_GT(middle.w, 0.8f);
    EXPECT_GT(middle.y, 0.3f);
    EXPECT_THROW(AnimationClip({Track{"", Track::Target::Scale, {0, 1}, {{}}}}), std::invalid_argument);
}

TEST_F(AnimationTest, WhatPlaysByItselfGivesWayUntilItIsSeen) {
    animation.clip = animation.Clips()[0].clip;
    Animation& copy = *object.Clone().Get<Animation>();
    copy.CrossFade("stand", 1);
    EXPECT_EQ(copy.GetTransform().Find("Hips")->LocalPosition().x, 1000);
    EXPECT_FALSE(copy.IsPlaying("walk"));
    copy.Stop();
    copy.GetObject().SetActive(false);
    copy.GetObject().SetActive(true);
    EXPECT_TRUE(copy.IsPlaying("walk"));
}

// He is shown as he is by now as soon as anybody sees him, and whatever else clips move goes on.
TEST_F(AnimationTest, NobodyIsPosedWhomNobodySees) {
    auto& skin = SceneObject::Create("Skin", &object.GetTransform()).Add<SkinnedMeshRenderer>();
    MeshData data = MakeBox();
    data.bones.resize(data.vertices.size());
    data.boneWeights.resize(data.vertices.size(), {1, 0, 0, 0});
    data.bindPoses = {Matrix4(1)};
    skin.mesh = &Asset::Make<Mesh>(std::move(data));
    skin.bones = {&hips};
    skin.SetSharedMaterial(&Asset::Make<Material>(*Shader::Find("Unlit")));
    Transform& eye = SceneObject::Create("Eye").Add<Camera>().GetTransform();
    eye.SetPosition({0, 0, -100});

    auto seenAt = [&] {
        engine.Step(0.1);
        for (const auto& command : Graphics::LastFrame())
            if (auto* draw = std::get_if<DrawCommand>(&command)) return draw->pose.at(0)[3].x;
        return -1.0f;
    };
    animation.Play("walk");
    EXPECT_FLOAT_EQ(seenAt(), 1);
    eye.SetForward(-FORWARD);
    EXPECT_EQ(seenAt(), -1);
    EXPECT_EQ(seenAt(), -1);
    EXPECT_EQ(seenAt(), -1);
    EXPECT_TRUE(hips.WaitsFor());
    EXPECT_FLOAT_EQ(Place(), 4) << "whoever asks is told";
    eye.SetForward(FORWARD);
    EXPECT_FLOAT_EQ(seenAt(), 5);
    eye.SetForward(-FORWARD);
    Add("fall", {0, 0.5f}, {0, 3}, AnimationWrap::Once);
    animation.Play("fall");
    for (int i = 0; i < 8; ++i) seenAt();
    EXPECT_FLOAT_EQ(Place(), 3) << "where it leaves him";
}

}  // namespace
}  // namespace engine
