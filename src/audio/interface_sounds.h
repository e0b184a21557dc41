// Clicks and other sounds of the interface, on a few sources that are used again and again.
#pragma once

#include "audio/music_controller.h"
#include "engine/audio/audio_source.h"
#include "engine/scene_object.h"

class UISoundPlayer {
public:
    explicit UISoundPlayer(engine::AudioSource& source) : audioSource_(&source) {}

    int Serial = 0;  // of its last sound

    void Play(engine::AudioClip* clip);
    void Stop();
    bool Reset();  // lets go of a clip that has ended; whether it can play the next one
    bool IsPlaying() const { return audioSource_ && audioSource_->IsPlaying(); }
    void ApplySettings();
    void Destroy();  // with the source's scene object
    bool IsDestroyed() const { return !audioSource_; }
    friend std::string ToText(const UISoundPlayer& player);

private:
    base::Ref<engine::AudioSource> audioSource_;
};

class UISoundController final : public IMusicController {
public:
    using IsObject = void;

    void UISoundPlay(engine::AudioClip* clip);
    // An idle one; a new one while there are few; at last the one whose sound is the oldest.
    UISoundPlayer& GetUISoundPlayer();
    void SetUISoundAudioSourceParent(engine::Transform* parent) { soundParent_ = parent; }

    void ApplySettings();
    void Fini() override;
    void Tick() override;

private:
    int lastSerial_ = 0;
    base::Ref<engine::Transform> soundParent_;
    std::vector<std::unique_ptr<UISoundPlayer>> uiSoundPlayerList_;
};

// Lists the sounds for what an interface does.
struct UISoundData {
    std::string UIBehaviourType;
    base::Ref<engine::AudioClip> UISoundClip;
};
class MBUISoundRule : public engine::Component {
public:
    std::vector<UISoundData> UISoundRules;
};
