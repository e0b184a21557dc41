/*
 * Checks which listeners hear a tap and when the interface keeps it from them. Tap plays a finger
 * going down and up through the engine and returns the names that were noted meanwhile. Listeners
 * write into one shared list, so the order of calls can be checked too. The tests add canvases to
 * see that a button stops the finger, while an empty spot lets it through.
 */
#include "scene/input/input_manager.h"

#include <gmock/gmock.h>

#include "engine/canvas/button.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/raycaster.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace Client::Input {
namespace {

using base::Vector2;
using engine::SceneObject;
using engine::TapGesture;
using testing::ElementsAre;
using testing::IsEmpty;

struct Listener {
    std::vector<std::string>& heard;
    std::string name;
    void OnTap(const TapGesture&) { heard.push_back(name); }
    // A handler is made anew on each call, so removing one depends on handlers being equal when
    // object and method are the same.
    GestureEventHandler<TapGesture> Handler() { return {this, &Listener::OnTap}; }
};

class InputManagerTest : public testing::Test {
protected:
    InputManagerTest() { input.Init(); }
    // A tap takes 0.2 s of engine time. This matters where a test depends on how closely two taps
    // follow each other.
    std::vector<std::string> Tap(const Vector2& position) {
        heard.clear();
        engine::Input::BeginTouch(1, position);
        engine.Step(0.1);
        engine::Input::EndTouch(1);
        engine.Step(0.1);
        return heard;
    }

    engine::TestEngine engine;
    InputManager& input = InputManager::Instance();
    // Must stand before the listeners, which bind to it when they are built.
    std::vector<std::string> heard;
    Listener map{heard, "map"}, other{heard, "other"}, preview{heard, "preview"};
};

TEST_F(InputManagerTest, ListenersComeGoAndTakeOver) {
    input.AddListener(map.Handler());
    input.AddListener(other.Handler());
    // The same handler added twice is still called once and keeps its first place.
    input.AddListener(map.Handler());
    EXPECT_THAT(Tap({100, 100}), ElementsAre("map", "other"));

    // The displaced handlers are returned and not remembered for later, so the caller has to add
    // them again after removing its own.
    const auto displaced = input.MonopolizeListener(preview.Handler());
    EXPECT_THAT(Tap({100, 100}), ElementsAre("preview"));
    input.RemoveListener(preview.Handler());
    for (const auto& handler : displaced) input.AddListener(handler);
    EXPECT_THAT(Tap({100, 100}), ElementsAre("map", "other"));

    input.Fini();
    // A new Init starts without listeners; those from before Fini don't come back.
    input.Init();
    EXPECT_THAT(Tap({100, 100}), IsEmpty());
}

// The first tap may close a page, so that the second one lands on the map behind it.
TEST_F(InputManagerTest, ADoubleTapOnAButtonIsNoTapOnTheMap) {
    input.AddListener(map.Handler());
    SceneObject& root = SceneObject::Create("XUIRoot");
    root.Add<engine::Canvas>();
    root.Add<engine::GraphicRaycaster>();
    SceneObject& button = SceneObject::Create("button", &root.GetTransform());
    button.Add<engine::RawImage>();
    button.Add<engine::Button>().onClick.Add([&] { root.SetActive(false); });
    engine.Step(0.1);  // a canvas can be touched only after it was drawn
    const Vector2 middle(float(engine::Screen::Get().width) / 2, float(engine::Screen::Get().height) / 2);
    EXPECT_THAT(Tap(middle), IsEmpty());
    EXPECT_FALSE(root.IsActive());
    // The page is gone by now, yet this tap follows the first too closely and is still withheld.
    // After another 0.3 s the map hears taps again.
    EXPECT_THAT(Tap(middle), IsEmpty());
    engine.Step(0.3);
    EXPECT_THAT(Tap(middle), ElementsAre("map"));
}

TEST_F(InputManagerTest, TheInterfaceStopsFingers) {
    input.AddListener(map.Handler());
    auto addCanvas = [&](const char* name) -> SceneObject& {
        SceneObject& object = SceneObject::Create(name);
        object.Add<engine::Canvas>();
        object.Add<engine::GraphicRaycaster>();
        SceneObject& button = SceneObject::Create("button", &object.GetTransform());
        button.Add<engine::RawImage>();
        engine.Step(0.1);  // a canvas can be touched only after it was drawn
        return object;
    };
    // Only the exact name XUIRoot makes a canvas stop fingers. The second name here begins the
    // same way, so comparing just the start would fail.
    for (const char* other : {"Elsewhere", "XUIRootScreen"}) addCanvas(other);
    const Vector2 middle(float(engine::Screen::Get().width) / 2, float(engine::Screen::Get().height) / 2);
    EXPECT_THAT(Tap(middle), ElementsAre("map"));
    SceneObject& root = addCanvas("XUIRoot");
    EXPECT_THAT(Tap(middle), IsEmpty());
    // The corner lies outside the button, so it is not the canvas as a whole that blocks.
    EXPECT_THAT(Tap({1, 1}), ElementsAre("map"));
    root.SetActive(false);
    EXPECT_THAT(Tap(middle), ElementsAre("map"));
}

}  // namespace
}  // namespace Client::Input
