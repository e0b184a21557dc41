/*
 * Plays small cinemas on a simulated clock and checks what their tracks do to the objects in them.
 * A test puts components on the template `hero`, writes the tracks as JSON, starts the cinema and
 * then steps it, looking at the instance that Hero() returns. Components have to be added before
 * the start, because the instance is made from the template. At ten frames per second a step of
 * 0.1 seconds is one frame, so the step counts in the tests read as frames.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "cinema/behaviours/animation_array.h"
#include "cinema/object_maker.h"
#include "cinema/tracks/reflect_node.h"
#include "cinema/type_mngr.h"
#include "engine/animation/animation.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/light.h"
#include "engine/particles/particle_system.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

using base::Vector3;
using engine::SceneObject, engine::Transform;

// Has members of many types that tracks can animate, and a few that they can't.
class Puppet : public engine::Component {
public:
    int count = 1;
    float size = 2;
    bool isOn = true;
    std::string text = "before";
    base::Vector2 flat{1, 1};
    base::Color color = base::Color::WHITE;
    engine::LightType kind = engine::LightType::Point;
    base::Ref<SceneObject> object;
    base::Ref<Transform> transform;
    base::Ref<engine::AnimationClip> clip;
    std::vector<int> list;

    // Puts the animated members into one line, so that a test compares them all at once. Booleans
    // print as 0 or 1, the kind as its number, and an empty reference as "-".
    std::string Text() const {
        std::ostringstream out;
        out << count << " " << size << " " << isOn << " " << text << " " << flat.x << " " << color.g << " " << int(kind)
            << " " << (object ? object->Name() : "-") << " " << (transform ? transform->Name() : "-") << " "
            << (clip ? "clip" : "-");
        return out.str();
    }
};

DESCRIBE(Puppet, "Test.Puppet") {
    type.base<engine::Component>();
    type.field("count", &Puppet::count).field("size", &Puppet::size).field("isOn", &Puppet::isOn);
    type.field("text", &Puppet::text).field("flat", &Puppet::flat).field("color", &Puppet::color);
    type.field("kind", &Puppet::kind).field("object", &Puppet::object).field("transform", &Puppet::transform);
    type.field("clip", &Puppet::clip).field("list", &Puppet::list);
    type.field("old", &Puppet::count).marker("Obsolete").property("readOnly", &Puppet::Text);
}

class TracksTest : public testing::Test, public Stage {
protected:
    // Plays a cinema with ten frames per second and one track.
    void Play(const std::string& component, const std::string& member, const std::string& keys,
              const std::string& object = "Hero/hero") {
        // `object` is a path that begins with the actor's name: "Hero/hero" is the object "hero"
        // below the actor "Hero".
        Write(R"("fps": 10, "length": 100)", R"({"object": ")" + object + R"(", "component": ")" + component +
                                                 R"(", "member": ")" + member + R"(", "keys": [)" + keys + "]}");
        Start();
    }
};

TEST_F(TracksTest, MembersOfEveryKind) {
    auto& puppet = hero.Add<Puppet>();
    puppet.transform = &hero.GetTransform();
    engine::AnimationClip clip({{"", engine::AnimationClip::Track::Target::Position, {0}, {{}}}});
    client.assets["clip"] = &clip;
    std::string tracks;
    // Each piece starts with the member's name, because the text put before it below ends with
    // "member": and leaves the value open.
    for (const char* track :
         {R"("count", "keys": [{"frame": 0, "value": 7}])", R"("size", "keys": [{"frame": 0, "value": 0.5}])",
          R"("isOn", "keys": [{"frame": 0, "value": false}])", R"("text", "keys": [{"frame": 0, "value": "now"}])",
          R"("flat", "keys": [{"frame": 0, "value": [3, 4]}])",
          R"("color", "keys": [{"frame": 0, "value": [0, 0.5, 0]}])",
          R"("kind", "keys": [{"frame": 0, "value": "Directional"}])",
          R"("object", "keys": [{"frame": 0, "actor": "Hero", "path": "hero/Head"}])",
          R"("transform", "keys": [{"frame": 0, "actor": "Hero", "path": "no/such"}])",
          R"("clip", "keys": [{"frame": 0, "value": 1}])"})
        tracks += std::string(tracks.empty() ? "" : ", ") +
                  R"({"object": "Hero/hero", "component": "Puppet", "member": )" + track + "}";
    // The track of `clip` has the value 1, which is this id and not a path. The id leads to the
    // asset "clip" that the client serves.
    resources = R"({"id": 1, "asset": "clip"})";
    Write(R"("fps": 10, "length": 100)", tracks);
    Start();
    auto& played = *Hero().GetObject().Get<Puppet>();
    // The path "no/such" leads nowhere, so `transform` falls back to the actor itself and prints
    // "Hero", while `object` finds "Head".
    EXPECT_EQ(played.Text(), "7 0.5 0 now 3 0.5 1 Head Hero clip");
    unit->Stop();
    EXPECT_EQ(played.Text(), "1 2 1 before 1 1 2 - hero clip") << "all but assets are what they were";
}

TEST_F(TracksTest, AGameHasKindsOfItsOwn) {
    class Bow final : public TrackNodeOf<IntParamData> {
        void Apply(const IntParamData& value) override {
            mDependNode->GetObject().Get<Puppet>()->text = std::to_string(value.mVal) + " bows";
        }
    };
    constexpr int32_t BOW = 0x9001;
    // The number BOW ties three things together: the data that a track of this kind holds, the
    // node that applies it, and the name under which Puppet offers it. They are registered before
    // Play, which reads and loads a track of this kind.
    RegTrackData(BOW, [] { return std::make_shared<TrackKind<BOW, DataType::PARAM_INT, TrackDataCustom>>(); });
    RegTrackNode(BOW, [] { return std::make_shared<Bow>(); });
    TypeMngr::Instance().Register(base::Type::Of<Puppet>(), {"Bow", "Bow", BOW});
    hero.Add<Puppet>();
    Play("Puppet", "Bow", R"({"frame": 0, "value": 3})");
    EXPECT_EQ(Hero().GetObject().Get<Puppet>()->text, "3 bows");
}

TEST_F(TracksTest, ValuesBetweenKeys) {
    // Whole numbers drop their fraction towards zero: 1.5 gives 1, -1.5 gives -1 and 12.5 gives
    // 12. Numbers go on past the end when the factor is above 1, as a curve may ask, but vectors
    // stop at it.
    EXPECT_EQ(Blend(0, 3, 0.5f), 1);
    EXPECT_EQ(Blend(0, -3, 0.5f), -1);
    EXPECT_EQ(Blend(0, 10, 1.25f), 12);
    EXPECT_EQ(Blend(0.0f, 10.0f, 1.25f), 12.5f);
    EXPECT_EQ(Blend(base::Vector2(0, 0), base::Vector2(4, 8), 1.25f), base::Vector2(4, 8));

    hero.Add<engine::Light>().intensity = 8;
    // Before the first key the light keeps its own 8. From 10 to 20 the value runs from 0 to 4, so
    // frame 15 has 2. The key at 20 isn't `isBetween`, so frame 25 still has 4. The key at 30 uses
    // the original 8 in place of its written 0.
    Play("Light", "intensity", R"(
        {"frame": 10, "value": 0, "isBetween": true},
        {"frame": 20, "value": 4},
        {"frame": 30, "value": 0, "usedOriginValue": true, "isBetween": true, "curve": [[0, 0], [0.5, 0], [1, 1]]},
        {"frame": 40, "value": 0, "isBetween": true})");
    auto& light = *Hero().GetObject().Get<engine::Light>();
    std::vector<float> seen;
    for (int frame : {5, 10, 15, 20, 25, 30, 40, 50}) {
        // Steps by the difference to the current frame, so the frames in the list must rise: Step
        // does nothing for a count of zero or less.
        Step(0.1, frame - unit->Frame());
        seen.push_back(light.intensity);
    }
    EXPECT_THAT(seen, testing::ElementsAre(8, 0, 2, 4, 4, 8, 0, 0));
}

TEST_F(TracksTest, AJumpIntoTheMiddleOfAValue) {
    // A jump to 15 passes the key at 10, which isn't a `validSection`, so its value isn't applied
    // and the scale stays 1. The key at 20 is one, so a jump to 25 still applies its 3.
    Play("Transform", "Zoom",
         R"({"frame": 10, "value": [2, 2, 2]}, {"frame": 20, "value": [3, 3, 3], "validSection": true})");
    unit->GotoFrame(15);
    EXPECT_EQ(Hero().LocalScale().x, 1);
    unit->GotoFrame(25);
    EXPECT_EQ(Hero().LocalScale().x, 3);
}

TEST_F(TracksTest, Transforms) {
    // With two control points this is a cubic Bézier curve. Half way, the weights are 1, 3, 3 and
    // 1 eighths, so x is (3 + 1) / 8 = 0.5 and y is (3 + 3) / 8 = 0.75.
    Play("Transform", "Position", R"(
        {"frame": 0, "value": [0, 0, 0], "isBetween": true, "curveType": 1, "controlPoints": [[0, 1, 0], [1, 1, 0]]},
        {"frame": 10, "value": [1, 0, 0]})");
    Step(0.1, 5);
    EXPECT_LT(distance(Hero().LocalPosition(), Vector3(0.5f, 0.75f, 0)), 1e-5f);

    // `circleCount` adds whole turns to the way: half of 90 + 360 is 225. With an end of 0.01,
    // half of 360.01 is about 180, so a turn isn't lost when both ends almost agree.
    for (auto [end, halfWay] : {std::pair{"90", 225.0f}, {"0.01", 180.0f}}) {
        Play("Transform", "Rotation",
             R"({"frame": 0, "value": [0, 0, 0], "isBetween": true, "circleCount": 1}, {"frame": 10, "value": [0, )" +
                 std::string(end) + ", 0]}");
        Step(0.1, 5);
        EXPECT_NEAR(Hero().LocalEuler().y, halfWay, 0.01);
    }

    engine::SceneObject::NameLayer(9, "Touch");
    // A layer goes to the children too, which is why "Head" is asked. The unknown name at frame 1
    // changes nothing, so layer 9 is still there at frame 2.
    Play("Transform", "Layer", R"({"frame": 0, "value": "Touch"}, {"frame": 1, "value": "no such"})");
    Step(0.1, 2);
    EXPECT_EQ(Hero().Find("Head")->GetObject().Layer(), 9);

    // The track must go on working while its object is inactive, or nothing could switch the
    // object on again at frame 2.
    Play("Transform", "Enable", R"({"frame": 0, "value": false}, {"frame": 2, "value": true})");
    EXPECT_FALSE(Hero().GetObject().IsActive());
    Step(0.1, 2);
    EXPECT_TRUE(Hero().GetObject().IsActive());
}

TEST_F(TracksTest, ObjectsHangOnOneAnother) {
    Play("Transform", "Parent",
         R"({"frame": 0, "actor": "Hero", "path": "hero"}, {"frame": 1, "actor": "Hero", "path": "hero"},
            {"frame": 2, "actor": "Hero", "path": "hero/Head"}, {"frame": 3})",
         "Hero/hero/Head");
    // FindDeep is needed because the first key has already put a mount between the hero and
    // "Head". The reference stays good while the object moves from parent to parent.
    Transform& head = *Hero().FindDeep("Head");
    head.SetLocalPosition({1, 2, 3});
    EXPECT_EQ(head.Parent()->Parent(), &Hero());
    // Frame 1 names the same parent again and must reuse the mount. Frame 2 names "Head" as its
    // own parent, which is ignored.
    Step(0.1, 2);
    EXPECT_EQ(Hero().ChildCount(), 1) << "one mount serves all, and nothing hangs on itself";
    // The key at 3 names no actor, so "Head" goes to the unit's root. It keeps its local position,
    // not its place in the world.
    Step(0.1);
    EXPECT_EQ(head.Parent(), unit->Root());
    EXPECT_EQ(head.LocalPosition(), Vector3(1, 2, 3));
}

// A clip that moves its object one unit in each second.
std::unique_ptr<engine::AnimationClip> MakeClip(float seconds, engine::AnimationWrap wrap) {
    using Track = engine::AnimationClip::Track;
    // The x position equals the clip's time, so a test can read from the object which moment of
    // the clip it shows.
    return std::make_unique<engine::AnimationClip>(
        std::vector{Track{"", Track::Target::Position, {0, seconds}, {{0, 0, 0, 0}, {seconds, 0, 0, 0}}}}, wrap);
}

TEST_F(TracksTest, ClipsFollowTheClock) {
    auto loop = MakeClip(2, engine::AnimationWrap::Loop), once = MakeClip(1, engine::AnimationWrap::Once);
    auto& animation = hero.Add<engine::Animation>();
    animation.playOnAwake = false;
    animation.AddClip(loop.get(), "loop");
    animation.AddClip(once.get(), "once");
    // After 2.5 seconds the loop of 2 seconds is at 0.5. One frame after its key, "once" is at 0.5
    // + 0.1 * 0.5 = 0.55. At frame 49 it would be at 1.45, but it is held at its length of 1.
    Play("Animation", "PlayClip", R"({"frame": 0, "clip": "loop"},
                                     {"frame": 30, "clip": "once", "startTime": 0.5, "speed": 0.5},
                                     {"frame": 50, "clip": "loop", "waitOther": true}, {"frame": 70, "clip": "none"})");
    auto& played = *Hero().GetObject().Get<engine::Animation>();
    Step(0.1, 25);
    EXPECT_NEAR(played.State("loop")->time, 0.5f, 1e-3);
    Step(0.1, 6);
    EXPECT_NEAR(played.State("once")->time, 0.55f, 1e-3);
    // The unit sets the clip's time after the engine has stepped, so one more engine step without
    // any time is needed before the object shows it.
    engine.Step(0);
    EXPECT_NEAR(Hero().LocalPosition().x, 0.55f, 1e-3);
    Step(0.1, 18);
    EXPECT_EQ(played.State("once")->time, 1) << "holds its end";
    Step(0.1, 6);
    EXPECT_TRUE(played.IsPlaying("loop")) << "the other one is over";
    // The clips belong to this test's body, but the unit belongs to the fixture and lives longer,
    // so it is destroyed while the clips still exist.
    unit->Destroy();
}

TEST_F(TracksTest, AClipThatWaitedIsSeenWhole) {
    auto first = MakeClip(1, engine::AnimationWrap::Once), second = MakeClip(1, engine::AnimationWrap::Once);
    auto& animation = hero.Add<engine::Animation>();
    animation.playOnAwake = false;
    animation.AddClip(first.get(), "first");
    animation.AddClip(second.get(), "second");
    // The second clip has its key at frame 1 but can start only when the first ends, near frame
    // 10. Its time must count from that real start: counted from its key it would already be over
    // when it is first seen.
    Play("Animation", "PlayClip", R"({"frame": 0, "clip": "first"},
                                     {"frame": 1, "clip": "second", "startTime": 0.2, "waitOther": true})");
    // The limit of 20 frames ends the wait if the second clip never starts, so that the test fails
    // and doesn't hang.
    auto& played = *Hero().GetObject().Get<engine::Animation>();
    while (!played.IsPlaying("second") && unit->Frame() < 20) Step(0.1);
    EXPECT_NEAR(unit->Frame(), 10, 2) << "the first one is over";
    Step(0.1, 5);
    // Five frames after the start the time is 0.2 + 0.5 = 0.7. The tolerance leaves room for one
    // frame more or less.
    EXPECT_NEAR(played.State("second")->time, 0.7f, 0.11);
}

TEST_F(TracksTest, ParticlesFollowTheClock) {
    Transform& head = *hero.GetTransform().Find("Head");
    for (SceneObject* object : {&hero, &head.GetObject()}) {
        auto& system = object->Add<engine::ParticleSystem>();
        system.playOnAwake = false;
        // Ten particles a second at ten frames a second make one for each frame, so the counts
        // below can be read as frames played.
        system.rate = 10;
    }
    // The key at 20 pauses, so particles neither appear nor grow older. The key at 30 neither
    // plays nor pauses: no new ones appear, but the old ones live out their time and are gone by
    // frame 84.
    Play("ParticleSystem", "ParticleSystem", R"({"frame": 0, "play": true}, {"frame": 20, "play": true, "pause": true},
                                                {"frame": 30}, {"frame": 100, "play": true})");
    auto& played = *Hero().GetObject().Get<engine::ParticleSystem>();
    Step(0.1, 15);
    const int half = played.ParticleCount();
    EXPECT_NEAR(half, 15, 1);
    Step(0.1, 5);
    const int all = played.ParticleCount();
    EXPECT_GT(all, half);
    Step(0.1, 9);
    EXPECT_EQ(played.ParticleCount(), all) << "stands still";
    Step(0.1, 5);
    EXPECT_EQ(played.ParticleCount(), all) << "no new ones";
    Step(0.1, 50);
    EXPECT_EQ(played.ParticleCount(), 0);
    unit->GotoFrame(100);
    EXPECT_EQ(played.ParticleCount(), 0);
    Step(0.1, 5);
    EXPECT_NEAR(played.ParticleCount(), 5, 1);
    auto& below = *Hero().Find("Head")->GetObject().Get<engine::ParticleSystem>();
    int count = 5;
    // Each round hides one system for a frame and shows it for another. Both frames must count, so
    // 5 becomes 7 and then 9, also for the system that wasn't hidden itself.
    for (SceneObject* hidden : {&played.GetObject(), &below.GetObject()}) {
        hidden->SetActive(false);
        Step(0.1);
        hidden->SetActive(true);
        Step(0.1);
        count += 2;
        EXPECT_NEAR(played.ParticleCount(), count, 1) << "as if it had been there all the time";
        EXPECT_NEAR(below.ParticleCount(), count, 1) << "so is what hangs on it";
    }
    // With a rate of 0, a system that was simulated afresh would lose its particles. The count
    // therefore shows whether hiding the one below makes the upper one start again.
    played.rate = 0;
    below.GetObject().SetActive(false);
    Step(0.1);
    EXPECT_NEAR(played.ParticleCount(), count, 1) << "the others don't start again";
}

TEST_F(TracksTest, ParticlesBelowOthersFollowTheirOwnTrack) {
    Transform& head = *hero.GetTransform().Find("Head");
    // The hero and "Head" get tracks of their own, but "smoke" gets none and has to follow "Head",
    // the nearest one above it that has a track.
    for (SceneObject* object : {&hero, &head.GetObject()}) object->Add<engine::ParticleSystem>().rate = 10;
    SceneObject::Create("smoke", &head).Add<engine::ParticleSystem>().rate = 10;
    for (auto* each : head.GetObject().GetAllBelow<engine::ParticleSystem>(true)) each->isWorldSpace = true;
    Write(R"("fps": 10, "length": 100)", R"(
        {"object": "Hero/hero", "component": "ParticleSystem", "member": "ParticleSystem",
         "keys": [{"frame": 0, "play": true}]},
        {"object": "Hero/hero/Head", "component": "ParticleSystem", "member": "ParticleSystem",
         "keys": [{"frame": 10, "play": true}, {"frame": 20, "play": false}]})");
    Start();
    auto& below = *Hero().Find("Head")->GetObject().Get<engine::ParticleSystem>();
    auto& smoke = *Hero().Find("Head/smoke")->GetObject().Get<engine::ParticleSystem>();
    // At frame 5 the lower systems still run with the hero's track. Their own key at 10 starts
    // them again from 0, and after the key at 20 no new particles come, so 10 remain at frame 25.
    for (int count : {5, 0, 5, 10, 10}) {
        // Particles in world space stay where they came out, so moving the hero by 100 before each
        // round draws the trail that the bounds are checked for.
        Hero().SetPosition(Hero().Position() + base::RIGHT * 100.0f);
        Step(0.1, 5);
        EXPECT_NEAR(below.ParticleCount(), count, 1) << "frame " << unit->Frame();
        EXPECT_NEAR(smoke.ParticleCount(), count, 1) << "with what is below it, frame " << unit->Frame();
    }
    for (auto* each : {&below, &smoke})
        EXPECT_GT(each->Bounds().Size().x, 90) << "a trail, even if it begins later than the others";
    // The jump passes the key at 10. Counted from that key, frame 17 would have about 7 particles,
    // while the hero's system, which began at 0, has about 17.
    unit->GotoFrame(12);
    Step(0.1, 5);
    EXPECT_NEAR(below.ParticleCount(), Hero().GetObject().Get<engine::ParticleSystem>()->ParticleCount(), 1)
        << "like the others after a jump over its key";
}

TEST_F(TracksTest, SoundsHeedThePlayer) {
    // 44100 samples in one channel at 44100 a second are one second of silence.
    engine::AudioClip clip(std::vector<int16_t>(44100), 1, 44100);
    client.assets["horn"] = &clip;
    // The client has no asset "gone", so id 6 loads as a file without a clip.
    resources = R"({"id": 5, "asset": "horn"}, {"id": 6, "asset": "gone"})";
    auto& horn = hero.Add<engine::AudioSource>();
    horn.playOnAwake = false;
    horn.volume = 0.5f;
    Write(R"("fps": 10, "length": 100)", R"(
        {"object": "Hero/hero", "component": "AudioSource", "member": "complexaudio", "keys": [
            {"frame": 1, "clip": 5, "loop": true, "maxDistance": 30},
            {"frame": 10, "clip": 5, "target": {"actor": "Hero"}},
            {"frame": 20, "clip": 6}]},
        {"object": "Hero/hero", "component": "AudioSource", "member": "volume", "keys": [
            {"frame": 0, "value": 1, "isBetween": true}, {"frame": 10, "value": 0.5},
            {"frame": 21, "value": 0.25, "usedOriginValue": true}]})");
    // Set before the start, so that the horn's own volume of 0.5 counts as the whole of the
    // music's volume, a part of 1. That part is what Stop brings back: 1 times the new music
    // volume of 1.
    client.musicVolume = 0.5f;
    Start();
    auto& played = *Hero().GetObject().Get<engine::AudioSource>();
    EXPECT_FALSE(played.IsPlaying());
    EXPECT_EQ(played.volume, 0.5f) << "all of the music's volume";
    Step(0.1, 5);
    EXPECT_TRUE(played.IsPlaying() && played.loop && !played.mute);
    EXPECT_EQ(played.spatialBlend, 0);
    // Half way from 1 to 0.5 the track has 0.75, and times the music's 0.5 that is 0.375.
    EXPECT_FLOAT_EQ(played.volume, 0.375f);
    client.soundMute = true;
    // The key at 10 has a target, so the sound becomes spatial and its object is brought to the
    // actor. Moving the object away first makes this visible.
    Hero().SetLocalPosition({1, 0, 0});
    Step(0.1, 5);
    EXPECT_TRUE(played.mute);
    EXPECT_EQ(played.spatialBlend, 1);
    EXPECT_EQ(Hero().LocalPosition().x, 0) << "sounds from where the actor is";
    Step(0.1, 10);
    EXPECT_FALSE(played.IsPlaying()) << "there is no such clip";
    Step(0.1, 2);
    // The key's 0.25 times the music's 0.5. `usedOriginValue` has no effect on a volume.
    EXPECT_EQ(played.volume, 0.125f) << "its own value, whatever was there before";
    client.musicVolume = 1;
    unit->Stop();
    EXPECT_EQ(played.volume, 1) << "the part of the music's volume that it had";
}

TEST_F(TracksTest, ASoundWaitsForItsKeyEachTime) {
    engine::AudioClip clip(std::vector<int16_t>(44100), 1, 44100);
    client.assets["horn"] = &clip;
    resources = R"({"id": 5, "asset": "horn"})";
    hero.Add<engine::AudioSource>();
    Play("AudioSource", "complexaudio", R"({"frame": 3, "clip": 5})");
    auto& played = *Hero().GetObject().Get<engine::AudioSource>();
    // The second round shows that Stop forgets the sound of the first: after Play it must be
    // silent again until its key at frame 3.
    for (const char* time : {"first", "second"}) {
        SCOPED_TRACE(time);
        Step(0.1);
        EXPECT_FALSE(played.IsPlaying());
        Step(0.1, 3);
        EXPECT_TRUE(played.IsPlaying());
        unit->Stop();
        Step(0.1);
        unit->Play();
        Step(0, 2);
    }
}

TEST_F(TracksTest, ASoundFromAPartOfItsObjectMovesNothing) {
    hero.Add<engine::AudioSource>();
    hero.GetTransform().Find("Head")->SetLocalPosition({0, 1.7f, 0});
    // The target hangs on the object that sounds. If the object went to its target, it would rise
    // by 1.7 and take the target along, again and again.
    Play("AudioSource", "complexaudio", R"({"frame": 0, "target": {"actor": "Hero", "path": "hero/Head"}})");
    Step(0.1, 2);
    EXPECT_EQ(Hero().Position().y, 0);
}

TEST_F(TracksTest, EventsStartClips) {
    auto clip = MakeClip(1, engine::AnimationWrap::Once);
    clip->SetName("attack");
    auto& animation = hero.Add<engine::Animation>();
    animation.playOnAwake = false;
    animation.AddClip(clip.get(), "attack");
    // The 1 is a delay in seconds, so the clip isn't playing 0.9 seconds after the event but is
    // after 1.1. The second entry is empty and must do no harm.
    hero.Add<AnimationArray>().animationList = {{1, clip.get(), 0, false}, {}};
    Write(R"("fps": 10, "length": 100)");
    Start();
    auto& played = *Hero().GetObject().Get<engine::Animation>();
    // The event carries the name of the object and that of the clip, joined by an underscore.
    unit->evtNotify.Notify("hero_attack");
    Step(0.1, 9);
    EXPECT_FALSE(played.IsPlaying());
    Step(0.1, 2);
    EXPECT_TRUE(played.IsPlaying("attack"));
    unit->Destroy();
}

TEST_F(TracksTest, TracksThatMoveNothing) {
    // The first track names an object that doesn't exist and the second a component that the hero
    // lacks; each is reported with its full path. The third gets the component name "变换" after
    // reading, and is still found as "Transform".
    Write("", R"({"object": "Hero/gone", "component": "Transform", "member": "Position", "keys": []},
                 {"object": "Hero/hero", "component": "Light", "member": "intensity", "keys": []},
                 {"object": "Hero/hero", "component": "Transform", "member": "Position", "keys": []})",
          [](CinemaData& data) { data.mTrackList[2]->SetComponentName("变换"); });
    // Captures from before Load, because the tracks look for their objects while the cinema loads.
    base::LogCapture log;
    Load();
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "轨道丢失Hero/gone/Transform/Position"));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "轨道丢失Hero/hero/Light/intensity"));
    EXPECT_NE(unit->FindTrackNode(Hero(), "Transform", "Position"), nullptr) << "old files have the class's old name";
}

}  // namespace
}  // namespace Cinema
