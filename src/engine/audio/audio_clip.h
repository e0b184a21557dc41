// Recorded sounds.
#pragma once

#include "engine/graphics/asset.h"

namespace engine {

// Holds a whole sound unpacked in memory. The constructor refuses anything but one or two channels
// and a frequency of at least 1, so Length can divide by both.
class AudioClip : public Asset {
public:
    AudioClip(std::vector<int16_t> samples, int channels, int frequency);

    const std::vector<int16_t>& Samples() const { return samples_; }  // interleaved channels
    int Channels() const { return channels_; }
    int Frequency() const { return frequency_; }
    float Length() const;  // in seconds

private:
    std::vector<int16_t> samples_;
    int channels_;
    int frequency_;
};

}  // namespace engine
