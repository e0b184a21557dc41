/*
 * Checks which quadtree leaves are reported as entering and leaving the main camera's view.
 * Handlers registered by the fixture count the messages, and Frame() runs one LateUpdate by hand
 * and returns both counts. SetVisible(false) and Fini report outside a frame, so the counts are
 * reset by hand where these are checked.
 */
#include "framework/scene/scene_manager.h"

#include <gtest/gtest.h>

#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace Framework {
namespace {

using engine::SceneObject;

class SceneManagerTest : public testing::Test {
protected:
    SceneManagerTest() {
        manager.Init();
        manager.Messager()->Register<SceneNodeVisible>([this](Message&) { ++came; });
        manager.Messager()->Register<SceneNodeInvisible>([this](Message&) { ++went; });
        camera.GetObject().SetTag("MainCamera");
        camera.orthographic = true;
        // The view is 8 wide and covers 96.5 to 104.5 along x and z. Leaves lie 2 apart with boxes
        // from x - 1 to x + 2, so those at 96, 98, 100, 102 and 104 are touched, which makes 5 * 5
        // = 25.
        camera.orthographicSize = 4;
        camera.SetAspect(1);
        camera.GetTransform().SetPosition({100.5f, 50, 100.5f});
        camera.GetTransform().SetEuler({90, 0, 0});
    }
    // Runs a frame. Returns how many leaves of the scene's quadtree were reported to enter the view, and how many to
    // leave it.
    std::pair<int, int> Frame() {
        came = went = 0;
        manager.LateUpdate();
        return {came, went};
    }
    using News = std::pair<int, int>;

    // Declared first, because members are built in this order and the camera below needs a running
    // engine.
    engine::TestEngine engine;
    engine::Camera& camera = SceneObject::Create("camera").Add<engine::Camera>();
    SceneManager& manager = SceneManager::Instance();
    int came = 0, went = 0;
};

TEST_F(SceneManagerTest, FollowsTheMainCameraWhileItIsAskedTo) {
    manager.Defered(false);
    EXPECT_EQ(Frame(), News(0, 0));
    manager.SetVisible(true);
    EXPECT_EQ(Frame(), News(25, 0));

    // Two units are one leaf, so a row of 5 leaves goes and another comes, but only once the
    // freeze is over.
    camera.GetTransform().SetPosition({102.5f, 50, 100.5f});
    manager.Freeze(true);
    EXPECT_EQ(Frame(), News(0, 0));
    manager.Freeze(false);
    EXPECT_EQ(Frame(), News(5, 5));

    came = went = 0;
    manager.SetVisible(false);
    EXPECT_EQ(went, 25);
    manager.SetVisible(false);
    EXPECT_EQ(went, 25);
    EXPECT_EQ(Frame(), News(0, 0));
}

TEST_F(SceneManagerTest, DeferredNewsGoOnWithoutACamera) {
    manager.SetVisible(true);
    // Without Defered(false) only one of the 25 arrivals is told per frame, and the rest wait.
    EXPECT_EQ(Frame(), News(1, 0));
    camera.GetObject().Destroy();
    EXPECT_EQ(Frame(), News(1, 0));
    came = went = 0;
    manager.Fini();
    EXPECT_EQ(News(came, went), News(0, 2)) << "only those that somebody had heard of";
    EXPECT_EQ(manager.Messager(), nullptr);
    EXPECT_EQ(Frame(), News(0, 0));
}

TEST_F(SceneManagerTest, AListenerMayEndIt) {
    // Fini runs while messages are still being delivered, so the frame must get over the loss of
    // its viewer.
    manager.Messager()->Register<SceneNodeVisible>([this](Message&) { manager.Fini(); });
    manager.Defered(false);
    manager.SetVisible(true);
    Frame();
    EXPECT_EQ(manager.Viewer(), nullptr);
    EXPECT_EQ(Frame(), News(0, 0));
}

}  // namespace
}  // namespace Framework
