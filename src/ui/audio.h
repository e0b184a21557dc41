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
    bool PlaySound() const;  // false without a sound
};

class XUIAudio : public engine::Component {
public:
    bool isIgnore = false;  // the scripts'
    base::Ref<engine::AudioClip> enableSoundClip, disableSoundClip;
    std::vector<XUIAudioData> audioList;

    bool CheckSound() const;  // whether all entries have their sound
    // Any of those for it, or none.
    const XUIAudioData* GetAudio(XUIAudioType audioType) const;
    void PlayAny(XUIAudioType audioType) const;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    std::vector<const XUIAudioData*> For(XUIAudioType audioType) const;

    bool hasStarted_ = false;  // a view is switched on and off while it is made, which nobody hears
};

}  // namespace XUI
