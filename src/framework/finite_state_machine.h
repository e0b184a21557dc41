// A state machine whose states return, on each event and tick, which state comes next.
#pragma once

#include "base/log.h"
#include "framework/console_text.h"
#include "framework/counter.h"

namespace Framework::FSM {

struct Event {
    explicit Event(int id) : ID(id) {}
    virtual ~Event() = default;
    const int ID;
};
struct ResetEvent : Event {
    ResetEvent() : Event(-1) {}
};
struct TickEvent : Event {
    explicit TickEvent(float deltaTime) : Event(-1), DeltaTime(deltaTime) {}
    const float DeltaTime;  // seconds
};
struct FiniteEvent : Event {
    FiniteEvent() : Event(-1) {}
    static const FiniteEvent Instance;
};
inline const FiniteEvent FiniteEvent::Instance;

class IFiniteStateMachine {
public:
    virtual ~IFiniteStateMachine() = default;
    virtual void Stop() = 0;
    virtual bool Finited() const = 0;
};

// T is the class of the object that the states control. A new machine has no state until it is reset or ticked.
template <class T>
class FiniteStateMachine : public IFiniteStateMachine {
public:
    class State;
    using StatePointer = std::shared_ptr<State>;
    using StateConstructor = std::function<StatePointer()>;

    explicit FiniteStateMachine(T* content) : content_(content) {
        if (!content) base::log::Error(ConsoleText::FormatMessage("FiniteStateMachine with content == null"));
    }

    T* Content() const { return content_; }
    const StatePointer& CurrentState() const { return currentState_; }
    bool Finited() const override { return !currentState_; }

    // Sets the function that creates the first state. Without such a function, the first state is a plain State.
    void SetEnterStateConstructor(StateConstructor constructor) { enterStateConstructor_ = std::move(constructor); }
    void Reset() {
        StatePointer enter = enterStateConstructor_ ? enterStateConstructor_() : nullptr;
        ChangeTo(enter ? enter : std::make_shared<State>(content_), ResetEvent());
    }
    void Stop() override { ChangeTo(nullptr, FiniteEvent::Instance); }

    // Both return true if the current state returned another one, or nullptr, and the machine has changed to it.
    virtual bool Input(const Event& event) {
        if (!currentState_) return false;
        return Follow(&State::Input, event, event);
    }
    virtual bool Tick(float deltaTime) {
        if (currentState_) return Follow(&State::Tick, deltaTime, TickEvent(deltaTime));
        base::log::Error(ConsoleText::FormatMessage("FiniteStateMachine current state == null"));
        Reset();
        return false;
    }

protected:
    virtual void OnPreStateChange(State* currentState, State* nextState) { (void)currentState, (void)nextState; }
    virtual void OnPostStateChange(State* currentState, State* lastState) { (void)currentState, (void)lastState; }

private:
    template <class Argument>
    bool Follow(StatePointer (State::*ask)(Argument), std::type_identity_t<Argument> argument, const Event& event) {
        StatePointer asked = currentState_;
        StatePointer next = (asked.get()->*ask)(argument);
        if (currentState_ != asked || next == asked) return false;  // the state may have called Reset or Stop
        ChangeTo(next, event);
        return true;
    }

    void ChangeTo(StatePointer next, const Event& event) {
        if (currentState_) {
            OnPreStateChange(currentState_.get(), next.get());
            currentState_->Exit(event, next.get());
        }
        StatePointer last = std::exchange(currentState_, next);
        if (!next) return;
        next->Enter(event, last.get());
        OnPostStateChange(next.get(), last.get());
    }

    T* content_;
    StatePointer currentState_;
    StateConstructor enterStateConstructor_;
};

// A state has a timer that starts at 0 when the state is entered, and has no limit until RedefineTimer sets one.
template <class T>
class FiniteStateMachine<T>::State : public std::enable_shared_from_this<State> {
public:
    explicit State(T* content) : content_(content) {
        if (!content) base::log::Error(ConsoleText::FormatMessage("State with content == null"));
    }
    virtual ~State() = default;

    T* Content() const { return content_; }
    const Counter& Timer() const { return timer_; }

    void ResetTimer() { timer_.Reset(); }
    void RedefineTimer(float total) { timer_.Redefine(total); }
    void NeverTimeOut() { timer_.Infinity(); }
    bool IsNeverTimeOut() const { return timer_.IsInfinity(); }
    void TimeOut() { timer_.Exceed(); }
    bool IsTimeOut() const { return timer_.IsExceed(); }

    void Reset() {
        OnReset();
        ResetTimer();
    }
    virtual void Enter(const Event& event, State* lastState) {
        Reset();
        OnEnter(event, lastState);
    }
    void Exit(const Event& event, State* nextState) { OnExit(event, nextState); }
    void InsideSelfTransition() { OnInsideSelfTransition(); }

    StatePointer Input(const Event& event) { return DoEvent(event); }
    StatePointer Tick(float deltaTime) {
        timer_.Increase(deltaTime);
        return DoTick(deltaTime);
    }

protected:
    virtual void OnInsideSelfTransition() {}
    virtual void OnReset() {}
    virtual void OnEnter(const Event& event, State* lastState) { (void)event, (void)lastState; }
    virtual void OnExit(const Event& event, State* nextState) { (void)event, (void)nextState; }

    // Both return the next state; nullptr stops the machine.
    virtual StatePointer DoEvent(const Event& event) {
        (void)event;
        return Stay();
    }
    virtual StatePointer DoTick(float deltaTime) {
        (void)deltaTime;
        return Stay();
    }
    StatePointer Stay() { return this->shared_from_this(); }

private:
    T* content_;
    Counter timer_;
};

}  // namespace Framework::FSM
