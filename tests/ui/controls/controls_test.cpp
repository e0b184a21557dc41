/*
 * Tests the controls offered to scripts by driving a whole engine with simulated input. The
 * fixture holds the engine, a canvas and the list told; Area puts an image on the canvas, and
 * Press, Drag and Release change the pointer and step the engine, so that events have been
 * delivered when they return. Callbacks append words to told, which the tests compare in order and
 * often empty with std::exchange before the next action. Wrappers such as XUIButton are made by
 * Create for an engine control and end with Release or with that control.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/canvas/event_system.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "ui/controls/button.h"
#include "ui/controls/date_time.h"
#include "ui/controls/drag.h"
#include "ui/controls/dropdown.h"
#include "ui/controls/dynamic_texture.h"
#include "ui/controls/event_filter.h"
#include "ui/controls/event_trigger.h"
#include "ui/controls/input_field.h"
#include "ui/controls/layout_helpers.h"
#include "ui/controls/model_layers.h"
#include "ui/controls/pointer_gestures.h"
#include "ui/controls/record.h"
#include "ui/controls/small_graphics.h"
#include "ui/controls/toggle.h"
#include "ui/controls/tool.h"

namespace XUI {
namespace {

using namespace base;
using namespace engine;
using testing::ElementsAre;

class ScriptControlsTest : public testing::Test {
protected:
    // The members are built before this body runs, so the canvas already exists here. The
    // raycaster lets the pointer find the images on it.
    ScriptControlsTest() {
        Screen::Get().SetResolution(200, 200);
        canvas.GetObject().Add<GraphicRaycaster>();
        engine.Step(0.1);
    }
    SceneObject& Area(const char* name, const Rect& place) {
        SceneObject& object = SceneObject::Create(name, &canvas.GetTransform());
        auto& rect = object.Add<SpriteImage>().GetRectTransform();
        rect.SetSizeDelta(place.Size());
        // The rectangle is given as corner and size, but the position is that of its centre: {150,
        // 0, 50, 50} is placed at (175, 25). Areas made later lie above earlier ones.
        rect.SetPosition({place.Center(), 0});
        return object;
    }
    void Press(const Vector2& position) {
        // This step lets objects that were made or shown again since the last frame settle before
        // the pointer lands on them.
        engine.Step(0.1);
        Input::MovePointer(position);
        Input::Press(Input::POINTER);
        engine.Step(0.1);
    }
    // Only moves the pointer, so it is a drag only between Press and Release.
    void Drag(const Vector2& position) {
        Input::MovePointer(position);
        engine.Step(0.1);
    }
    void Release() {
        Input::Release(Input::POINTER);
        engine.Step(0.1);
    }

    // The engine must stay in front of the canvas: members are built in this order, and the canvas
    // is created as an object of the scene.
    TestEngine engine;
    Canvas& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    std::vector<std::string> told;
};

TEST_F(ScriptControlsTest, WhatAScriptHasForgottenGoesWithItsControl) {
    auto& button = Area("button", {0, 0, 50, 50}).Add<engine::Button>();
    // The shared pointer that Create returns is dropped at once, so the wrapper is still alive
    // only because something tied to the button owns it. Once the button is destroyed, that owner
    // must let go as well.
    const std::weak_ptr<XUIButton> forgotten = XUIButton::Create(&button);
    EXPECT_FALSE(forgotten.expired());
    button.GetObject().Destroy();
    engine.Step(0.1);
    EXPECT_TRUE(forgotten.expired());
}

TEST_F(ScriptControlsTest, InputLimitsCountWidths) {
    auto& field = Area("Field", {0, 0, 100, 20}).Add<InputField>();
    field.SetCharacterLimit(20);
    const auto input = XUIInputField::Create(&field);
    EXPECT_EQ(input->characterLimit, 20);
    // The wrapper takes over the limit of 20 and sets the engine's own to 0. Otherwise the field
    // would go on counting characters, where the wrapper counts widths.
    EXPECT_EQ(field.CharacterLimit(), 0);
    using enum XUIInputField::SplitType;
    struct Case {
        XUIInputField::SplitType type;
        int limit;
        const char *text, *kept;
    };
    // In ASCII mode 王 counts 2, so ab王c fills the limit of 5, and the question mark counts 2 as
    // well: 1 + 2 + 1 = 4. Half of the emoji would still fit beside the a within 3, but the pair
    // is dropped as a whole. A limit of 0 means no limit.
    for (auto [type, limit, text, kept] : {Case{ASCII, 5, "abcdefg", "abcde"},
                                           {ASCII, 5, "ab王cd", "ab王c"},
                                           {ASCII, 4, "a?bc", "a?b"},
                                           {UTF8, 4, "éab", "éa"},
                                           {Unicode, 3, "ëë王", "ëë"},
                                           {GB, 3, "ë王", "ë"},
                                           {ASCII, 3, "a😀", "a"},  // never half a surrogate pair
                                           {ASCII, 0, "王王王", "王王王"}}) {
        input->splitType = type;
        input->characterLimit = limit;
        EXPECT_EQ(input->SplitString(text), kept);
    }
    // The result is in lower case, and a tag that is never closed or has a line break inside it
    // gives an empty string. A line break between the opening and the closing tag does no harm.
    for (auto [text, tag] : {std::pair("a <B>x</B>", "<b>"),
                             {"<b>x", ""},
                             {"<color=red>x</color><b>\n</b>", "<b>"},
                             {"<size=\n20>x</size>", ""},
                             {"<quad name=3 size=50/>", "< quad >"}})
        EXPECT_EQ(XUIInputField::GetRichTextTag(text), tag) << text;

    input->onValueChanged.Add([&](const std::string& text) { told.push_back(text); });
    field.SetText("new");
    // Release cuts the wrapper off from the field, so the second text reaches no listener.
    XUIInputField::Release(input);
    field.SetText("newer");
    EXPECT_THAT(told, ElementsAre("new"));
}

TEST_F(ScriptControlsTest, FiltersHandEventsOnToWhatIsUnderneath) {
    auto listen = [&](SceneObject& object) {
        // The entry notes the name of its object, so told shows which of the stacked areas was
        // reached.
        object.Add<EventTrigger>().entries.push_back(
            {EventKind::PointerClick, [&](PointerEvent*) { told.push_back(object.Name()); }});
    };
    SceneObject& far = Area("far", {0, 0, 100, 100});
    listen(far);
    SceneObject& near = Area("near", {0, 0, 100, 100});
    listen(near);
    auto& lower = Area("lower", {0, 0, 100, 100}).Add<XUIEventFilter>();
    auto& filter = Area("filter", {0, 0, 100, 100}).Add<XUIEventFilter>();
    auto click = [&] {
        Press({50, 50});
        Release();
        // Returns what was noted and empties the list, so that each click is judged by itself.
        return std::exchange(told, {});
    };
    filter.onClick = lower.onClick = [&](PointerEvent*) { told.emplace_back("filter"); };
    // The click runs down the stack: the upper filter reports it and hands it on, the lower one
    // does the same, and near takes it. far lies below near and hears nothing.
    EXPECT_THAT(click(), ElementsAre("filter", "filter", "near"));
    PointerEvent key;
    EventSystem::Get().Select(&filter.GetObject());
    // The event goes directly to the lower filter, with no position set and the upper filter
    // selected. near must be the only one to hear it, so neither onClick runs.
    lower.FilterBaseEvent(key, EventKind::PointerClick);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("near"));
    // With a target, the filter passes over everything in between, here lower and near.
    filter.target = &far;
    EXPECT_THAT(click(), ElementsAre("filter", "far"));
    // This target does not lie under the pointer at (50, 50), so the click ends at the filter.
    filter.target = &Area("elsewhere", {150, 150, 10, 10});
    EXPECT_THAT(click(), ElementsAre("filter"));
    // Clear has to remove the target as well as onClick, or the click would not get through to
    // near.
    filter.Clear();
    lower.Clear();
    EXPECT_THAT(click(), ElementsAre("near"));
}

TEST_F(ScriptControlsTest, TriggersListenForScripts) {
    auto& engineTrigger = Area("Area", {0, 0, 100, 100}).Add<EventTrigger>();
    engineTrigger.entries.push_back({EventKind::PointerDown, [&](PointerEvent*) { told.emplace_back("old"); }});
    // Create drops the entries that the engine's trigger already had, which is why "old" is never
    // noted.
    const auto trigger = XUIEventTrigger::Create(&engineTrigger);
    const XUIEventTrigger::Callback call = [&](PointerEvent* event) {
        told.push_back(std::to_string(int(event->position.x)));
    };
    trigger->Add(EventKind::PointerDown, call);
    // The same callback is deliberately added twice: it is not recognised as a duplicate and runs
    // twice.
    trigger->Add(EventKind::PointerDown, call);
    Press({50, 50});
    EXPECT_THAT(told, ElementsAre("50", "50"));
    XUIEventTrigger::Release(trigger);
    // Adding to a released trigger is allowed but has no effect, so the release of the pointer
    // adds nothing to told.
    trigger->Add(EventKind::PointerUp, call);
    Release();
    EXPECT_THAT(told, ElementsAre("50", "50"));
}

TEST_F(ScriptControlsTest, DropdownsAreChangedByPlace) {
    auto& control = Area("Dropdown", {0, 0, 100, 20}).Add<engine::Dropdown>();
    const auto dropdown = XUIDropdown::Create(&control);
    for (const char* title : {"a", "b", "c"}) dropdown->Add(title);
    // There is no place 5, and the call is ignored. Removing place 0 later moves "B" from 1 to 0
    // and leaves two options.
    dropdown->RemoveAt(5);
    dropdown->SetOptionText(1, "B");
    dropdown->RemoveAt(0);
    EXPECT_EQ(dropdown->Count(), 2);
    EXPECT_EQ(dropdown->GetOptionText(0), "B");
    // A place out of range reads as an empty text and does not throw.
    EXPECT_EQ(dropdown->GetOptionText(-1), "");
    EXPECT_FALSE(dropdown->CaptionText());
    dropdown->onValueChanged.Add([&](int value) { told.push_back(std::to_string(value)); });
    control.SetValue(1);
    // Removing the listeners, even twice, must not cut the wrapper off from the control, since a
    // listener added afterwards still has to be told.
    for (int i = 0; i < 2; ++i) dropdown->RemoveAllListeners();
    control.SetValue(0);
    EXPECT_THAT(told, ElementsAre("1"));
    dropdown->onValueChanged.Add([&](int value) { told.push_back("now " + std::to_string(value)); });
    control.SetValue(1);
    EXPECT_THAT(told, ElementsAre("1", "now 1"));
}

TEST_F(ScriptControlsTest, CarriedThingsGoBackWhenTheyAreDropped) {
    SceneObject& bin = Area("bin", {150, 0, 50, 50});
    SceneObject& page = Area("page", {0, 0, 40, 40});
    SceneObject& card = Area("card", {0, 0, 40, 40});
    // The card lies in the page, so its parent changes when it is lifted to the layer and again
    // when it returns.
    card.GetTransform().SetParent(&page.GetTransform());
    Transform& layer = SceneObject::Create("layer", &canvas.GetTransform()).GetTransform();
    auto& drag = card.Add<XUIDrag>();
    drag.TransDrag = &layer;
    drag.OnDropToGameObject = [&](SceneObject* object) { told.push_back(object->Name()); };
    Press({20, 20});
    Drag({100, 100});
    // While it is carried, the card hangs below the layer, follows the pointer and shrinks to 0.9.
    EXPECT_EQ(card.GetTransform().Parent(), &layer);
    EXPECT_EQ(card.GetTransform().Position(), Vector3(100, 100, 0));
    EXPECT_FLOAT_EQ(card.GetTransform().LocalScale().x, 0.9f);
    Drag({170, 20});
    Release();
    // The card itself lies under the pointer when it is dropped, yet the object reported is the
    // bin below it.
    EXPECT_THAT(told, ElementsAre(bin.Name()));
    EXPECT_EQ(card.GetTransform().Parent(), &page.GetTransform());
    EXPECT_EQ(card.GetTransform().Position(), Vector3(20, 20, 0));
    EXPECT_EQ(card.GetTransform().LocalScale(), Vector3(1));

    // The card also goes back if it, the layer or the page is deactivated during the drag.
    for (SceneObject* closed : {&card, &layer.GetObject(), &page}) {
        drag.OnDropToGameObject = [](SceneObject*) {};
        Press({20, 20});
        Drag({100, 100});
        EXPECT_EQ(card.GetTransform().Position(), Vector3(100, 100, 0)) << closed->Name();
        closed->SetActive(false);
        Release();
        // The object is shown again before the checks, so they hold for the card after both the
        // release and the return of what was closed.
        closed->SetActive(true);
        EXPECT_EQ(card.GetTransform().Parent(), &page.GetTransform()) << closed->Name();
        EXPECT_EQ(card.GetTransform().Position(), Vector3(20, 20, 0)) << closed->Name();
        EXPECT_EQ(card.GetTransform().LocalScale(), Vector3(1)) << closed->Name();
    }
    Press({20, 20});
    Drag({100, 100});
    layer.GetObject().SetActive(false);
    // The home of the card is destroyed while the card hangs below a hidden layer. The card must
    // be destroyed too, or it would show up again with the layer, belonging to no page.
    page.Destroy();
    Release();
    layer.GetObject().SetActive(true);
    EXPECT_EQ(layer.ChildCount(), 0);
    EXPECT_FALSE(engine::Scene::Find("card"));
}

TEST_F(ScriptControlsTest, AToggleOfAGroupIsChosen) {
    auto& group = SceneObject::Create("Group").Add<XUIToggleGroup>();
    std::vector<XUIToggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        auto& toggle = Area("Toggle", {float(i) * 50, 0, 40, 40}).Add<XUIToggle>();
        // The group is set while the toggle is off, so that the toggle already knows its group
        // when it is enabled.
        toggle.SetEnabled(false);
        toggle.SetGroup(&group);
        toggle.SetEnabled(true);
        toggle.selectObj = &Area("on", {0, 100, 1, 1});
        toggle.unEnableObj = &Area("closed", {0, 100, 1, 1});
        // The loop's number is captured by value because the listener outlives the loop, and it
        // shows the order in which toggles are told.
        toggle.onValueChanged.Add([&, i](bool isOn) { told.push_back(std::to_string(i) + (isOn ? "+" : "-")); });
        toggle.onUnEnable.Add([&, i] { told.push_back(std::to_string(i) + "x"); });
        toggles.push_back(&toggle);
    }
    auto click = [&](float x) {
        Press({x, 20});
        Release();
        return std::exchange(told, {});
    };
    // All toggles of the group are told, including 2, which was off before. A second click on the
    // chosen one tells nobody.
    EXPECT_THAT(click(70), ElementsAre("0-", "1+", "2-"));
    EXPECT_THAT(click(70), ElementsAre());
    // SetEnable is not SetEnabled: the toggle still receives clicks, but answers them with
    // onUnEnable and is not chosen.
    toggles[0]->SetEnable(false);
    EXPECT_TRUE(toggles[0]->unEnableObj->IsActive());
    EXPECT_THAT(click(20), ElementsAre("0x"));
    group.allowSelectUnEnable = true;
    // With allowSelectUnEnable the closed toggle still reports the click through onUnEnable first,
    // and is then chosen like any other.
    EXPECT_THAT(click(20), ElementsAre("0x", "0+", "1-", "2-"));
    EXPECT_TRUE(toggles[0]->selectObj->IsActive());
    group.allowSelectUnEnable = false;
    toggles[1]->SetEnable(false);
    EXPECT_THAT(click(120), ElementsAre());  // a click does nothing if no other toggle is enabled
    EXPECT_THROW(group.NotifyToggleOn(nullptr), std::invalid_argument);

    auto& free = Area("Free", {0, 150, 40, 40}).Add<XUIToggle>();
    free.onValueChanged.Add([&](bool isOn) { told.emplace_back(isOn ? "on" : "off"); });
    // Without a group, a second click turns the toggle off again.
    Press({20, 170});
    Release();
    Press({20, 170});
    Release();
    EXPECT_THAT(told, ElementsAre("on", "off"));
}

TEST_F(ScriptControlsTest, AListenerThatFailsStopsNobody) {
    // The generic parameters let both lambdas stand in for listeners of any signature.
    auto fail = [](auto...) { throw std::runtime_error("the script has a fault"); };
    auto tell = [&](auto...) { told.emplace_back("told"); };
    auto& group = SceneObject::Create("Group").Add<XUIToggleGroup>();
    auto &first = Area("First", {0, 0, 1, 1}).Add<XUIToggle>(), &second = Area("Second", {0, 0, 1, 1}).Add<XUIToggle>();
    for (XUIToggle* toggle : {&first, &second}) {
        toggle->SetGroup(&group);
        group.RegisterToggle(*toggle);
        toggle->onValueChanged.Add(fail);
    }
    second.Set(true);
    // Both toggles have a listener that throws, yet first must be turned on and second off. An
    // exception that escaped would leave the group half changed.
    group.NotifyToggleOn(&first);
    EXPECT_TRUE(first.IsOn() && !second.IsOn());

    const auto button = XUIButton::Create(&Area("Button", {0, 0, 1, 1}).Add<engine::Button>());
    const auto field = XUIInputField::Create(&Area("Field", {0, 0, 1, 1}).Add<engine::InputField>());
    button->onClick.Add(fail);
    // The failing listener is added before the one that notes, so told reaches 2 only if the
    // button and the field both go on after an exception.
    button->onClick.Add(tell);
    button->Get()->Click();
    field->onValueChanged.Add(fail);
    field->onValueChanged.Add(tell);
    field->Get()->SetText("new");
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(ScriptControlsTest, GesturesOverAnElement) {
    auto& element = Area("Map", {0, 0, 200, 200}).Add<XUIPointerDownDrag>();
    auto log = [&](const char* name) {
        // Only the whole part of x is noted, which is enough to tell the places apart.
        return [this, name](const Vector3& at) { told.push_back(name + std::to_string(int(at.x))); };
    };
    element.OnPointerDownCallBack = log("down");
    element.OnBeginDragCallBack = log("begin");
    element.OnDragCallBack = log("drag");
    element.OnClickCallBack = log("click");
    element.OnScrollCallBack = log("wheel");
    Press({50, 50});
    Release();
    // A press without movement ends in a click, while a press that moves gives begin and drag and
    // no click.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("down50", "click50"));
    Press({50, 50});
    Drag({90, 50});
    Release();
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("down50", "begin90", "drag90"));
    element.FingerBigEndCallBack = [&] { told.emplace_back("end"); };
    Input::TurnWheel(2);
    engine.Step(0.1);
    engine.Step(0.1);
    // The wheel's turn of 2 arrives as x, and an end follows once the wheel is at rest.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("wheel2", "end"));

    // An empty callback is allowed. It also keeps "down" out of the lists from here on.
    element.OnPointerDownCallBack = nullptr;
    auto pinch = [&](const char* name) {
        return [this, name](const Vector4& sizes) {
            // x holds the distance of the two fingers before the movement and z the distance after
            // it.
            told.push_back(name + std::to_string(int(sizes.x)) + " " + std::to_string(int(sizes.z)));
        };
    };
    element.FingerBigCallBack = pinch("big");
    element.FingerSmallCallBack = pinch("small");
    Input::BeginTouch(0, {50, 50});
    Input::BeginTouch(1, {100, 50});
    engine.Step(0.1);
    Input::MoveTouch(1, {130, 50});
    engine.Step(0.1);
    Input::MoveTouch(1, {60, 50});
    engine.Step(0.1);
    for (int finger : {1, 0}) {
        Input::EndTouch(finger);
        engine.Step(0.1);
    }
    // The fingers start 50 apart; moving one to 130 makes 80, and moving it to 60 leaves 10.
    // Though they are lifted one after the other, there is a single end.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("big50 80", "small80 10", "end")) << "no click";

    // The fingers land at 50, 100 and 250. When the first is lifted, its gesture ends and the
    // remaining two form a new pair, 150 apart, which grows to 160 as the last moves to 260.
    for (int finger : {0, 1, 2}) Input::BeginTouch(finger, {50 + 50 * finger * finger, 50});
    engine.Step(0.1);
    Input::EndTouch(0);
    engine.Step(0.1);
    engine.Step(0.1);
    Input::MoveTouch(2, {260, 50});
    engine.Step(0.1);
    for (int finger : {1, 2}) {
        Input::EndTouch(finger);
        engine.Step(0.1);
    }
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("end", "big150 160", "end")) << "the other two go on";

    // After gestures with several fingers, a single touch must count as a click again.
    Input::BeginTouch(0, {50, 50});
    engine.Step(0.1);
    Input::EndTouch(0);
    engine.Step(0.1);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("click50"));

    // The first touch rests in a corner and moves by only one unit while the second taps. Other
    // callbacks may run too, so only the presence of a click is required.
    Input::BeginTouch(0, {190, 190});
    engine.Step(0.1);
    Input::BeginTouch(1, {50, 50});
    engine.Step(0.1);
    Input::MoveTouch(0, {191, 190});
    engine.Step(0.1);
    Input::EndTouch(1);
    engine.Step(0.1);
    EXPECT_THAT(told, testing::Contains(testing::StartsWith("click"))) << "though a thumb rests beside it";
    Input::EndTouch(0);
}

TEST_F(ScriptControlsTest, WhatClosesUnderAFingerBeginsAnew) {
    auto& record = Area("Record", {0, 0, 50, 50}).Add<XUIRecord>();
    record.onBeginRecordCall = [&] { told.emplace_back("begins"); };
    auto& panel = Area("Panel", {100, 0, 50, 50}).Add<XUIPointerDownDrag>();
    panel.OnEndDragCallBack = [&](const Vector3&) { told.emplace_back("idle"); };
    auto closeUnderFinger = [&](Component& control, const Vector2& place) {
        Press(place);
        Drag(place + Vector2(0, 25));
        // The control is hidden before the release, so it is not active when the pointer goes up.
        // It must forget the touch by itself, or it would still believe in a finger when shown
        // again.
        control.GetObject().SetActive(false);
        Release();
        control.GetObject().SetActive(true);
        told.clear();
    };
    closeUnderFinger(panel, {120, 20});
    engine.Step(0.1);
    // With no finger on it, the panel reports through OnEndDragCallBack in a step. A panel stuck
    // in its old drag would not do so.
    EXPECT_THAT(told, ElementsAre("idle"));
    closeUnderFinger(record, {20, 20});
    // The second press is the real test, because a record that still held the first one would not
    // begin again.
    Press({20, 20});
    EXPECT_THAT(told, testing::Contains("begins"));
}

TEST_F(ScriptControlsTest, ModelsKeepTheirLampsToThemselves) {
    auto show = [&](const char* name) -> SceneObject& {
        SceneObject& model = SceneObject::Create(name);
        model.Add<MeshRenderer>();
        model.Add<Light>().cullingMask = 7;
        // Added last, so that the renderer and the light are already there when the splitter
        // starts.
        model.Add<XUIModelLightSpliter>();
        return model;
    };
    SceneObject &first = show("first"), &second = show("second"), &third = show("third");
    EXPECT_EQ(first.Layer(), 0);
    // The first model keeps layer 0, and later ones get a layer of their own from 23 on. Their
    // lamp's mask shrinks to the one bit of that layer, so it lights no other model.
    EXPECT_EQ(second.Layer(), 23);
    EXPECT_EQ(second.Get<Light>()->cullingMask, 1 << 23);
    EXPECT_EQ(third.Layer(), 24);
    second.SetActive(false);
    // Hiding a model restores its old layer and mask and frees 23, which the next model then
    // takes.
    EXPECT_EQ(second.Layer(), 0);
    EXPECT_EQ(second.Get<Light>()->cullingMask, 7);
    EXPECT_EQ(show("fourth").Layer(), 23);
    for (int layer = 25; layer <= 30; ++layer) EXPECT_EQ(show("more").Layer(), layer);
    // The layers 23 to 30 are now all taken, so a further model has to share 23.
    EXPECT_EQ(show("too many").Layer(), 23);
}

TEST_F(ScriptControlsTest, PreviewsEndWhereTheirRoomDoes) {
    // The path is relative, so the test must run in a directory from which the sample font can be
    // found.
    std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
    auto& font = Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
    auto& text = SceneObject::Create("Text", &canvas.GetTransform()).Add<XUIPreviewText>();
    text.SetFont(&font);
    text.GetRectTransform().SetSizeDelta({0, 0});
    text.SetText("waits");
    // Without any room the text is held back, not lost: it appears once the rectangle has a size.
    EXPECT_EQ(text.GetText(), "");
    text.GetRectTransform().SetSizeDelta({100, text.LineHeight() * 2.5f});
    engine.Step(0.1);
    EXPECT_EQ(text.GetText(), "waits");
    const std::string words = "one and two and three and four and five and six";
    ASSERT_EQ(text.Measure(words, 100).lines, 4);
    text.SetText(words);
    // There is room for 2 of the 4 lines, so the cut is made by share: 47 * 2 / 4 is 23, less 3
    // for the dots leaves 20 characters, "one and two and thre".
    EXPECT_EQ(text.GetText(), words.substr(0, words.size() * 2 / 4 - 3) + "...");

    // A copy that stretches with its parent has no size at first. It must show the text once it has one.
    text.GetRectTransform().SetAnchorMin({0, 0});
    text.GetRectTransform().SetAnchorMax({1, 1});
    // Anchors from 0 to 1 with a size delta of 0 make the rectangle as large as its parent.
    text.GetRectTransform().SetSizeDelta({0, 0});
    auto* copy = text.GetObject().Clone(&canvas.GetTransform()).Get<XUIPreviewText>();
    engine.Step(0.1);
    EXPECT_EQ(copy->GetText(), text.GetText());
}

TEST_F(ScriptControlsTest, GridsFollowAnotherWidth) {
    auto& target = *Area("Target", {0, 0, 0, 10}).Get<RectTransform>();
    SceneObject& object = Area("Grid", {0, 0, 50, 50});
    auto& grid = object.Add<GridLayoutGroup>();
    grid.cellSize = Vector2(100, 50);
    grid.spacing = Vector2(10, 10);
    auto& padding = object.Add<XUIGridFixPadding>();
    padding.RectTransformTarget = &target;
    padding.GridBind = &grid;
    // Columns of 100 with gaps of 10 take 320 for three and 430 for four, so 335 and 345 both give
    // three, and 430 is exactly enough for four.
    for (auto [width, used] : {std::pair(335.0f, 320.0f), {345, 320}, {215, 100}, {430, 430}}) {
        target.SetSize(Axis::Horizontal, width);
        engine.Step(0.1);
        EXPECT_EQ(object.Get<RectTransform>()->Size().x, used);
    }
    // The first helper has to go before the second one is tried, since both act on the same grid.
    padding.Destroy();
    grid.constraint = GridLayoutGroup::Constraint::FixedColumnCount;
    grid.constraintCount = 3;
    grid.padding = RectOffset{10, 10, 0, 0};
    auto& fit = object.Add<XUIGridFixWidth>();
    fit.RectTransformTarget = &target;
    fit.GridBind = &grid;
    target.SetSize(Axis::Horizontal, 320);
    engine.Step(0.1);
    // Of the 320, 20 go to the padding and 20 to the two gaps, and 280 / 3 is 93.33.
    EXPECT_NEAR(Vector2(grid.cellSize).x, 93.33f, 0.01f);

    auto& element = Area("Element", {0, 0, 1, 1}).Add<XUILayoutElement>();
    element.isMaxWidth = true;
    element.maxWidthParent = &target;
    element.paddingWidth = -20;
    // The padding is added to the width of the parent, so -20 makes 300 out of 320. Once maxWidth
    // is set, 120 is the result.
    EXPECT_EQ(element.PreferredSize(Axis::Horizontal), 300);
    element.maxWidth = 120;
    EXPECT_EQ(element.PreferredSize(Axis::Horizontal), 120);
}

TEST_F(ScriptControlsTest, CountdownsAreShort) {
    // Negative times show as zero and fractions are dropped. Hours appear from 3600 seconds on and
    // are not turned into days: 90061 is 25 hours, 1 minute and 1 second.
    for (auto [seconds, text] : {std::pair(-5.0, "00:00"),
                                 {59.9, "00:59"},
                                 {3599, "59:59"},
                                 {3600, "01:00:00"},
                                 {90061, "25:01:01"},
                                 {360000, "100:00:00"}})
        EXPECT_EQ(XUIDateTime::GetTimeBySeconds(seconds), text);
    const DateTime now = DateTimeUtil::GameTimeNow();
    EXPECT_EQ(XUIDateTime::GetTimeByDate(now + TimeSpan::FromSeconds(61)), "01:01");
    // 93784.5 seconds are 86400 + 7200 + 180 + 4.5. TotalSeconds is whole, so the half second
    // appears only in the milliseconds.
    const auto span = XUIDateTime::GetTimeSpanInfo(now + TimeSpan::FromSeconds(93784.5), now);
    EXPECT_EQ(std::tuple(span->Days, span->Hours, span->Minutes, span->Seconds, span->Milliseconds, span->TotalSeconds),
              std::tuple(1, 2, 3, 4, 500, 93784));
}

TEST_F(ScriptControlsTest, PartsOfTextsForScripts) {
    // The arguments are start and length, and a length that reaches past the end is shortened. A
    // start that is negative or beyond the end throws.
    EXPECT_EQ(XUITool::SubString("abcdef", 4, 5), "ef");
    EXPECT_EQ(XUITool::SubString("abcdef", 1, 2), "bc");
    EXPECT_THROW(XUITool::SubString("abc", -1, 1), std::invalid_argument);
    EXPECT_THROW(XUITool::SubString("abc", 4, 1), std::invalid_argument);
    // The length is counted in UTF-16 units, of which the emoji takes two.
    EXPECT_EQ(XUITool::GetStringLength("a😀"), 3);
    std::set<int> numbers;
    // The upper bound is excluded. With 200 draws from three numbers, it is practically impossible
    // that one of them never comes up.
    for (int i = 0; i < 200; ++i) numbers.insert(XUITool::GetRandomNum(1, 4));
    EXPECT_THAT(numbers, ElementsAre(1, 2, 3));
}

TEST_F(ScriptControlsTest, PicturesOfModelsAreShared) {
    Screen::Get().SetResolution(1440, 1080);
    SceneObject& model = SceneObject::CreateTemplate("Model");
    auto show = [&](int size) -> XUIDynamicTexture& {
        auto& control = SceneObject::Create("Picture", &canvas.GetTransform()).Add<XUIDynamicTexture>();
        control.width = control.height = size;
        // The control starts opaque, so that the alpha values checked below come from showing and
        // hiding the model.
        control.SetColor(Color::WHITE);
        control.SetPrefab(&model);
        return control;
    };
    auto& first = show(256);
    // 256 is scaled by 4/3 to 341.33 and cut down to 341.
    EXPECT_EQ(first.RenderUnit()->Texture()->Width(), 341);
    EXPECT_EQ(first.PrefabClone()->Name(), "Model");
    auto &second = show(256), &third = show(256);
    EXPECT_EQ(third.RenderUnit()->PosIndex(), 2);
    // A disabled control gives up its texture and its place. Place 1 is then the free one, and the
    // control gets it back although 2 is still in use.
    second.SetEnabled(false);
    EXPECT_EQ(second.GetTexture(), nullptr);
    second.SetEnabled(true);
    EXPECT_EQ(second.RenderUnit()->PosIndex(), 1);

    Screen::Get().SetResolution(1080, 810);
    auto &fourth = show(100), &fifth = show(100);
    // These two pictures share one unit, so destroying the fourth must not take the model away
    // from the fifth.
    EXPECT_EQ(fourth.RenderUnit(), fifth.RenderUnit());
    fourth.GetObject().Destroy();
    EXPECT_NE(fifth.PrefabClone(), nullptr);
    // Without a model the picture becomes transparent in the next step, and a new model makes it
    // visible again.
    fifth.SetPrefab(nullptr);
    engine.Step(0.1);
    EXPECT_EQ(fifth.GetColor().a, 0);
    fifth.SetPrefab(&model);
    engine.Step(0.1);
    EXPECT_EQ(fifth.GetColor().a, 1);
    EXPECT_EQ(fifth.PrefabClone()->GetTransform().Position(), Vector3(-700, -1000, 0));

    // A control may also be given the render unit of another one. The unit lives until both have left it.
    auto& sixth = SceneObject::Create("Picture", &canvas.GetTransform()).Add<XUIDynamicTexture>();
    sixth.SetRenderUnit(fifth.RenderUnit());
    fifth.SetPrefab(nullptr);
    EXPECT_NE(sixth.PrefabClone(), nullptr);
    sixth.SetRenderUnit(nullptr);
    // The shared unit has lost its last user, so only those of the first three pictures remain.
    EXPECT_EQ(XUIDynamicTextureManager::Instance().Root()->GetTransform().ChildCount(), 3);

    // This step makes the fifth picture transparent before it is cloned, so the copy must not keep
    // that alpha of 0 once it has a model.
    engine.Step(0.1);
    auto* copy = fifth.GetObject().Clone(&canvas.GetTransform()).Get<XUIDynamicTexture>();
    copy->SetPrefab(&model);
    engine.Step(0.1);
    EXPECT_EQ(copy->GetColor().a, 1) << "also where the original shows nothing";
}

TEST_F(ScriptControlsTest, APictureOfItselfEnds) {
    // The capture has to exist before the templates are cloned, or it would miss the message.
    LogCapture log;
    SceneObject &one = SceneObject::CreateTemplate("One"), &other = SceneObject::CreateTemplate("Other");
    one.Add<XUIDynamicTexture>().SetPrefab(&other);
    other.Add<XUIDynamicTexture>().SetPrefab(&one);
    // One shows Other, and Other shows One, so each clone would call for another. The chain must
    // break off with a single message.
    one.Clone();
    EXPECT_EQ(log.Count("copies itself without end"), 1);
}

}  // namespace
}  // namespace XUI
