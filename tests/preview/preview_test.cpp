// Tests the character preview as scripts use it, with a character from the sample data.
#include "preview/preview_camera.h"

#include <gtest/gtest.h>

#include "cinema/client/client_proxy.h"
#include "engine/animation/animation.h"
#include "engine/files.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/image.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "engine/scene.h"
#include "engine/test_host.h"

namespace Client {
namespace {

using namespace base;
using engine::DragGesture, engine::TapGesture, engine::GesturePhase, engine::QualitySettings, engine::SceneObject;
using enum CharacterPreviewStatus::CameraType;

constexpr const char* ARCHER = "hero_selection/c_0071_archer";

class Preview : public testing::Test {
protected:
    // The preview member already exists when this body runs. 60 is the shadow distance that it has
    // to give back later, as opposed to the 10 it sets while it shows something.
    Preview() {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        QualitySettings::Get().shadowDistance = 60;
        Cinema::CinemaManager::Instance().Init();
        Input::InputManager::Instance().Init();
    }
    ~Preview() override { preview.reset(); }

    // Passes one frame in a fixed order: finished loads are handed out before the cutscenes
    // update, and the preview comes last, so that it sees the cutscene as it is in this frame.
    void Step(float seconds) {
        engine.Step(seconds);
        Framework::ResourceManager::Instance().Update();
        Cinema::CinemaManager::Instance().Update();
        preview->Update();
    }
    std::shared_ptr<Cinema::LuaCinemaUnit> Unit() { return Cinema::CinemaManager::Instance().FindCinema(path); }
    // Loads a cutscene and waits until it plays and its hero is there. Each round passes 1 ms of
    // game time and also waits in real time for the loading, up to 5000 rounds, so the cutscene
    // hardly advances meanwhile. A failed ASSERT leaves this method but not the test that called
    // it.
    void Show(const std::string& cinema) {
        path = cinema;
        preview->Load(path);
        for (int i = 0; i < 5000 && !(Unit() && Unit()->IsPlay() && Unit()->GetActor("act") && Hero()); ++i) {
            Step(0.001f);
            engine.GetHost().Wait(0.001);
        }
        ASSERT_TRUE(Unit() && Hero());
        // One more frame gives the preview an Update in which the hero is certainly present.
        Step(0.001f);
    }
    // Works only after Show, because it follows the unit and its actor without checking them for
    // null.
    engine::Transform* Hero() { return Unit()->GetActor("act")->Find("archer/hero"); }
    engine::Transform* Stage() { return Unit()->GetActor("jitai1")->Find("plinth/stage_01"); }
    Vector3 CameraPosition() { return preview->PreviewCamera->GetTransform().Position(); }

    // The sideways part is the argument. The other one is a constant 3, which must not affect the
    // angle.
    static void Drag(GesturePhase phase, int finger, float right) {
        engine::Gestures::Get().OnDrag(DragGesture{.phase = phase, .finger = finger, .position{}, .movement{right, 3}});
    }
    static void Tap() { engine::Gestures::Get().OnTap(TapGesture{}); }

    // Declared first, so it is built before the preview and outlives it.
    engine::TestEngine engine;
    std::string path;
    std::vector<bool> views;  // what the callback got: true for the half view, false for a full one
    std::unique_ptr<CharacterPreviewCamera> preview = std::make_unique<CharacterPreviewCamera>();
};

// Where the camera stands for the archer: at NEAR in the views Full and StarFull, and at FAR in
// the view Half.
const Vector3 FAR(0, 1.3f, 5.2f), NEAR(0, 1.5f, 2.8f);

void ExpectNear(const Vector3& found, const Vector3& expected) {
    EXPECT_LT(glm::distance(found, expected), 0.01f) << found.x << " " << found.y << " " << found.z;
}

TEST_F(Preview, ATapMovesTheCameraAndTheCharacterPoses) {
    preview->SetOnChangeCharacterView([this](bool isHalf) { views.push_back(isHalf); });
    // A view chosen before anything is loaded is remembered. When the character arrives, the
    // camera is at its place at once, although the change was asked for as a movement.
    preview->Set(Full, true);
    EXPECT_TRUE(views.empty()) << "nobody is there yet";
    Show(ARCHER);
    ExpectNear(CameraPosition(), NEAR);
    EXPECT_EQ(preview->PreviewCamera->fieldOfView, 34);
    EXPECT_EQ(views, std::vector{false});
    // The frame of the cutscene tells the pose: below 90 for Half, from 90 for Full and from 180
    // for StarFull.
    EXPECT_GE(Unit()->Frame(), 90);

    Tap();
    EXPECT_LT(Unit()->Frame(), 90);
    // Five steps are 0.25 s, half of the archer's flight of 0.5 s. Six more pass its end, and the
    // camera must stop there.
    for (int i = 0; i < 5; ++i) Step(0.05f);
    ExpectNear(CameraPosition(), (FAR + NEAR) / 2.0f);
    for (int i = 0; i < 6; ++i) Step(0.05f);
    ExpectNear(CameraPosition(), FAR);
    preview->Set(StarFull, false);
    ExpectNear(CameraPosition(), NEAR);
    EXPECT_GE(Unit()->Frame(), 180);
    // StarFull is reported as a full view too, so the callback gets false for it.
    EXPECT_EQ(views, (std::vector{false, true, false}));
}

TEST_F(Preview, ACharactersViewIsItsOwnWhileTheCameraStillMoves) {
    auto& camera = SceneObject::Create("Camera").Add<engine::Camera>();
    for (float distance : {1.0f, 3.0f}) {
        auto& character = SceneObject::Create("Character").Add<CharacterPreviewCameraConfig>();
        character.NearPos = {0, 0, distance};
        character.MoveTime = 0.5f;
        preview->Init(&camera, &character);
        // The first character starts a flight to distance 1, and the second takes the camera over
        // with a jump to 3. The flight of the first must not carry on: the ten steps below last 1
        // s, twice its time, and would bring the camera to 1.
        preview->Set(Full, distance == 1);
    }
    for (int i = 0; i < 10; ++i) Step(0.1f);
    ExpectNear(camera.GetTransform().Position(), {0, 0, 3});
}

TEST_F(Preview, AJumpEndsTheFlightToTheOtherView) {
    Show(ARCHER);
    preview->Set(Full, true);
    Step(0.1f);
    // The flight to the near place is 0.1 s under way. If the jump didn't cancel it, the following
    // second would take the camera there after all.
    preview->Set(Half, false);
    for (int i = 0; i < 10; ++i) Step(0.1f);
    ExpectNear(CameraPosition(), FAR);
}

TEST_F(Preview, ADragTurnsTheCharacterOnItsStageUntilTheViewChanges) {
    Show(ARCHER);
    auto turned = [&](float angle) {
        EXPECT_NEAR(Hero()->LocalEuler().y, angle, 0.01f);
        EXPECT_NEAR(Stage()->LocalEuler().y, angle, 0.01f);
    };
    Drag(GesturePhase::Started, 1, 0);
    Drag(GesturePhase::Updated, 1, 40);
    // A preview begins with the half view, in which a drag doesn't turn anything.
    turned(0);
    preview->Set(Full, false);
    Drag(GesturePhase::Started, 1, 0);
    Drag(GesturePhase::Updated, 1, -40);
    Drag(GesturePhase::Updated, 2, -40);
    // Half a degree for each unit, against the direction of the movement: -40 gives 20. The drag
    // belongs to the finger that started it, so the same movement by finger 2 adds nothing.
    turned(20);
    Drag(GesturePhase::Ended, 1, 0);
    // Without a new start, this movement after the end is ignored.
    Drag(GesturePhase::Updated, 1, -40);
    turned(20);
    Tap();
    // The tap went back to the half view, which also resets the angle of both hero and stage.
    turned(0);
}

TEST_F(Preview, TheDarkStyleStaysForTheNextCharacter) {
    static const engine::PropertyId TINT("_TintColor");
    auto tint = [&] {
        auto* body = Hero()->GetObject().GetBelow<engine::Renderer>(false);
        return body->PropertyBlock().GetColor(TINT);
    };
    preview->SetCharacterDarkStyle(true);
    Show(ARCHER);
    EXPECT_EQ(tint(), CharacterRenderStyle::DARK_COLOR);
    // A Ref turns null when its object is destroyed, which a plain pointer couldn't show.
    Ref<engine::Transform> first = Hero();
    // The suffix makes it a different path, so the character is loaded anew and the first hero
    // goes away. The style has to be applied to the new one without another call.
    Show(std::string(ARCHER) + ".bytes");
    EXPECT_FALSE(first);
    EXPECT_EQ(tint(), CharacterRenderStyle::DARK_COLOR);
    preview->SetCharacterDarkStyle(false);
    // The colour is read after the next frame, unlike the dark one, which was set before loading.
    Step(0.01f);
    EXPECT_EQ(tint(), CharacterRenderStyle::DEFAULT_TINT_COLOR);
}

// Models that the caller has loaded are shown instead of a cutscene.
TEST_F(Preview, AStageHasABackgroundForEachView) {
    auto make = [](const char* name, std::initializer_list<const char*> parts) {
        auto& object = SceneObject::Create(name);
        for (const char* part : parts) SceneObject::Create(part, &object.GetTransform());
        auto model = std::make_shared<Framework::Model>();
        model->Load(&object);
        return model;
    };
    const auto character = make("knight", {"body"}),
               stage = make("hall", {"Background_Plane_a", "Background_Plane_b", "stage_01"});
    stage->GetChildByIndex(0)->GetObject().Add<engine::MeshRenderer>();
    character->GetChildByIndex(0)->Child(0).GetObject().Add<engine::Animation>();
    character->GetChildByIndex(0)->GetObject().Add<CharacterPreviewCameraConfig>().InitRotate = 30;
    auto part = [&](int index) -> engine::Transform& { return stage->GetChildByIndex(0)->Child(index); };

    CharacterPreviewStatus status;
    status.OnLoad(character);
    status.OnLoadStage(stage);
    for (auto view : {Half, Full, StarFull}) {
        status.SwitchCharacterStatus(view);
        // The first background belongs to both full views and the second to the half view, so
        // exactly one of them is active at a time.
        EXPECT_EQ(part(0).GetObject().IsActive(), view != Half);
        EXPECT_EQ(part(1).GetObject().IsActive(), view == Half);
    }
    status.RotateCharacter(20);
    // The stage and the character's child turn by half of the 20 given. The child's angle stays
    // free of InitRotate, since 10 and not 40 is expected.
    EXPECT_NEAR(part(2).LocalEuler().y, 10, 1e-3f);
    EXPECT_NEAR(character->GetChildByIndex(0)->Child(0).LocalEuler().y, 10, 1e-3f);
    status.Dispose();
    // Dispose destroys the models themselves, even though this test still holds pointers to them.
    EXPECT_TRUE(character->IsDestroyed() && stage->IsDestroyed());
}

TEST_F(Preview, GivesBackWhatItTook) {
    int taps = 0;
    Input::InputManager::Instance().AddListener<TapGesture>([&](const TapGesture&) { ++taps; });
    Show(ARCHER);
    Tap();
    // The listener was added before the preview opened, and the open preview keeps the tap from
    // it.
    EXPECT_EQ(taps, 0);
    EXPECT_FALSE(WorldPicture::Instance().IsSeen());
    EXPECT_EQ(QualitySettings::Get().shadowDistance, 10);
    preview->Dispose();
    // A second Dispose must change nothing, so whoever closes a preview needn't know whether that
    // has been done.
    preview->Dispose();
    EXPECT_TRUE(WorldPicture::Instance().IsSeen());
    EXPECT_EQ(QualitySettings::Get().shadowDistance, 60);
    EXPECT_EQ(engine::Scene::Find("PreviewCamera"), nullptr);
    EXPECT_EQ(engine::Scene::Find("Cinema_c_0071_archer"), nullptr);
    Tap();
    EXPECT_EQ(taps, 1);
}

// A page may open its preview before that of the previous page closes.
TEST_F(Preview, TheLastOneGivesBackWhatTheFirstOneTook) {
    int taps = 0;
    Input::InputManager::Instance().AddListener<TapGesture>([&](const TapGesture&) { ++taps; });
    Show(ARCHER);
    auto next = std::make_unique<CharacterPreviewCamera>();
    next->Load(ARCHER);
    preview->Dispose();
    // The first one closes while the second is open, so nothing may be restored yet. Nor may the
    // second keep the 10 it found as the value to restore, or the 60 would be lost.
    EXPECT_EQ(QualitySettings::Get().shadowDistance, 10);
    Tap();
    EXPECT_EQ(taps, 0);
    next = nullptr;
    EXPECT_EQ(QualitySettings::Get().shadowDistance, 60);
    Tap();
    EXPECT_EQ(taps, 1);
}

TEST_F(Preview, OnlyTheNewestHearsFingers) {
    auto& character = SceneObject::Create("Character").Add<CharacterPreviewCameraConfig>();
    std::string turned;
    auto open = [&](CharacterPreviewCamera& opened, char name) {
        opened.Load(ARCHER);
        // A character made by hand is set directly, so that a tap can change the view without
        // waiting for the cutscene to load.
        opened.Init(opened.PreviewCamera.Get(), &character);
        opened.SetOnChangeCharacterView([&turned, name](bool) { turned += name; });
    };
    auto next = std::make_unique<CharacterPreviewCamera>();
    open(*preview, '1');
    open(*next, '2');
    Tap();
    EXPECT_EQ(turned, "2");
    next = nullptr;
    Tap();
    // Once the newest is gone, the one before it gets the taps again.
    EXPECT_EQ(turned, "21");
}

// The character stands out from the background, and is larger in the full view than in the half view.
TEST_F(Preview, Picture) {
    engine::Screen::Get().SetResolution(270, 480);
    engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    auto& sun = SceneObject::Create("Sun");
    sun.GetTransform().SetEuler({40, 150, 0});
    sun.Add<engine::Light>();
    auto seen = [&](const char* name) {
        // 20 steps are 1 s, enough for the camera to finish its flight before the picture is
        // taken.
        for (int i = 0; i < 20; ++i) Step(0.05f);
        const engine::Image picture = engine::Graphics::ReadPixels();
        if (const char* folder = std::getenv("PICTURES")) {
            const auto png = EncodePng(picture);
            engine::Files::Write(std::string(folder) + "/" + name + ".png", std::string(png.begin(), png.end()));
        }
        // A corner pixel stands for the background. A pixel counts as part of the character if its
        // three colour differences from that one add up to more than 60.
        const Color32 curtain = picture.At(0, picture.height - 1);
        int pixels = 0;
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) {
                const Color32 pixel = picture.At(x, y);
                pixels +=
                    std::abs(pixel.r - curtain.r) + std::abs(pixel.g - curtain.g) + std::abs(pixel.b - curtain.b) > 60;
            }
        return pixels;
    };
    Show(ARCHER);
    const int half = seen("preview_half");
    EXPECT_GT(half, 2000);
    preview->Set(Full, true);
    // At least a quarter more: with 4000 pixels in the half view, the full view needs more than
    // 5000.
    EXPECT_GT(seen("preview_full"), half * 5 / 4);
}

}  // namespace
}  // namespace Client
