/*
 * Checks that a shake moves only what the camera sees, not its transform, and that the view
 * returns exactly to rest when the shake ends, is cancelled or loses its object. The fixture
 * starts a shake, steps one frame and records the events in a string, so their order can be
 * compared. Shakes with speed 0 hold a steady offset, which makes strengths easy to measure.
 */
#include "framework/scene/camera_shake.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "engine/time.h"

namespace Framework {
namespace {

using engine::Camera;
using engine::SceneObject;

constexpr double FRAME = 0.01;

class CameraShakeTest : public testing::Test {
protected:
    // Away from the origin, a shake that moved or reset the transform would be noticed.
    CameraShakeTest() { camera.GetTransform().SetPosition({3, 4, 5}); }

    // The offset of the camera's view from its unshaken one.
    static base::Vector3 OffsetOf(const Camera& camera) {
        // The unshaken view is rebuilt from the transform. Multiplying the camera's view by its
        // inverse leaves only the shake, whose last column is the shift in the camera's space.
        base::Matrix4 rest = base::ViewMatrix(camera.GetTransform().Position(), camera.GetTransform().Rotation());
        return base::Vector3((camera.WorldToCamera() * base::Inverse(rest).value())[3]);
    }
    int FramesUntilRest(MBCameraShake& shake) {
        int frames = 0;
        for (; shake.IsShaking() && frames < 1000; ++frames) engine.Step(FRAME);
        return frames;
    }
    MBCameraShake& Begin(const ShakeSettings& settings = {}) {
        auto& shake = MBCameraShake::Begin(camera.GetObject(), 0, settings, [this] { calls += "done "; });
        // Handlers are added only after the shake was begun and still hear the start, because it
        // is announced in the following step.
        shake.cameraShakeStarted.Clear();
        shake.allCameraShakesCompleted.Clear();
        shake.cameraShakeStarted.Add([this] { calls += "started "; });
        shake.allCameraShakesCompleted.Add([this] { calls += "rest "; });
        engine.Step(FRAME);
        return shake;
    }

    engine::TestEngine engine;
    Camera& camera = SceneObject::Create("camera").Add<Camera>();
    std::string calls;
};

TEST_F(CameraShakeTest, FadesByCyclesAndLeavesTheCameraWhereItIs) {
    auto& shake = Begin();
    float highest[2] = {0, 0};
    int frames = 0;
    for (; shake.IsShaking(); ++frames) {
        base::Vector3 offset = OffsetOf(camera);
        EXPECT_NEAR(offset.x, 0, 1e-5);
        // Frames 0 to 13 belong to the first cycle and the rest to the second, so each gets a peak
        // of its own. The second peak is 80 percent of the first.
        float& cycle = highest[frames >= 14];
        cycle = std::max(cycle, std::abs(offset.y));
        engine.Step(FRAME);
    }
    EXPECT_EQ(frames, 27) << "two cycles of 0.126 s, each ended by the frame that finds it over";
    EXPECT_NEAR(highest[0], 0.1f, 0.002f);
    EXPECT_NEAR(highest[1], 0.08f, 0.002f);
    EXPECT_EQ(camera.GetTransform().Position(), base::Vector3(3, 4, 5));
    EXPECT_EQ(OffsetOf(camera), base::Vector3(0));
    EXPECT_EQ(calls, "started rest done ");
}

TEST_F(CameraShakeTest, SeveralShakesMakeTheirMean) {
    auto& shake = Begin({.distance = 1, .speed = 0});
    const float alone = OffsetOf(camera).y;
    // Only the size is checked, as the direction may be up or down.
    EXPECT_NEAR(std::abs(alone), 1, 1e-5);
    bool completed = false;
    shake.DoShake({.numberOfShakes = 1, .distance = 0}, [&] { completed = true; });
    engine.Step(FRAME);
    // The added shake has distance 0, so the mean is (1 + 0) / 2.
    EXPECT_NEAR(std::abs(OffsetOf(camera).y), 0.5f, 1e-5);
    // These 0.2 s outlast the single cycle of the second shake. The first then has its full effect
    // again.
    for (int i = 0; i < 20; ++i) engine.Step(FRAME);
    EXPECT_TRUE(completed);
    EXPECT_NEAR(OffsetOf(camera).y, alone, 1e-5);
    EXPECT_TRUE(shake.IsShaking());
}

TEST_F(CameraShakeTest, TurnsAndFollowsTheGamesTime) {
    engine::Time::SetScale(0.5f);
    Begin({.rotationAmount = {0, 0, 10}, .distance = 0, .speed = 0, .ignoreTimeScale = false});
    base::Vector3 up = base::TransformDirection(camera.WorldToCamera(), base::UP);
    // At half the time scale, a shake that doesn't ignore it turns by 10 * 0.5 = 5 degrees.
    EXPECT_NEAR(base::Angle(up, base::UP), 5, 0.01f);
}

TEST_F(CameraShakeTest, CancelsAtOnceOrByAndBy) {
    auto& shake = Begin({.distance = 1, .speed = 0});
    shake.DoCancelShake();
    EXPECT_FALSE(shake.IsShaking());
    EXPECT_EQ(OffsetOf(camera), base::Vector3(0));

    shake.DoShake();
    shake.DoCancelShake(0.1f);
    EXPECT_TRUE(shake.IsShaking() && shake.IsCancelling());
    float before = std::abs(OffsetOf(camera).y);
    // Nine frames make 0.09 s, just short of the 0.1 s fade, so the offset must still shrink in
    // each of them. Two more frames pass the end even with rounding.
    for (int i = 0; i < 9; ++i) {
        engine.Step(FRAME);
        EXPECT_LT(std::abs(OffsetOf(camera).y), before);
        before = std::abs(OffsetOf(camera).y);
    }
    for (int i = 0; i < 2; ++i) engine.Step(FRAME);
    EXPECT_FALSE(shake.IsShaking() || shake.IsCancelling());
    EXPECT_EQ(OffsetOf(camera), base::Vector3(0));
    // Cancelled shakes report neither rest nor completion.
    EXPECT_EQ(calls, "started started ");
}

TEST_F(CameraShakeTest, AnInactiveObjectHandsTheViewBack) {
    auto& shake = MBCameraShake::Begin(SceneObject::Create("shaker"), 0, {.distance = 1, .speed = 0});
    shake.cameras = {&camera};
    engine.Step(FRAME);
    EXPECT_NE(OffsetOf(camera), base::Vector3(0));
    shake.GetObject().SetActive(false);
    // The view is restored by the deactivation itself, without waiting for a step.
    EXPECT_EQ(OffsetOf(camera), base::Vector3(0));
    EXPECT_FALSE(shake.IsShaking());
}

TEST_F(CameraShakeTest, MissingCamerasAreNoCrash) {
    base::LogCapture log;
    // With the only camera gone before the shake begins, none can be found and an error is logged.
    camera.GetObject().Destroy();
    auto& shake = MBCameraShake::Begin(SceneObject::Create("blind"), 0, {});
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Camera Shake: No cameras assigned in the inspector!"));
    auto& shortLived = SceneObject::Create("short").Add<Camera>();
    shake.cameras = {&shortLived};
    engine.Step(FRAME);
    EXPECT_TRUE(shake.IsShaking());
    shortLived.GetObject().Destroy();
    // Losing the last camera ends the shake in the next step.
    engine.Step(FRAME);
    EXPECT_FALSE(shake.IsShaking());
}

}  // namespace
}  // namespace Framework
