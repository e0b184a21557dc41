// The sounds that are heard in a frame, as a list that a sound device plays and tests read.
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
    std::optional<base::Vector3> direction;  // from the listener: x right, y up, z in front; none: not positional
};

class SoundDevice {
public:
    virtual ~SoundDevice() = default;
    // `seconds`: the time since the previous list.
    virtual void Play(const std::vector<HeardSound>& sounds, double seconds) = 0;
    virtual void SetPaused(bool paused) = 0;
};

std::unique_ptr<SoundDevice> OpenSpeakers();  // fails when the machine has none
// Makes a device that appends what is heard in each frame to `samples`, as interleaved stereo from -1 to 1.
inline constexpr int RECORDING_FREQUENCY = 44100;
std::unique_ptr<SoundDevice> MakeSoundRecorder(std::vector<float>& samples);

namespace Sound {

// Without a device nothing is heard, but sounds still advance and end.
void SetDevice(std::unique_ptr<SoundDevice> device);

// What was heard in the last frame, the most important sounds first. Those beyond this limit go on, but aren't heard.
inline constexpr size_t MOST_SOUNDS = 32;
const std::vector<HeardSound>& LastFrame();

}  // namespace Sound

}  // namespace engine
