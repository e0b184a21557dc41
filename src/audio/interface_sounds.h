// Clicks and other sounds of the interface, played on a small pool of audio sources.
#pragma once

#include "audio/music_controller.h"
#include "engine/audio/audio_source.h"
#include "engine/scene_object.h"

class UISoundPlayer {
public:
    explicit UISoundPlayer(engine::AudioSource& source) : audioSource_(&source) {}

    int Serial = 0;  // of the last sound that it played; later sounds have higher numbers

    void Play(engine::AudioClip* clip);
    void Stop();
    bool Reset();  // clears a clip that has ended; returns whether the player is free
    bool IsPlaying() const { return audioSource_ && audioSource_->IsPlaying(); }
    void ApplySettings();
    void Destroy();  // destroys the source's scene object, too
    bool IsDestroyed() const { return !audioSource_; }
    friend std::string ToText(const UISoundPlayer& player);

private:
    base::Ref<engine::AudioSource> audioSource_;
};

class UISoundController final : public IMusicController {
public:
    using IsObject = void;

    void UISoundPlay(engine::AudioClip* clip);
    // Returns an idle player; else a new one, up to the limit; else the one with the oldest sound.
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

// Assigns a clip to a kind of UI action.
struct UISoundData {
    std::string UIBehaviourType;
    base::Ref<engine::AudioClip> UISoundClip;
};
class MBUISoundRule : public engine::Component {
public:
    std::vector<UISoundData> UISoundRules;
};
