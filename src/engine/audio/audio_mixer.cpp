/*
 * Builds a tree of volume groups from a mixer file and answers questions about it. The decoder
 * parses the JSON at once, and the function it returns creates the mixer and lets AddGroups
 * descend through the nested groups. Each group points up to its parent, which TotalVolume
 * follows, while the mixer's flat list serves the search by path.
 */
#include "engine/audio/audio_mixer.h"

#include "base/describe.h"
#include "engine/assets/asset_kind.h"

namespace engine {

using namespace base;

float AudioMixerGroup::TotalVolume() const {
    // Music at 0.5 below a Master at 0.8 gives 0.4.
    return parent_ ? volume * parent_->TotalVolume() : volume;
}

std::vector<Ref<AudioMixerGroup>> AudioMixer::FindMatchingGroups(std::string_view partOfPath) const {
    std::vector<Ref<AudioMixerGroup>> found;
    for (auto& group : groups)
        if (group && group->Path().find(partOfPath) != std::string::npos) found.push_back(group);
    return found;
}

namespace {

float VolumeOf(const Json& json) {
    const float volume = json.value("volume", 1.0f);
    // Written as a negation so that NaN is refused too; `volume < 0` would let it through.
    if (!(volume >= 0)) throw std::runtime_error("the volume of a group is below 0");
    return volume;
}

void AddGroups(AudioMixer& mixer, AudioMixerGroup& parent, const Json& json, DecodedAsset::Parts& parts) {
    if (!json.contains("groups")) return;
    for (const Json& each : json.at("groups")) {
        const std::string path = parent.Path() + "/" + each.at("name").get<std::string>();
        auto& group = Asset::Make<AudioMixerGroup>(path, VolumeOf(each), &parent);
        parts.push_back(&group);
        // Added before the recursion, which keeps parents ahead of their children.
        mixer.groups.emplace_back(&group);
        AddGroups(mixer, group, each, parts);
    }
}

const AssetKind MIXER(".mixer.json", [](std::string bytes, const std::string& name) {
    auto json = std::make_shared<const Json>(ParseJson(bytes, name));
    return DecodedAsset{[json](DecodedAsset::Parts& parts) -> Living& {
        auto& mixer = Asset::Make<AudioMixer>(json->value("name", "Master"), VolumeOf(*json));
        mixer.groups.emplace_back(&mixer);
        AddGroups(mixer, mixer, *json, parts);
        return mixer;
    }};
});

}  // namespace

DESCRIBE(AudioMixerGroup, "AudioMixerGroup") {
    type.base<Asset>();
    MEMBERS(volume);
    type.property("path", &AudioMixerGroup::Path);
}

DESCRIBE(AudioMixer, "AudioMixer") {
    type.base<AudioMixerGroup>();
    MEMBERS(FindMatchingGroups);
}

}  // namespace engine
