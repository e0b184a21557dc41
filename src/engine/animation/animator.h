// A component that plays the clips of a controller's states on its object and the objects below it.
//
//   animator.SetFloat("speed", 2);  // the controller's conditions do the rest
//   animator.SetTrigger("hit");
//   animator.CrossFade("Fall", 0.2f);
#pragma once

#include "engine/animation/animator_controller.h"
#include "engine/animation/pose.h"
#include "engine/listed.h"

namespace engine {

class Animator;

// Facts about the current state of an animator.
struct AnimatorStateInfo {
    std::string name;          // "" when the animator is in no state
    float normalizedTime = 0;  // in lengths of the clip; it goes on beyond 1
    float length = 0;          // of the clip at speed 1, in seconds
    bool loop = false;

    bool IsName(std::string_view wanted) const { return name == wanted; }
};

// Custom code for a state of a controller. Each animator has its own instances.
class AnimatorBehaviour {
public:
    static std::shared_ptr<AnimatorBehaviour> Make(const base::Json& json);  // fails when "type" names no such class

    virtual ~AnimatorBehaviour() = default;
    virtual void OnStateEnter(Animator&, const AnimatorStateInfo&) {}
    virtual void OnStateUpdate(Animator&, const AnimatorStateInfo&) {}  // in each frame in which no transition is taken
    virtual void OnStateExit(Animator&, const AnimatorStateInfo&) {}

    using IsObject = void;
};

class Animator : public Listed<Animator> {
public:
    float speed = 1;

    base::Ref<const AnimatorController> Controller() const { return controller_; }
    // Begins with the controller's first state and the initial values of its parameters.
    void SetController(base::Ref<const AnimatorController> controller);

    // Parameters by name. Those that the controller doesn't have read as 0; setting them changes nothing.
    float GetFloat(std::string_view name) const { return Value(name); }
    int GetInteger(std::string_view name) const { return int(Value(name)); }
    bool GetBool(std::string_view name) const { return Value(name) != 0; }
    void SetFloat(std::string_view name, float value) { SetValue(name, value); }
    void SetInteger(std::string_view name, int value) { SetValue(name, float(value)); }
    void SetBool(std::string_view name, bool value) { SetValue(name, value ? 1 : 0); }
    // A trigger stays set until a transition that has it as a condition is taken.
    void SetTrigger(std::string_view name) { SetValue(name, 1); }
    void ResetTrigger(std::string_view name) { SetValue(name, 0); }

    // These enter the state, even if it is the current one. They return false and change nothing for an unknown name,
    // and while the animator doesn't run.
    bool Play(std::string_view state, float normalizedTime = 0) { return CrossFade(state, 0, normalizedTime); }
    bool CrossFade(std::string_view state, float seconds, float normalizedTime = 0);

    // While one state fades into another, the second one is the current state.
    AnimatorStateInfo CurrentState() const;
    bool IsFading() const { return playing_.size() > 1; }

protected:
    void OnEnable() override;  // begins in the first state; parameters keep their values
    void OnDisable() override;

private:
    friend class Animators;

    struct Playing {
        const AnimatorState* state;
        double time;  // in lengths of the clip
        float weight;
    };
    // The animator's own data for each of the controller's states.
    struct Own {
        Pose::Joints joints;
        std::vector<std::shared_ptr<AnimatorBehaviour>> behaviours;
        bool isMade = false;
    };

    void Advance(float seconds);
    void Move(Playing& playing, float seconds) const;
    void Fade(float seconds);
    const AnimatorTransition* Choose(double timeBefore) const;
    bool CanTake(const AnimatorTransition& transition, double timeBefore) const;
    bool IsMet(const AnimatorCondition& condition) const;
    void Show();

    void Begin();
    void Enter(const AnimatorState& state, float seconds, float time);
    void Leave();
    void Tell(const char* name, void (AnimatorBehaviour::*call)(Animator&, const AnimatorStateInfo&));
    Own& OwnOf(const AnimatorState& state);

    float Value(std::string_view name) const;
    void SetValue(std::string_view name, float value);

    base::Ref<const AnimatorController> controller_;
    std::vector<float> values_;     // by the index of the parameter in the controller
    std::vector<Own> own_;          // by the index of the state in the controller
    std::vector<Playing> playing_;  // the current one stands last; the others fade
    float fadeSeconds_ = 0;         // until the end of the current fade
    bool isInState_ = false;        // OnStateEnter of the current state's behaviours was called, OnStateExit not yet
    Pose pose_{*this};
};

}  // namespace engine
