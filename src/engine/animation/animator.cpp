/*
 * Runs a state machine whose states play clips. In each frame Advance moves the times and the fade
 * on, takes at most one transition or else tells the behaviours of an update, and then shows the
 * mixed pose. The last entry of playing_ is the current state and earlier ones are fading out.
 * Entries point into the controller's states, so they must be cleared before the controller is
 * replaced. Behaviours may call back into the animator, which is why flags are set before they are
 * told.
 */
#include "engine/animation/animator.h"

#include "engine/engine.h"
#include "engine/frame_loop.h"
#include "engine/time.h"

namespace engine {

using namespace base;

// Advances all animators once in each frame.

class Animators {
public:
    explicit Animators(Engine& engine) {
        engine.AddStep(Engine::Stage::Animation, [] {
            // Behaviours may create and destroy animators during the loop. New ones wait for the next frame.
            const auto& all = Animator::All();
            // An index stays valid if the list grows during the loop, where an iterator might not.
            // The animator's speed scales the fades as well as the clips.
            for (size_t i = 0, count = all.size(); i < count; ++i)
                if (all[i]) all[i]->Advance(Time::Delta() * all[i]->speed);
        });
    }
};

void Animator::OnEnable() {
    Current().Service<Animators>();
    Listed::OnEnable();
    Begin();
}

void Animator::OnDisable() {
    Listed::OnDisable();
    // Must come before the clear, since Tell finds the behaviours through the last entry of
    // playing_.
    Leave();
    playing_.clear();
}

void Animator::SetController(Ref<const AnimatorController> controller) {
    // The old controller and its data must still be in place while its behaviours hear of the
    // exit.
    Leave();
    playing_.clear();
    own_.clear();
    values_.clear();
    controller_ = std::move(controller);
    if (!controller_) return;
    // One entry for each state, because OwnOf uses the state's position as the index. Behaviours
    // are made later, at first use.
    own_.resize(controller_->states.size());
    for (const AnimatorParameter& parameter : controller_->parameters) values_.push_back(parameter.value);
    // If the animator isn't running, OnEnable begins instead.
    if (IsActiveAndEnabled()) Begin();
}

void Animator::Begin() {
    if (!controller_ || controller_->states.empty()) return;
    Enter(controller_->states[0], 0, 0);
    Show();  // the object may be drawn before the next animation stage
}

// Parameters

float Animator::Value(std::string_view name) const {
    // values_ is filled from the controller's parameters in their order, so one index serves both.
    for (size_t i = 0; i < values_.size() && controller_; ++i)
        if (controller_->parameters[i].name == name) return values_[i];
    return 0;
}

void Animator::SetValue(std::string_view name, float value) {
    for (size_t i = 0; i < values_.size() && controller_; ++i)
        if (controller_->parameters[i].name == name) values_[i] = value;
}

// States

bool Animator::CrossFade(std::string_view state, float seconds, float normalizedTime) {
    const AnimatorState* wanted = controller_ && IsActiveAndEnabled() ? controller_->State(state) : nullptr;
    if (wanted) Enter(*wanted, seconds, normalizedTime);
    return wanted;
}

void Animator::Enter(const AnimatorState& state, float seconds, float time) {
    Leave();
    if (isInState_) return;  // OnStateExit of a behaviour has already entered another state
    if (seconds <= 0) playing_.clear();
    // A script may start another fade in each frame. At the limit, the state with the smallest weight is dropped.
    constexpr size_t MOST_AT_ONCE = 8;
    if (playing_.size() == MOST_AT_ONCE)
        playing_.erase(std::min_element(playing_.begin(), playing_.end(),
                                        [](const Playing& a, const Playing& b) { return a.weight < b.weight; }));
    // A state that ends at its start runs from 1 down to 0, so a start at 0 would already be its
    // end.
    if (time == 0 && state.EndsAtItsStart()) time = 1;
    // A state that enters alone has full weight at once; otherwise it starts at 0 and Fade raises
    // it.
    playing_.push_back({&state, time, playing_.empty() ? 1.0f : 0.0f});
    fadeSeconds_ = seconds;
    // Set before the behaviours are told, so that if one of them enters another state at once,
    // this state still gets its OnStateExit.
    isInState_ = true;
    Tell("OnStateEnter", &AnimatorBehaviour::OnStateEnter);
}

void Animator::Leave() {
    // The flag is cleared before the call, so a behaviour that changes the state from OnStateExit
    // doesn't cause a second exit. The state stays in playing_ and can fade out.
    if (std::exchange(isInState_, false)) Tell("OnStateExit", &AnimatorBehaviour::OnStateExit);
}

void Animator::Tell(const char* name, void (AnimatorBehaviour::*call)(Animator&, const AnimatorStateInfo&)) {
    if (!controller_ || playing_.empty()) return;
    const auto behaviours = OwnOf(*playing_.back().state).behaviours;  // a copy: behaviours may change the controller
    for (auto& each : behaviours) Guarded(*this, name, [&] { ((*each).*call)(*this, CurrentState()); });
}

AnimatorStateInfo Animator::CurrentState() const {
    if (!controller_ || playing_.empty()) return {};
    const auto& [state, time, weight] = playing_.back();
    return {state->name, float(time), state->Length(), state->IsLooping()};
}

Animator::Own& Animator::OwnOf(const AnimatorState& state) {
    // The index is the distance from the first state, so this needs a reference into the
    // controller's own list, not a copy of a state.
    Own& own = own_[size_t(&state - controller_->states.data())];
    if (std::exchange(own.isMade, true)) return own;
    for (const Json& behaviour : state.behaviours) own.behaviours.push_back(AnimatorBehaviour::Make(behaviour));
    return own;
}

std::shared_ptr<AnimatorBehaviour> AnimatorBehaviour::Make(const Json& json) {
    const std::string name = json.is_object() ? json.value("type", "") : "";
    const Type* type = Type::Find(name);
    if (!type || !type->create || !type->Is(Type::Of<AnimatorBehaviour>()))
        throw ValueError("there is no behaviour of states \"" + name + '"');
    const Object made = type->create();
    JsonValues values;
    if (type->HasStored()) ReadFields(values, values.Add(json), *type, made.address);
    // The result shares ownership of the whole object but points to its AnimatorBehaviour part,
    // which may lie at another address.
    return {made.owner, static_cast<AnimatorBehaviour*>(type->Cast(made.address, Type::Of<AnimatorBehaviour>()))};
}

// Per-frame update

void Animator::Advance(float seconds) {
    if (!controller_ || playing_.empty()) return;
    // CanTake needs the time before the move to see whether an exit time was passed in this frame.
    const double timeBefore = playing_.back().time;
    for (Playing& each : playing_) Move(each, seconds);
    Fade(seconds);
    if (const AnimatorTransition* way = Choose(timeBefore)) {
        // Uses up the triggers of the chosen transition. This comes before Enter, so a trigger
        // that a behaviour sets on exit or entry survives.
        for (const AnimatorCondition& condition : way->conditions)
            for (size_t i = 0; i < values_.size(); ++i)
                if (const auto& [name, type, value] = controller_->parameters[i];
                    type == AnimatorParameterType::Trigger && name == condition.parameter)
                    values_[i] = 0;
        Enter(*controller_->State(way->to), way->seconds, 0);
    } else {
        Tell("OnStateUpdate", &AnimatorBehaviour::OnStateUpdate);
    }
    Show();
}

void Animator::Move(Playing& playing, float seconds) const {
    const AnimatorState& state = *playing.state;
    const float factor = state.speedParameter.empty() ? 1 : Value(state.speedParameter);
    // Time counts in lengths of the clip: 0.1 s of a state 2 s long adds 0.05 at speed 1. A speed
    // parameter that the controller lacks reads as 0 and holds the state still.
    playing.time += seconds * state.speed * factor / state.Length();
}

void Animator::Fade(float seconds) {
    if (playing_.size() < 2) return;
    if (seconds >= fadeSeconds_) {
        // The fade is over: only the current state stays, with full weight.
        playing_.erase(playing_.begin(), playing_.end() - 1);
        playing_[0].weight = 1;
        return;
    }
    // With 0.4 s left, a step of 0.1 s is 0.25 and turns weights 1 and 0 into 0.75 and 0.25.
    // Scaling the old weights and adding the step to the new one keeps their sum. Negative
    // seconds, from a negative speed, pause the fade.
    const float step = std::max(0.0f, seconds) / fadeSeconds_;
    fadeSeconds_ -= std::max(0.0f, seconds);
    for (Playing& each : playing_) each.weight *= 1 - step;
    playing_.back().weight += step;
}

const AnimatorTransition* Animator::Choose(double timeBefore) const {
    const AnimatorState& state = *playing_.back().state;
    // Transitions from any state go first, and the first one that can be taken wins. Those that
    // lead to the current state are skipped, or it could be entered again in each frame while the
    // conditions hold.
    for (const AnimatorTransition& way : controller_->fromAnyState)
        if (way.to != state.name && CanTake(way, timeBefore)) return &way;
    for (const AnimatorTransition& way : state.transitions)
        if (CanTake(way, timeBefore)) return &way;
    return nullptr;
}

bool Animator::CanTake(const AnimatorTransition& way, double timeBefore) const {
    const auto& [state, time, weight] = playing_.back();
    if (way.exitTime > 0) {
        // For a state that runs backwards, the part already played is 1 - time.
        if ((state->EndsAtItsStart() ? 1 - time : time) < way.exitTime) return false;
        const bool isAnyRound = state->IsLooping() && way.exitTime <= 1;
        // In a loop, an exit time up to 1 opens only in the frame that passes it, once in each
        // round. With 0.75, going from 1.7 to 1.8 changes the floor from 0 to 1 and passes; from
        // 1.8 to 1.9 both are 1 and it waits. Otherwise the way stays open once the time is
        // reached.
        if (isAnyRound && std::floor(time - way.exitTime) == std::floor(timeBefore - way.exitTime)) return false;
    }
    // Without conditions this is true, so the exit time alone decides.
    return std::all_of(way.conditions.begin(), way.conditions.end(), [&](auto& each) { return IsMet(each); });
}

bool Animator::IsMet(const AnimatorCondition& condition) const {
    // A parameter that the controller lacks reads as 0, so NotSet is met for it and Set isn't.
    const float value = Value(condition.parameter);
    switch (condition.test) {
        case AnimatorCondition::Test::Set:
            return value != 0;
        case AnimatorCondition::Test::NotSet:
            return value == 0;
        case AnimatorCondition::Test::Greater:
            return value > condition.value;
        case AnimatorCondition::Test::Less:
            return value < condition.value;
        case AnimatorCondition::Test::Equal:
            return value == condition.value;
        case AnimatorCondition::Test::NotEqual:
            return value != condition.value;
    }
    return false;
}

void Animator::Show() {
    if (!controller_ || playing_.empty()) return;
    for (const auto& [state, time, weight] : playing_) {
        if (!state->clip) continue;
        // A loop keeps only the fraction, so 2.25 shows 0.25; other states hold their first or
        // last pose. Working in double keeps the fraction exact enough after many rounds.
        const double part = state->IsLooping() ? time - std::floor(time) : std::clamp(time, 0.0, 1.0);
        pose_.Add(*state->clip, OwnOf(*state).joints, float(part) * state->Length(), weight);
    }
    pose_.Show();
}

DESCRIBE(AnimatorStateInfo, "AnimatorStateInfo") {
    MEMBERS(name, normalizedTime, length, loop, IsName);
}

DESCRIBE(AnimatorBehaviour, "AnimatorBehaviour") {}

DESCRIBE(Animator, "Animator") {
    type.base<Component>();
    // Loading goes through SetController, which also sets up the parameter values and the data of
    // each state.
    type.stored("controller", &Animator::Controller, &Animator::SetController);
    MEMBERS(speed, GetFloat, SetFloat, GetInteger, SetInteger, GetBool, SetBool, SetTrigger, ResetTrigger);
    type.property("currentState", &Animator::CurrentState).property("isFading", &Animator::IsFading);
    // The 0 stands for normalizedTime in both; CrossFade still needs its seconds.
    type.method("Play", &Animator::Play, 0.0f).method("CrossFade", &Animator::CrossFade, 0.0f);
}

}  // namespace engine
