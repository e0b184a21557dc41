#include "framework/tween/base_tweener.h"

#include "base/text.h"
#include "engine/time.h"

namespace Framework {

using namespace base;

DESCRIBE(BaseTweener::Method, "Framework.BaseTweener.Method") {
    VALUES(Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut);
}
DESCRIBE(BaseTweener::Style, "Framework.BaseTweener.Style") {
    VALUES(Once, Loop, PingPong);
}
DESCRIBE(BaseTweener::Direction, "Framework.BaseTweener.Direction") {
    VALUES(Reverse, Toggle, Forward);
}

DESCRIBE(BaseTweener, "Framework.BaseTweener") {
    type.base<engine::Component>();
    MEMBERS(method, style, animationCurve, ignoreTimeScale, delay, duration, steeperCurves, tweenGroup, onFinished,
            eventReceiver, callWhenFinished, SetOnFinished, AddOnFinished);
    type.staticProperty("current", &BaseTweener::current,
                        [](Ref<BaseTweener> tween) { BaseTweener::current() = std::move(tween); });
    type.property("tweenFactor", &BaseTweener::TweenFactor, &BaseTweener::SetTweenFactor);
    type.property("amountPerDelta", &BaseTweener::AmountPerDelta).property("direction", &BaseTweener::GetDirection);
    type.method("RemoveOnFinished", &BaseTweener::RemoveOnFinished<EventDelegate>);
    // Scripts may pass a function instead of an EventDelegate.
    using Action = EventDelegate::Callback;
    MEMBERS(PlayForward, PlayReverse, Toggle, Sample, ResetToBeginning, ResetToStart, ResetToEnd,
            SetStartToCurrentValue, SetEndToCurrentValue);
    type.method("SetOnFinished", [](BaseTweener& self, Action action) { self.SetOnFinished(std::move(action)); });
    type.method("AddOnFinished", [](BaseTweener& self, Action action) { self.AddOnFinished(std::move(action)); });
    type.method("RemoveOnFinished", &BaseTweener::RemoveOnFinished<Action>);
    type.method("Play", &BaseTweener::Play, true);
}

std::string BaseTweener::GetHierarchy(const engine::SceneObject* object) {
    return object ? Replace(object->GetTransform().Path(), "/", "\\") : "";
}

// Playing

void BaseTweener::Restart(float newDuration) {
    started_ = false;
    duration = newDuration;
    factor_ = 0;
    amountPerDelta_ = std::abs(AmountPerDelta());
    style = Style::Once;
    animationCurve = Identity();
    eventReceiver = nullptr;
    callWhenFinished.clear();
    SetEnabled(true);
}

void BaseTweener::FinishIfInstant() {
    if (duration > 0) return;
    Sample(1, true);
    SetEnabled(false);
}

void BaseTweener::Play(bool forward) {
    amountPerDelta_ = std::abs(AmountPerDelta()) * (forward ? 1.0f : -1.0f);
    SetEnabled(true);
    Advance();
}

void BaseTweener::Toggle() {
    amountPerDelta_ = factor_ > 0 ? -AmountPerDelta() : std::abs(AmountPerDelta());
    SetEnabled(true);
}

void BaseTweener::ResetToBeginning() {
    ResetTo(AmountPerDelta() < 0 ? 1 : 0);
}

void BaseTweener::ResetTo(float factor) {
    started_ = false;
    factor_ = factor;
    Sample(factor, false);
}

float BaseTweener::AmountPerDelta() {
    if (duration == 0) return 1000;
    if (durationOfAmount_ != duration) {
        durationOfAmount_ = duration;
        amountPerDelta_ = std::copysign(1 / duration, amountPerDelta_);
    }
    return amountPerDelta_;
}

// Frame by frame

void BaseTweener::Advance() {
    namespace Time = engine::Time;
    const double now = ignoreTimeScale ? Time::UnscaledNow() : Time::Now();
    float delta = ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
    if (!started_) {
        started_ = true;
        startTime_ = now + delay;
        delta = 0;
    }
    if (now < startTime_) return;

    factor_ += duration == 0 ? 1 : delta * AmountPerDelta();
    KeepWithinEnds();
    if (style == Style::Once && (duration == 0 || factor_ > 1 || factor_ < 0))
        Finish();
    else
        Sample(factor_, false);
}

void BaseTweener::KeepWithinEnds() {
    const bool isBeyond = factor_ > 1;
    if (style == Style::Loop && isBeyond) factor_ -= std::floor(factor_);
    if (style != Style::PingPong || (!isBeyond && factor_ >= 0)) return;
    const float excess = std::abs(factor_) - std::floor(std::abs(factor_));
    factor_ = isBeyond ? 1 - excess : excess;
    amountPerDelta_ = -amountPerDelta_;
}

void BaseTweener::Finish() {
    factor_ = Clamp01(factor_);
    Sample(factor_, true);
    SetEnabled(false);
    if (current() == this) return;  // one of the tween's own callbacks has made it finish again

    struct Running {
        BaseTweener& tween;
        EventDelegate::List list = std::exchange(tween.onFinished, {});
        EventDelegate::List* outerList = std::exchange(tween.running_, &list);
        Ref<BaseTweener> outerTween = std::exchange(current(), Ref<BaseTweener>(&tween));
        ~Running() {
            current() = outerTween;
            tween.running_ = outerList;
        }
    } running{*this};

    // While the callbacks run, onFinished holds only the entries that they add. Afterwards, the old entries are
    // appended, except for the one-shot ones.
    EventDelegate::Execute(running.list);
    for (auto& entry : running.list)
        if (!entry.oneShot) EventDelegate::Add(onFinished, std::move(entry));

    if (eventReceiver && !callWhenFinished.empty())
        eventReceiver->Send(callWhenFinished, ObjectOf(static_cast<engine::Component*>(this)));
}

// Easing

void BaseTweener::Sample(float factor, bool isFinished) {
    float v = Ease(Clamp01(factor));
    if (!animationCurve.Empty()) v = animationCurve.Evaluate(v);
    Apply(v, isFinished);
}

float BaseTweener::Ease(float v) const {
    constexpr float PI = 3.1415927f;
    switch (method) {
        case Method::Linear:
            return v;
        case Method::EaseIn:
            v = 1 - std::sin((1 - v) * PI / 2);
            return steeperCurves ? v * v : v;
        case Method::EaseOut:
            v = std::sin(v * PI / 2);
            return steeperCurves ? 1 - (1 - v) * (1 - v) : v;
        case Method::EaseInOut: {
            v -= std::sin(v * 2 * PI) / (2 * PI);
            if (!steeperCurves) return v;
            const float side = v * 2 - 1;
            const float toMiddle = 1 - std::abs(side);
            return std::copysign(1 - toMiddle * toMiddle, side) * 0.5f + 0.5f;
        }
        case Method::BounceIn:
            return BounceLogic(v);
        case Method::BounceOut:
            return 1 - BounceLogic(1 - v);
    }
    return v;
}

// Four parabolas that each end at 1.
float BaseTweener::BounceLogic(float v) {
    struct Bounce {
        float end, middle, lowest;
    };
    for (auto [end, middle, lowest] :
         {Bounce{0.363636f, 0, 0}, Bounce{0.727272f, 0.545454f, 0.75f}, Bounce{0.90909f, 0.818181f, 0.9375f}})
        if (v < end) return 7.5625f * (v - middle) * (v - middle) + lowest;
    return 7.5625f * (v - 0.9545454f) * (v - 0.9545454f) + 0.984375f;
}

}  // namespace Framework
