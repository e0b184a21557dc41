// Sounds that the user interface plays when the player uses a control, and when something is shown or hidden.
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
    bool PlaySound() const;  // false if there is no clip
};

class XUIAudio : public engine::Component {
public:
    bool isIgnore = false;  // used by scripts only
    base::Ref<engine::AudioClip> enableSoundClip, disableSoundClip;
    std::vector<XUIAudioData> audioList;

    bool CheckSound() const;  // whether all entries have a clip
    // A random entry for the action, or null.
    const XUIAudioData* GetAudio(XUIAudioType audioType) const;
    void PlayAny(XUIAudioType audioType) const;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    std::vector<const XUIAudioData*> For(XUIAudioType audioType) const;

    bool hasStarted_ = false;  // creating a view activates and deactivates it once, which must be silent
};

}  // namespace XUI
