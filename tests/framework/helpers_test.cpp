/*
 * Runs scene helpers inside a test engine and checks what they leave in the scene after frames of
 * chosen length. Time moves only through Step, so what a helper does per frame shows after the
 * next step and not before. The creator tests write the number of live copies after each frame as
 * a string of digits, which shows the moment of each change as well as the final number. The other
 * tests read transforms, the camera's angle or a label after single frames.
 */
#include "framework/visual/helpers.h"

#include <gtest/gtest.h>

#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/test_host.h"

namespace Framework {
namespace {

using base::Vector3;
using engine::SceneObject;

class HelpersTest : public testing::Test {
protected:
    // The object is created inactive so that set can fill in the fields before SetActive(true)
    // lets the creator begin; on an active object it could begin with the default ones.
    GameObjectCreator& MakeCreator(std::function<void(GameObjectCreator&)> set = [](auto&) {}) {
        SceneObject& prefab = SceneObject::CreateTemplate("copy");
        SceneObject& object = SceneObject::Create("creator", nullptr, false);
        auto& creator = object.Add<GameObjectCreator>();
        creator.Prefab = &prefab;
        set(creator);
        object.SetActive(true);
        return creator;
    }
    std::vector<SceneObject*> Copies() {
        std::vector<SceneObject*> copies;
        // The template is called "copy" too, yet the tests expect no match while no copy is alive,
        // so they rely on the walk not reaching templates.
        engine::Scene::Walk([&](SceneObject& object) {
            if (object.Name().starts_with("copy")) copies.push_back(&object);
            return true;
        });
        return copies;
    }
    // One digit is added per frame, so two frames with 1 and then 2 copies read "12". A count
    // above 9 would take two digits and blur the string.
    std::string CountsOverFrames(int frames, double seconds) {
        std::string counts;
        while (frames-- > 0) {
            engine.Step(seconds);
            counts += std::to_string(Copies().size());
        }
        return counts;
    }
    engine::TestEngine engine;
};

TEST_F(HelpersTest, CreatorKeepsACertainNumberAlive) {
    auto& creator = MakeCreator();
    EXPECT_EQ(CountsOverFrames(2, 1), "12");
    SceneObject* first = Copies()[0];
    SceneObject* second = Copies()[1];
    EXPECT_EQ(CountsOverFrames(1, 1), "2");
    EXPECT_TRUE(Copies()[0] == first && Copies()[1] == second) << "the copy taken back is used again";
    creator.SetEnabled(false);
    engine.Step(1);
    EXPECT_EQ(Copies().size(), 0u);
    // The creator is the only root left, so neither the template nor a copy taken back lies at the
    // top of the scene.
    EXPECT_EQ(engine::Scene::Roots().size(), 1u);
}

// At one generation per second since the creator was enabled, four are due when it starts at 4 s,
// but a frame makes only one. At 3 + 6/64 s there is nothing, a second later the first copy comes,
// and the short frames add one each up to 4. The long frames then reach 5, 6 and 7, and those past
// 8 s add none.
TEST_F(HelpersTest, CreatorCatchesUpFrameByFrame) {
    MakeCreator([](auto& self) {
        self.StartTime = 4;
        self.StopTime = 8;
        // The limit and the lifetime are set high enough to keep out of the counts, which end at
        // 7.
        self.MaxCount = 9;
        self.Lifetime = 100;
    });
    EXPECT_EQ(CountsOverFrames(3, 1), "000");
    EXPECT_EQ(CountsOverFrames(6, 1.0 / 64), "000000");
    EXPECT_EQ(CountsOverFrames(1, 1), "1");
    EXPECT_EQ(CountsOverFrames(5, 1.0 / 64), "23444");
    EXPECT_EQ(CountsOverFrames(5, 1), "56777");
}

TEST_F(HelpersTest, CreatorBeginsWhenItIsEnabled) {
    // Five seconds pass before the creator exists, and five more while it is disabled. Both runs
    // still read "0112" in half-second frames, so its time counts from each enabling and not from
    // the engine's clock.
    engine.Step(5);
    auto& creator = MakeCreator();
    EXPECT_EQ(CountsOverFrames(4, 0.5), "0112");
    creator.SetEnabled(false);
    engine.Step(5);
    creator.SetEnabled(true);
    EXPECT_EQ(CountsOverFrames(4, 0.5), "0112");
}

TEST_F(HelpersTest, CreatorPlacesItsCopiesByChance) {
    auto& creator = MakeCreator([](auto& self) {
        self.GetTransform().SetPosition({10, 0, 0});
        self.GetTransform().SetLocalScale({1, 2, 3});
        self.RandomPosition = self.RandomScale = self.FollowParent = true;
        self.PositionRangeMaximum = {0, 5, 0};
        self.ScaleRangeMinimum = Vector3(0.5f);
        self.ScaleRangeMaximum = Vector3(2);
        // One generation fills the limit and lives for a single step, so each step has to swap all
        // 20 copies.
        self.CountPerGeneration = self.MaxCount = 20;
        self.Lifetime = 1;
    });
    for (int generation = 0; generation < 3; ++generation) {
        engine.Step(1);
        ASSERT_EQ(Copies().size(), 20u);
        std::set<float> heights;
        for (SceneObject* copy : Copies()) {
            auto& transform = copy->GetTransform();
            EXPECT_EQ(transform.Parent(), &creator.GetTransform());
            EXPECT_NEAR(transform.Position().x, 10, 1e-4);
            // The height stays within 5 although the creator is scaled by 2 along y, so the random
            // offset must not be multiplied by the parent's scale.
            EXPECT_TRUE(transform.Position().y >= 0 && transform.Position().y <= 5);
            EXPECT_TRUE(transform.Scale().x >= 0.499f && transform.Scale().x <= 2.001f);
            // One random factor serves all axes: the creator's scale of 1, 2, 3 survives as z / x
            // = 3, which a separate draw per axis would break.
            EXPECT_NEAR(transform.Scale().z / transform.Scale().x, 3, 1e-3);
            heights.insert(transform.Position().y);
        }
        EXPECT_GT(heights.size(), 10u);
    }
}

TEST_F(HelpersTest, CameraKeepsItsViewAsTheScreenTurns) {
    auto& screen = engine::Screen::Get();
    screen.SetResolution(1080, 1920);
    auto& camera = SceneObject::Create("camera").Add<engine::Camera>();
    camera.GetObject().Add<CameraRotationAdapter>().LandscapeFovOffset = 2;
    engine.Step(0.1);
    EXPECT_EQ(camera.fieldOfView, 60);
    screen.SetResolution(1920, 1080);
    engine.Step(0.1);
    // The landscape angle is the horizontal angle of the portrait view, 2 * atan(tan(30°) * 1080 /
    // 1920) = 35.98 degrees, plus the offset. Turning back must give 60 again, so the offset may
    // not pile up.
    EXPECT_NEAR(camera.fieldOfView, 35.98f + 2, 0.01f);
    screen.SetResolution(1080, 1920);
    engine.Step(0.1);
    EXPECT_NEAR(camera.fieldOfView, 60, 1e-4);
}

TEST_F(HelpersTest, LinkerFollowsByAxis) {
    auto& bone = SceneObject::Create("bone").GetTransform();
    auto& object = SceneObject::Create("object");
    object.GetTransform().SetPosition({1, 1, 1});
    bone.SetPosition({10, 20, 30});
    bone.SetEuler({0, 0, 90});
    // Only y is linked, so x and z stay at 1 while the height becomes 20 + 2 = 22.
    XYZBool height{.linkY = true, .yOffset = 0};
    height.xOffset = 2;  // along the bone's x, which points up
    BoneLinker::LinkToBone(object, &bone, height, {}, false, 0);
    EXPECT_NEAR(object.GetTransform().Position().y, 22, 1e-4f) << "it may be seen before its first late update";
    engine.Step(0.1);
    EXPECT_LT(glm::distance(object.GetTransform().Position(), Vector3(1, 22, 1)), 1e-4f);
    EXPECT_LT(glm::length(object.GetTransform().Euler()), 1e-4f);

    // Linking again sets up the linker already on the object instead of adding a second. The final
    // 0.5 takes half of the bone's values: 10, 20, 30 become 5, 10, 15, and the angle is (90 - 60)
    // * 0.5 = 15. Halfway from the old place would have been 5.5, 21, 15.5.
    auto& linker =
        BoneLinker::LinkToBone(object, &bone, {true, 0, true, 0, true, 0}, {false, 0, false, 0, true, -60}, true, 0.5f);
    EXPECT_EQ(object.GetAll<BoneLinker>().size(), 1u);
    engine.Step(0.1);
    EXPECT_LT(glm::distance(object.GetTransform().Position(), Vector3(5, 10, 15)), 1e-4f);
    EXPECT_NEAR(object.GetTransform().Euler().z, 15, 1e-3f);
    linker.targetObject = nullptr;
    engine.Step(0.1);
    EXPECT_LT(glm::distance(object.GetTransform().Position(), Vector3(5, 10, 15)), 1e-4f);
}

TEST_F(HelpersTest, SkiesChangeAtThePressOfAButton) {
    auto& logic = SceneObject::Create("logic").Add<Logic>();
    auto& label = SceneObject::Create("label").Add<engine::Text>();
    logic.skyNameGuiText = &label;
    for (const char* name : {"dawn", "noon", "night"}) {
        logic.skies.push_back(&engine::Asset::Make<engine::Material>(*engine::Shader::Find("Unlit")));
        logic.skies.back()->SetName(name);
    }
    engine.Step(0.1);
    EXPECT_EQ(label.GetText(), "dawn");
    EXPECT_TRUE(engine::Input::IsCursorLocked());
    // Four presses over three skies, so the choice has to wrap from the last to the first.
    for (const char* sky : {"noon", "night", "dawn", "noon"}) {
        // The key is down and up again before the frame runs, and must still count once.
        engine::Input::Press("space");
        engine::Input::Release("space");
        engine.Step(0.1);
        EXPECT_EQ(label.GetText(), sky);
        EXPECT_EQ(engine::RenderSettings::Get().skybox->Name(), sky);
        // A frame without a press must leave the sky alone; if it moved on, the next name expected
        // would be off by one.
        engine.Step(0.1);
    }
    engine::Input::Press("escape");
    engine.Step(0.1);
    EXPECT_TRUE(engine::Input::IsCursorVisible());
    EXPECT_FALSE(engine::Input::IsCursorLocked());
}

}  // namespace
}  // namespace Framework
