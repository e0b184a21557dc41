/*
 * Sends the clips of interface elements to the sound controller. A component's own clips play when
 * it is enabled or disabled, once it has started, while PlayAny picks one at random from the
 * entries for an action.
 */
#include "ui/audio.h"

#include "audio/audio_source_manager.h"
#include "base/format.h"
#include "engine/engine.h"

namespace XUI {

using namespace base;

static void Play(engine::AudioClip* clip) {
    if (clip) AudioSourceManager::Instance().UISoundController.UISoundPlay(clip);
}

bool XUIAudioData::PlaySound() const {
    Play(clip.Get());
    return IsValid();
}

void XUIAudio::OnEnable() {
    if (hasStarted_) Play(enableSoundClip.Get());
}

void XUIAudio::OnStart() {
    hasStarted_ = true;
    // The OnEnable before the start was silent, so its sound is made up for here.
    OnEnable();
}

void XUIAudio::OnDisable() {
    if (hasStarted_) Play(disableSoundClip.Get());
}

bool XUIAudio::CheckSound() const {
    return std::all_of(audioList.begin(), audioList.end(), [](auto& data) { return data.IsValid(); });
}

// Invalid finds nothing, not even entries that still have this default type. The pointers lead
// into `audioList` and hold until it changes.
std::vector<const XUIAudioData*> XUIAudio::For(XUIAudioType audioType) const {
    std::vector<const XUIAudioData*> found;
    for (auto& data : audioList)
        if (audioType != XUIAudioType::Invalid && data.type == audioType) found.push_back(&data);
    return found;
}

// Gives a random index below `count`, which must not be 0; both callers check for an empty list
// first.
static size_t Any(size_t count) {
    return size_t(engine::Current().GetRandom().Int(0, int(count)));
}

const XUIAudioData* XUIAudio::GetAudio(XUIAudioType audioType) const {
    const auto found = For(audioType);
    return found.empty() ? nullptr : found[Any(found.size())];
}

// Reports entries without a clip, of whatever type, counting from 1. They are dropped before the
// choice, so unlike GetAudio, this can't pick a silent entry.
void XUIAudio::PlayAny(XUIAudioType audioType) const {
    for (size_t i = 0; i < audioList.size(); ++i)
        if (!audioList[i].IsValid())
            log::Error(Format("XUIAudio GameObject Have Empty AudioClip That AudioData's Index is{0}", i + 1));
    auto found = For(audioType);
    std::erase_if(found, [](auto* data) { return !data->IsValid(); });
    if (found.empty()) return;
    found[Any(found.size())]->PlaySound();
}

DESCRIBE(XUIAudioType, "XUI.XUIAudioType") {
    VALUES(Invalid, ButtonClick, ToggleClick, DropChanged);
}

DESCRIBE(XUIAudioData, "XUI.XUIAudioData") {
    MEMBERS(Name, type, clip, PlaySound);
    PROPERTIES(IsValid);
}

DESCRIBE(XUIAudio, "XUI.XUIAudio") {
    type.base<engine::Component>();
    MEMBERS(isIgnore, enableSoundClip, disableSoundClip, audioList, CheckSound);
    type.method("GetAudio", [](const XUIAudio& self, XUIAudioType audioType) {
        const XUIAudioData* found = self.GetAudio(audioType);
        return found ? std::optional(*found) : std::nullopt;
    });
}

}  // namespace XUI
