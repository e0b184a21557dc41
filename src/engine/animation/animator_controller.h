// A state machine that says which clips an animated object plays. As an asset (name.animator.json):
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
    float value = 0;  // the initial value; for a bool or trigger, 0 means not set
};

struct AnimatorCondition {
    enum class Test { Set, NotSet, Greater, Less, Equal, NotEqual };
    std::string parameter;
    Test test = Test::Set;
    float value = 0;
};

struct AnimatorTransition {
    std::string to;
    float seconds = 0;  // length of the cross-fade
    // The transition waits until so much of the clip has been played: 1 is its end, 0 doesn't wait. In a clip that
    // loops, a value up to 1 is the point of each round at which the transition can be taken.
    float exitTime = 0;
    std::vector<AnimatorCondition> conditions;  // all of them have to be met
};

struct AnimatorState {
    std::string name;
    base::Ref<AnimationClip> clip;                // a state without one, or with a single pose, lasts a second
    float speed = 1;                              // below 0, the clip plays backwards
    std::string speedParameter;                   // a parameter by which the speed is multiplied; "" for none
    std::vector<base::Json> behaviours;           // {"type": "Footsteps", ...}: see AnimatorBehaviour
    std::vector<AnimatorTransition> transitions;  // the first one that is possible is taken

    float Length() const { return clip && clip->Length() > 0 ? clip->Length() : 1; }
    bool IsLooping() const { return clip && clip->wrap == AnimationWrap::Loop; }
    bool EndsAtItsStart() const { return speed < 0 && !IsLooping(); }
};

class AnimatorController : public Asset {
public:
    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorState> states;             // animators begin in the first one
    std::vector<AnimatorTransition> fromAnyState;  // checked before the state's own; never from a state to itself

    const AnimatorState* State(std::string_view name) const;

    // Fails with a text that names the mistake: a name that leads nowhere, or a transition with neither conditions nor
    // an exit time.
    void Check() const;
};

}  // namespace engine
