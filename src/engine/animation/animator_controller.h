// Which clips an animated object plays when: states, and what leads from one to another. As an asset
// (name.animator.json):
//
//   { "parameters": [ {"name": "speed", "type": "Float"}, {"name": "hit", "type": "Trigger"} ],
//     "states": [ { "name": "Idle", "clip": {"$asset": "hero/idle"}, "behaviours": [ {"type": "Footsteps"} ],
//                   "transitions": [ { "to": "Run", "seconds": 0.2, "conditions":
//                                      [ {"parameter": "speed", "test": "Greater", "value": 0.1} ] } ] },
//                 { "name": "Run", "clip": {"$asset": "hero/run"}, "speedParameter": "speed" },
//                 { "name": "Hit", "clip": {"$asset": "hero/hit"}, "transitions": [ {"to": "Idle", "exitTime": 1} ] }
//                 ],
//     "fromAnyState": [ {"to": "Hit", "conditions": [ {"parameter": "hit"} ] } ] }
#pragma once

#include "base/json.h"
#include "engine/animation/animation_clip.h"

namespace engine {

enum class AnimatorParameterType { Float, Int, Bool, Trigger };

struct AnimatorParameter {
    std::string name;
    AnimatorParameterType type = AnimatorParameterType::Float;
    float value = 0;  // when the animator begins; a bool or trigger is set unless it is 0
};

struct AnimatorCondition {
    enum class Test { Set, NotSet, Greater, Less, Equal, NotEqual };
    std::string parameter;
    Test test = Test::Set;
    float value = 0;
};

struct AnimatorTransition {
    std::string to;
    float seconds = 0;  // of cross-fading
    // How much of the clip has to be over; a clip that loops is left at this place of a round. 0: it doesn't matter.
    float exitTime = 0;
    std::vector<AnimatorCondition> conditions;  // all of them
};

struct AnimatorState {
    std::string name;
    base::Ref<AnimationClip> clip;  // a state without one lasts a second
    float speed = 1;
    std::string speedParameter;                   // a float that the speed is multiplied with; "" for none
    std::vector<base::Json> behaviours;           // {"type": "Footsteps", ...}: what each animator makes for itself
    std::vector<AnimatorTransition> transitions;  // the first that can be taken is

    float Length() const { return clip ? clip->Length() : 1; }
    bool IsLooping() const { return clip && clip->wrap == AnimationWrap::Loop; }
};

class AnimatorController : public Asset {
public:
    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorState> states;             // it begins with the first
    std::vector<AnimatorTransition> fromAnyState;  // to another; they go before the states' own

    const AnimatorState* State(std::string_view name) const;

    // Fails with a text that says which name leads nowhere.
    void Check() const;
};

}  // namespace engine
