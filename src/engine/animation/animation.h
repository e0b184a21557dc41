// A component that plays clips on its object and the objects below it.
//
//   animation.Play("idle");
//   animation.CrossFade("attack", 0.2f);
//   animation.CrossFadeQueued("idle", 0.2f);  // once the attack is over
#pragma once

#include "engine/animation/pose.h"
#include "engine/listed.h"

namespace engine {

// How one clip plays. To control its time from outside, set `speed` to 0 and write `time`.
struct AnimationState {
    std::string name;
    Ref<AnimationClip> clip;
    AnimationWrap wrapMode = AnimationWrap::Once;
    float speed = 1;
    float time = 0;    // in seconds
    float weight = 0;  // relative to the weights of the other clips that play

    float Length() const { return clip ? clip->Length() : 0; }
    using IsObject = void;

private:
    friend class Animation;
    enum class Phase { Stopped, Playing, Over };  // over: its last pose still counts while another clip fades in
    Phase phase = Phase::Stopped;
    float goal = 0;         // the weight at the end of the fade
    float fadeSeconds = 0;  // until the end of the fade
    Pose::Joints joints;

    void FadeTo(float weight, float seconds);
    void Stop();
    bool Advance(float seconds);
};

class Animation : public Listed<Animation> {
public:
    struct NamedClip {
        std::string name;
        Ref<AnimationClip> clip;
    };
    bool playOnAwake = true;  // whenever the component begins to run, unless it plays already
    Ref<AnimationClip> clip;  // one of Clips(): Play starts it when no name is given

    void AddClip(Ref<AnimationClip> clip, const std::string& name);  // replaces a clip of that name
    const std::vector<NamedClip>& Clips() const { return clips_; }
    void SetClips(std::vector<NamedClip> clips);
    bool HasClip(std::string_view name) const;
    std::vector<std::string> ClipNames() const;
    std::shared_ptr<AnimationState> State(std::string_view name);  // nullptr when there is none

    // For an unknown name, these return false and change nothing. A clip that plays already goes on where it is.
    bool Play(std::string_view name = "");
    bool CrossFade(std::string_view name, float seconds = 0.3f);
    bool CrossFadeQueued(std::string_view name, float seconds = 0.3f);  // when the clips that play now are over
    void Stop();
    void Stop(std::string_view name);

    // A clip stops playing at its end if its wrap mode is Once.
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    // Shows the pose of the clips at their current times.
    void Sample();

protected:
    void OnEnable() override;

private:
    friend class AnimationPlayers;

    struct Queued {
        std::string name;
        float seconds;
    };

    void Advance(float seconds);

    std::vector<NamedClip> clips_;
    std::vector<std::shared_ptr<AnimationState>> states_;
    std::vector<Queued> queue_;
    Pose pose_{*this};
    // Set when playOnAwake starts a clip, and reset in the next Engine::Stage::Animation. A clip that is played before
    // then replaces the first one without a fade.
    bool hasJustAwoken_ = false;
};

}  // namespace engine
