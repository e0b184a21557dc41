/*
 * Checks the camera's conversions between world, screen and viewport, its view frustum, the choice
 * of the main camera and its aspect. The fixture sets a screen of 800 by 400 and a camera at a
 * height of 10 that looks along +z, and the tests compare results with points worked out from
 * that.
 */
#include "engine/graphics/camera.h"

#include <gmock/gmock.h>

#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

MATCHER_P(IsNear, point, "") {
    return distance(Vector3(arg), Vector3(point)) < 1e-3f;
}

class CameraTest : public testing::Test {
protected:
    CameraTest() {
        Screen::Get().SetResolution(800, 400);
        camera.GetTransform().SetPosition({0, 10, 0});
    }

    TestEngine engine;
    Camera& camera = SceneObject::Create("Eye").Add<Camera>();
};

TEST_F(CameraTest, TurnsWorldPointsIntoScreenPointsAndBack) {
    for (bool orthographic : {false, true}) {
        camera.orthographic = orthographic;
        // Straight ahead is the middle of the screen, and z is the distance in front of the
        // camera.
        EXPECT_THAT(camera.WorldToScreen({0, 10, 20}), IsNear(Vector3(400, 200, 20)));
        for (Vector3 point : {Vector3(3, 12, 15), {-2, 9, 2}, {1, 10, 500}}) {
            EXPECT_THAT(camera.ScreenToWorld(camera.WorldToScreen(point)), IsNear(point));
            Ray ray = camera.ScreenRay(camera.WorldToScreen(point));
            // The dot product equals the distance only if the direction has length 1 and points
            // exactly at the point.
            EXPECT_NEAR(dot(ray.direction, point - ray.origin), distance(point, ray.origin), 1e-3f);
            EXPECT_NEAR(camera.WorldToViewport(ray.origin).z, camera.nearClipPlane, 1e-4f);
        }
    }
    EXPECT_GT(camera.WorldToScreen({1, 10, 20}).x, 400);
    EXPECT_GT(camera.WorldToScreen({0, 11, 20}).y, 200);
}

TEST_F(CameraTest, AnOverriddenViewStaysUntilItIsReset) {
    Matrix4 own = camera.WorldToCamera();
    Bounds box{{0, 10, 50}, {1, 1, 1}};
    EXPECT_TRUE(TestPlanes(camera.FrustumPlanes(), box));
    // Seen from z = 100, the box at 50 lies behind the camera.
    camera.SetWorldToCamera(ViewMatrix({0, 10, 100}, Quaternion(1, 0, 0, 0)));
    EXPECT_FALSE(TestPlanes(camera.FrustumPlanes(), box));
    camera.ResetWorldToCamera();
    EXPECT_EQ(camera.WorldToCamera(), own);
}

TEST_F(CameraTest, TheMainCameraIsTheOneThatRunsAndHasTheTag) {
    EXPECT_EQ(Camera::Main(), nullptr);
    camera.GetObject().SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), &camera);
    camera.SetEnabled(false);
    EXPECT_EQ(Camera::Main(), nullptr);
}

TEST_F(CameraTest, ItsPictureGivesTheAspect) {
    EXPECT_EQ(camera.Aspect(), 2);
    RenderTexture picture(64, 64);
    camera.targetTexture = &picture;
    EXPECT_EQ(camera.Aspect(), 1);
    // The middle is now that of the picture, 64 / 2, not of the screen.
    EXPECT_THAT(camera.WorldToScreen({0, 10, 5}), IsNear(Vector3(32, 32, 5)));
}

}  // namespace
}  // namespace engine
