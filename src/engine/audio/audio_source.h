// Components for the places where sounds come from and where they are heard.
#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_mixer.h"
#include "engine/listed.h"

namespace engine {

enum class AudioRolloffMode { Logarithmic, Linear };

// Plays one clip, and one-shots beside it. Sounds begin at the end of the frame, run on the unscaled time, and stop
// when the component stops running.
class AudioSource : public Listed<AudioSource> {
public:
    const Ref<AudioClip>& Clip() const { return main_.clip; }
    void SetClip(Ref<AudioClip> clip);  // a different clip stops the current one

    float volume = 1;  // from 0 to 1
    float pitch = 1;   // speed of playing; at 0 or below, the sound stands still
    bool mute = false;
    bool loop = false;
    bool playOnAwake = true;  // whenever the component begins to run
    int priority = 128;       // the lower, the more important
    Ref<AudioMixerGroup> outputAudioMixerGroup;

    float spatialBlend = 0;  // 0: the same everywhere; 1: fades with the distance and comes from the source's direction
    float minDistance = 1;   // full volume up to this distance
    float maxDistance = 500;
    AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;

    void Play();  // from Time() on; a clip that already plays begins anew
    void Pause();
    void UnPause();
    void Stop();
    void PlayOneShot(AudioClip& clip, float volumeScale = 1);
    bool IsPlaying() const { return state_ == State::Playing || !shots_.empty(); }
    float Time() const { return float(main_.time); }
    void SetTime(float seconds);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class SoundScene;

    enum class State { Stopped, Playing, Paused };
    struct Track {
        Ref<AudioClip> clip;
        double time = 0;
        float volume = 1;
        uint64_t number = 0;
        bool isNew = true;  // not heard yet: it begins at the end of the frame
    };
    bool Advance(Track& track, double seconds, bool loops) const;  // returns false when it has ended

    State state_ = State::Stopped;
    Track main_;
    std::vector<Track> shots_;
};

// The place where the player hears sounds: the listener that was enabled last or, without any, the main camera.
class AudioListener : public Listed<AudioListener> {};

}  // namespace engine
