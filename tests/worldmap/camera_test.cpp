// The map's camera, driven by touches and by what scripts call, frame by frame.
#include "worldmap/camera/world_map_camera.h"

#include <gmock/gmock.h>

#include "core/quality_manager.h"
#include "core/world_picture.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"
#include "worldmap/camera/move_states.h"
#include "worldmap/camera/screen_direction_hint.h"
#include "worldmap/data/utility.h"
#include "worldmap/scene/events.h"

namespace Client {
namespace {

using namespace base;
using engine::SceneObject;
using testing::ElementsAre;

// Gives each test a main camera, a zoom target and a WorldMapCamera that joins them. The screen is
// 1000 by 500, so a touch at (500, 250) is in its middle.
class WorldMapCameraTest : public engine::AssetTest {
protected:
    WorldMapCameraTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        engine::Screen::Get().SetResolution(1000, 500);
        // The tagged camera has to exist before Init, which throws when it finds no main camera.
        SceneObject& object = SceneObject::Create("MainCamera");
        object.SetTag("MainCamera");
        eye = &object.Add<engine::Camera>();
        Input::InputManager::Instance().Init();
        zooming = &MakeTarget();
        camera->Init(*zooming);
    }
    // At a zoom value of 1, the camera stands 20 above the target and 20 behind it.
    static WorldMapCameraZooming& MakeTarget() {
        auto& made = SceneObject::Create("Target").Add<WorldMapCameraZooming>();
        // Both curves are straight and start at 0, so height and distance are simply 20 times the
        // zoom value, and the camera looks down at 45 degrees.
        made.yCurve = Curve::Linear(0, 0, 1, 20);
        made.zCurve = Curve::Linear(0, 0, 1, -20);
        made.dampCurve = Curve::Constant(5);
        return made;
    }

    Vector3 Target() { return zooming->GetTransform().Position(); }
    float Zoom() { return camera->CameraValue(); }
    void Frame(double seconds = 0.1) { engine.Step(seconds); }
    // Leaves the finger on the screen; Release lifts it. The frames are short, so the finger
    // counts as fast: 100 pixels in 0.02 seconds.
    void Drag(const Vector2& from, const Vector2& to) {
        engine::Input::BeginTouch(1, from);
        Frame(0.02);
        engine::Input::MoveTouch(1, to);
        Frame(0.02);
    }
    void Release() {
        engine::Input::EndTouch(1);
        Frame(0.02);
    }
    // The first finger stays in the middle while the second one moves. The frames take no time, so
    // nothing that runs by the clock, such as springing back, mixes with the pinch. The fingers
    // stay down until EndPinch.
    void Pinch(float before, float after) {
        engine::Input::BeginTouch(1, {500, 250});
        engine::Input::BeginTouch(2, {500 + before, 250});
        Frame(0);
        engine::Input::MoveTouch(2, {500 + after, 250});
        Frame(0);
    }
    void EndPinch() {
        engine::Input::EndTouch(1);
        engine::Input::EndTouch(2);
        Frame(0);
    }

    engine::Camera* eye;
    WorldMapCameraZooming* zooming;
    // Tests replace this pointer to get a second camera. Dropping it doesn't end the old camera,
    // which lives on until Dispose.
    std::shared_ptr<WorldMapCamera> camera = std::make_shared<WorldMapCamera>();
};

MATCHER_P(Near, point, "") {
    return distance(Vector3(arg), Vector3(point)) < 0.01f;
}

TEST_F(WorldMapCameraTest, StandsWhereItsZoomPutsIt) {
    EXPECT_FLOAT_EQ(Zoom(), 0.6f);
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vector3(0, 12, -12)));
    EXPECT_THAT(eye->GetTransform().Euler(), Near(Vector3(45, 0, 0)));
    camera->MoveTo(3, 4);
    // MoveTo works at once, without a frame. The camera stands 12 behind the target: z = 4 - 12 =
    // -8.
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vector3(3, 12, -8)));
    camera->ToNewBieValue();
    // The zoom value is now 0.5, so the height is 10 and z is 4 - 10 = -6.
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vector3(3, 10, -6)));

    // A new camera starts with the zoom value of the last one.
    camera->Dispose();
    EXPECT_FALSE(WorldMapCameraTools::GetInstance());
    auto next = std::make_shared<WorldMapCamera>();
    next->Init(MakeTarget());
    EXPECT_FLOAT_EQ(next->CameraValue(), 0.5f);

    // Without instancing, Init doesn't take over the last zoom value: it was set to 0, yet the
    // camera starts at 0.5.
    engine::GraphicsInfo::Get().supportsInstancing = false;
    WorldMapCameraZooming::SetCurValue(0);
    next->Init(MakeTarget());
    EXPECT_FLOAT_EQ(next->CameraValue(), 0.5f);
}

TEST_F(WorldMapCameraTest, TheGroundStaysUnderTheFingerAndGlidesOn) {
    // The point on the ground under the middle of the screen. After the drag it must lie under the
    // finger's new place.
    const Vector3 held = *zooming->ScreenPtToWorldPt({500, 250});
    Drag({500, 250}, {600, 300});
    EXPECT_THAT(*zooming->ScreenPtToWorldPt({600, 300}), Near(held));
    const Vector3 left = Target();
    // The ground follows the finger to the right and up, so the target goes the other way.
    EXPECT_TRUE(left.x < 0 && left.z < 0);
    Release();
    Frame();
    const Vector3 glided = Target();
    // The drag covered `left.x` in 0.02 seconds. A glide of that speed goes more than as far again
    // in the 0.12 seconds since the release.
    EXPECT_LT(glided.x, 2 * left.x) << "as fast as the finger was";
    // Ten seconds are enough for the glide to die down. One more frame must then change nothing.
    for (int i = 0; i < 100; ++i) Frame();
    const Vector3 rest = Target();
    Frame();
    EXPECT_THAT(Target(), Near(rest));

    // Without the motion buffer the target stays where the finger left it.
    zooming->hasMotionBuffer = false;
    Drag({500, 250}, {400, 250});
    const Vector3 end = Target();
    Release();
    Frame();
    EXPECT_THAT(Target(), Near(end));
    // A second finger stops a drag. When both have left, taps count again.
    Drag({500, 250}, {480, 250});
    engine::Input::BeginTouch(2, {100, 100});
    Frame();
    const Vector3 stopped = Target();
    // The first finger moves on, but the drag has ended and must not resume while both are down.
    engine::Input::MoveTouch(1, {300, 250});
    Frame();
    EXPECT_THAT(Target(), Near(stopped));
    engine::Input::EndTouch(1);
    engine::Input::EndTouch(2);
    Frame();
    int picked = 0;
    Worldmap::Event::SetPickupCallback([&](const Ray& ray) {
        ++picked;
        // Follows the ray down to height 0. From a height of 12 with direction (0, -1, 1), the
        // factor is 12 and the point lies 12 ahead, which is the target for a tap in the middle.
        EXPECT_THAT(ray.At(-ray.origin.y / ray.direction.y), Near(Target()));
    });
    engine::Input::BeginTouch(1, {500, 250});
    Frame();
    Release();
    EXPECT_EQ(picked, 1);
    // The callback refers to `picked`, which ends with this test, so it must not stay registered.
    Worldmap::Event::SetPickupCallback(nullptr);
}

TEST_F(WorldMapCameraTest, PinchesSpringBack) {
    int wantsMore = 0;
    camera->SetOnValueMaxCallback([&] { ++wantsMore; });
    struct Case {
        float by, zoom, afterwards;
    };
    // `by` is in pixels; fingers that move apart make the zoom value smaller.
    for (auto [by, zoom, afterwards] :
         {Case{-100, 0.8f, 0.8f}, Case{-200, 1, 0.96f}, Case{400, 0.16f, 0.16f}, Case{200, 0, 0.04f}}) {
        SCOPED_TRACE(by);
        // The starting distance leaves room for the change and keeps the second finger on the
        // screen: at most 500 + 420 = 920 of 1000 pixels.
        Pinch(by > 0 ? 20 : 420, (by > 0 ? 20 : 420) + by);
        EXPECT_NEAR(Zoom(), zoom, 0.001f);
        Frame();
        EXPECT_NEAR(Zoom(), zoom, 0.001f) << "the fingers are still there";
        EndPinch();
        Frame();
        EXPECT_NEAR(Zoom(), afterwards, 0.001f);
        EXPECT_NEAR(eye->GetTransform().Position().y, afterwards * 20, 0.01f);
    }
    // One of the pinches reached the maximum. Staying there for another frame must not call back
    // again.
    EXPECT_EQ(wantsMore, 1);
    for (int i = 0; i < 100; ++i) Frame();
    // The value comes to rest exactly on the lower limit and doesn't swing past it.
    EXPECT_EQ(Zoom(), 0.1f);

    // With useFinger, a pinch is measured in inches. How far an inch zooms depends on the current zoom value.
    EXPECT_EQ(zooming->dpi, QualityManager::Instance().GetDPI());
    zooming->dpi = 100;
    zooming->useFinger = true;
    zooming->deltaFactorFingerCurve = Curve::Linear(0, -1, 1, -3);
    WorldMapCameraZooming::SetCurValue(0.5f);
    Pinch(100, 150);
    // 50 pixels at 100 dpi are half an inch. With the curve read as inches per unit of zoom, 1 +
    // 2z at value z, the sum z + z² falls from 0.75 by 0.5 to 0.25, which gives z = 0.207. The
    // factor of the starting value alone would give 0.25.
    EXPECT_NEAR(Zoom(), 0.207f, 0.005f);
}

TEST_F(WorldMapCameraTest, MovesAsScriptsAsk) {
    std::vector<std::string> done;
    auto tell = [&](const char* name) { return [&done, name] { done.push_back(name); }; };
    camera->MoveAnim(10, 0, 1, tell("anim"));
    Frame(0.5);
    EXPECT_THAT(Target(), Near(Vector3(5, 0, 0)));
    // The running move ends where it is, at x = 5, and its callback is called before MoveAnim
    // returns. The new one has no duration and arrives with the next frame.
    camera->MoveAnim(5, 8, 0, tell("at once"));
    EXPECT_THAT(done, ElementsAre("anim")) << "another move ends it";
    Frame();
    EXPECT_THAT(Target(), Near(Vector3(5, 0, 8)));
    Frame();
    EXPECT_THAT(std::exchange(done, {}), ElementsAre("anim", "at once"));

    camera->MoveTo(0, 0);
    // Starts from rest with an acceleration of 20: 0.5 * 20 * 0.5² = 2.5 after half a second, and
    // 10 after a whole one.
    camera->MoveAnimTo(0, 10, 0, 20, 10, tell("faster"));
    Frame(0.5);
    EXPECT_THAT(Target(), Near(Vector3(0, 0, 2.5f)));
    Frame(0.5);
    EXPECT_THAT(Target(), Near(Vector3(0, 0, 10)));
    EXPECT_THAT(std::exchange(done, {}), ElementsAre("faster"));

    // A drag ends a move, too.
    camera->MoveAnim(100, 0, 10, tell("stopped"));
    Drag({500, 250}, {510, 250});
    EXPECT_THAT(done, ElementsAre("stopped"));
}

TEST_F(WorldMapCameraTest, WhatHearsOfAMovesEndMayDoAnything) {
    std::vector<std::string> done;
    // The callback starts another move while the drag is still ending the first one. The finger
    // has to end that one too, or it would pull the map away from under it.
    camera->MoveAnim(100, 0, 10, [&] {
        done.push_back("first");
        camera->MoveAnim(0, 100, 10, [&] { done.push_back("second"); });
    });
    Drag({500, 250}, {510, 250});
    Release();
    EXPECT_THAT(done, ElementsAre("first", "second"));

    // This move starts itself again whenever it ends. MoveTo must not keep ending moves forever,
    // and its own place has to win.
    std::function<void()> goOn = [&] { camera->MoveAnim(0, 100, 10, goOn); };
    goOn();
    camera->MoveTo(2, 3);
    EXPECT_THAT(Target(), Near(Vector3(2, 0, 3)));

    int picked = 0;
    Worldmap::Event::SetPickupCallback([&](const Ray&) { ++picked; });
    // An exception from a callback must not get in the way of the touch that ended the move: the
    // tap still picks something.
    camera->MoveAnim(100, 0, 10, [] { throw std::runtime_error("the script has a fault"); });
    engine::Input::BeginTouch(1, {500, 250});
    Frame();
    Release();
    EXPECT_EQ(picked, 1);
    Worldmap::Event::SetPickupCallback(nullptr);

    const Vector3 elsewhere(100, 50, 0);
    for (bool isDragged : {true, false}) {
        // The callback disposes of the camera in the middle of the call that ended the move. What
        // remains of that call must not touch the main camera, which now stands elsewhere.
        camera->MoveAnim(100, 0, 10, [&] {
            camera->Dispose();
            eye->GetTransform().SetPosition(elsewhere);
        });
        isDragged ? Drag({500, 250}, {510, 250}) : camera->MoveTo(1, 1);
        EXPECT_EQ(eye->GetTransform().Position(), elsewhere);
        Release();
        // The old camera is disposed of, so the next round and the fixture need a new one with its
        // own target.
        camera = std::make_shared<WorldMapCamera>();
        camera->Init(*(zooming = &MakeTarget()));
    }
}

TEST_F(WorldMapCameraTest, FeaturesSomethingAndGoesBack) {
    camera->MoveTo(2, 3);
    camera->Feature();
    Frame();
    // The way from 0.6 to 0.2 isn't done in one frame: the first one covers 0.16 of the 0.4.
    EXPECT_NEAR(Zoom(), 0.44f, 0.001f);
    camera->Feature({50, 0, 50}, {0.5f, 0.5f, 0});  // ignored, because the first Feature still runs
    for (int i = 0; i < 50; ++i) Frame();
    EXPECT_NEAR(Zoom(), 0.2f, 0.001f);
    // Had the second Feature been obeyed, the target would be near (50, 0, 50).
    EXPECT_LT(distance(Target(), Vector3(2, 0, 3)), 3);
    camera->UnFeature();
    Frame();
    EXPECT_LT(Zoom(), 0.6f);
    // The return is still under way. A touch completes the zoom at once instead of fighting with
    // it.
    Drag({500, 250}, {510, 250});
    EXPECT_FLOAT_EQ(Zoom(), 0.6f) << "a finger doesn't wait";
}

TEST_F(WorldMapCameraTest, APanelThatIsOpenedAgainGivesTheOldPlaceBack) {
    camera->MoveTo(2, 3);
    // The second Feature begins while the camera is still returning. It must keep the place
    // remembered before the first one, or the camera would end up somewhere along the way.
    for (int i = 0; i < 2; ++i) {
        camera->Feature({50, 0, 50}, {0.5f, 0.5f, 0});
        for (int frame = 0; frame < 10; ++frame) Frame();
        camera->UnFeature();
        Frame();  // the camera is still on its way back
    }
    for (int i = 0; i < 50; ++i) Frame();
    EXPECT_THAT(Target(), Near(Vector3(2, 0, 3)));
    EXPECT_NEAR(Zoom(), 0.6f, 0.001f);

    camera->ToNewBieValue();
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_FLOAT_EQ(Zoom(), 0.5f);
    // A place remembered from the earlier Feature would bring 0.6 back here.
    camera->UnFeature();
    Frame();
    EXPECT_FLOAT_EQ(Zoom(), 0.5f) << "there is nothing to return from";
}

TEST_F(WorldMapCameraTest, LivesUntilItIsDisposedOf) {
    std::weak_ptr<WorldMapCamera> held = camera;
    // The test's own pointer is gone, but the camera still follows the finger, and GetInstance
    // still finds it.
    camera = nullptr;
    Drag({500, 250}, {600, 250});
    EXPECT_NE(Target(), Vector3(0));
    camera = WorldMapCameraTools::GetInstance();
    ASSERT_TRUE(camera);
    // Coordinates that aren't finite must not reach a transform, because positions computed from
    // them later would be spoilt too.
    camera->MoveAnim(std::nanf(""), 0, 0.1f);
    camera->MoveTo(1, std::numeric_limits<float>::infinity());
    Frame();
    // One NaN or infinity in either number would show in the sum.
    EXPECT_TRUE(std::isfinite(Target().x + eye->GetTransform().Position().x));
    camera->Dispose();
    camera = nullptr;
    // After Dispose nothing else may hold the camera, so the test's pointer was the last.
    EXPECT_TRUE(held.expired());
}

TEST_F(WorldMapCameraTest, BringsACellNearerToTheMiddle) {
    eye->ResetAspect();
    // Starts from the same place for each cell and returns how far the target has moved half a
    // second later.
    auto look = [&](const Point& cell) {
        camera->MoveTo(30, 30);
        camera->FixScreenView(cell.index());
        for (int i = 0; i < 5; ++i) Frame();
        return Target() - Vector3(30, 0, 30);
    };
    EXPECT_THAT(look(Worldmap::Utility::GetCellPoint({31, 0, 30})), Near(Vector3(0)));
    const Point right = Worldmap::Utility::GetCellPoint({44, 0, 30});
    // Taken from the cell's own position, so the expected move doesn't depend on where exactly the
    // cell lies.
    const Vector3 way = Worldmap::Utility::GetCellPosition(right) - Vector3(30, 0, 30);
    // The camera goes just part of the way: half of it in x and seven tenths in z. The near cell
    // above moved nothing.
    EXPECT_THAT(look(right), Near(Vector3(way.x * 0.5f, 0, way.z * 0.7f)));
}

TEST_F(WorldMapCameraTest, IsSwitchedOff) {
    eye->cullingMask = 6;
    camera->SetEnable(false);
    // Switched off twice. The second time, the mask is already 0, and that must not replace the 6
    // that has to come back.
    WorldMapCameraTools::SetEnable(false);
    EXPECT_TRUE(eye->cullingMask == 0 && !WorldMapCameraTools::GetEnable());
    Drag({500, 250}, {600, 250});
    Release();
    EXPECT_EQ(Target(), Vector3(0));
    camera->SetEnable(true);
    camera->SetEnable(true);
    EXPECT_EQ(eye->cullingMask, 6);
    // The picture stays hidden as long as one of the two holds lives, in whatever order they are
    // dropped.
    auto page = WorldPicture::Instance().Hide(), cutscene = WorldPicture::Instance().Hide();
    page.reset();
    EXPECT_TRUE(eye->cullingMask == 0 && !WorldMapCameraTools::GetEnable());
    cutscene.reset();
    EXPECT_TRUE(eye->cullingMask == 6 && WorldMapCameraTools::GetEnable());

    RuntimeCameraData& switches = NetDataManager::Instance().RuntimeCameraDt;
    // Turns off pinching alone; the drags below depend on the finger lock instead.
    switches.WorldCameraPinchEnable = false;
    Pinch(100, 200);
    EndPinch();
    EXPECT_FLOAT_EQ(Zoom(), 0.6f);
    camera->LockFinger(true);
    Drag({500, 250}, {600, 250});
    Release();
    EXPECT_EQ(Target(), Vector3(0));
    camera->LockFinger(false);
    Drag({500, 250}, {600, 250});
    EXPECT_NE(Target(), Vector3(0));

    camera->SetEnable(false);
    // Dispose gives the mask back even though the camera is switched off. Otherwise the main
    // camera would go on drawing nothing.
    camera->Dispose();
    EXPECT_TRUE(eye->cullingMask == 6 && !WorldMapCameraTools::GetEnable());
}

// A gesture may begin while the camera follows the fingers, and end while it ignores them.
TEST_F(WorldMapCameraTest, FollowsFingersAgainAfterItWasHiddenFromThem) {
    int picked = 0;
    Worldmap::Event::SetPickupCallback([&](const Ray&) { ++picked; });
    WorldPicture::Hold hold;
    auto& switches = NetDataManager::Instance().RuntimeCameraDt;
    struct Case {
        const char* name;
        std::function<void(bool isAway)> change;
    };
    for (auto& [name, change] :
         {Case{"a page", [&](bool is) { hold = is ? WorldPicture::Instance().Hide() : nullptr; }},
          Case{"a battle", [&](bool is) { hold = is ? WorldPicture::Instance().TakeCamera() : nullptr; }},
          Case{"a script", [&](bool is) { switches.WorldCameraInputEnable = !is; }}}) {
        SCOPED_TRACE(name);
        Drag({500, 250}, {600, 250});
        // The finger is lifted while the camera isn't listening, and later both fingers of the
        // pinch are too. A camera that still counted them would take the next tap for part of an
        // older gesture.
        change(true);
        Release();
        change(false);
        Pinch(100, 150);
        change(true);
        EndPinch();
        change(false);

        picked = 0;
        engine::Input::BeginTouch(1, {500, 250});
        Frame();
        Release();
        EXPECT_EQ(picked, 1);
        // Beyond the upper limit, the value springs back just when no pinch is thought to be going
        // on, so this shows that the pinch was forgotten.
        WorldMapCameraZooming::SetCurValue(1);
        Frame();
        EXPECT_LT(Zoom(), 1) << "it springs back";
        const Vector3 before = Target();
        Drag({500, 250}, {600, 250});
        EXPECT_NE(Target(), before);
        Release();
    }
    Worldmap::Event::SetPickupCallback(nullptr);
}

TEST_F(WorldMapCameraTest, StaysAwayFromTheCameraWhileSomebodyHasTakenIt) {
    camera->MoveTo(2, 3);
    const Vector3 home = eye->GetTransform().Position();
    const Vector3 battle(100, 50, 0);
    // From here until the hold is dropped, neither fingers, frames nor MoveTo may move the main
    // camera.
    auto taken = WorldPicture::Instance().TakeCamera();
    eye->GetTransform().SetPosition(battle);
    Drag({500, 250}, {600, 250});
    Release();
    Pinch(100, 300);
    EndPinch();
    for (int i = 0; i < 10; ++i) Frame();
    // The same place as before, so `home` remains the place to return to.
    camera->MoveTo(2, 3);
    EXPECT_EQ(eye->GetTransform().Position(), battle);
    // Dropping the hold puts position and rotation back at once, without waiting for a frame.
    taken = nullptr;
    EXPECT_THAT(eye->GetTransform().Position(), Near(home));
    EXPECT_THAT(eye->GetTransform().Euler(), Near(Vector3(45, 0, 0)));
}

TEST_F(WorldMapCameraTest, AResetGivesTheFingersBack) {
    auto& switches = NetDataManager::Instance().RuntimeCameraDt;
    switches = {false, false, false, false, 0.7f};
    // Fini turns the four switches on again but keeps the zoom value, which isn't a lock on the
    // fingers.
    NetDataManager::Instance().Fini();
    EXPECT_TRUE(switches.WorldCameraInputEnable && switches.WorldCameraDragEnable && switches.WorldCameraPinchEnable &&
                switches.WorldCameraTapEnable);
    EXPECT_EQ(switches.CameraZoomingValue, 0.7f);
}

TEST_F(WorldMapCameraTest, LoadsItsTarget) {
    // The curves have a single key each, so the camera stands at 7 and -7 whatever the zoom value
    // is. A curve may be written directly or inside a "curve" object; the file has one of each.
    Write("Camera/WorldmapCameraTarget.template.json", R"({"components": [{"type": "WorldMapCameraZooming",
        "yCurve": {"curve": {"keys": [{"time": 0, "value": 7}]}}, "zCurve": {"keys": [{"time": 0, "value": -7}]}}]})");
    auto loaded = std::make_shared<WorldMapCamera>();
    WorldMapCamera::Load(*loaded);
    auto disposed = std::make_shared<WorldMapCamera>();
    WorldMapCamera::Load(*disposed);
    // Disposed of while its target is still loading. When the load is done, it must neither be
    // initialized nor take the place of `loaded`.
    disposed->Dispose();
    Await([&] {
        ResourceAgent::Instance().Update();
        return loaded->IsInited();
    });
    EXPECT_EQ(WorldMapCameraTools::GetInstance(), loaded);
    EXPECT_THAT(eye->GetTransform().Position(), Near(Vector3(0, 7, -7)));
    EXPECT_FALSE(disposed->IsInited());
}

// After a pinch, a WorldMapCameraZooming moves the main camera in every frame. It has to stop once it is replaced.
TEST_F(WorldMapCameraTest, TheTargetThatIsLoadedLastMovesThePicture) {
    eye->cullingMask = 6;
    for (bool isNewCamera : {false, true}) {
        SCOPED_TRACE(isNewCamera);
        Pinch(100, 110);
        EndPinch();
        auto page = WorldPicture::Instance().Hide();
        if (isNewCamera) camera = std::make_shared<WorldMapCamera>();
        // The target is replaced while the picture is hidden and the mask is 0. Dropping the page
        // must still bring back 6.
        zooming = &MakeTarget();
        camera->Init(*zooming);
        page = nullptr;
        EXPECT_EQ(eye->cullingMask, 6);
        Drag({500, 250}, {600, 250});
        Frame();
        EXPECT_NE(Target(), Vector3(0));
        // If the old target were still at work, it would put the camera over its own place and not
        // over the new target.
        EXPECT_THAT(eye->GetTransform().Position(), Near(Target() + Vector3(0, 20, -20) * Zoom()));
        Release();
    }
}

TEST_F(WorldMapCameraTest, ATargetThatIsReplacedEndsItsFlight) {
    for (bool isNewCamera : {false, true}) {
        SCOPED_TRACE(isNewCamera);
        int ends = 0;
        // The callback refers to the fixture's `camera`, which is already the new one in the
        // second round, so its MoveTo must take effect on the new target.
        camera->MoveAnim(5, 5, 9, [&] {
            ++ends;
            camera->MoveTo(1, 2);
        });
        if (isNewCamera) camera = std::make_shared<WorldMapCamera>();
        zooming = &MakeTarget();
        camera->Init(*zooming);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(Target(), Vector3(1, 0, 2)) << "what comes next is for the new one";
    }
}

TEST_F(WorldMapCameraTest, SaysWhatItCantDoWithout) {
    // This test writes no asset, so the load fails with a warning and leaves the camera without a
    // target.
    WorldMapCamera::Load(*camera);
    Await([&] {
        ResourceAgent::Instance().Update();
        return log.Has(LogLevel::Warning, "Failed to Find Resource at: Camera/WorldmapCameraTarget");
    });
    EXPECT_FALSE(camera->IsInited());
    // Without the tag there is no main camera to be found, and Init throws.
    eye->GetObject().SetTag("");
    EXPECT_THROW(camera->Init(*zooming), std::runtime_error);
}

TEST_F(WorldMapCameraTest, AHintPointsToWhatIsOutOfSight) {
    auto rectangle = [](const char* name, engine::Transform* parent, const Vector2& size) {
        SceneObject& object = SceneObject::Create(name, parent);
        auto& rect = object.Add<engine::RectTransform>();
        rect.SetSize(size);
        return &rect;
    };
    auto* panel = rectangle("panel", nullptr, {1000, 500});
    auto* arrow = rectangle("arrow", panel, {20, 20});
    auto* border = rectangle("border", panel, {100, 100});
    border->SetPosition({400, 0, 0});
    auto& hint = panel->GetObject().Add<ScreenDirectionHint>();
    hint.uiHintParentPanel = panel;
    hint.mover = arrow;
    hint.rotater = rectangle("tip", arrow, {20, 20});
    hint.distanceText = &SceneObject::Create("text", arrow).Add<engine::Text>();
    Frame();
    // No cell has been given yet, so there is nothing to point to.
    EXPECT_FALSE(arrow->GetObject().IsActive());

    const Point far(100, 30);
    const Vector3 cell = Worldmap::Utility::GetCellPosition(far);
    // Neighbouring cells in a row are 0.866 apart, so the cell is 50 cells to the right. The text
    // shows that count and not the 43.3 units.
    camera->MoveTo(cell.x - 50 * 0.8660254f, cell.z);
    hint.hostPointIndex = far.index();
    Frame();
    EXPECT_TRUE(arrow->GetObject().IsActive());
    // The panel reaches 500 from its middle, and half the arrow's width of 20 comes off: 490.
    EXPECT_THAT(arrow->Position(), Near(Vector3(490, 0, 0)));
    // DeltaAngle treats 270 and -90 as the same angle.
    EXPECT_NEAR(DeltaAngle(hint.rotater->Euler().z, -90), 0, 0.1f);
    EXPECT_EQ(hint.distanceText->GetText(), "50");

    auto& obstacle = border->GetObject().Add<ScreenDirectionBorder>();
    Frame();
    // The border's left edge is at 400 - 50 = 350, and half the arrow comes off again: 340.
    EXPECT_THAT(arrow->Position(), Near(Vector3(340, 0, 0)));
    // The component has already added this border. A second time gives a warning.
    ScreenDirectionHint::AddBorder(border);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "重复添加！border已存在！ bordername = border"));
    obstacle.SetEnabled(false);

    // For a cell behind the camera, the arrow stands in the lower half of the panel.
    camera->MoveTo(cell.x + 10, cell.z + 60);
    Frame();
    EXPECT_LT(arrow->Position().y, 0);
    // The cell is in the middle of the picture, so the arrow goes away.
    camera->MoveTo(cell.x, cell.z);
    Frame();
    EXPECT_FALSE(arrow->GetObject().IsActive());
}

TEST(ScreenDirectionHint, LinesCross) {
    Vector2 value;
    auto cross = [&](const Vector2& c, const Vector2& d) {
        return ScreenDirectionHint::TryGetLineIntersect(value, {0, 0}, {10, 0}, c, d);
    };
    // `cross` has to stand on the left: && runs it first, and it sets the value that is then
    // compared.
    EXPECT_TRUE(cross({4, -1}, {4, 1}) && value == Vector2(4, 0));
    // Without a crossing the value is set to zero, so the (4, 0) of the line before doesn't
    // linger.
    EXPECT_TRUE(!cross({4, 0}, {4, 1}) && value == Vector2(0, 0)) << "an end that touches";
    EXPECT_FALSE(cross({11, -1}, {11, 1}));
    EXPECT_FALSE(cross({0, 1}, {10, 1}));
}

}  // namespace
}  // namespace Client
