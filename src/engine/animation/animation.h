// Plays clips on its object and what stands below it.
//
//   animation.Play("idle");
//   animation.CrossFade("attack", 0.2f);
//   animation.CrossFadeQueued("idle", 0.2f);  // once the attack is over
#pragma once

#include "engine/animation/pose.h"
#include "engine/listed.h"

namespace engine {

// How a clip plays. The time may be written, also while the speed is 0.
struct AnimationState {
    std::string name;
    Ref<AnimationClip> clip;
    AnimationWrap wrapMode = AnimationWrap::Once;
    float speed = 1;
    float time = 0;    // in seconds
    float weight = 0;  // how much it counts among those that play

    float Length() const { return clip ? clip->Length() : 0; }
    using IsObject = void;

private:
    friend class Animation;
    enum class Phase { Stopped, Playing, Over };  // over: its last pose still counts while another fades in
    Phase phase = Phase::Stopped;
    float goal = 0;         // of the weight
    float fadeSeconds = 0;  // that are left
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
    Ref<AnimationClip> clip;  // plays when no name is given

    void AddClip(Ref<AnimationClip> clip, const std::string& name);  // in place of one of that name
    const std::vector<NamedClip>& Clips() const { return clips_; }
    void SetClips(std::vector<NamedClip> clips);
    bool HasClip(std::string_view name) const;
    std::vector<std::string> ClipNames() const;
    std::shared_ptr<AnimationState> State(std::string_view name);  // nullptr when there is none

    // An unknown name changes nothing, and false says so. A clip that plays already goes on where it is.
    bool Play(std::string_view name = "");
    bool CrossFade(std::string_view name, float seconds = 0.3f);
    bool CrossFadeQueued(std::string_view name, float seconds = 0.3f);  // when those that play are over
    void Stop();
    void Stop(std::string_view name);

    // A clip that doesn't loop stops playing at its end.
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    // Shows what the clips say at this moment.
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
    bool hasJustAwoken_ = false;  // it plays by itself, and gives way to whoever wishes for another clip
};

}  // namespace engine
