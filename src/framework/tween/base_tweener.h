// Drives a value of a scene object from a start to an end over time.
#pragma once

#include "base/curve.h"
#include "engine/engine.h"
#include "engine/scene_object.h"
#include "framework/tween/event_delegate.h"

namespace Framework {

class BaseTweener : public engine::Component {
public:
    enum class Method { Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut };
    enum class Style { Once, Loop, PingPong };
    enum class Direction { Reverse = -1, Toggle = 0, Forward = 1 };

    // The tween whose finish callbacks are running.
    static base::Ref<BaseTweener>& current() { return engine::Current().Service<base::Ref<BaseTweener>>(); }

    Method method = Method::Linear;
    Style style = Style::Once;
    base::Curve animationCurve = Identity();  // maps the eased factor; an empty curve leaves it unchanged
    bool ignoreTimeScale = true;
    float delay = 0;     // seconds before the first movement, each time it is enabled
    float duration = 1;  // seconds; 0 jumps to the end
    bool steeperCurves = false;
    int tweenGroup = 0;  // lets callers select some of an object's tweens

    // Called when a tween of style Once has reached an end. It is disabled by then, so callbacks may play it again.
    EventDelegate::List onFinished;
    base::Ref<engine::SceneObject> eventReceiver;
    std::string callWhenFinished;  // method of the receiver's components; its argument is the tween
    void SetOnFinished(EventDelegate entry) { EventDelegate::Set(onFinished, std::move(entry)); }
    void AddOnFinished(EventDelegate entry) { EventDelegate::Add(onFinished, std::move(entry)); }
    // `what` is an EventDelegate or a callback. Callbacks may remove themselves and others while they run.
    void RemoveOnFinished(const auto& what) {
        EventDelegate::Remove(onFinished, what);
        if (running_) EventDelegate::Remove(*running_, what);
    }

    // These enable the tween and apply its value at once, unless it is still in its delay.
    void Play(bool forward = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    // Enables the tween and reverses its direction. A tween that is at its start always plays forward.
    void Toggle();

    // These apply a value without enabling or disabling the tween.
    void ResetToBeginning();  // to the end if it plays in reverse, otherwise to the start
    void ResetToStart() { ResetTo(0); }
    void ResetToEnd() { ResetTo(1); }
    void Sample(float factor, bool isFinished);

    // The progress from start (0) to end (1), before easing.
    float TweenFactor() const { return factor_; }
    void SetTweenFactor(float factor) { factor_ = base::Clamp01(factor); }
    float AmountPerDelta();  // change of the factor per second, negative in reverse
    Direction GetDirection() { return AmountPerDelta() < 0 ? Direction::Reverse : Direction::Forward; }

    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    // Prepares the object's first tween of class T with tweenGroup 0 to run once. Adds one if there is none.
    template <std::derived_from<BaseTweener> T>
    static T& Begin(engine::SceneObject& object, float duration) {
        auto all = object.GetAll<T>();
        auto free = std::find_if(all.begin(), all.end(), [](T* tween) { return tween->tweenGroup == 0; });
        T& tween = free == all.end() ? object.Add<T>() : **free;
        tween.Restart(duration);
        return tween;
    }

    static float BounceLogic(float v);
    // The names from the root down to the object: "Castle\\Gate\\Wing".
    static std::string GetHierarchy(const engine::SceneObject* object);

protected:
    virtual void Apply(float factor, bool isFinished) = 0;
    // Applies the end value at once if there is no duration. The Begin functions call it after setting start and end.
    void FinishIfInstant();

    void OnStart() override { Advance(); }
    void OnUpdate() override { Advance(); }
    void OnDisable() override { started_ = false; }

private:
    static base::Curve Identity() { return {{{0, 0, 0, 1}, {1, 1, 1, 0}}}; }
    void Restart(float newDuration);
    void ResetTo(float factor);
    void Advance();
    void KeepWithinEnds();
    void Finish();
    float Ease(float v) const;

    bool started_ = false;
    double startTime_ = 0;
    float durationOfAmount_ = 0;  // the duration for which amountPerDelta_ was computed
    float amountPerDelta_ = 1000;
    float factor_ = 0;
    EventDelegate::List* running_ = nullptr;  // the finish callbacks while they are called
};

// A tween of a value that is read from and written to its object.
template <class T>
class ValueTweener : public BaseTweener {
public:
    T from{};
    T to{};

    virtual T Value() = 0;
    virtual void SetValue(const T& value) = 0;

    void SetStartToCurrentValue() override { from = Value(); }
    void SetEndToCurrentValue() override { to = Value(); }
    void SetCurrentValueToStart() { SetValue(from); }
    void SetCurrentValueToEnd() { SetValue(to); }

protected:
    void Apply(float factor, bool) override { SetValue(from * (1 - factor) + to * factor); }

    // Helper for the Begin functions of derived classes.
    template <class Self>
    static Self& Run(Self& tween, const T& target) {
        tween.from = tween.Value();
        tween.to = target;
        tween.FinishIfInstant();
        return tween;
    }
};

}  // namespace Framework
