/*
 * Keeps track of which clip is at which second, how loud and from where. Calls on a source change
 * its tracks and state; at the end of the frame, SoundScene::Step advances the tracks, turns those
 * that are left into candidates, keeps the most important and hands the list to the device, if
 * there is one. The number of a track ties both sides together: a new number makes the device
 * start afresh, the same one lets it carry on.
 */
#include "engine/audio/audio_source.h"

#include "engine/audio/sound_list.h"
#include "engine/graphics/camera.h"
#include "engine/time.h"
#include "engine/transform.h"

namespace engine {

using namespace base;

// Advances all sounds in each frame, and lists those that are heard.
class SoundScene {
public:
    explicit SoundScene(Engine& engine) {
        engine.AddStep(Engine::Stage::EndOfFrame, [this] { Step(engine::Time::UnscaledDelta()); });
        engine.OnPaused.Add([this](bool paused) {
            if (device) device->SetPaused(paused);
        });
    }
    static SoundScene& Get() { return Current().Service<SoundScene>(); }

    // Counts from 1, so 0 stays free for tracks that were never played.
    uint64_t NextNumber() { return ++lastNumber_; }

    std::unique_ptr<SoundDevice> device;
    std::vector<HeardSound> heard;

private:
    struct Candidate {
        int priority;
        HeardSound sound;
    };

    void Step(double seconds) {
        candidates_.clear();
        // The list of sources doesn't change during the loop, because Collect creates and destroys nothing.
        for (AudioSource* source : AudioSource::All()) Collect(*source, seconds);
        // Lower priority values come first, and among equals the louder sound: 128 at 0.9 precedes
        // 128 at 0.4, but 0 at 0.1 precedes both.
        std::stable_sort(candidates_.begin(), candidates_.end(), [](const Candidate& a, const Candidate& b) {
            return std::tie(a.priority, b.sound.volume) < std::tie(b.priority, a.sound.volume);
        });
        if (candidates_.size() > Sound::MOST_SOUNDS)
            candidates_.erase(candidates_.begin() + Sound::MOST_SOUNDS, candidates_.end());
        heard.clear();
        for (Candidate& candidate : candidates_) heard.push_back(std::move(candidate.sound));
        if (device) device->Play(heard, seconds);
    }

    void Collect(AudioSource& source, double seconds) {
        if (source.state_ == AudioSource::State::Playing && !source.Advance(source.main_, seconds, source.loop)) {
            source.state_ = AudioSource::State::Stopped;
            source.main_.time = 0;
        }
        std::erase_if(source.shots_, [&](auto& shot) { return !source.Advance(shot, seconds, false); });
        if (!source.IsPlaying()) return;

        // Without ears, the world position itself is the offset, as if they were at the origin.
        Vector3 offset = source.GetTransform().Position();
        if (const Component* ears = Ears()) {
            const Transform& place = ears->GetTransform();
            offset = glm::inverse(place.Rotation()) * (offset - place.Position());
        }
        const float blend = std::clamp(source.spatialBlend, 0.0f, 1.0f);
        // With a blend of 0.5 and a nearness of 0.2, the factor is 0.6.
        const float near = base::Lerp(1.0f, Nearness(source, glm::length(offset)), blend);
        std::optional<Vector3> direction;
        // A source exactly at the ears counts as in front, since a zero offset can't be
        // normalized.
        if (blend > 0) direction = base::Lerp(FORWARD, SquaredLength(offset) > 0 ? Normalized(offset) : FORWARD, blend);

        float volume = source.mute ? 0 : std::clamp(source.volume, 0.0f, 1.0f) * near;
        if (source.outputAudioMixerGroup) volume *= source.outputAudioMixerGroup->TotalVolume();
        auto add = [&](const AudioSource::Track& track, bool loops) {
            candidates_.push_back(
                {source.priority,
                 {track.number, track.clip.Get(), track.time, volume * track.volume, source.pitch, loops, direction}});
        };
        // A paused clip is left out, while one-shots of the same source still go on.
        if (source.state_ == AudioSource::State::Playing) add(source.main_, source.loop);
        for (auto& shot : source.shots_) add(shot, false);
    }

    static const Component* Ears() {
        const auto& listeners = AudioListener::All();
        if (!listeners.empty()) return listeners.back();
        return Camera::Main();
    }

    // The factor for the volume at that distance.
    static float Nearness(const AudioSource& source, float distance) {
        const float start = std::max(source.minDistance, 0.0f), end = std::max(start, source.maxDistance);
        if (distance <= start) return 1;
        // With distances 1 and 500, a sound at 4 gets 0.25, and from 500 on it stays at 0.002.
        if (source.rolloffMode == AudioRolloffMode::Logarithmic) return end > 0 ? start / std::min(distance, end) : 1;
        // With 1 and 5, a sound at 3 gets 0.5. If both distances are equal, the first test gives 0
        // and the division by zero isn't reached.
        return distance >= end ? 0 : 1 - (distance - start) / (end - start);
    }

    std::vector<Candidate> candidates_;
    uint64_t lastNumber_ = 0;
};

void Sound::SetDevice(std::unique_ptr<SoundDevice> device) {
    SoundScene::Get().device = std::move(device);
}

const std::vector<HeardSound>& Sound::LastFrame() {
    return SoundScene::Get().heard;
}

void AudioSource::SetClip(Ref<AudioClip> clip) {
    if (clip == main_.clip) return;
    state_ = State::Stopped;
    main_ = {std::move(clip)};
}

void AudioSource::Play() {
    if (!main_.clip || !IsActiveAndEnabled()) return;
    // Only a clip that is playing goes back to 0; a paused or stopped one begins at its stored
    // time.
    if (state_ == State::Playing) main_.time = 0;
    state_ = State::Playing;
    // Makes the device begin a new voice at this time instead of adjusting the old one.
    main_.number = SoundScene::Get().NextNumber();
    main_.isNew = true;
}

void AudioSource::Pause() {
    if (state_ == State::Playing) state_ = State::Paused;
}

void AudioSource::UnPause() {
    if (state_ == State::Paused) Play();
}

void AudioSource::Stop() {
    state_ = State::Stopped;
    main_.time = 0;
    // One-shots end as well, unlike in SetClip.
    shots_.clear();
}

void AudioSource::PlayOneShot(AudioClip& clip, float volumeScale) {
    if (IsActiveAndEnabled())
        shots_.push_back({&clip, 0, std::clamp(volumeScale, 0.0f, 1.0f), SoundScene::Get().NextNumber()});
}

void AudioSource::SetTime(float seconds) {
    if (!main_.clip) return;
    main_.time = std::clamp(seconds, 0.0f, main_.clip->Length());
    main_.number = SoundScene::Get().NextNumber();
    main_.isNew = true;
}

bool AudioSource::Advance(Track& track, double seconds, bool loops) const {
    if (!track.clip) return false;
    // A new track is first heard at its exact starting time; time is added from the second step
    // on.
    if (!std::exchange(track.isNew, false)) track.time += seconds * std::max(pitch, 0.0f);
    const double length = track.clip->Length();
    if (track.time < length) return true;
    // A long frame may pass the end several times: 5.5 in a clip of 2 seconds becomes 1.5. The
    // check for the length keeps a looping empty clip away from the division; it ends instead.
    if (loops && length > 0) track.time = std::fmod(track.time, length);
    return loops && length > 0;
}

void AudioSource::OnEnable() {
    Listed::OnEnable();
    if (playOnAwake) Play();
}

void AudioSource::OnDisable() {
    Stop();
    Listed::OnDisable();
}

DESCRIBE(AudioRolloffMode, "AudioRolloffMode") {
    VALUES(Logarithmic, Linear);
}

DESCRIBE(AudioSource, "AudioSource") {
    using Source = AudioSource;
    type.base<Component>();
    type.stored("clip", &Source::Clip, &Source::SetClip);
    MEMBERS(volume, pitch, mute, loop, playOnAwake, priority, outputAudioMixerGroup, spatialBlend, minDistance,
            maxDistance, rolloffMode, Play, Pause, UnPause, Stop);
    type.method("PlayOneShot", &Source::PlayOneShot, 1.0f);
    type.property("isPlaying", &Source::IsPlaying).property("time", &Source::Time, &Source::SetTime);
}

DESCRIBE(AudioListener, "AudioListener") {
    type.base<Component>();
}

}  // namespace engine
