#include "engine/animation/animator_controller.h"

#include "engine/animation/animator.h"

namespace engine {

using namespace base;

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
            if (each.conditions.empty() && each.exitTime <= 0)
                throw ValueError(place + ": the way to " + each.to + " has neither conditions nor an exit time");
            for (const AnimatorCondition& condition : each.conditions) needParameter(place, condition.parameter);
        }
    };
    check("from any state", fromAnyState);
    for (const AnimatorState& state : states) {
        check(state.name, state.transitions);
        if (!state.speedParameter.empty()) needParameter(state.name, state.speedParameter);
        for (const Json& behaviour : state.behaviours) AnimatorBehaviour::Make(behaviour);
    }
}

DESCRIBE(AnimatorParameterType, "AnimatorParameterType") {
    type.value("Float", AnimatorParameterType::Float).value("Int", AnimatorParameterType::Int);
    type.value("Bool", AnimatorParameterType::Bool).value("Trigger", AnimatorParameterType::Trigger);
}

DESCRIBE(AnimatorParameter, "AnimatorParameter") {
    type.field("name", &AnimatorParameter::name).field("type", &AnimatorParameter::type);
    type.field("value", &AnimatorParameter::value);
}

DESCRIBE(AnimatorCondition::Test, "AnimatorCondition.Test") {
    using Test = AnimatorCondition::Test;
    type.value("Set", Test::Set).value("NotSet", Test::NotSet).value("Greater", Test::Greater);
    type.value("Less", Test::Less).value("Equal", Test::Equal).value("NotEqual", Test::NotEqual);
}

DESCRIBE(AnimatorCondition, "AnimatorCondition") {
    type.field("parameter", &AnimatorCondition::parameter).field("test", &AnimatorCondition::test);
    type.field("value", &AnimatorCondition::value);
}

DESCRIBE(AnimatorTransition, "AnimatorTransition") {
    type.field("to", &AnimatorTransition::to).field("seconds", &AnimatorTransition::seconds);
    type.field("exitTime", &AnimatorTransition::exitTime).field("conditions", &AnimatorTransition::conditions);
}

DESCRIBE(AnimatorState, "AnimatorState") {
    type.field("name", &AnimatorState::name).field("clip", &AnimatorState::clip);
    type.field("speed", &AnimatorState::speed).field("speedParameter", &AnimatorState::speedParameter);
    type.field("behaviours", &AnimatorState::behaviours).field("transitions", &AnimatorState::transitions);
}

DESCRIBE(AnimatorController, "AnimatorController") {
    type.base<Asset>();
    type.field("parameters", &AnimatorController::parameters).field("states", &AnimatorController::states);
    type.field("fromAnyState", &AnimatorController::fromAnyState);
}

}  // namespace engine
