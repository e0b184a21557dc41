// Plays the clips of a controller's states on its object and what stands below it.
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

// What an animator tells of the state that it is in.
struct AnimatorStateInfo {
    std::string name;          // "" when it is in none
    float normalizedTime = 0;  // 1 is the end of the first round
    float length = 0;          // of a round at speed 1, in seconds
    bool loop = false;

    bool IsName(std::string_view wanted) const { return name == wanted; }
};

// Sits on a state. Each animator has its own.
class AnimatorBehaviour {
public:
    static std::shared_ptr<AnimatorBehaviour> Make(const base::Json& json);  // fails for what is none

    virtual ~AnimatorBehaviour() = default;
    virtual void OnStateEnter(Animator&, const AnimatorStateInfo&) {}
    virtual void OnStateUpdate(Animator&, const AnimatorStateInfo&) {}  // in the frames after the one of its entering
    virtual void OnStateExit(Animator&, const AnimatorStateInfo&) {}

    using IsObject = void;
};

class Animator : public Listed<Animator> {
public:
    float speed = 1;

    base::Ref<const AnimatorController> Controller() const { return controller_; }
    // Begins anew, with the controller's first state and values.
    void SetController(base::Ref<const AnimatorController> controller);

    // Parameters by name. Those that the controller doesn't have read as 0; setting them changes nothing.
    float GetFloat(std::string_view name) const { return Value(name); }
    int GetInteger(std::string_view name) const { return int(Value(name)); }
    bool GetBool(std::string_view name) const { return Value(name) != 0; }
    void SetFloat(std::string_view name, float value) { SetValue(name, value); }
    void SetInteger(std::string_view name, int value) { SetValue(name, float(value)); }
    void SetBool(std::string_view name, bool value) { SetValue(name, value ? 1 : 0); }
    // Set until a transition that waits for it is taken.
    void SetTrigger(std::string_view name) { SetValue(name, 1); }
    void ResetTrigger(std::string_view name) { SetValue(name, 0); }

    // Enter the state, also when it is in it. An unknown name changes nothing, and false says so; so do all names while
    // the animator doesn't run.
    bool Play(std::string_view state, float normalizedTime = 0) { return CrossFade(state, 0, normalizedTime); }
    bool CrossFade(std::string_view state, float seconds, float normalizedTime = 0);

    // While one state fades into another, it is in the second already.
    AnimatorStateInfo CurrentState() const;
    bool IsFading() const { return playing_.size() > 1; }

protected:
    void OnEnable() override;  // always in the first state; parameters stay
    void OnDisable() override;

private:
    friend class Animators;

    struct Playing {
        const AnimatorState* state;
        double time;  // in rounds
        float weight;
    };
    // What it keeps of each of the controller's states.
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
    std::vector<float> values_;     // of the controller's parameters
    std::vector<Own> own_;          // by the controller's states
    std::vector<Playing> playing_;  // the current one stands last; the others fade
    float fadeSeconds_ = 0;         // that are left
    bool isInState_ = false;        // its behaviours were told of the entering, but not of the exit
    Pose pose_{*this};
};

}  // namespace engine
