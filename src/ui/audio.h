// Sounds of the interface, by what the player does.
#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/component.h"

namespace XUI {

enum class XUIAudioType { Invalid, ButtonClick, ToggleClick, DropChanged };

struct XUIAudioData {
    std::string Name;
    XUIAudioType type = XUIAudioType::Invalid;
    base::Ref<engine::AudioClip> clip;
    bool IsValid() const { return bool(clip); }
};

class XUIAudio : public engine::Component {
public:
    std::vector<XUIAudioData> audioList;
    bool CheckSound() const;  // whether all entries have their sound
};

}  // namespace XUI
