/*
 * Runs tweens on a test engine and compares what they write to positions, colours, sizes and other
 * properties with values worked out by hand. Most tests add or Begin a tween on the fixture's
 * object, step some frames and read x after each one; others call Sample, which applies a factor
 * without any time passing. The later tests turn to what tweens rely on: EventDelegate, which
 * calls functions or methods found by name, and PropertyReference, which sets fields by name. For
 * these, Listener is described to the type system and records what reaches it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/graphics/sprite.h"
#include "engine/scene.h"
#include "engine/scene_template.h"
#include "engine/test_host.h"
#include "engine/time.h"
#include "framework/tween/property_reference.h"
#include "framework/tween/tweens.h"

namespace Framework {
namespace {

using base::Vector3;
using engine::SceneObject;
using testing::ElementsAre;

class TweenTest : public testing::Test {
protected:
    // Moves x from 0 to 1 within the default duration of 1 s, so a frame of 0.25 s adds 0.25.
    TweenPosition& MakeTween() {
        auto& tween = object.Add<TweenPosition>();
        tween.to = {1, 0, 0};
        return tween;
    }
    std::vector<float> Frames(int count, double seconds = 0.25) {
        std::vector<float> x;
        while (count-- > 0) {
            engine.Step(seconds);
            x.push_back(object.GetTransform().LocalPosition().x);
        }
        return x;
    }

    // Declared before object, because members are initialised in this order and the object is
    // created in the running engine.
    engine::TestEngine engine;
    SceneObject& object = SceneObject::Create("object");
};

TEST_F(TweenTest, RunsOnceAndTellsItsEnd) {
    auto& tween = MakeTween();
    int finished = 0;
    tween.SetOnFinished({[&] { ++finished; }});
    // Tweens ignore the time scale unless told otherwise, so even a scale of 0 doesn't hold this
    // one up.
    engine::Time::SetScale(0);
    // The fourth frame reaches 1, but the tween ends only in the fifth, when its factor would go
    // beyond 1. Four frames would leave finished at 0.
    EXPECT_THAT(Frames(5), ElementsAre(0.25f, 0.5f, 0.75f, 1, 1));
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(tween.IsEnabled());
    tween.PlayReverse();
    EXPECT_THAT(Frames(5), ElementsAre(0.75f, 0.5f, 0.25f, 0, 0));
    EXPECT_EQ(finished, 2);
}

TEST_F(TweenTest, WaitsForItsDelayEachTimeItIsEnabled) {
    auto& tween = MakeTween();
    tween.delay = 0.5f;
    tween.ignoreTimeScale = false;
    engine::Time::SetScale(0.5f);
    // With the scale of 0.5, a step of 0.5 s counts as 0.25 s. The delay is measured in scaled
    // time too and keeps x at 0 for two frames.
    EXPECT_THAT(Frames(6, 0.5), ElementsAre(0, 0, 0.25f, 0.5f, 0.75f, 1));
    tween.SetTweenFactor(0.5f);
    tween.SetEnabled(false);
    tween.SetEnabled(true);
    // SetTweenFactor doesn't write the value, so x stays at 1 while the delay runs again. Then the
    // tween goes on from 0.5 to 0.75 and 1.
    EXPECT_THAT(Frames(4, 0.5), ElementsAre(1, 1, 0.75f, 1));
}

TEST_F(TweenTest, StylesAtTheEnds) {
    auto& tween = MakeTween();
    tween.style = BaseTweener::Style::PingPong;
    // The third frame would reach 1.125 and is reflected to 0.875. The way back goes through 0.5
    // and 0.125 to -0.25, which is reflected to 0.25.
    EXPECT_THAT(Frames(6, 0.375), ElementsAre(0.375f, 0.75f, 0.875f, 0.5f, 0.125f, 0.25f));
    tween.style = BaseTweener::Style::Loop;
    tween.SetTweenFactor(0.5f);
    tween.Play(true);
    // These values include a step that Play itself makes on a running tween, from 0.5 to 0.875.
    // The next frame gets to 1.25, which wraps round to 0.25.
    EXPECT_THAT(Frames(2, 0.375), ElementsAre(0.25f, 0.625f));
}

TEST_F(TweenTest, ToggleAndResetFollowTheDirection) {
    auto& tween = MakeTween();
    // At factor 0 a toggle plays forward; from anywhere further on, as below at 0.5, it turns the
    // direction round.
    tween.Toggle();
    EXPECT_EQ(tween.GetDirection(), BaseTweener::Direction::Forward);
    tween.SetTweenFactor(0.5f);
    tween.Toggle();
    EXPECT_EQ(tween.GetDirection(), BaseTweener::Direction::Reverse);
    tween.ResetToBeginning();
    // The beginning of a reversed tween is its far end.
    EXPECT_EQ(tween.Value().x, 1);
    tween.SetTweenFactor(1.5f);
    EXPECT_EQ(tween.TweenFactor(), 1);
}

TEST_F(TweenTest, FinishCallbacksMayPlayItAgain) {
    auto& tween = MakeTween();
    std::string calls;
    // Turns the tween round at its first end, when calls is "a". At the second end calls is
    // already "abca", four letters long, so the tween is left to stop. Without this limit it would
    // swing to and fro for ever.
    tween.AddOnFinished({[&] {
        calls += 'a';
        EXPECT_EQ(BaseTweener::current(), &tween);
        tween.AddOnFinished({[&] { calls += 'c'; }});
        if (calls.size() < 3) tween.Play(tween.GetDirection() == BaseTweener::Direction::Reverse);
    }});
    EventDelegate once([&] { calls += 'b'; });
    once.oneShot = true;
    tween.AddOnFinished(once);
    Frames(5);
    EXPECT_EQ(calls, "ab");
    Frames(5);
    // The one-shot 'b' is gone, and the 'c' added during the first run now stands before the 'a'
    // that was kept. The second 'c', added during this run, has to wait for another end.
    EXPECT_EQ(calls, "abca") << "what was added meanwhile comes first";
    EXPECT_EQ(BaseTweener::current(), nullptr);
}

TEST_F(TweenTest, FinishCallbacksMayTakeThemselvesAway) {
    auto& tween = MakeTween();
    int calls = 0;
    EventDelegate::Callback once;
    // Assigned after its declaration, because the body names the variable itself in order to
    // remove it.
    once = [&] {
        ++calls;
        tween.RemoveOnFinished(once);
    };
    tween.AddOnFinished(once);
    Frames(5);
    tween.PlayReverse();
    Frames(5);
    EXPECT_EQ(calls, 1);
}

TEST_F(TweenTest, BeginStartsFromTheCurrentValue) {
    auto& grouped = MakeTween();
    // Begin below looks for a tween of the default group, so it must pass this one over and add
    // its own. This one is also disabled, or both would move the object.
    grouped.tweenGroup = 1;
    grouped.SetEnabled(false);
    object.GetTransform().SetLocalPosition({4, 0, 0});
    auto& tween = TweenPosition::Begin(object, 1, {8, 0, 0});
    EXPECT_NE(&tween, &grouped);
    EXPECT_THAT(Frames(4), ElementsAre(5, 6, 7, 8));

    bool finished = false;
    tween.SetOnFinished({[&] { finished = true; }});
    // A duration of 0 applies the end value at once, without waiting for a frame, and leaves the
    // tween disabled. The finish callback isn't called.
    EXPECT_EQ(&TweenPosition::Begin(object, 0, {2, 0, 0}), &tween);
    EXPECT_EQ(object.GetTransform().LocalPosition().x, 2);
    EXPECT_FALSE(tween.IsEnabled() || finished);
}

// The x expected at the factors 0.25 and 0.5, for one method with or without steeper curves.
struct Easing {
    BaseTweener::Method method;
    bool steeper;
    float quarter, half;
};
TEST_F(TweenTest, Easings) {
    using enum BaseTweener::Method;
    auto& tween = MakeTween();
    for (auto [method, steeper, quarter, half] : {
             Easing{Linear, false, 0.25f, 0.5f},
             Easing{EaseIn, false, 0.0761205f, 0.2928932f},
             Easing{EaseIn, true, 0.0057943f, 0.0857864f},
             Easing{EaseOut, false, 0.3826834f, 0.7071068f},
             Easing{EaseOut, true, 0.6189202f, 0.9142136f},
             Easing{EaseInOut, false, 0.0908451f, 0.5f},
             Easing{EaseInOut, true, 0.0165057f, 0.5f},
             Easing{BounceIn, false, 0.4726563f, 0.765625f},
             Easing{BounceOut, false, 0.0273437f, 0.234375f},
         }) {
        tween.method = method;
        tween.steeperCurves = steeper;
        tween.Sample(0.25f, false);
        EXPECT_NEAR(tween.Value().x, quarter, 1e-5) << int(method) << steeper;
        tween.Sample(0.5f, false);
        EXPECT_NEAR(tween.Value().x, half, 1e-5) << int(method) << steeper;
    }
    // The bounce is put together from arcs that each have to reach 1 where they meet, near 4/11,
    // 8/11 and 10/11, and at the end. Otherwise the value would jump there.
    for (float joint : {0.363636f, 0.727272f, 0.90909f, 1.0f}) EXPECT_NEAR(BaseTweener::BounceLogic(joint), 1, 1e-4);
}

TEST_F(TweenTest, TheCurveMayLeadBeyondTheEnds) {
    auto& tween = MakeTween();
    // The curve rises to 2 at the end, so the factor 0.75 becomes 1.5. The position must not be
    // clamped to the range between from and to.
    tween.animationCurve = base::Curve::Linear(0, 0, 1, 2);
    tween.Sample(0.75f, false);
    EXPECT_FLOAT_EQ(tween.Value().x, 1.5f);
}

TEST_F(TweenTest, AlphaFadesTheSpriteOrTheOwnMaterial) {
    EXPECT_EQ(object.Add<TweenAlpha>().Value(), 1);

    auto& sprite = SceneObject::Create("sprite").Add<engine::SpriteRenderer>();
    sprite.SetColor({1, 0.5f, 0, 1});
    TweenAlpha::Begin(sprite.GetObject(), 1, 0);
    Frames(1);
    EXPECT_EQ(sprite.GetColor(), base::Color(1, 0.5f, 0, 0.75f));

    auto& shared = engine::Asset::Make<engine::Material>(*engine::Shader::Find("Unlit Transparent"));
    auto& mesh = SceneObject::Create("mesh").Add<engine::MeshRenderer>();
    mesh.SetSharedMaterial(&shared);
    TweenAlpha::Begin(mesh.GetObject(), 0, 0.5f);
    // The fade goes to the renderer's own material, so other users of the shared one keep their
    // alpha.
    EXPECT_EQ(mesh.OwnMaterial()->MainColor().a, 0.5f);
    EXPECT_EQ(shared.MainColor().a, 1);
}

TEST_F(TweenTest, AlphaFadesTheGroupOrElseAllRenderersOfACanvas) {
    auto add = [&](const char* name) -> engine::CanvasRenderer& {
        return SceneObject::Create(name, &object.GetTransform()).Add<engine::CanvasRenderer>();
    };
    auto &first = add("first"), &second = add("second"), &hidden = add("hidden");
    hidden.GetObject().SetActive(false);
    object.SetActive(false);  // like a page that is about to fade in
    // Renderers are found although their parent is inactive. The tween is destroyed so that the
    // next Begin has to look for its renderers anew.
    TweenAlpha::Begin(object, 0, 0.5f).Destroy();
    object.SetActive(true);
    EXPECT_EQ(first.Alpha(), 0.5f);

    // Makes the two renderers differ, to show that the fade starts from the first one's alpha and
    // then sets the same alpha on both. A renderer whose own object is inactive is left alone.
    first.SetAlpha(0.8f);
    auto& tween = TweenAlpha::Begin(object, 0, 0.4f);
    EXPECT_EQ(tween.from, 0.8f);
    EXPECT_EQ(first.Alpha(), 0.4f);
    EXPECT_EQ(second.Alpha(), 0.4f);
    EXPECT_EQ(hidden.Alpha(), 1);

    // The next tween is created with the group already there. It fades the group instead, and the
    // renderers keep the 0.4 from before.
    tween.Destroy();
    auto& group = object.Add<engine::CanvasGroup>();
    TweenAlpha::Begin(object, 0, 0.2f);
    EXPECT_FLOAT_EQ(group.alpha, 0.2f);
    EXPECT_EQ(first.Alpha(), 0.4f);
}

TEST_F(TweenTest, SizeChangesTheRectangle) {
    TweenSize::Begin(object, 0, {5, 5});  // does nothing without a RectTransform
    auto& rect = SceneObject::Create("rect").Add<engine::RectTransform>();
    TweenSize::Begin(rect.GetObject(), 1, {300, 20});
    Frames(2);
    // Halfway from the initial 100 x 100 to 300 x 20.
    EXPECT_EQ(rect.Size(), base::Vector2(200, 60));
}

TEST_F(TweenTest, RotationGoesByAnglesOrTheShortestWay) {
    auto& tween = object.Add<TweenRotation>();
    tween.to = {0, 270, 0};
    tween.Sample(0.5f, false);
    EXPECT_NEAR(object.GetTransform().LocalEuler().y, 135, 1e-3);
    // By angles, half of 270° is 135°. As quaternions the short way to 270° is -90°, and half of
    // that is -45°, read back as 315°.
    tween.quaternionLerp = true;
    tween.Sample(0.5f, false);
    EXPECT_NEAR(object.GetTransform().LocalEuler().y, 315, 1e-3);
}

TEST_F(TweenTest, TransformFollowsItsTargetAndStaysWithIt) {
    auto& target = SceneObject::Create("target").GetTransform();
    target.SetPosition({10, 0, 0});
    target.SetLocalScale({3, 3, 3});
    // Without a start transform, the tween begins where the object stands now.
    auto& tween = TweenTransform::Begin(object, 1, nullptr, &target);
    tween.parentWhenFinished = true;
    EXPECT_THAT(Frames(2), ElementsAre(2.5f, 5));
    EXPECT_FLOAT_EQ(object.GetTransform().LocalScale().x, 2);
    target.SetPosition({20, 0, 0});
    // The target is read again in each frame: three quarters of the way from 0 to 20 is 15.
    EXPECT_THAT(Frames(1), ElementsAre(15));
    Frames(2);
    EXPECT_EQ(object.GetTransform().Parent(), &target);
    // Compared in world space, since the local position is relative to the target once that is the
    // parent.
    EXPECT_NEAR(glm::distance(object.GetTransform().Position(), target.Position()), 0, 1e-4);
}

TEST_F(TweenTest, ComponentsAreSwitchedWhenTheTimeIsOver) {
    auto& shown = object.Add<TweenScale>();
    auto& hidden = object.Add<TweenRotation>();
    object.Add<TweenEnable>().component = &shown;
    object.Add<TweenDisable>().component = &hidden;
    // Far longer than the test, so that neither tween ends and disables itself, which would look
    // like a switch.
    shown.duration = hidden.duration = 100;
    // Four frames just reach the default duration of 1 s. The switch comes with the fifth, which
    // goes beyond it.
    Frames(4);
    EXPECT_FALSE(shown.IsEnabled());
    EXPECT_TRUE(hidden.IsEnabled());
    Frames(1);
    EXPECT_TRUE(shown.IsEnabled());
    EXPECT_FALSE(hidden.IsEnabled());
}

// Callbacks that scene data binds to methods by name

struct Listener : engine::Component {
    std::string heard;
    float speed = 2.5f;
    int level = 0;
    std::string title;
    void OnDone() { heard += "done "; }
    void OnTween(BaseTweener* tween) { heard += tween->Name() + " "; }
    void OnValues(float speed, int count) { heard += std::to_string(int(speed * 10)) + "x" + std::to_string(count); }
    void Raise(int& value) { ++value; }
    int Answer() { return 42; }
};
// Only what is named here can be found by the delegates, property references and scene data below.
DESCRIBE(Listener, "Test.Listener") {
    type.base<engine::Component>();
    type.field("speed", &Listener::speed).field("level", &Listener::level).field("title", &Listener::title);
    type.method("OnDone", &Listener::OnDone).method("OnTween", &Listener::OnTween);
    type.method("OnValues", &Listener::OnValues).method("Raise", &Listener::Raise).method("Answer", &Listener::Answer);
}

TEST_F(TweenTest, ComesWithItsCallbacksFromASceneTemplate) {
    auto json = base::ParseJson(R"({"name": "root", "children": [{"name": "part", "components": [
        {"type": "Framework.TweenPosition", "from": [1, 0, 0], "to": [3, 0, 0], "method": "EaseOut",
         "animationCurve": {"keys": [{"time": 0, "value": 0.5}]},
         "onFinished": [{"target": {"$path": "", "component": "Listener"}, "methodName": "OnDone"},
                        {"target": {"$path": "", "component": "Listener"}, "methodName": "OnValues", "parameters": [
                         {"obj": {"$path": "", "component": "Listener"}, "field": "speed"}, {"value": 7}]}],
         "eventReceiver": {"$path": ""}, "callWhenFinished": "OnTween"}]}],
        "components": [{"type": "Listener"}]})",
                                "test");
    SceneObject& first = engine::BuildTemplate(json, "test");
    bool isCalled = false;
    first.GetBelow<TweenPosition>(true)->AddOnFinished(EventDelegate::Callback([&] { isCalled = true; }));
    SceneObject& copy = first.Clone();
    first.Destroy();
    Frames(5);
    // The paths lead to the root of the template, and in the copy to its own root, so the copy's
    // listener hears everything even though the original is destroyed. The speed 2.5 arrives as
    // 25, next to the literal 7; the event receiver is called last and gets the tween.
    EXPECT_EQ(copy.Get<Listener>()->heard, "done 25x7part ");
    EXPECT_FALSE(isCalled);  // copies don't get the original's functions
    // The curve's single key makes it 0.5 throughout, whatever the method gives: 1 + 0.5 * (3 - 1)
    // = 2.
    EXPECT_EQ(copy.GetBelow<TweenPosition>(true)->Value().x, 2);
}

TEST_F(TweenTest, DelegatesSayWhatTheyCantCall) {
    base::LogCapture log;
    auto& listener = object.Add<Listener>();
    EXPECT_FALSE(EventDelegate(listener, "OnNothing").Execute());
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Could not find method 'OnNothing' on Test.Listener"));
    EXPECT_FALSE(EventDelegate(listener, "Answer").Execute());
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Test.Listener.Answer must have a 'void' return type."));
    EventDelegate unfit(listener, "OnValues");
    unfit.parameters = {{.value = "fast"}, {.value = int64_t(1)}};
    // The method exists, so Execute returns true although the arguments don't fit. The failure
    // shows only in the log.
    EXPECT_TRUE(unfit.Execute());
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Error calling Test.Listener.OnValues: "));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "\n  Expected: float, int\n  Received: a text, an integer\n"));
    EXPECT_EQ(ToText(EventDelegate(listener, "OnDone")), "Listener/OnDone");
}

TEST_F(TweenTest, DelegatesKeepWhatAMethodChanges) {
    auto& listener = object.Add<Listener>();
    EventDelegate raise(listener, "Raise");
    raise.parameters = {{.obj = base::ObjectOf(&listener), .field = "level"}};
    raise.Execute();
    raise.Execute();
    // The first call reads the level, 0, and keeps the raised value in the parameter. The second
    // goes on from that 1 instead of reading the field again, which itself is never written.
    EXPECT_EQ(std::get<int64_t>(raise.parameters[0].value), 2);
    EXPECT_EQ(listener.level, 0);
    EventDelegate bare(listener, "Raise");
    bare.Execute();
    // Missing parameters are filled in by the call, here with a 0 that is then raised.
    EXPECT_EQ(std::get<int64_t>(bare.parameters.at(0).value), 1);
}

TEST_F(TweenTest, PropertiesByNameTakeWhatConvertsToThem) {
    base::LogCapture log;
    auto& listener = object.Add<Listener>();
    PropertyReference level(listener, "level"), speed(listener, "speed"), title(listener, "title");
    EXPECT_TRUE(level.Set("12") && listener.level == 12);
    EXPECT_TRUE(level.Set(2.5) && listener.level == 2);
    // Halves are rounded to the even neighbour, so 2.5 became 2 and 3.5 becomes 4.
    EXPECT_TRUE(level.Set(3.5) && listener.level == 4);
    EXPECT_TRUE(speed.Set("0.25") && listener.speed == 0.25f);
    EXPECT_TRUE(title.Set(int64_t(7)) && listener.title == "7");
    EXPECT_TRUE(title.Set({}) && listener.title.empty());
    EXPECT_EQ(std::get<int64_t>(level.Get()), 4);

    EXPECT_FALSE(speed.Set("fast"));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Unable to convert a text to float"));
    EXPECT_EQ(listener.speed, 0.25f);
    EXPECT_FALSE(PropertyReference(listener, "nothing").Set(1.0));
    EXPECT_EQ(ToText(speed), "Listener.speed");
}

TEST_F(TweenTest, DelegateListsMayChangeWhileTheyRun) {
    std::string calls;
    EventDelegate::List list;
    EventDelegate::Callback second = [&] { calls += '2'; };
    EventDelegate::Callback first = [&] {
        calls += '1';
        EventDelegate::Remove(list, first);
    };
    EventDelegate::Add(list, first);
    // Adding the same callback twice has no effect, which is why the list holds three entries.
    EventDelegate::Add(list, first);
    EventDelegate::Add(list, {[&] { throw std::runtime_error("broken"); }});
    EventDelegate::Add(list, second);
    EXPECT_EQ(list.size(), 3u);
    base::LogCapture log;
    EventDelegate::Execute(list);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "broken"));
    // The first entry removes itself and the next one throws, yet the last is still reached
    // exactly once.
    EXPECT_EQ(calls, "12");
    EXPECT_EQ(list.size(), 2u);
}

}  // namespace
}  // namespace Framework
