// Mixer groups. Sounds play through a group, whose volume applies to all of them.
#pragma once

#include "engine/graphics/asset.h"

namespace engine {

class AudioMixerGroup : public Asset {
public:
    AudioMixerGroup(std::string path, float volume, base::Ref<AudioMixerGroup> parent = nullptr)
        : volume(volume), path_(std::move(path)), parent_(std::move(parent)) {}

    float volume;
    const std::string& Path() const { return path_; }  // "Master/Music"
    float TotalVolume() const;                         // multiplied by the volumes of the groups above it

private:
    std::string path_;
    base::Ref<AudioMixerGroup> parent_;
};

// A mixer is itself the topmost of its groups. It is written as a file NAME.mixer.json:
// {"name": "Master", "volume": 1, "groups": [{"name": "Music", "volume": 0.5, "groups": []}]}
class AudioMixer : public AudioMixerGroup {
public:
    using AudioMixerGroup::AudioMixerGroup;

    std::vector<base::Ref<AudioMixerGroup>> groups;  // all groups, parents first, beginning with the mixer itself
    std::vector<base::Ref<AudioMixerGroup>> FindMatchingGroups(std::string_view partOfPath) const;
};

}  // namespace engine
