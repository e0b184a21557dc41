/*
 * Runs particle systems and trails in a test engine and checks them by their particle count and by
 * the mesh they would draw. The fixture starts with one system on the object "Fire", which plays
 * by itself as soon as it is added. Time passes either through engine steps or through Simulate(),
 * which jumps to a moment and leaves the system paused. Each particle takes four vertices in the
 * mesh, the oldest particle first, so vertex 4 begins the second one.
 */
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

class ParticlesTest : public testing::Test {
protected:
    // Adds a system that emits ten particles a second, which live for two seconds and fly along z at one unit a second.
    ParticleSystem& Add(SceneObject& to) {
        // The rate isn't set here, so the ten particles a second are the component's default.
        // Lifetime and speed are ranges, and equal ends make the results predictable.
        auto& system = to.Add<ParticleSystem>();
        system.shape = ParticleShape::Point;
        system.lifetime = {2, 2};
        system.startSpeed = {1, 1};
        system.SetSharedMaterial(&Asset::Make<Material>(*Shader::Find("Custom/Particles/Additive")));
        return system;
    }
    // There must be something to draw: DrawnMesh() is null once the last particle or piece of
    // trail is gone.
    static const MeshData& Seen(const Renderer& renderer) { return renderer.DrawnMesh()->Data(); }

    // Members are initialized in the order of their declaration, so the engine has to come before
    // the object and its system.
    TestEngine engine;
    SceneObject& object = SceneObject::Create("Fire");
    ParticleSystem& system = Add(object);
};

TEST_F(ParticlesTest, EmitsMovesAndEnds) {
    EXPECT_TRUE(system.IsPlaying());
    engine.StepFrames(10, 0.1);
    EXPECT_EQ(system.ParticleCount(), 10);
    // The first particle was emitted during the first frame, so after one second it is 0.9 to 1
    // second old and has flown as far.
    EXPECT_NEAR(Seen(system).vertices[0].z, 0.95f, 0.06f);
    engine.StepFrames(30, 0.1);
    // Emission and death balance at 10 a second times 2 seconds.
    EXPECT_NEAR(system.ParticleCount(), 20, 1);

    // Stop() ends only the emission. The particles that are out live on, the last of them for two
    // more seconds.
    system.Stop();
    EXPECT_TRUE(system.IsStopped() && system.IsAlive());
    engine.StepFrames(10, 0.1);
    EXPECT_NEAR(system.ParticleCount(), 10, 1);
    engine.StepFrames(11, 0.1);
    EXPECT_FALSE(system.IsAlive());
    EXPECT_EQ(system.DrawnMesh(), nullptr);
}

TEST_F(ParticlesTest, ARoundThatIsNotRepeatedEndsByItself) {
    system.loop = false;
    system.duration = 1;
    system.rate = 0;
    system.delay = 0.5f;
    system.bursts = {{0, 3}, {0.5f, 4}};
    // The system has been playing since it was added, so it is stopped and started again to begin
    // a round with the new settings.
    system.Stop();
    system.Play();
    engine.StepFrames(4, 0.1);
    EXPECT_EQ(system.ParticleCount(), 0);
    engine.StepFrames(2, 0.1);
    EXPECT_EQ(system.ParticleCount(), 3);
    // The second burst comes at 0.5 of delay plus 0.5 into the round, so 1.1 seconds show 3 + 4
    // particles. These are gone by 3 seconds, well before the last check at 3.1.
    engine.StepFrames(5, 0.1);
    EXPECT_EQ(system.ParticleCount(), 7);
    EXPECT_TRUE(system.IsPlaying());
    engine.StepFrames(20, 0.1);
    EXPECT_TRUE(system.IsStopped());
}

TEST_F(ParticlesTest, ABurstNeedsNoDuration) {
    system.loop = false;
    system.duration = 0;
    system.bursts = {{0, 3}};
    for (float delay : {0.0f, 0.25f}) {
        system.delay = delay;
        system.Stop();
        // Particles of the first pass would still be alive in the second, as Stop() leaves them,
        // and would make the count 6.
        system.Clear();
        system.Play();
        engine.StepFrames(delay > 0 ? 2 : 1, 0.25);
        EXPECT_EQ(system.ParticleCount(), 3) << "after " << delay;
        engine.Step(0.25);
        EXPECT_EQ(system.ParticleCount(), 3) << "after " << delay;
    }
}

TEST_F(ParticlesTest, SimulationIsTheSameEachTimeAndPauses) {
    system.shape = ParticleShape::Sphere;
    system.startSpeed = {1, 3};
    system.Simulate(1.5f);
    // This has to be a copy, because the next Simulate() changes the mesh.
    const auto vertices = Seen(system).vertices;
    EXPECT_TRUE(system.IsPaused());
    engine.StepFrames(5, 0.1);
    system.Simulate(0.7f);
    EXPECT_NE(Seen(system).vertices, vertices);
    // With false as the last argument it goes on from 0.7 instead of starting over, and 0.7 + 0.8
    // is again 1.5. The shape and the speeds are random, so equal places show that the random
    // numbers repeat as well.
    system.Simulate(0.8f, true, false);
    EXPECT_NEAR(distance(Seen(system).vertices[0], vertices[0]), 0, 1e-4f);
    system.Simulate(0);
    EXPECT_EQ(system.ParticleCount(), 0);
    system.Play();
    engine.Step(0.5);
    EXPECT_EQ(system.ParticleCount(), 5);
}

TEST_F(ParticlesTest, TheSystemsBelowFollow) {
    ParticleSystem& smoke = Add(SceneObject::Create("Smoke", &object.GetTransform()));
    system.Stop();
    EXPECT_TRUE(smoke.IsStopped());
    // With false, Play() and Stop() act on this system alone and not on those below it.
    system.Play(false);
    EXPECT_TRUE(smoke.IsStopped());
    system.Play();
    EXPECT_TRUE(smoke.IsPlaying());
    object.SetActive(false);
    EXPECT_FALSE(smoke.IsAlive());
    object.SetActive(true);
    EXPECT_TRUE(smoke.IsPlaying());

    // An inactive system doesn't keep the effect alive.
    smoke.GetObject().SetActive(false);
    system.Play();
    system.Stop(false);
    system.Clear();
    EXPECT_FALSE(system.IsAlive());
}

TEST_F(ParticlesTest, LivesChangeColourSizeAndSpeed) {
    system.rate = 0;
    system.bursts = {{0, 1}};
    system.colorOverLifetime = {{0, {1, 0, 0, 1}}, {1, {0, 0, 1, 0}}};
    system.sizeOverLifetime = Curve::Linear(0, 1, 1, 3);
    system.speedOverLifetime = Curve::Constant(0.5f);
    // One second is half of the life. Red and alpha are halfway from 255 to 0, the size is halfway
    // from 1 to 3, and half the speed gives half the way. The offset of a corner is half the size,
    // so 1.
    system.Simulate(1);
    const MeshData& seen = Seen(system);
    ASSERT_EQ(seen.vertices.size(), 4u);
    EXPECT_NEAR(seen.vertices[0].z, 0.5f, 0.02f);
    EXPECT_NEAR(seen.colors[0].r, 128, 2);
    EXPECT_NEAR(seen.colors[0].a, 128, 2);
    EXPECT_NEAR(seen.billboardOffsets[2].x, 1, 0.02f);
}

TEST_F(ParticlesTest, WorldParticlesStayBehind) {
    system.isWorldSpace = true;
    system.startSpeed = {0, 0};
    for (int i = 1; i <= 10; ++i) {
        object.GetTransform().SetPosition({float(i), 0, 0});
        engine.Step(0.5);
    }
    // The particles are spread evenly along the way, instead of in heaps where the object was in each frame.
    const auto& vertices = Seen(system).vertices;
    ASSERT_EQ(vertices.size(), 80u);
    // The object moves 1 unit in a frame of 0.5 seconds, which emits 5 particles, so they lie 0.2
    // apart. The 20 that are alive make 80 vertices.
    EXPECT_NEAR(vertices[4].x - vertices[0].x, 0.2f, 0.01f);
    EXPECT_NEAR(vertices[76].x, 10, 0.21f);

    // Starting over must also forget the old place, or the new particles would be spread between
    // 10 and 100.
    system.Simulate(0);
    object.GetTransform().SetPosition({100, 0, 0});
    system.Play();
    engine.Step(0.5);
    EXPECT_EQ(Seen(system).vertices[0].x, 100);
}

TEST_F(ParticlesTest, ATrailFollowsAndFades) {
    auto& trail = SceneObject::Create("Arrow").Add<TrailRenderer>();
    trail.time = 1;
    trail.width = Curve::Linear(0, 2, 1, 0);
    for (int i = 0; i <= 10; ++i) {
        trail.GetTransform().SetPosition({float(i), 0, 0});
        engine.Step(0.25);
    }
    const MeshData& seen = Seen(trail);
    // A point is dropped when it is one second old, which is the one at 6. The width curve runs
    // along what is left and not by age: the tail at 7 is 0.75 seconds old, yet its width is 0.
    // The offset at the head is half the width of 2.
    EXPECT_EQ(seen.vertices.front().x, 7);
    EXPECT_EQ(seen.vertices.back().x, 10);
    EXPECT_NEAR(seen.billboardOffsets.back().w, 1, 1e-5f);
    EXPECT_EQ(seen.billboardOffsets.front(), Vector4(0));
    engine.StepFrames(5, 0.25);
    EXPECT_EQ(trail.DrawnMesh(), nullptr);
}

TEST_F(ParticlesTest, AreInTheDrawList) {
    SceneObject::Create("Camera").Add<Camera>().GetTransform().SetPosition({0, 0, -10});
    engine.StepFrames(2, 0.1);
    const auto& list = Graphics::LastFrame();
    EXPECT_EQ(std::count_if(list.begin(), list.end(),
                            [](auto& command) { return std::holds_alternative<DrawCommand>(command); }),
              1);
}

TEST_F(ParticlesTest, NoLengthOfTimeHoldsAFrameUp) {
    system.isWorldSpace = true;
    // Emitting step by step over such a time would take forever. The result must come at once and
    // be the steady 20.
    for (float seconds : {600'000.0f, 1e30f, std::numeric_limits<float>::infinity()}) {
        system.Simulate(seconds);
        EXPECT_NEAR(system.ParticleCount(), 20, 1) << seconds;
    }
    // Even after a week, particles are emitted one by one.
    system.Simulate(600'000);
    // At 600,000 a float moves in steps of 0.0625, so a clock kept in one would not notice frames
    // of 0.01 seconds.
    system.Play();
    for (int i = 0; i < 200; ++i) {
        engine.Step(0.01);
        EXPECT_NEAR(system.ParticleCount(), 20, 1);
    }
    // Rate, burst and lifetime are all beyond measure here, so only maxParticles limits the count.
    system.rate = 1e30f;
    system.bursts = {{0, std::numeric_limits<int>::max()}};
    system.duration = 0;
    system.lifetime = {1e9f, 1e9f};
    engine.Step(3600);
    EXPECT_EQ(system.ParticleCount(), system.maxParticles);
}

TEST_F(ParticlesTest, TheyBeginWhereTheObjectIsFirstSeen) {
    // Creates an effect in OnUpdate and moves it to its place only in OnLateUpdate.
    class Carrier : public Component {
        void OnUpdate() override {
            if (made) return;
            made = &SceneObject::Create("Effect");
            made->Add<TrailRenderer>();
            auto& sparks = made->Add<ParticleSystem>();
            sparks.isWorldSpace = true;
            sparks.shape = ParticleShape::Point;
            sparks.startSpeed = {0, 0};
            sparks.rate = 1000;
        }
        void OnLateUpdate() override { made->GetTransform().SetPosition({100, 0, 0}); }

    public:
        Ref<SceneObject> made;
    };
    auto& carrier = SceneObject::Create("Carrier").Add<Carrier>();
    engine.Step(0.1);
    // The trail knows a single place so far. Had it begun where the object was created, there
    // would be a line from 0 to 100.
    EXPECT_EQ(carrier.made->Get<TrailRenderer>()->DrawnMesh(), nullptr);
    const auto& vertices = Seen(*carrier.made->Get<ParticleSystem>()).vertices;
    // 1000 a second for 0.1 seconds makes 100 particles of four vertices.
    EXPECT_EQ(vertices.size(), 400u);
    for (const Vector3& vertex : vertices) EXPECT_EQ(vertex.x, 100);
}

}  // namespace
}  // namespace engine
