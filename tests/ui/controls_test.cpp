#include "base/format.h"
#include "engine/canvas/event_system.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "framework/tween/tweens.h"
#include "ui/controls/button.h"
#include "ui/controls/record.h"
#include "ui/tween_group.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject, engine::Input::POINTER;
using Framework::TweenAlpha, Framework::TweenScale;

class ControlsTest : public testing::Test {
protected:
    ControlsTest() {
        engine::Scene::Load(
            ParseJson(
                R"({"objects": [{"name": "Screen", "components": [{"type": "Canvas"}, {"type": "GraphicRaycaster"}],
            "children": [{"name": "Pad", "components": [{"type": "Image"}]}]}]})",
                "pad"),
            "pad");
        engine::EventSystem::Get();
        pad = engine::Scene::Find("Screen/Pad");
        engine::Input::MovePointer({640, 360});
        engine.StepFrames(2);
    }
    void Click() {
        engine::Input::Press(POINTER);
        engine.Step(0.01);
        engine::Input::Release(POINTER);
        engine.Step(0.01);
    }

    engine::TestEngine engine;
    LogCapture log;
    Ref<SceneObject> pad;
};

TEST_F(ControlsTest, AButtonTakesOneClickAtATime) {
    auto button = XUIButton::Create(&pad->Add<engine::Button>());
    int clicks = 0, refused = 0;
    button->onClick.Add([&] { ++clicks; });
    Click();
    engine.Step(0.1);
    Click();
    EXPECT_EQ(clicks, 1);
    engine.Step(0.1);
    Click();
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(engine.GetHost().customEvents.size(), 2u);

    button->SetEnabled(false);
    EXPECT_FALSE(button->Get()->IsInteractable());
    button->SetOnDisable([&] { ++refused; });
    engine.Step(1);
    Click();
    EXPECT_EQ(clicks * 10 + refused, 21);

    XUIButton::Release(button);
    Click();
    EXPECT_EQ(clicks * 10 + refused, 21);
    EXPECT_EQ(XUIButton::Create(nullptr), nullptr);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "XUIWarning: Create Button using null!"));
}

// Scripts often don't keep the wrappers that they create.
TEST_F(ControlsTest, WhatListensToAControlLivesAsLongAsThat) {
    auto script = std::make_shared<int>(0);
    auto count = [script] { ++*script; };
    {
        const auto button = XUIButton::Create(&pad->Add<engine::Button>());
        button->onClick.Add([count, button] { count(); });  // like a script's function, which refers to its button
        pad->Add<TweenScale>().duration = 0.1f;
        const auto tweens = XUITweenGroup::Create(pad.Get());
        tweens->SetOnFinish([count, tweens] { count(); });
        tweens->PlayForward();
    }
    Click();
    engine.Step(0.2);
    EXPECT_EQ(*script, 2);
    pad->Destroy();
    engine.Step(0.1);
    EXPECT_EQ(script.use_count(), 2);  // the references of the test itself
}

TEST_F(ControlsTest, ARecordIsOneGestureFromPressToRelease) {
    auto& record = pad->Add<XUIRecord>();
    std::string story;
    record.onBeginRecordCall = [&] { story += "begin "; };
    record.onRecordCall = [&](Vector3 offset) { story += base::ToText(offset.x) + " "; };
    record.onEndRecordCall = [&] { story += "end "; };
    engine.Step(0.01);
    EXPECT_TRUE(record.IsFinished);
    engine::Input::Press(POINTER);
    engine.Step(0.01);
    for (float x : {660, 670}) {
        engine::Input::MovePointer({x, 360});
        engine.Step(0.01);
    }
    engine::Input::Release(POINTER);
    engine.Step(0.01);
    EXPECT_EQ(story, "begin 20 30 end ");
}

TEST_F(ControlsTest, AGroupOfTweensFinishesOnce) {
    auto& quick = pad->Add<TweenScale>();
    auto& slow = pad->Add<TweenAlpha>();
    auto& endless = pad->Add<Framework::TweenPosition>();
    quick.from = {0, 0, 0};
    quick.duration = 0.2f;
    slow.duration = 0.4f;
    endless.style = Framework::BaseTweener::Style::PingPong;
    auto group = XUITweenGroup::Create(pad.Get());
    int finished = 0;
    group->SetOnFinish([&] { ++finished; });
    EXPECT_FALSE(quick.IsEnabled() || slow.IsEnabled() || endless.IsEnabled());

    quick.ResetToEnd();
    group->PlayStartToEnd();
    EXPECT_LT(quick.TweenFactor(), 0.1f);
    for (int i = 0; i < 6; ++i) engine.Step(0.05);
    EXPECT_EQ(finished, 0);
    for (int i = 0; i < 6; ++i) engine.Step(0.05);
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(endless.IsEnabled());

    group->PlayForward();
    XUITweenGroup::Release(group);
    for (int i = 0; i < 12; ++i) engine.Step(0.05);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(XUITweenGroup::Create(nullptr), nullptr);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "XUIWarning: Create TweenGroup using null!"));
}

}  // namespace
}  // namespace XUI
