/*
 * Plays named clips on one object and mixes them by weight. Play and CrossFade set one state
 * playing and fade the others out; a step in each frame then moves weights and times on, shows the
 * mixed pose and, once nothing plays, starts the next queued clip. States are made when first
 * asked for and are shared with callers, who may change speed, time or weight between frames.
 */
#include "engine/animation/animation.h"

#include "engine/engine.h"
#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

// States

void AnimationState::FadeTo(float weight, float seconds) {
    goal = weight;
    fadeSeconds = seconds;
    if (seconds <= 0) this->weight = weight;
    // A fade to 0 that takes time stops the state later, in Advance.
    if (weight == 0 && seconds <= 0) Stop();
}

void AnimationState::Stop() {
    phase = Phase::Stopped;
    weight = goal = fadeSeconds = time = 0;
}

// Returns true when the phase has just changed to Over.
bool AnimationState::Advance(float seconds) {
    if (fadeSeconds > 0) {
        const float step = std::min(seconds, fadeSeconds);
        // Taking a share of what is left gives a steady rate: from 0 to 1 in 0.3 s, steps of 0.1 s
        // add 1/3 of 1, then 1/2 of 2/3, then the rest.
        weight += (goal - weight) * step / fadeSeconds;
        fadeSeconds -= step;
        // Sets the exact goal, since rounding could leave a tiny weight and the test for 0 below
        // would miss it.
        if (fadeSeconds <= 0) weight = goal;
        if (weight == 0 && goal == 0) {
            Stop();
            return false;
        }
    }
    // Comes after the fade, so that clips that are over or have speed 0 still fade.
    if (phase != Phase::Playing || speed == 0) return false;
    time += seconds * speed;
    const float length = Length();
    const bool isPast = speed > 0 ? time >= length : time <= 0;
    if (!isPast) return false;
    if (wrapMode == AnimationWrap::Loop) {
        // Works in both directions: with a length of 2, a time of 2.5 becomes 0.5 and -0.5 becomes
        // 1.5.
        time = length > 0 ? time - std::floor(time / length) * length : 0;
        return false;
    }
    time = std::clamp(time, 0.0f, length);
    // The phase stays Playing, so a clip that is clamped holds back the queue until it is stopped
    // or faded out.
    if (wrapMode == AnimationWrap::ClampForever) return false;
    phase = Phase::Over;
    return true;
}

// Advances all Animation components once in each frame.

class AnimationPlayers {
public:
    explicit AnimationPlayers(Engine& engine) {
        engine.AddStep(Engine::Stage::Animation, [] {
            // The list doesn't change during the loop, because playing clips creates and destroys nothing.
            for (Animation* animation : Animation::All()) animation->Advance(Time::Delta());
        });
    }
};

void Animation::OnEnable() {
    // Asking for the service registers the step that calls Advance; without it no clip would move.
    Current().Service<AnimationPlayers>();
    Listed::OnEnable();
    if (playOnAwake && !IsPlaying()) hasJustAwoken_ = Play();
}

// Clips

void Animation::AddClip(Ref<AnimationClip> clip, const std::string& name) {
    std::erase_if(clips_, [&](auto& each) { return each.name == name; });
    // The state refers to the old clip, so it has to go too. A caller may still hold it, but it is
    // no longer advanced or shown.
    std::erase_if(states_, [&](auto& each) { return each->name == name; });
    clips_.push_back({name, std::move(clip)});
}

void Animation::SetClips(std::vector<NamedClip> clips) {
    clips_ = std::move(clips);
    states_.clear();
}

bool Animation::HasClip(std::string_view name) const {
    return std::any_of(clips_.begin(), clips_.end(), [&](auto& each) { return each.name == name; });
}

std::vector<std::string> Animation::ClipNames() const {
    std::vector<std::string> names;
    for (auto& each : clips_) names.push_back(each.name);
    return names;
}

std::shared_ptr<AnimationState> Animation::State(std::string_view name) {
    for (auto& state : states_)
        if (state->name == name) return state;
    for (auto& [clipName, clip] : clips_) {
        if (clipName != name || !clip) continue;
        auto state = states_.emplace_back(std::make_shared<AnimationState>());
        state->name = clipName;
        state->clip = clip;
        // Copied once: a later change to the clip's own wrap doesn't reach a state that exists.
        state->wrapMode = clip->wrap;
        return state;
    }
    return nullptr;
}

// Playing

bool Animation::Play(std::string_view name) {
    // States are found by name, so the default clip is first looked up among the named ones.
    if (name.empty() && clip)
        for (auto& each : clips_)
            if (each.clip == clip) return CrossFade(each.name, 0);
    return CrossFade(name, 0);
}

bool Animation::CrossFade(std::string_view name, float seconds) {
    auto wanted = State(name);
    if (!wanted) return false;
    queue_.clear();
    // Stopping the clip that began on awaking brings all weights to 0, so the wanted one counts as
    // the first below and starts without a fade.
    if (std::exchange(hasJustAwoken_, false)) Stop();
    // The first clip has nothing to fade from. Its pose is applied at once, since the object may be drawn before the
    // next animation stage.
    const bool isFirst = std::all_of(states_.begin(), states_.end(), [](auto& each) { return each->weight == 0; });
    // Only a clip that is over starts again from 0. One that still plays, or is fading out, goes
    // on from its current time.
    if (wanted->phase == AnimationState::Phase::Over) wanted->time = 0;
    wanted->phase = AnimationState::Phase::Playing;
    wanted->FadeTo(1, isFirst ? 0 : seconds);
    for (auto& state : states_)
        if (state != wanted && state->phase != AnimationState::Phase::Stopped) state->FadeTo(0, seconds);
    if (isFirst && IsActiveAndEnabled()) Sample();
    return true;
}

bool Animation::CrossFadeQueued(std::string_view name, float seconds) {
    // With nothing to wait for, or only the clip that began on awaking, the wanted one starts now.
    if (!IsPlaying() || hasJustAwoken_) return CrossFade(name, seconds);
    if (!HasClip(name)) return false;
    queue_.push_back({std::string(name), seconds});
    return true;
}

void Animation::Stop() {
    queue_.clear();
    for (auto& state : states_) state->Stop();
}

void Animation::Stop(std::string_view name) {
    for (auto& state : states_)
        if (state->name == name) state->Stop();
}

// A clip that is fading out still counts until its weight reaches 0 and it is stopped.
bool Animation::IsPlaying() const {
    return std::any_of(states_.begin(), states_.end(),
                       [](auto& each) { return each->phase == AnimationState::Phase::Playing; });
}

bool Animation::IsPlaying(std::string_view name) const {
    return std::any_of(states_.begin(), states_.end(),
                       [&](auto& each) { return each->name == name && each->phase == AnimationState::Phase::Playing; });
}

// Each frame

void Animation::Advance(float seconds) {
    hasJustAwoken_ = false;
    for (auto& state : states_) state->Advance(seconds);
    // Shown before the states are stopped below, because a stopped state has weight 0 and would
    // add nothing to the last pose.
    Sample();
    if (IsPlaying()) return;
    if (!queue_.empty()) {
        // CrossFade clears queue_, so the queue is moved out first and the rest put back: of a, b
        // and c, a starts and b and c wait.
        auto queue = std::exchange(queue_, {});
        CrossFade(queue[0].name, queue[0].seconds);
        queue_.assign(queue.begin() + 1, queue.end());
        return;
    }
    // All clips are over. Their last pose stays, since nothing changes it any more.
    for (auto& state : states_) state->Stop();
}

void Animation::Sample() {
    for (auto& state : states_)
        if (state->weight > 0 && state->clip) pose_.Add(*state->clip, state->joints, state->time, state->weight);
    pose_.Show();
}

DESCRIBE(AnimationState, "AnimationState") {
    MEMBERS(name, clip, wrapMode, speed, time, weight);
    type.property("length", &AnimationState::Length);
}

DESCRIBE(Animation::NamedClip, "Animation.NamedClip") {
    MEMBERS(name, clip);
}

DESCRIBE(Animation, "Animation") {
    type.base<Component>();
    type.field("playAutomatically", &Animation::playOnAwake);
    MEMBERS(clip);
    // Loading goes through SetClips, which also drops the states made for earlier clips.
    type.stored("clips", &Animation::Clips, &Animation::SetClips);
    MEMBERS(AddClip, State, HasClip);
    type.property("isPlaying", [](const Animation& self) { return self.IsPlaying(); });
    type.method("GetClipNames", &Animation::ClipNames);
    // A pointer to a method doesn't carry its default arguments, so they are given again here and
    // should match the header.
    type.method("Play", &Animation::Play, "");
    type.method("CrossFade", &Animation::CrossFade, 0.3f);
    type.method("CrossFadeQueued", &Animation::CrossFadeQueued, 0.3f);
    type.method("Stop", [](Animation& self) { self.Stop(); });
    type.method("IsPlaying", [](const Animation& self, const std::string& name) { return self.IsPlaying(name); });
}

}  // namespace engine
