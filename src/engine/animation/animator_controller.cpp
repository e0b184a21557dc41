/*
 * Looks up states by name, checks a state machine for names that lead nowhere, and describes its
 * types so that they can be stored as data. Check uses State to resolve the targets of
 * transitions, those from any state as well as each state's own, and stops at the first mistake by
 * throwing a ValueError. The descriptions at the end list the members of the plain structs, while
 * the controller's lists go through a getter and a setter.
 */
#include "engine/animation/animator_controller.h"

#include "engine/animation/animator.h"

namespace engine {

using namespace base;

// Searches from the front, so of two states with the same name only the first is found. The
// pointer leads into `states` and is valid only until that list changes.
const AnimatorState* AnimatorController::State(std::string_view name) const {
    for (const AnimatorState& state : states)
        if (state.name == name) return &state;
    return nullptr;
}

void AnimatorController::Check() const {
    auto needParameter = [&](const std::string& place, const std::string& name) {
        if (std::none_of(parameters.begin(), parameters.end(), [&](auto& each) { return each.name == name; }))
            throw ValueError(place + ": there is no parameter \"" + name + '"');
    };
    auto check = [&](const std::string& place, const std::vector<AnimatorTransition>& transitions) {
        for (const AnimatorTransition& each : transitions) {
            if (!State(each.to)) throw ValueError(place + ": there is no state \"" + each.to + "\" to go to");
            // With an exit time of 0 and no conditions, nothing would hold the transition back.
            if (each.conditions.empty() && each.exitTime <= 0)
                throw ValueError(place + ": the way to " + each.to + " has neither conditions nor an exit time");
            for (const AnimatorCondition& condition : each.conditions) needParameter(place, condition.parameter);
        }
    };
    check("from any state", fromAnyState);
    for (const AnimatorState& state : states) {
        check(state.name, state.transitions);
        if (!state.speedParameter.empty()) needParameter(state.name, state.speedParameter);
        // The behaviour that is made is dropped at once, so the call is only a trial of its
        // description.
        for (const Json& behaviour : state.behaviours) AnimatorBehaviour::Make(behaviour);
    }
}

DESCRIBE(AnimatorParameterType, "AnimatorParameterType") {
    VALUES(Float, Int, Bool, Trigger);
}

DESCRIBE(AnimatorParameter, "AnimatorParameter") {
    MEMBERS(name, type, value);
}

DESCRIBE(AnimatorCondition::Test, "AnimatorCondition.Test") {
    VALUES(Set, NotSet, Greater, Less, Equal, NotEqual);
}

DESCRIBE(AnimatorCondition, "AnimatorCondition") {
    MEMBERS(parameter, test, value);
}

DESCRIBE(AnimatorTransition, "AnimatorTransition") {
    MEMBERS(to, seconds, exitTime, conditions);
}

DESCRIBE(AnimatorState, "AnimatorState") {
    MEMBERS(name, clip, speed, speedParameter, behaviours, transitions);
}

DESCRIBE(AnimatorController, "AnimatorController") {
    type.base<Asset>();
    // Animators hold pointers into the lists, so files fill them and scripts only read them.
    auto list = [&]<class T>(const char* name, std::vector<T> AnimatorController::*list) {
        type.stored(
            name, [=](const AnimatorController& self) -> const std::vector<T>& { return self.*list; },
            [=](AnimatorController& self, std::vector<T> value) { self.*list = std::move(value); });
        type.marker("ReadOnly");
    };
    list("parameters", &AnimatorController::parameters);
    list("states", &AnimatorController::states);
    list("fromAnyState", &AnimatorController::fromAnyState);
}

}  // namespace engine
