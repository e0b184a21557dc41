/*
 * Checks the camera's own movements first, then the actions that move it over time, and last the
 * order in which the manager runs actions. Run registers an action with the manager and also gives
 * it to the camera. Frame then advances the engine's time and updates the actions, so positions
 * can be worked out from the seconds given. Expected places are compared with a small tolerance.
 */
#include <gmock/gmock.h>

#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "scene/camera/camera_action.h"

namespace Client::CameraAction {
namespace {

using namespace base;
using testing::ElementsAre;

MATCHER_P3(IsAt, x, y, z, "") {
    *result_listener << arg.x << " " << arg.y << " " << arg.z;
    return distance(Vector3(arg), Vector3(x, y, z)) < 0.001f;
}

class CameraTest : public testing::Test {
protected:
    Vector3 Position() { return camera->Tran()->Position(); }
    Vector3 Forward() { return camera->Tran()->Forward(); }
    template <class T, class... Args>
    std::shared_ptr<T> Run(Args&&... args) {
        auto action = std::make_shared<T>(std::forward<Args>(args)...);
        EXPECT_TRUE(actions.AddAction(action));
        // An action that works at once, such as ActionMoveImmediately, needs only this call. The
        // ones that take time go on in actions.Update.
        camera->DoAction(action);
        return action;
    }
    void Frame(double seconds) {
        // Time moves on before the actions look at it: after Frame(0.5), a lerp of one second
        // stands at its middle.
        engine.Step(seconds);
        actions.Update();
    }

    // Declared before the camera, so it is built first and destroyed last. The camera's object
    // lives in it.
    engine::TestEngine engine;
    std::shared_ptr<XCamera> camera =
        std::make_shared<XCamera>(engine::SceneObject::Create("eye").Add<engine::Camera>());
    ActionMngr actions;
};

TEST_F(CameraTest, MovesKeepALockAndTurnsDropIt) {
    camera->MoveTo(0, 0, -5, false);
    camera->LookAt({0, 0, 0}, true);
    // The camera goes from (0, 0, -5) to (5, 0, 0) and turns to keep facing the origin, hence (-1,
    // 0, 0).
    camera->Move({5, 0, 5}, false);
    EXPECT_THAT(Forward(), IsAt(-1, 0, 0));
    camera->MoveBySelfAxes({0, 0, 1});
    EXPECT_THAT(Position(), IsAt(4, 0, 0));
    // Turning by hand ends the lock. If it still held, the move to (0, 0, 5) would leave the
    // camera facing (0, 0, -1) instead of (1, 0, 0).
    camera->RotateTo(Vector3(0, 90, 0), false);
    camera->MoveTo(0, 0, 5, false);
    EXPECT_THAT(Forward(), IsAt(1, 0, 0));
    camera->Rotate(Vector3(0, 90, 0), true);
    EXPECT_THAT(Forward(), IsAt(0, 0, -1));
    // Without a rotation the camera keeps the one it has.
    camera->SetTransform(Vector3(1, 2, 3), std::nullopt, false);
    EXPECT_THAT(Forward(), IsAt(0, 0, -1));
}

TEST_F(CameraTest, GoesRoundAPoint) {
    struct Case {
        Vector2 by;
        Vector3 place;
    };
    // In each step the first number is the pitch and the second the yaw. A pitch of 30 at distance
    // 5 gives 5 * cos 30 = 4.330127 and 5 * sin 30 = 2.5. The second centre shows that the result
    // depends only on the offset from it.
    for (const Vector3& center : {Vector3(0, 0, 0), Vector3(10, 20, 30)})
        for (auto [by, place] :
             {Case{{0, 90}, {0, 0, -5}}, Case{{30, 0}, {4.330127f, 2.5f, 0}}, Case{{30, 90}, {0, 2.5f, -4.330127f}}}) {
            camera->MoveTo(center + Vector3(5, 0, 0), false);
            camera->LookAt(center, true);
            camera->RotateAround(by, center);
            EXPECT_THAT(Position() - center, IsAt(place.x, place.y, place.z));
            EXPECT_NEAR(dot(Forward(), Normalized(center - Position())), 1, 0.0001f);
        }
}

TEST_F(CameraTest, ActionsMoveIt) {
    int finished = 0;
    auto lerp = Run<ActionMoveLerp>(Vector3(10, 0, 0), Vector3(0, 90, 0), 1.0f);
    lerp->OnFinish.Add([&] { ++finished; });
    Frame(0.5);
    EXPECT_THAT(Position(), IsAt(5, 0, 0));
    EXPECT_NEAR(camera->Tran()->Euler().y, 45, 0.01f);
    Frame(0.5);
    EXPECT_THAT(Position(), IsAt(10, 0, 0));
    EXPECT_EQ(finished, 1);
    // The lerp has already finished, so stopping it must not report the end again.
    lerp->Stop();
    EXPECT_EQ(finished, 1);

    camera->DoAction(std::make_shared<ActionMoveImmediately>(true, Vector3(1, 1, 1), false, Vector3(0)));
    EXPECT_THAT(Position(), IsAt(1, 1, 1));

    // The speed grows by 4 each second up to 6. The first second moves the camera by 4, from z 1
    // to 5. The next would allow 6, but only 4 are left, so it stops at 9.
    auto faster = Run<ActionAcceleratedSpeedMovement>(Vector3(1, 1, 9), 0.0f, 6.0f, 4.0f);
    Frame(1);
    EXPECT_THAT(Position(), IsAt(1, 1, 5));
    Frame(1);
    EXPECT_TRUE(faster->IsFinished() && faster->CurrentSpeed() == 6);
    EXPECT_THAT(Position(), IsAt(1, 1, 9));

    engine::SceneObject& hero = engine::SceneObject::Create("hero");
    Run<ActionFollowTarget>(hero.GetTransform(), Vector3(0, 0, -3));
    hero.GetTransform().SetPosition({2, 0, 0});
    Frame(0.1);
    EXPECT_THAT(Position(), IsAt(2, 0, -3));
    // Otherwise the action would pull the camera back to the hero in the next frame.
    actions.RemoveAction<ActionFollowTarget>();

    // The camera keeps a height that differs by less than 4 from the wanted height of 10.
    camera->MoveTo(0, 12, 0, false);
    Run<ActionHeightAdjustByTerrain>(10.0f, 4.0f);
    EXPECT_THAT(Position(), IsAt(0, 12, 0));
    camera->MoveTo(0, 20, 0, false);
    // At 20 the difference is 10, so the action steps in, but it lowers the camera by only 1 in
    // this frame instead of jumping.
    Frame(0.1);
    EXPECT_THAT(Position(), IsAt(0, 19, 0));
}

class Noted final : public CameraActionBase {
public:
    Noted(std::vector<int>& notes, int number, int priority, ActionExcuteType type = ActionExcuteType::Multi)
        : CameraActionBase(type, priority), notes_(notes), number_(number) {}
    void Update() override { notes_.push_back(number_); }

private:
    std::vector<int>& notes_;
    int number_;
};

TEST_F(CameraTest, ActionsQueueByPriority) {
    std::vector<int> notes;
    std::vector<std::shared_ptr<Noted>> all;
    int stopped = 0;
    // The numbers follow the order of adding: 0, 1, 2. VeryFirst puts 2 in front, and the two with
    // equal priority keep their order.
    for (int priority : {First, First, VeryFirst}) {
        all.push_back(std::make_shared<Noted>(notes, int(all.size()), priority));
        all.back()->OnFinish.Add([&] { ++stopped; });
        actions.AddAction(all.back());
    }
    actions.Update();
    EXPECT_THAT(notes, ElementsAre(2, 0, 1));
    // Removing an action also reports its end. Dispose does this for the other two, and a second
    // Dispose finds none left.
    actions.RemoveAction(all[0]);
    EXPECT_EQ(stopped, 1);
    actions.Dispose();
    actions.Dispose();
    EXPECT_EQ(stopped, 3);

    ActionMngr others;
    auto single = [&] { return std::make_shared<Noted>(notes, 0, First, ActionExcuteType::Single); };
    EXPECT_TRUE(others.AddAction(single()));
    // A Single action keeps out another of its class until it is removed, while the Multi ones
    // above could stand side by side.
    EXPECT_FALSE(others.AddAction(single()));
    others.RemoveAction<Noted>();
    EXPECT_TRUE(others.AddAction(single()));
}

}  // namespace
}  // namespace Client::CameraAction
