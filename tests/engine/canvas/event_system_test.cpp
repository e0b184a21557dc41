/*
 * Plays a simulated mouse, fingers, wheel and keys against rectangles on a 100 by 100 screen and
 * checks which objects receive which events, and in what order. Handlers append to one shared
 * string. The input helpers change the input, run one engine step, and hand back and clear what
 * was logged, so an expectation covers just the events since the previous one. Tests that change
 * the scene have to run a step before they point at it.
 */
#include "engine/canvas/event_system.h"

#include <gmock/gmock.h>

#include "engine/canvas/graphic.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// Indexed by the numeric value of EventKind, so the order here has to follow the enum.
constexpr std::array NAMES{"enter", "exit", "down", "up",     "click",  "may drag", "begin",
                           "drag",  "end",  "drop", "scroll", "select", "deselect", "submit"};

class EventSystemTest : public testing::Test {
protected:
    EventSystemTest() {
        Screen::Get().SetResolution(100, 100);
        canvas.GetObject().Add<GraphicRaycaster>();
        // Lets the mouse pointer appear in the lower left corner before a test puts anything there.
        engine.Step(0.1);
    }

    // Makes a rectangle that logs events of the given kinds.
    SceneObject& Make(const char* name, Transform& parent, const Rect& place, std::vector<EventKind> kinds) {
        SceneObject& object = SceneObject::Create(name, &parent);
        auto& rect = object.Add<SpriteImage>().GetRectTransform();
        rect.SetSizeDelta(place.Size());
        // This is a world position, so a child's place is in screen units too, not relative to its
        // parent. For example, {30, 30, 20, 20} is centred at (40, 40) and covers 30 to 50 on both
        // axes.
        rect.SetPosition({place.Center(), 0});
        for (EventKind kind : kinds)
            object.GetOrAdd<EventTrigger>().entries.push_back({kind, [this, name, kind](PointerEvent*) {
                                                                   // The name is kept as a bare pointer and must
                                                                   // outlive the object, which string literals do.
                                                                   told += std::string(name) + " " +
                                                                           NAMES[size_t(kind)] + ", ";
                                                               }});
        return object;
    }

    std::string Told() {
        // Events logged outside a step, such as by a direct call of Select, wait in the string and
        // are returned here as well.
        engine.Step(0.1);
        return std::exchange(told, "");
    }
    std::string Move(float x, float y) {
        Input::MovePointer({x, y});
        return Told();
    }
    std::string Press() {
        Input::Press(Input::POINTER);
        return Told();
    }
    std::string Release() {
        Input::Release(Input::POINTER);
        return Told();
    }

    using enum EventKind;
    // Members are built in this order: the engine comes before the canvas object, and root reads
    // canvas.
    TestEngine engine;
    std::string told;
    Canvas& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    Transform& root = canvas.GetTransform();
};

TEST_F(EventSystemTest, AClickGoesToTheNearestThatTakesIt) {
    auto& outer = Make("outer", root, {20, 20, 60, 60}, {PointerEnter, PointerExit, PointerClick});
    auto& inner = Make("inner", outer.GetTransform(), {30, 30, 20, 20}, {PointerEnter, PointerExit, PointerDown});
    EXPECT_EQ(Told(), "");  // only what has been drawn can be hit
    EXPECT_EQ(Move(40, 40), "inner enter, outer enter, ");
    // (70, 70) is outside inner, which ends at 50, but within outer, which ends at 80, so outer
    // logs no second enter.
    EXPECT_EQ(Move(70, 70), "inner exit, ");
    EXPECT_EQ(Press() + Release(), "outer click, ");
    Move(40, 40);
    EXPECT_EQ(Press(), "inner down, ");
    EXPECT_EQ(Release(), "");  // inner took the press, but handles no clicks
    EXPECT_TRUE(EventSystem::Get().IsPointerOverGameObject());
    inner.SetActive(false);
    EXPECT_EQ(Press() + Release(), "outer click, ");
    Press();
    // The press began on outer but ends outside it, so no click follows.
    EXPECT_EQ(Move(5, 5) + Release(), "outer exit, ");
    EXPECT_FALSE(EventSystem::Get().IsPointerOverGameObject());
}

TEST_F(EventSystemTest, ALinkInAButtonAndTheButtonBothWork) {
    auto& button = Make("button", root, {0, 0, 90, 90}, {PointerDown, PointerUp, PointerClick});
    Make("link", button.GetTransform(), {10, 10, 20, 20}, {PointerClick});
    Told();
    Move(20, 20);
    // The link handles only clicks, yet that is enough to keep the button's down and up handlers
    // out of this press.
    EXPECT_EQ(Press() + Release(), "link click, ");
    Move(60, 60);
    EXPECT_EQ(Press() + Release(), "button down, button up, button click, ");
}

TEST_F(EventSystemTest, ADragTakesThePressAwayFromWhatItBeganOn) {
    auto& list = Make("list", root, {0, 0, 60, 100}, {BeginDrag, Drag, EndDrag, PointerClick});
    Make("button", list.GetTransform(), {10, 10, 20, 20}, {PointerDown, PointerUp, PointerClick});
    Make("bin", root, {70, 0, 30, 100}, {Drop});
    Move(20, 20);
    EXPECT_EQ(Press(), "button down, ");
    // Four units from the press are too few to begin a drag; the next move, 20 units away, is
    // enough.
    EXPECT_EQ(Move(24, 20), "");
    // The button has no drag handlers, so its parent list gets the drag. The button then gets its
    // up without a click.
    EXPECT_EQ(Move(40, 20), "list begin, button up, list drag, ");
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(Move(80, 20), "list drag, ");
    // The drop comes before the end, and the list gets no click although it handles them.
    EXPECT_EQ(Release(), "bin drop, list end, ");
}

TEST_F(EventSystemTest, FingersActByThemselves) {
    Make("left", root, {0, 0, 40, 100}, {PointerDown, PointerUp, PointerClick, PointerEnter, PointerExit});
    Make("right", root, {60, 0, 40, 100}, {PointerDown, PointerUp, PointerClick});
    // The mouse rests in the gap between left, which ends at 40, and right, which starts at 60, so
    // it is over neither.
    Move(50, 50);
    Input::BeginTouch(0, {10, 10});
    Input::BeginTouch(1, {90, 10});
    EXPECT_EQ(Told(), "left enter, left down, right down, ");
    EXPECT_TRUE(EventSystem::Get().IsPointerOverGameObject(0));
    EXPECT_TRUE(EventSystem::Get().IsPointerOverGameObject());
    EXPECT_FALSE(EventSystem::Get().IsPointerOverGameObject(2));
    Input::EndTouch(1);
    EXPECT_EQ(Told(), "right up, right click, ");
    Input::CancelTouch(0);
    // A cancelled touch still sends up and exit, so the control isn't left pressed, but it doesn't
    // click.
    EXPECT_EQ(Told(), "left up, left exit, ");
    EXPECT_EQ(Told(), "");  // no mouse pointer takes the finger's place
    EXPECT_FALSE(EventSystem::Get().IsPointerOverGameObject());
}

TEST_F(EventSystemTest, TwoFingersClickAControlOnce) {
    Make("buy", root, {0, 0, 40, 100}, {PointerDown, PointerUp, PointerClick});
    Told();
    Input::BeginTouch(0, {10, 10});
    Input::BeginTouch(1, {10, 60});
    EXPECT_EQ(Told(), "buy down, buy down, ");
    Input::EndTouch(1);
    // The first finger to lift makes the click; the other one then gives only an up. A fresh press
    // clicks again.
    EXPECT_EQ(Told(), "buy up, buy click, ");
    Input::EndTouch(0);
    EXPECT_EQ(Told(), "buy up, ");
    Input::BeginTouch(0, {10, 10});
    Told();
    Input::EndTouch(0);
    EXPECT_EQ(Told(), "buy up, buy click, ");
}

TEST_F(EventSystemTest, WhatHasNoSizeIsNotTouched) {
    auto& page = Make("page", root, {0, 0, 100, 100}, {PointerClick});
    auto& icon = Make("icon", page.GetTransform(), {40, 40, 20, 20}, {PointerClick});
    // Holds the expected log for a click within the icon's full-size square and for one well
    // outside it, on the page alone.
    struct Case {
        Vector3 scale;
        const char *at, *beside;
    };
    // Zero x or y leaves the icon no area, so the page gets the click. Zero z only flattens it: at
    // 0.9 it still covers 41 to 59, which includes (45, 55). A negative x mirrors it about its
    // centre and it stays clickable.
    for (const auto& [scale, at, beside] : {Case{{0, 0, 0}, "page click, ", "page click, "},
                                            {{0, 1, 1}, "page click, ", "page click, "},
                                            {{1, 0, 1}, "page click, ", "page click, "},
                                            {{0.9f, 0.9f, 0}, "icon click, ", "page click, "},
                                            {{-1, 1, 1}, "icon click, ", "page click, "}}) {
        icon.GetTransform().SetLocalScale(scale);
        Told();
        Move(45, 55);
        EXPECT_EQ(Press() + Release(), at) << scale.x << scale.y << scale.z;
        Move(80, 20);
        EXPECT_EQ(Press() + Release(), beside) << scale.x << scale.y << scale.z;
    }
}

TEST_F(EventSystemTest, WhatItsCameraDoesntShowIsNotTouched) {
    auto& eye = SceneObject::Create("eye").Add<Camera>();
    canvas.place = CanvasPlace::World;
    canvas.worldCamera = &eye;
    Make("sign", root, {0, 0, 100, 100}, {PointerClick});
    root.SetPosition({0, 0, 50});
    Told();
    Move(50, 50);
    EXPECT_EQ(Press() + Release(), "sign click, ");
    // Clears bit 0 and leaves the other layers shown. The sign stops taking clicks, and takes them
    // again once bit 0 is the only one set.
    eye.cullingMask = ~1;
    EXPECT_EQ(Press() + Release(), "");
    eye.cullingMask = 1;
    EXPECT_EQ(Press() + Release(), "sign click, ");
    eye.SetEnabled(false);
    EXPECT_EQ(Press() + Release(), "");
}

TEST_F(EventSystemTest, KeysGoToWhatIsSelected) {
    SceneObject& field = Make("field", root, {0, 0, 40, 100}, {Select, Deselect, Submit, Scroll});
    Make("other", root, {60, 0, 40, 100}, {PointerClick});
    EventSystem::Get().Select(&field);
    Input::Press("return");
    EXPECT_EQ(Told(), "field select, field submit, ");
    Move(20, 50);
    Input::TurnWheel(1);
    // Pressing the field itself keeps it selected, so only the scroll is logged.
    EXPECT_EQ(Told() + Press() + Release(), "field scroll, ");
    Move(80, 50);
    // The other object has no Select handler, but pressing it still clears the selection.
    EXPECT_EQ(Press(), "field deselect, ");
    EXPECT_EQ(EventSystem::Get().Selected(), nullptr);

    // A handler of Deselect may select another object.
    auto &next = Make("next", root, {0, 0, 1, 1}, {Select, Deselect}),
         &last = Make("last", root, {0, 0, 1, 1}, {Select});
    EventSystem::Get().Select(&field);
    field.Get<EventTrigger>()->entries.push_back({Deselect, [&](PointerEvent*) { EventSystem::Get().Select(&last); }});
    // The field's handler selects last while this call is under way, and that inner choice wins:
    // next logs neither select nor deselect.
    EventSystem::Get().Select(&next);
    EXPECT_EQ(Told(), "field select, field deselect, last select, ");
}

TEST_F(EventSystemTest, HitsComeFrontFirst) {
    auto names = [&] {
        // Changes made since the last call have to be drawn before the raycast can see them.
        engine.Step(0.1);
        std::string names;
        for (const CanvasHit& hit : GraphicRaycaster::RaycastAll({50, 50})) names += hit.object->Name() + " ";
        return names;
    };
    auto& back = Make("back", root, {0, 0, 100, 100}, {});
    auto& front = Make("front", root, {0, 0, 100, 100}, {});
    EXPECT_EQ(names(), "front back ");
    auto& eye = SceneObject::Create("eye").Add<Camera>();
    auto& behind = SceneObject::Create("Behind").Add<Canvas>();
    behind.GetObject().Add<GraphicRaycaster>();
    behind.place = CanvasPlace::Camera;
    behind.worldCamera = &eye;
    // Even with this order, the canvas placed by a camera comes after the first one in the hits.
    behind.sortingOrder = 5;
    auto& far = Make("far", behind.GetTransform(), {0, 0, 1, 1}, {});
    // Moves far from its corner place to the canvas's origin, where the ray through (50, 50) meets
    // it.
    far.GetTransform().SetLocalPosition({0, 0, 0});
    EXPECT_EQ(names(), "front back far ");
    EXPECT_EQ(GraphicRaycaster::RaycastAll({50, 50}).back().camera, &eye);

    front.Get<Graphic>()->raycastTarget = false;
    EXPECT_EQ(names(), "back far ");
    // The group sits on back alone, so far can still be hit.
    back.Add<CanvasGroup>().blocksRaycasts = false;
    EXPECT_EQ(names(), "far ");
    behind.place = CanvasPlace::World;
    far.GetTransform().SetPosition({0, 0, 20});
    EXPECT_EQ(names(), "far ");
    // Now far is behind the eye, so it must not be hit although it is on the same line as before.
    far.GetTransform().SetPosition({0, 0, -20});
    EXPECT_EQ(names(), "");
}

}  // namespace
}  // namespace engine
