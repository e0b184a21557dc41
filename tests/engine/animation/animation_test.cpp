/*
 * Tests how an Animation plays, fades and queues clips, and how the bones that it moves are
 * placed. The tests start clips by name, step the engine by fixed times and read the x of the
 * hips, from which the clip and its time can be told. BonesTest adds a camera and a skinned body,
 * because bones out of view are left waiting until somebody reads or draws them. There, reading a
 * position is itself an act that places the bone, so the order of checks matters.
 */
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

// Each clip moves the hips within its own range of x, so their position shows which clip plays.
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
    // The jump goes from 100 to 150 in half a second, so it is halfway after 0.25. The next step
    // passes its end, and the last pose stays.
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
    // 13 steps make 1.3 rounds, so the hips are at 0.3 * 10 = 3. If Play rewound the clip, they
    // would be at 1 after each step.
    for (int i = 0; i < 13; ++i) {
        animation.Play("walk");
        engine.Step(0.1);
    }
    EXPECT_NEAR(Place(), 3, 0.001);
}

TEST_F(AnimationTest, ClipsFadeIntoEachOther) {
    animation.Play("walk");
    // A walk that stands still at 0 leaves the fade as the only change: after a quarter of it, the
    // hips are at 0.75 * 0 + 0.25 * 1000 = 250.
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
    // The jump ends exactly here, at 0.5. It no longer counts as playing, but its last pose of 150
    // still takes part in the fade.
    engine.Step(0.1);
    EXPECT_TRUE(animation.IsPlaying("walk") && !animation.IsPlaying("jump"));
    engine.Step(0.25);
    EXPECT_NEAR(Place(), (150 + 2.5) / 2, 0.01);  // the fade begins at the end of the jump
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
    // Fading to the clip that is set already must not rewind it. With a speed of 0, the written
    // time of 0.7 stays, which is x = 7.
    animation.CrossFade("walk", 0.2f);
    for (int i = 0; i < 5; ++i) engine.Step(0.1);
    EXPECT_NEAR(Place(), 7, 0.001);
    state->time = 0.2f;
    engine.Step(0.1);
    EXPECT_NEAR(Place(), 2, 0.001);
    EXPECT_EQ(state->Length(), 1);
    state->speed = 2;
    engine.Step(0.5);
    EXPECT_NEAR(Place(), 2, 0.001);  // a whole round, which leads to the same place
}

TEST_F(AnimationTest, CopiesPlayByThemselvesFromTheStart) {
    // This is the jump, which the copy plays by itself. At half speed, 0.1 seconds take it 0.05
    // into the clip, a tenth of its length, so the hips go from 100 to 105.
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
    // A quaternion and its negative are the same rotation, so the second key is a quarter turn
    // around y, written with the opposite sign. The middle must be an eighth turn, with w near
    // 0.92 and y near 0.38. Blending the keys as they stand would bring w close to 0.
    Track track{"", Track::Target::Rotation, {0, 1}, {{0, 0, 0, 1}, {0, -half, 0, -half}}};
    const Vector4 middle = track.At(0.5f);
    EXPECT_GT(middle.w, 0.8f);
    EXPECT_GT(middle.y, 0.3f);
    // Two times but a single value: each key needs both.
    EXPECT_THROW(AnimationClip({Track{"", Track::Target::Scale, {0, 1}, {{}}}}), std::invalid_argument);
}

TEST_F(AnimationTest, WhatPlaysByItselfGivesWayUntilItIsSeen) {
    animation.clip = animation.Clips()[0].clip;
    Animation& copy = *object.Clone().Get<Animation>();
    // The copy hasn't been in a frame yet, so there is nothing to fade from. The clip takes over
    // at once, without the second that was asked for.
    copy.CrossFade("stand", 1);
    EXPECT_EQ(copy.GetTransform().Find("Hips")->LocalPosition().x, 1000);
    EXPECT_FALSE(copy.IsPlaying("walk"));
    copy.Stop();
    copy.GetObject().SetActive(false);
    copy.GetObject().SetActive(true);
    EXPECT_TRUE(copy.IsPlaying("walk"));
}

// Bones are only placed when needed, such as when they are drawn or read, but then they are up to date.
class BonesTest : public AnimationTest {
protected:
    BonesTest() {
        GiveBody();
        eye.SetPosition({0, 0, -30});
    }
    void GiveBody() {
        auto& skin = SceneObject::Create("Body", &object.GetTransform()).Add<SkinnedMeshRenderer>();
        // The resized bone indices are all 0 and each vertex has its full weight there, so the box
        // hangs on the hips alone. With an identity bind pose, the bone's matrix in the draw
        // command is that of the hips, and SeenAt can read their x from it.
        MeshData data = MakeBox();
        data.bones.resize(data.vertices.size());
        data.boneWeights.resize(data.vertices.size(), {1, 0, 0, 0});
        data.bindPoses = {Matrix4(1)};
        skin.mesh = &Asset::Make<Mesh>(std::move(data));
        skin.bones = {&hips};
        skin.SetSharedMaterial(&Asset::Make<Material>(*Shader::Find("Unlit")));
    }
    void AddStill(const std::string& name, const std::string& path) {
        const Track track{path, Track::Target::Position, {0, 1}, {{0, 0, 0, 0}, {0, 0, 0, 0}}};
        animation.AddClip(&Asset::Make<AnimationClip>(std::vector{track}, AnimationWrap::Loop), name);
    }
    // Where the body is drawn along x after a tenth of a second; -1 if it isn't.
    float SeenAt() {
        engine.Step(0.1);
        for (const auto& command : Graphics::LastFrame())
            if (auto* draw = std::get_if<DrawCommand>(&command)) return draw->pose.at(0)[3].x;
        return -1.0f;
    }

    Transform& eye = SceneObject::Create("Eye").Add<Camera>().GetTransform();
};

TEST_F(BonesTest, ArePlacedWhenSomebodyAsks) {
    Transform& spear = SceneObject::Create("Spear", &hips).GetTransform();
    animation.Play("walk");
    EXPECT_FLOAT_EQ(SeenAt(), 1);
    // With the camera turned away the body isn't drawn, but the clip's time goes on: after three
    // more steps it is at 0.4.
    eye.SetForward(-FORWARD);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(SeenAt(), -1);
    EXPECT_TRUE(hips.WaitsFor()) << "nobody has asked";
    // The spear isn't animated itself. Asking for its world position must place its waiting parent
    // first, which gives 4.
    EXPECT_FLOAT_EQ(spear.Position().x, 4);
    engine.Step(0.1);
    EXPECT_FLOAT_EQ(Place(), 5);
    engine.Step(0.1);
    hips.SetLocalPosition({50, 0, 0});
    EXPECT_FLOAT_EQ(Place(), 50) << "until the clip goes on";
    eye.SetForward(FORWARD);
    EXPECT_FLOAT_EQ(SeenAt(), 7);

    eye.SetForward(-FORWARD);
    object.GetTransform().Find("Body")->GetObject().Destroy();
    // The new body hangs on bones that were already waiting, and drawing it must place them as
    // well.
    GiveBody();
    SeenAt();
    eye.SetForward(FORWARD);
    EXPECT_FLOAT_EQ(SeenAt(), 9) << "in other clothes";
}

TEST_F(BonesTest, StayInThePictureWhenAScriptMakesThemLarger) {
    animation.Play("walk");
    SeenAt();
    hips.SetLocalScale(Vector3(60));
    SeenAt();
    // From so high up and so close, the box is out of view at its old size. The clip only sets the
    // position, so the scale of 60 stays, and the bounds used for culling have to grow with it.
    eye.SetPosition({0, 30, -10});
    EXPECT_NE(SeenAt(), -1);
}

// In models, the root plays the clips, and the figure is a node below it.
TEST_F(BonesTest, StayInThePictureWhenTheirFigureLeavesWhoPlaysTheClips) {
    Transform& figure = SceneObject::Create("Figure", &object.GetTransform()).GetTransform();
    hips.SetParent(&figure);
    object.GetTransform().Find("Body")->SetParent(&figure);
    AddStill("rest", "Figure/Hips");
    animation.Play("rest");
    for (float x : {0.0f, 100.0f, 200.0f}) {
        // The object with the Animation stays at the origin, so bounds that are tied to it would
        // lose the body as soon as the figure is at 100.
        figure.SetPosition({x, 0, 0});
        eye.SetPosition({x, 0, -5});
        EXPECT_FLOAT_EQ(SeenAt(), x);
    }
}

TEST_F(BonesTest, ComeIntoThePictureWithTheirClips) {
    Add("charge", {0, 1}, {0, 100}, AnimationWrap::ClampForever);
    using Keys = std::vector<Vector4>;
    animation.AddClip(
        &Asset::Make<AnimationClip>(std::vector<Track>{
            {"Hips", Track::Target::Position, {0}, Keys{{0, 0, 0, 0}}},
            {"Hips", Track::Target::Scale, {0, 1}, Keys{{0.01f, 0.01f, 0.01f, 0}, {4000, 4000, 4000, 0}}}}),
        "grow");
    struct Case {
        const char* clip;
        float eye, place;
    };
    for (auto [clip, x, place] : {Case{"charge", 100, 100}, {"grow", 1000, 0}}) {
        eye.SetPosition({x, 0, -10});
        animation.Play(clip);
        // After 0.1 seconds, the charge is at 10, far to the side of a camera at 100, and the
        // growing body is still too small to reach one at 1000. Nobody places the bones meanwhile,
        // so the culling itself must notice when the clip brings them into view. The ten steps end
        // at 1.0, where each clip has its last key.
        EXPECT_EQ(SeenAt(), -1) << clip;
        for (int i = 0; i < 8; ++i) SeenAt();
        EXPECT_FLOAT_EQ(SeenAt(), place) << clip;
    }
}

// The bones are out of view, so they haven't been placed yet when their clip is unloaded, another clip plays, or the
// Animation is destroyed.
TEST_F(BonesTest, StayWhereTheLastClipHasLeftThem) {
    eye.SetPosition({0, 0, -1000});
    eye.SetForward(-FORWARD);
    Transform& spear = SceneObject::Create("Spear", &object.GetTransform()).GetTransform();
    // Holds the hips at x and moves the spear to 2 * x within 0.2 seconds, so both places tell
    // which thrust came last.
    auto thrust = [](float x) {
        return &Asset::Make<AnimationClip>(
            std::vector<Track>{{"Hips", Track::Target::Position, {0}, {{x, 0, 0, 0}}},
                               {"Spear", Track::Target::Position, {0, 0.2f}, {{0, 0, 0, 0}, {2 * x, 0, 0, 0}}}},
            AnimationWrap::ClampForever);
    };
    auto places = [&] { return std::pair(Place(), spear.LocalPosition().x); };
    auto play = [&](const char* clip) {
        animation.Play(clip);
        for (int i = 0; i < 3; ++i) SeenAt();
    };
    play("walk");
    auto walk = animation.State("walk");
    walk->clip = thrust(20);
    walk->wrapMode = AnimationWrap::ClampForever;
    // A new clip in the state changes nothing before the next step: the hips are where the walk
    // had them at 0.3.
    EXPECT_FLOAT_EQ(Place(), 3);
    SeenAt();
    SeenAt();
    walk->clip->Destroy();
    SeenAt();
    EXPECT_EQ(places(), std::pair(20.0f, 40.0f)) << "the clip is unloaded";

    Add("rest", {0}, {5}, AnimationWrap::Loop);
    animation.AddClip(thrust(30), "thrust");
    // The spear still waits for the end of the thrust when the last clip, which only knows the
    // hips, takes over. It must get its 2 * 30 = 60 nevertheless.
    for (const char* clip : {"rest", "thrust", "rest"}) play(clip);
    EXPECT_EQ(places(), std::pair(5.0f, 60.0f)) << "the next one has no spear";

    play("thrust");
    animation.Destroy();
    SeenAt();
    // Asked before places(), because reading the positions would place the bones and hide one that
    // still waits.
    EXPECT_FALSE(hips.WaitsFor() || spear.WaitsFor());
    EXPECT_EQ(places(), std::pair(30.0f, 60.0f)) << "nobody plays clips any more";
}

// A sword moves from the belt to the hand, so the two clips that animate it know it by different paths.
TEST_F(BonesTest, ThatClipsKnowByTwoPathsOutliveTheirPlayer) {
    Transform& sword = SceneObject::Create("Sword", &hips).GetTransform();
    AddStill("wear", "Hips/Sword");
    AddStill("hold", "Hand/Sword");
    animation.Play("wear");
    SeenAt();
    // The same Transform is now found under another path, so both clips have a claim on it, and
    // the end of the Animation has to release it from both.
    sword.SetParent(&SceneObject::Create("Hand", &object.GetTransform()).GetTransform());
    animation.Play("hold");
    SeenAt();
    animation.Destroy();
    SeenAt();
    EXPECT_FALSE(sword.WaitsFor()) << "that pose is freed";
}

}  // namespace
}  // namespace engine
