/*
 * Acts as a player on buttons, toggles, sliders, lists, dropdowns and input fields, and checks
 * what they do, show and tell their listeners. Input takes effect when the engine steps, so
 * whatever is called between two steps falls into one frame; the tests of double taps and slow
 * frames rely on that. ListTest adds a list with content three times as high as its window, and
 * InputFieldTest a field with its text. In a list, the first movement of a finger only begins the
 * drag, and the next one moves the content.
 */
#include "canvas_fixture.h"
#include "engine/canvas/dropdown.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/mask.h"
#include "engine/canvas/scroll_rect.h"
#include "engine/canvas/toggle.h"

namespace engine {
namespace {

using namespace base;
using testing::ElementsAre;

class ControlsTest : public CanvasFixture {};

TEST_F(ControlsTest, AButtonIsClickedWhileItMayBe) {
    auto& button = Make<Button>("Button", {0, 0, 100, 50});
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });
    // Scene data can bind calls to a button. The second one here clicks the same button again, which does nothing.
    auto& door = SceneObject::Create("Door").Add<Toggle>();
    door.SetIsOn(true);
    door.GetObject().Add<ToggleGroup>();
    button.calls.push_back({&door.GetObject(), "SetAllTogglesOff"});
    button.calls.push_back({&button.GetObject(), "Click"});
    // The toggle joins the group on its own object, so that the button's call to the group
    // switches it off.
    door.SetGroup(door.GetObject().Get<ToggleGroup>());

    Click({50, 25});
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(door.IsOn());
    Press({50, 25});
    // A press that is let go outside the button is no click.
    MoveTo({150, 25});
    Release();
    EXPECT_EQ(clicks, 1);
    // First the group above the button keeps it from being clicked, then the button's own flag;
    // either is enough.
    auto& group = canvas.GetObject().Add<CanvasGroup>();
    group.interactable = false;
    Click({50, 25});
    group.interactable = true;
    button.interactable = false;
    Click({50, 25});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, ADoubleTapDoesntPressWhatTheFirstTapHasBrought) {
    // Both have the same place, and the later one lies on top. Once shown, it is what the second
    // tap hits.
    auto &opening = Make<Button>("Open", {0, 0, 100, 50}), &closing = Make<Button>("Close", {0, 0, 100, 50});
    closing.GetObject().SetActive(false);
    int clicks = 0;
    opening.onClick.Add([&] { closing.GetObject().SetActive(true); });
    closing.onClick.Add([&] { ++clicks; });
    Click({50, 25});
    // Only a little beside the first tap, and without a step in between, so it counts as the
    // second half of a double tap.
    Input::MovePointer({55, 25});
    Input::Press(Input::POINTER);
    engine.Step(0.3);  // the page took long to open
    Release();
    EXPECT_EQ(clicks, 0);
    // Click steps before it presses, so this is a tap of its own and reaches the button.
    Click({55, 25});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, ADoubleTapDoesntWriteInAFieldThatTheFirstTapHasBrought) {
    auto& opening = Make<Button>("Open", {0, 0, 100, 50});
    auto& field = Make<InputField>("Field", {0, 0, 100, 50});
    field.GetObject().SetActive(false);
    opening.onClick.Add([&] { field.GetObject().SetActive(true); });
    Click({50, 25});
    Input::Press(Input::POINTER);
    engine.Step(0.1);
    Release();
    // The second tap has hit the field but must not select it, or the keyboard would go to a field
    // that the player didn't choose.
    EXPECT_FALSE(field.IsFocused());
    Click({50, 25});
    EXPECT_TRUE(field.IsFocused());
}

TEST_F(ControlsTest, ADoubleTapDoesntMoveASliderThatTheFirstTapHasBrought) {
    auto& opening = Make<Button>("Open", {0, 0, 100, 50});
    auto& bar = Make<Scrollbar>("Bar", {0, 0, 100, 50});
    bar.SetHandleRect(&Area("Handle", bar.GetTransform(), {0, 0, 50, 50}).GetRectTransform());
    bar.GetObject().SetActive(false);
    opening.onClick.Add([&] { bar.GetObject().SetActive(true); });
    Click({20, 25});
    Input::Press(Input::POINTER);
    engine.Step(0.1);
    MoveTo({30, 25});
    // The finger that came down in the double tap doesn't drag the bar either, though it moves on
    // it.
    EXPECT_EQ(bar.Value(), 0);
    Release();
    Press({20, 25});
    MoveTo({30, 25});
    EXPECT_GT(bar.Value(), 0);
}

// It may be covered by now, by a mask that waits for the answer to the click.
TEST_F(ControlsTest, EnterDoesntClickTheLastButtonAgain) {
    auto& button = Make<Button>("Button", {0, 0, 100, 50});
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });
    Click({50, 25});
    Strike("return");
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, ControlsShowTheirState) {
    auto& button = Make<Button>("Button", {20, 20, 100, 50});
    button.colors = {.normalColor = {1, 0, 0},
                     .highlightedColor = {0, 1, 0},
                     .pressedColor = {0, 0, 1},
                     .disabledColor = {0, 0, 0},
                     .fadeDuration = 0.2f};
    auto tint = [&] { return button.GetObject().Get<CanvasRenderer>()->GetColor(); };
    // Long enough for the fade to the normal color to end before the button is pressed.
    engine.Step(1);
    Press({50, 45});
    // Press steps by 0.1 after pressing, which is half of the fade of 0.2, so the tint is halfway
    // between red and blue.
    EXPECT_EQ(tint(), Color(0.5f, 0, 0.5f));
    engine.Step(0.1);
    EXPECT_EQ(tint(), Color(0, 0, 1));
    // Release steps by 0.1 and the next line by another 0.1, which completes the fade. The pointer
    // is still on the button, hence the highlighted color.
    Release();
    engine.Step(0.1);
    EXPECT_EQ(tint(), Color(0, 1, 0));
    MoveTo({150, 150});
    engine.Step(0.1);
    EXPECT_EQ(tint(), Color(1, 0, 0));
    button.interactable = false;
    engine.Step(1);
    EXPECT_EQ(tint(), Color(0, 0, 0));

    auto& sprite = Asset::Make<Sprite>();
    auto& pressed = Asset::Make<Sprite>();
    auto& key = Make<Button>("Key", {100, 100, 50, 50});
    auto& image = *key.GetObject().Get<SpriteImage>();
    image.SetSprite(&sprite);
    key.transition = Transition::SpriteSwap;
    key.spriteState.pressedSprite = &pressed;
    Press({120, 120});
    // SeenSprite is what the image shows at the moment. The pressed sprite covers the image's own
    // one without replacing it.
    EXPECT_EQ(image.SeenSprite(), &pressed);
    Release();
    EXPECT_EQ(image.SeenSprite(), &sprite);

    // A sprite that is set by a click stays.
    auto& other = Asset::Make<Sprite>();
    other.rect = {0, 0, 40, 40};
    key.onClick.Add([&] {
        image.SetSprite(&other);
        image.SetNativeSize();
    });
    Click({120, 120});
    engine.Step(0.1);
    EXPECT_EQ(image.SeenSprite(), &other);
    // The native size is that of the sprite's rect, 40 by 40, instead of the 50 by 50 that the key
    // was made with.
    EXPECT_EQ(image.GetRectTransform().Size(), Vector2(40));
    Press({120, 120});
    EXPECT_EQ(image.SeenSprite(), &pressed);

    // A clone takes over the image's own sprite, not the one that it shows for its state.
    key.spriteState.disabledSprite = &pressed;
    // Now the original shows the sprite for its disabled state, and is cloned just then. A clone
    // that had taken over what is seen would show `pressed` even after it is enabled.
    key.interactable = false;
    engine.Step(0.1);
    SceneObject& copy = key.GetObject().Clone(&root);
    copy.Get<Button>()->interactable = true;
    engine.Step(0.1);
    EXPECT_EQ(copy.Get<SpriteImage>()->SeenSprite(), &other);
}

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
    auto& group = SceneObject::Create("Group").Add<ToggleGroup>();
    std::vector<std::string> told;
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        // They cover x = 0 to 40, 50 to 90 and 100 to 140, so the clicks at 120 hit the last.
        auto& toggle = Make<Toggle>("Toggle", {float(i) * 50, 0, 40, 40});
        toggle.SetGroup(&group);
        toggle.onValueChanged.Add([&told, i](bool isOn) { told.push_back(std::to_string(i) + (isOn ? "+" : "-")); });
        toggles.push_back(&toggle);
    }
    toggles[2]->graphic = &Area("Check", toggles[2]->GetTransform(), {100, 0, 40, 40});
    toggles[2]->graphic->raycastTarget = false;
    toggles[0]->SetIsOn(true);
    Click({120, 20});
    // The toggle that goes off tells it before the new one tells that it is on.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("0+", "0-", "2+"));
    EXPECT_EQ(toggles[2]->graphic->GetRenderer().Alpha(), 1);
    // Clicking the toggle that is on changes nothing while the group needs one to be on.
    Click({120, 20});
    EXPECT_TRUE(toggles[2]->IsOn());
    group.allowSwitchOff = true;
    Click({120, 20});
    EXPECT_THAT(told, ElementsAre("2-"));
    EXPECT_EQ(toggles[2]->graphic->GetRenderer().Alpha(), 0);
}

// A page's script chooses a tab before the player sees the page.
TEST_F(ControlsTest, AToggleThatIsSwitchedOnWhileHiddenStaysOn) {
    SceneObject& page = Area("Page", root, {0, 0, 200, 200}).GetObject();
    auto& group = page.Add<ToggleGroup>();
    std::vector<Toggle*> tabs;
    for (float x : {0, 50, 100}) {
        tabs.push_back(&Area("Tab", page.GetTransform(), {x, 0, 40, 40}).GetObject().Add<Toggle>());
        tabs.back()->SetGroup(&group);
    }
    Click({120, 20});
    // The click has chosen tab 2. Each tab chosen here differs from the one before, so a group
    // that returned to its old choice when shown would be caught.
    for (size_t chosen : {0, 2, 1}) {
        page.SetActive(false);
        tabs[chosen]->SetIsOn(true);
        page.SetActive(true);
        for (size_t i = 0; i < 3; ++i) EXPECT_EQ(tabs[i]->IsOn(), i == chosen) << i << " " << chosen;
    }
}

TEST_F(ControlsTest, ASliderFollowsTheFinger) {
    auto& slider = Make<Slider>("Slider", {0, 0, 200, 20});
    slider.SetHandleRect(&Area("Handle", slider.GetTransform(), {0, 0, 20, 0}).GetRectTransform());
    // Puts the handle exactly on its anchor, so that the anchor alone tells where it is.
    slider.HandleRect()->SetAnchoredPosition({0, 0});
    std::vector<float> values;
    slider.onValueChanged.Add([&](float value) { values.push_back(value); });
    slider.SetMaxValue(10);
    slider.SetValue(5);
    // Set after the value, and yet the fill has to take its length at once.
    slider.SetFillRect(&Area("Fill", slider.GetTransform(), {0, 0, 0, 0}).GetRectTransform());
    EXPECT_FLOAT_EQ(slider.HandleRect()->AnchorMin().x, 0.5f);
    EXPECT_FLOAT_EQ(slider.FillRect()->AnchorMax().x, 0.5f);
    Press({105, 10});  // on the handle, which doesn't jump
    MoveTo({145, 10});
    // The value 5 puts the handle at x = 100, and the finger holds it 5 to the right of that. At
    // 145 the handle is at 140, and 140 / 200 * 10 = 7. Had it jumped to the finger, there would
    // be another value in between.
    EXPECT_THAT(values, ElementsAre(5, testing::FloatNear(7, 0.01f)));
    MoveTo({500, 10});
    Release();
    EXPECT_FLOAT_EQ(slider.Value(), 10);
    slider.SetWholeNumbers(true);
    slider.SetDirection(SlideDirection::RightToLeft);
    // Measured from the right: (200 - 134) / 200 * 10 = 3.3, which is rounded to 3. The press
    // isn't on the handle, so the handle comes to the finger.
    Press({134, 10});
    EXPECT_FLOAT_EQ(slider.Value(), 3);

    SceneObject& copy = slider.GetObject().Clone(&root);
    EXPECT_EQ(copy.Get<Slider>()->HandleRect().Get(), copy.GetTransform().Find("Handle")) << "its own part";
}

TEST_F(ControlsTest, AScrollRectIsPulledAndSpringsBack) {
    auto& scroll = Make<ScrollRect>("Scroll", {0, 0, 100, 100});
    auto& content = Area("Content", scroll.GetTransform(), {0, 0, 100, 300}).GetRectTransform();
    auto& bar = Make<Scrollbar>("Bar", {110, 0, 10, 100});
    bar.SetDirection(SlideDirection::BottomToTop);
    bar.SetHandleRect(&Area("Handle", bar.GetTransform(), {110, 0, 0, 0}).GetRectTransform());
    scroll.content = &content;
    scroll.verticalScrollbar = &bar;
    scroll.horizontal = false;
    scroll.inertia = false;
    int told = 0;
    scroll.onValueChanged.Add([&](const Vector2&) { ++told; });
    // The content's lower edge is at the window's, which is position 0; position 1 is its upper
    // end.
    EXPECT_FLOAT_EQ(scroll.NormalizedPosition(Axis::Vertical), 0);
    engine.Step(0.1);
    // Nothing has moved, so the listener isn't told, even though this is the first frame.
    EXPECT_EQ(told, 0);

    Press({50, 80});
    MoveTo({50, 60});
    MoveTo({80, 10});
    EXPECT_FLOAT_EQ(content.WorldCorners()[0].y, -50);  // the drag began at 60 and is now at 10
    // The finger also went 20 to the right, which a list that isn't horizontal ignores.
    EXPECT_EQ(content.WorldCorners()[0].x, 0);
    // 200 of the content's 300 units are out of the window; 50 / 200 = 0.25. The handle's size is
    // the part that is seen, 100 / 300.
    EXPECT_FLOAT_EQ(bar.Value(), 0.25f);
    EXPECT_FLOAT_EQ(bar.Size(), 1 / 3.0f);
    EXPECT_GT(told, 0);
    MoveTo({50, 110});
    // The finger is 50 above where the drag began. Past its end the content follows with
    // resistance, so it moves less than that.
    EXPECT_GT(content.WorldCorners()[0].y, 10);
    EXPECT_LT(content.WorldCorners()[0].y, 49);
    Release();
    // One and a half seconds in small steps, enough for the content to spring back.
    for (int i = 0; i < 30; ++i) engine.Step(0.05);
    EXPECT_FLOAT_EQ(content.WorldCorners()[0].y, 0);

    Input::TurnWheel(1);
    Input::MovePointer({50, 50});
    engine.Step(0.1);
    EXPECT_FLOAT_EQ(content.WorldCorners()[0].y, -20);
    bar.SetValue(1);
    engine.Step(0.1);
    // The corners count from the lower left one clockwise, so [1] is the upper left: at value 1
    // the content's top meets the window's.
    EXPECT_FLOAT_EQ(content.WorldCorners()[1].y, 100);

    scroll.inertia = true;
    scroll.SetVelocity({0, 100});
    engine.Step(0.1);
    const float moved = content.WorldCorners()[1].y - 100;
    // 100 units a second make 10 in this step, slowed by the factor to which the velocity has
    // decayed after 0.1 seconds; that is about 8.2.
    EXPECT_NEAR(moved, 10 * std::pow(0.135f, 0.1f), 0.1f);
    Press({50, 50});
    EXPECT_EQ(scroll.Velocity(), Vector2(0));
}

TEST_F(ControlsTest, TheFirstFingerMovesASlider) {
    auto& slider = Make<Slider>("Slider", {0, 0, 200, 100});
    slider.SetHandleRect(&Area("Handle", slider.GetTransform(), {0, 0, 20, 0}).GetRectTransform());
    engine.Step(0.1);
    // Passes one event of a finger to the input, steps a frame and returns the slider's value
    // after it.
    auto touch = [&](int finger, float x, auto act) {
        act(finger, Vector2(x, 50));
        engine.Step(0.1);
        return slider.Value();
    };
    EXPECT_FLOAT_EQ(touch(0, 100, &Input::BeginTouch), 0.5f);
    // The second finger neither takes the slider over nor moves it while the first is down.
    EXPECT_FLOAT_EQ(touch(1, 20, &Input::BeginTouch), 0.5f);
    EXPECT_FLOAT_EQ(touch(1, 40, &Input::MoveTouch), 0.5f);
    EXPECT_FLOAT_EQ(touch(0, 150, &Input::MoveTouch), 0.75f);
    Input::EndTouch(0);
    Input::EndTouch(1);
    engine.Step(0.1);
    // With both fingers gone, a new one is free to take the slider: 20 / 200 = 0.1.
    EXPECT_FLOAT_EQ(touch(2, 20, &Input::BeginTouch), 0.1f);
}

TEST_F(ControlsTest, AListenerThatFailsStopsNobody) {
    auto& group = SceneObject::Create("Group").Add<ToggleGroup>();
    auto &first = Make<Toggle>("First", {0, 0, 40, 40}), &second = Make<Toggle>("Second", {50, 0, 40, 40});
    first.SetGroup(&group);
    second.SetGroup(&group);
    first.SetIsOn(true);
    int told = 0;
    // Added after the toggle was switched on, so it fails for the first time when the click on the
    // other toggle switches this one off.
    first.onValueChanged.Add([](bool) { throw std::runtime_error("the script has a fault"); });
    second.onValueChanged.Add([&](bool isOn) { told += isOn; });
    Click({70, 20});
    EXPECT_EQ(told, 1);
    // The failure comes in the middle of the switch, which still has to be completed on both
    // sides.
    EXPECT_TRUE(second.IsOn() && !first.IsOn());
}

TEST_F(ControlsTest, WhatIsNoNumberChangesNothing) {
    const float none = std::nanf("");
    auto& slider = Make<Slider>("Slider", {0, 0, 200, 100});
    slider.SetValue(0.5f);
    slider.SetValue(none);
    EXPECT_EQ(slider.Value(), 0.5f);
    auto& rect = *slider.GetObject().Get<RectTransform>();
    const Vector2 place = rect.AnchoredPosition();
    // Each setter gets a NaN in at least one coordinate and has to leave the rect as it was. A NaN
    // that got in would spread through the matrices to whatever stands below.
    rect.SetAnchoredPosition({none, 0});
    rect.SetOffsetMin({0, none});
    rect.SetPosition({none, none, 0});
    rect.SetLocalScale({none, 1, 1});
    rect.SetEuler({0, none, 0});
    EXPECT_EQ(rect.AnchoredPosition(), place);
    EXPECT_EQ(rect.Size(), Vector2(200, 100));
    EXPECT_EQ(rect.WorldCorners()[2], Vector3(200, 100, 0));
}

class ListTest : public ControlsTest {
protected:
    // The members below are already made when this runs. The step lays the list out before a test
    // remembers its place.
    ListTest() {
        list.content = &content;
        list.horizontal = false;
        list.inertia = false;
        list.GetObject().Add<RectMask2D>();
        engine.Step(0.1);
    }
    // Tests compare it with an earlier value, since where it begins depends on the anchors.
    float Place() const { return content.AnchoredPosition().y; }
    // Drags the list down by 20: the first of the two movements only begins the drag.
    void Drag(int finger) {
        Input::BeginTouch(finger, {50, 90});
        // The move from 90 to 80 begins the drag, and the one from 80 to 60 moves the list. The
        // finger is still down at 60 afterwards, and the caller has to lift it.
        for (float y : {80.0f, 60.0f}) {
            engine.Step(0.1);
            Input::MoveTouch(finger, {50, y});
        }
        engine.Step(0.1);
    }

    // Each of these three is the parent of the next, so their order matters.
    Transform& page = Area("Page", root, {0, 0, 200, 200}).GetTransform();
    ScrollRect& list = Area("List", page, {0, 0, 100, 100}).GetObject().Add<ScrollRect>();
    RectTransform& content = Area("Content", list.GetTransform(), {0, 0, 100, 300}).GetRectTransform();
};

TEST_F(ListTest, StaysInPlaceWhateverThePagesScale) {
    list.SetNormalizedPosition(Axis::Vertical, 0.5f);
    const float place = Place();
    // Such scales occur while a page opens or closes with an animation. Dividing by them gives
    // huge numbers or none at all. The last one is the normal scale, at which the list has to be
    // where it was.
    for (const Vector3& scale : {Vector3(0), Vector3(0.001f), Vector3(0.9f, 0.9f, 0), Vector3(1)}) {
        page.SetLocalScale(scale);
        // Several frames, so that a small error in each would add up and show.
        engine.StepFrames(10, 0.1);
        EXPECT_NEAR(Place(), place, 0.01f) << scale.x;
        EXPECT_NEAR(list.NormalizedPosition(Axis::Vertical), 0.5f, 0.001f) << scale.x;
    }
}

TEST_F(ListTest, IsMovedToNumbersOnly) {
    const float place = Place();
    for (const float position : {std::nanf(""), std::numeric_limits<float>::infinity()}) {
        list.SetNormalizedPosition(Axis::Vertical, position);
        EXPECT_EQ(Place(), place);
    }
}

TEST_F(ListTest, GlidesOnAfterASwipeInASlowFrame) {
    list.inertia = true;
    Input::BeginTouch(0, {50, 90});
    engine.Step(0.1);
    // Movement and release reach the list in the same frame, so it has no later frame in which to
    // measure how fast the finger was.
    Input::MoveTouch(0, {50, 60});
    Input::EndTouch(0);
    engine.Step(0.1);
    const float place = Place();
    engine.Step(0.1);
    // The swipe made 30 units in 0.1 seconds, so the next frame should carry it on by more than
    // 10.
    EXPECT_LT(Place(), place - 10);
}

TEST_F(ListTest, ATouchThatStopsItPressesNothing) {
    int clicks = 0;
    // The content itself is the button, so both clicks below hit it; they differ only in whether
    // the list is gliding.
    content.GetObject().Add<Button>().onClick.Add([&] { ++clicks; });
    list.inertia = true;
    list.SetVelocity({0, -500});
    Click({50, 50});
    EXPECT_EQ(clicks, 0);
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ListTest, WhatLiesBesideItsContentIsPressedWhileItGlides) {
    int clicks = 0;
    // A child of the list and not of its content, so it doesn't move along, and a touch on it
    // means the button.
    Area("Close", list.GetTransform(), {0, 80, 20, 20}).GetObject().Add<Button>().onClick.Add([&] { ++clicks; });
    list.inertia = true;
    list.SetVelocity({0, -500});
    Click({10, 90});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ListTest, StandsStillAtItsEnd) {
    list.inertia = true;
    list.movementType = ScrollRect::MovementType::Clamped;
    // In one step this would be 500 units, far more than the 200 that the content can move.
    list.SetVelocity({0, -5000});
    engine.Step(0.1);
    EXPECT_EQ(list.Velocity(), Vector2(0));  // a touch may press what is in it
}

TEST_F(ListTest, FollowsTheFingerThatBegan) {
    const float place = Place();
    Drag(0);
    EXPECT_FLOAT_EQ(Place(), place - 20);
    Input::BeginTouch(1, {50, 20});
    engine.Step(0.1);
    for (float y : {30.0f, 40.0f, 50.0f}) {
        // The second finger moves upwards while the first rests, and the list stays with the
        // first.
        Input::MoveTouch(1, {50, y});
        engine.Step(0.1);
        EXPECT_FLOAT_EQ(Place(), place - 20);
    }
    Input::EndTouch(1);
    engine.Step(0.1);
    Input::MoveTouch(0, {50, 50});
    engine.Step(0.1);
    // The first finger was at 60 after Drag, so going to 50 moves the list by another 10.
    EXPECT_FLOAT_EQ(Place(), place - 30);

    // When the first finger leaves, the next one takes over.
    for (int finger : {1, 2}) Drag(finger);
    EXPECT_FLOAT_EQ(Place(), place - 30);
    Input::EndTouch(0);
    engine.Step(0.1);
    for (int finger : {1, 2}) {
        const float left = Place();
        Input::MoveTouch(finger, {50, 50});
        engine.Step(0.1);
        // The list moves by the 10 that this finger goes from 60 to 50. What the finger did before
        // it took over doesn't count, so nothing jumps.
        EXPECT_FLOAT_EQ(Place(), left - 10);
        Input::EndTouch(finger);
        engine.Step(0.1);
    }
}

// Scripts may replace the rows while a finger holds one of them.
TEST_F(ListTest, MovesAgainAfterTheRowUnderTheFingerHasGone) {
    // Takes the drag in place of the list and passes it on, as far as beginning and moving. The
    // list isn't told of the end by this row, and once the row is destroyed it gets no more events
    // through it.
    struct Row : Component, BeginDragHandler, DragHandler {
        ScrollRect* list = nullptr;
        void OnBeginDrag(PointerEvent& event) override { list->OnBeginDrag(event); }
        void OnDrag(PointerEvent& event) override { list->OnDrag(event); }
    };
    auto& row = Area("Row", content, {0, 0, 100, 100}).GetObject();
    row.Add<Row>().list = &list;
    const float place = Place();
    Drag(0);
    EXPECT_FLOAT_EQ(Place(), place - 20);
    row.Destroy();
    Input::EndTouch(0);
    engine.Step(0.1);
    Drag(1);
    // The new finger moves the list by its own 20, although the drag of the first was never ended
    // through the row.
    EXPECT_FLOAT_EQ(Place(), place - 40);
}

TEST_F(ControlsTest, AScrollRectFollowsAlongItsAxes) {
    auto& scroll = Make<ScrollRect>("Scroll", {0, 0, 100, 100});
    auto& content = Area("Content", scroll.GetTransform(), {0, 0, 200, 300}).GetRectTransform();
    scroll.content = &content;
    scroll.inertia = false;
    struct Case {
        bool horizontal, vertical;
        Vector2 place, position;
    };
    // The drag begins at (60, 60) and ends at (50, 30), so it moves by (-10, -30). Of the content,
    // 100 units are out of the window in width and 200 in height, hence the positions 10 / 100 and
    // 30 / 200. An axis that is switched off stays at 0.
    for (auto& [horizontal, vertical, place, position] :
         {Case{true, true, {-10, -30}, {0.1f, 0.15f}}, Case{true, false, {-10, 0}, {0.1f, 0}},
          Case{false, true, {0, -30}, {0, 0.15f}}}) {
        scroll.horizontal = horizontal;
        scroll.vertical = vertical;
        // Returns to the lower left corner, so that the cases don't add up.
        scroll.SetNormalizedPosition({0, 0});
        Press({80, 80});
        MoveTo({60, 60});
        MoveTo({50, 30});
        Release();
        EXPECT_LT(distance(Vector2(content.WorldCorners()[0]), place), 0.01f);
        EXPECT_LT(distance(scroll.NormalizedPosition(), position), 0.01f);
    }
}

TEST_F(ControlsTest, AScrollRectIsFreeWhenADragIsCancelledOrItsPageCloses) {
    auto& scroll = Make<ScrollRect>("Scroll", {0, 0, 100, 100});
    auto& content = Area("Content", scroll.GetTransform(), {0, 0, 100, 300}).GetRectTransform();
    scroll.content = &content;
    for (bool isCancelled : {true, false}) {
        scroll.SetNormalizedPosition({0, 0});
        engine.Step(0.1);
        Input::BeginTouch(1, {50, 80});
        engine.Step(0.1);
        for (float y : {60.0f, 30.0f}) {
            Input::MoveTouch(1, {50, y});
            engine.Step(0.1);
        }
        EXPECT_FLOAT_EQ(content.WorldCorners()[0].y, -30);
        // Two ways in which a drag ends without the finger being lifted over the list.
        isCancelled ? Input::CancelTouch(1) : scroll.GetObject().SetActive(false);
        engine.Step(0.1);
        scroll.GetObject().SetActive(true);
        // Takes away the speed that the drag has left, so that movement after this could come only
        // from the finger.
        scroll.StopMovement();
        const float left = content.WorldCorners()[0].y;
        // After the page has closed, the finger is still on the screen and goes on moving.
        if (!isCancelled) Input::MoveTouch(1, {50, 0});
        engine.Step(0.1);
        EXPECT_FLOAT_EQ(content.WorldCorners()[0].y, left) << "the finger has let go";
        // A list that believed itself still held would not glide. This speed makes somewhat less
        // than 10 in the step.
        scroll.SetVelocity({0, -100});
        engine.Step(0.1);
        EXPECT_LT(content.WorldCorners()[0].y, left - 5) << "it glides";
        if (!isCancelled) Input::EndTouch(1);
        engine.Step(0.1);
    }
}

TEST_F(ControlsTest, ADropdownOffersItsOptions) {
    Font& font = LoadFont();
    auto& dropdown = Make<Dropdown>("Dropdown", {0, 150, 100, 20});
    auto write = [&](Transform& parent) -> Text& {
        auto& text = SceneObject::Create("Label", &parent).Add<Text>();
        text.SetFont(&font);
        // The labels let the pointer through to the control below them.
        text.raycastTarget = false;
        return text;
    };
    dropdown.captionText = &write(dropdown.GetTransform());
    auto& list = Area("List", dropdown.GetTransform(), {0, 50, 100, 100});
    // With the pivot at its top, and placed at the lower edge of the dropdown, the list hangs down
    // from it.
    list.GetRectTransform().SetPivot({0.5f, 1});
    list.GetRectTransform().SetPosition({50, 150, 0});
    auto& item = Area("Item", list.GetTransform(), {0, 130, 100, 20});
    item.GetObject().Add<Toggle>();
    dropdown.itemText = &write(item.GetTransform());
    dropdown.list = &list.GetRectTransform();
    // List and item are patterns, so they are hidden; what is shown is made from them.
    list.GetObject().SetActive(false);
    dropdown.AddOptions({"red", "green", "blue"});
    std::vector<int> values;
    dropdown.onValueChanged.Add([&](int value) { values.push_back(value); });
    EXPECT_EQ(dropdown.captionText->GetText(), "red");

    Click({50, 160});
    ASSERT_TRUE(dropdown.IsShown());
    // Each option is 20 high: the first begins at 150, the third covers 90 to 110.
    Click({50, 100});  // the last option
    EXPECT_FALSE(dropdown.IsShown());
    EXPECT_THAT(values, ElementsAre(2));
    EXPECT_EQ(dropdown.captionText->GetText(), "blue");
    Click({50, 160});
    Click({190, 10});  // beside the list
    EXPECT_FALSE(dropdown.IsShown());
    // Closing the list without a choice tells the listener nothing.
    EXPECT_THAT(values, ElementsAre(2));
    dropdown.ClearOptions();
    EXPECT_EQ(dropdown.captionText->GetText(), "");
    EXPECT_EQ(dropdown.Value(), 0);
}

TEST_F(ControlsTest, AListThatCanBeScrolledIsNoHigherThanItsOptions) {
    auto& dropdown = Make<Dropdown>("Dropdown", {0, 180, 100, 20});
    auto& list = Area("List", dropdown.GetTransform(), {0, 80, 100, 100});
    auto& scroll = list.GetObject().Add<ScrollRect>();
    // 5 smaller than the list on each side, and this margin has to be kept when the height
    // changes.
    auto& window = Area("Window", list.GetTransform(), {5, 85, 90, 90});
    auto& content = Area("Content", window.GetTransform(), {5, 155, 90, 20});
    Area("Item", content.GetTransform(), {5, 155, 90, 20}).GetObject().Add<Toggle>();
    scroll.viewport = &window.GetRectTransform();
    scroll.content = &content.GetRectTransform();
    dropdown.list = &list.GetRectTransform();
    list.GetObject().SetActive(false);
    // Each round adds two options of 20. With the margins of 5 that makes 50 and then 90. From six
    // options on, the sum of 130 or more exceeds the list's own 100, which is the limit, and the
    // rest is scrolled.
    for (const float height : {50, 90, 100, 100}) {
        dropdown.AddOptions(dropdown.Options().empty() ? std::vector<std::string>{"a", "b"}
                                                       : std::vector<std::string>{"c", "d"});
        dropdown.Show();
        const auto* shown = root.Find("Dropdown List");
        ASSERT_TRUE(shown);
        EXPECT_FLOAT_EQ(dynamic_cast<const RectTransform&>(*shown).Size().y, height);
        dropdown.Hide();
        // Lets the closed list go before the next round looks for one of the same name.
        engine.Step(0.1);
    }
}

class InputFieldTest : public CanvasFixture {
protected:
    InputFieldTest() {
        text.SetFont(&LoadFont());
        text.SetFontSize(20);
        text.GetRectTransform().SetSizeDelta({100, 30});
        text.raycastTarget = false;
        field.textComponent = &text;
        field.onEndEdit.Add([this](const std::string& final) { ended.push_back(final); });
    }
    // `ended` is destroyed before the engine in the base class. A field that ended its editing
    // after that would write to it, so the listeners are removed first.
    ~InputFieldTest() override { field.onEndEdit.Clear(); }
    // Types, lets a frame pass and returns the whole text of the field, not just what was added.
    std::string Typed(const char* words) {
        Input::Type(words);
        engine.Step(0.1);
        return field.GetText();
    }

    InputField& field = Make<InputField>("Field", {0, 0, 100, 30});
    Text& text = SceneObject::Create("Text", &field.GetTransform()).Add<Text>();
    std::vector<std::string> ended;
};

TEST_F(InputFieldTest, TakesWhatIsTypedWhileItIsSelected) {
    // The field isn't selected yet, so the letters are lost instead of waiting for it.
    EXPECT_EQ(Typed("no"), "");
    Click({50, 15});
    EXPECT_EQ(Typed("héllo"), "héllo");
    // The caret goes before the o, backspace takes the second l, and delete at the beginning takes
    // the h. That leaves "élo", to which the J is added in front.
    Strike("left");
    Strike("backspace");
    Strike("home");
    Strike("delete");
    EXPECT_EQ(Typed("J"), "Jélo");
    EXPECT_EQ(text.GetText(), "Jélo");
    Input::Press("backspace");
    engine.Step(0.1);
    EXPECT_EQ(field.GetText(), "élo");
    // Behind the third letter: positions don't count bytes, of which the é alone has two.
    field.SetCaretPosition(3);
    for (int i = 0; i < 8; ++i) engine.Step(0.1);
    EXPECT_EQ(field.GetText(), "");  // the key is held, and repeats
    Input::Release("backspace");
    Typed("done");
    // In a field of one line, return ends the editing instead of adding a line.
    Strike("return");
    EXPECT_THAT(ended, ElementsAre("done"));
    EXPECT_FALSE(field.IsFocused());
    EXPECT_EQ(Typed("x"), "done");
}

TEST_F(InputFieldTest, KeysAndLettersCountInTheirOrderAlsoDuringASlowFrame) {
    Click({50, 15});
    Input::Type("ac");
    // All of this falls into one frame. Were the letters taken before the keys, the backspace
    // would remove the b and leave "ac". The key stays down for 0.3 seconds, which is still too
    // short for it to repeat.
    Input::Press("backspace");
    Input::Type("b");
    engine.StepFrames(3, 0.1);
    EXPECT_EQ(field.GetText(), "ab");
}

TEST_F(InputFieldTest, OfALongTextTheLinesAroundTheCaretAreSeen) {
    field.lineType = InputField::LineType::MultiLineNewline;
    text.SetFontSize(10);  // two lines fit
    Click({50, 15});
    Typed("1\n2\n3\n4");
    // The height at which the caret would stand before this letter, measured from the middle of
    // the text; the lower edge is at -15.
    auto heightOf = [&](size_t letter) { return text.PlaceBefore(letter).y; };
    auto isSeen = [&](size_t letter) {
        engine.Step(0.1);
        const MeshData& mesh = text.GetRenderer().GetMesh()->Data();
        // Each letter has four vertices, line breaks included, so a letter's place in the text is
        // also its place in the mesh. A hidden letter is shrunk to a point, so that two opposite
        // corners are equal.
        return mesh.vertices[letter * 4] != mesh.vertices[letter * 4 + 2];
    };
    // The digits are at 0, 2, 4 and 6, with line breaks between them. The caret is behind the 4,
    // so the last two lines are shown.
    EXPECT_EQ(std::tuple(isSeen(0), isSeen(2), isSeen(4), isSeen(6)), std::tuple(false, false, true, true));
    EXPECT_GE(heightOf(6), -15.01f);
    field.SetCaretPosition(0);
    EXPECT_EQ(std::tuple(isSeen(0), isSeen(2), isSeen(4), isSeen(6)), std::tuple(true, true, false, false));
    // Before the 3, so the lines with 2 and 3 are shown. Writing in the lower of them must not
    // scroll.
    field.SetCaretPosition(4);
    for (int i = 0; i < 2; ++i) {
        Typed("x");
        EXPECT_EQ(std::pair(isSeen(2), isSeen(4)), std::pair(true, true)) << "it stays while a line is written";
    }
    // So narrow that lines wrap and the caret, now at 6, gets to another height.
    text.GetRectTransform().SetSizeDelta({10, 30});
    engine.Step(0.1);
    EXPECT_GE(heightOf(6), -15.01f) << "the caret is seen after the screen was turned";
    // More than the text has, which puts the caret at its end.
    field.SetCaretPosition(100);
    text.GetRectTransform().SetSizeDelta({10, 15});
    engine.Step(0.1);
    EXPECT_TRUE(isSeen(field.GetText().size() - 1)) << "also if only the height has changed";
    Click({190, 190});
    EXPECT_TRUE(isSeen(0)) << "later, it is read from the beginning";
    // Lines that are hidden count towards the preferred height as well.
    EXPECT_GT(text.PreferredHeight(), 40) << "a field that grows with its text still does";
}

TEST_F(InputFieldTest, ATextThatIsReadOnlyStaysAsItIs) {
    field.lineType = InputField::LineType::MultiLineNewline;
    field.readOnly = true;
    field.SetText("ab");
    Click({50, 15});
    // Between the two letters, so backspace and delete would both have something to remove, and
    // return would split the line.
    field.SetCaretPosition(1);
    for (const char* key : {"backspace", "delete", "return"}) Strike(key);
    EXPECT_EQ(Typed("x"), "ab");
}

TEST_F(InputFieldTest, TheEndOfOneFieldMayBeginAnother) {
    auto& next = Make<InputField>("Next", {0, 50, 100, 30});
    // Runs while the first field is still ending its editing. What that field does afterwards must
    // not take the selection from the next one.
    field.onEndEdit.Add([&](const std::string&) { next.ActivateInputField(); });
    Click({50, 15});
    Strike("return");
    EXPECT_TRUE(next.IsFocused());
    Typed("a");
    Click({190, 190});
    EXPECT_FALSE(next.IsFocused());
    Typed("b");
    EXPECT_EQ(next.GetText(), "a");

    Click({50, 15});
    // Hiding a selected field also ends its editing, and so activates the next one.
    field.GetObject().SetActive(false);
    EXPECT_TRUE(next.IsFocused());
    EXPECT_EQ(EventSystem::Get().Selected(), &next.GetObject());
}

// Scripts may keep a field active like this, such as when a name is too short.
TEST_F(InputFieldTest, KeysGoToOneFieldAlsoWhenOneDoesntLetThemGo) {
    auto& next = Make<InputField>("Next", {0, 50, 100, 30});
    field.onEndEdit.Add([&](const std::string&) { field.ActivateInputField(); });
    Click({50, 15});
    Click({50, 65});
    // The text of both fields together: whichever has won, the letter has arrived once and not in
    // both.
    EXPECT_EQ(Typed("a") + next.GetText(), "a");
}

TEST_F(InputFieldTest, AllowsWhatItsKindAllows) {
    using enum InputField::ContentType;
    struct Case {
        InputField::ContentType type;
        const char *typed, *text, *shown;
    };
    Click({50, 15});
    // A minus counts only at the beginning, and of several points or @ signs only the first. Names
    // lose leading spaces and digits, and their words get capitals. A password keeps its text but
    // shows stars, and tags are shown as they were typed.
    for (auto [type, typed, text, shown] : {Case{IntegerNumber, "-1x2.-3", "-123", "-123"},
                                            {DecimalNumber, "1.2.3", "1.23", "1.23"},
                                            {Alphanumeric, "a-1 é", "a1", "a1"},
                                            {Name, " ann lee7", "Ann Lee", "Ann Lee"},
                                            {EmailAddress, "a@b@c d", "a@bcd", "a@bcd"},
                                            {Password, "s3 c", "s3 c", "****"},
                                            {Standard, "<b>x</b>", "<b>x</b>", "<b>x</b>"}}) {
        // Emptied first, so that nothing of the previous case is left under the new kind.
        field.SetText("");
        field.SetContent(type);
        EXPECT_EQ(Typed(typed), text);
        EXPECT_EQ(this->text.GetText(), shown);
    }
    field.SetText("");
    field.SetCharacterLimit(3);
    EXPECT_EQ(Typed("a😀b"), "a😀");  // the emoji counts as two UTF-16 units
    field.SetText("");
    int changes = 0;
    field.onValueChanged.Add([&](const std::string&) { ++changes; });
    // The line break is dropped in a field of one line. The remaining three letters just fit the
    // limit set above, and the listener is told once for all of them.
    Typed("ab\nc");  // several letters at once, as when text is pasted
    EXPECT_EQ(field.GetText() + std::to_string(changes), "abc1");
    field.SetText("");
    // Returning 0 drops the letter. The first a comes to an empty text and is kept; after it the
    // text is "a", so b and c are refused.
    field.onValidateInput = [](const std::string& text, int, int letter) { return text == "a" ? 0 : letter; };
    EXPECT_EQ(Typed("abc"), "a");
}

TEST_F(InputFieldTest, ShowsThePartAroundTheCaret) {
    Click({50, 15});
    Typed("0123456789012345");
    // 16 digits are wider than the field, so the text component holds only those that fit, up to
    // the caret at the end.
    EXPECT_LT(text.GetText().size(), 12);
    EXPECT_TRUE(text.GetText().ends_with("45"));
    // Six digits are left, which all fit, so the part that is shown has to move back to the
    // beginning.
    for (int i = 0; i < 10; ++i) Strike("backspace");
    EXPECT_EQ(text.GetText(), "012345") << "what he deletes next";
    Typed("6789012345");
    Strike("home");
    EXPECT_TRUE(text.GetText().starts_with("0123"));
    Click({90, 15});
    // The click counts within the part that is shown, which begins at the first digit after the
    // home key.
    EXPECT_NEAR(field.CaretPosition(), 8, 1);
}

TEST_F(InputFieldTest, ShowsMoreOfItsTextOnceItIsWider) {
    field.SetText("0123456789012345");
    EXPECT_LT(text.GetText().size(), 12);
    // Only the width changes, and neither the text nor the caret; that alone has to make the field
    // choose anew what it shows.
    text.GetRectTransform().SetSizeDelta({300, 30});
    engine.Step(0.1);
    EXPECT_EQ(text.GetText(), field.GetText());
}

}  // namespace
}  // namespace engine
