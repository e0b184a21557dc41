// What is to be heard, frame by frame, as a list that a sound device plays and tests read.
#pragma once

#include "base/maths.h"
#include "engine/audio/audio_clip.h"

namespace engine {

struct HeardSound {
    uint64_t number;  // stays the same while it plays on, and is never used twice
    base::Ref<const AudioClip> clip;
    double time;  // in the clip, in seconds
    float volume;
    float pitch;
    bool loops;
    std::optional<base::Vector3> direction;  // from the listener: x right, y up, z in front; none for flat sounds
};

class SoundDevice {
public:
    virtual ~SoundDevice() = default;
    // So many seconds after the list before.
    virtual void Play(const std::vector<HeardSound>& sounds, double seconds) = 0;
    virtual void SetPaused(bool paused) = 0;
};

std::unique_ptr<SoundDevice> OpenSpeakers();  // fails when the machine has none
// Appends what is heard while frames pass: two channels by turns, from -1 to 1.
inline constexpr int RECORDING_FREQUENCY = 44100;
std::unique_ptr<SoundDevice> MakeSoundRecorder(std::vector<float>& samples);

namespace Sound {

// Without a device sounds take their time all the same, and nothing is heard.
void SetDevice(std::unique_ptr<SoundDevice> device);

// The most important ones first; what goes beyond this number takes its time unheard.
inline constexpr size_t MOST_SOUNDS = 32;
const std::vector<HeardSound>& LastFrame();

}  // namespace Sound

}  // namespace engine
