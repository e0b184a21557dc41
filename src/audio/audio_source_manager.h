// The hub of all sounds: what the player has set, and a controller for each of the four kinds.
#pragma once

#include "audio/background_music.h"
#include "audio/effect_sounds.h"
#include "audio/interface_sounds.h"
#include "audio/world_sounds.h"
#include "framework/module.h"

class AudioSourceManager final : public Framework::IModule {
public:
    using IsObject = void;
    AudioSourceManager();
    static AudioSourceManager& Instance() { return engine::Current().Service<AudioSourceManager>(); }

    ::BackgroundMusicController BackgroundMusicController;
    ::UISoundController UISoundController;
    ::SFXSoundController SFXSoundController;
    ::WorldSoundController WorldSoundController;

    // Setting another value than the current one tells the sounds that play. Volumes are kept from 0 to 1, and the
    // mutes are remembered across starts.
    float BGMusicVolume() const { return bgMusicVolume_; }
    void SetBGMusicVolume(float volume);
    bool BGMusicMute() const { return bgMusicMute_; }
    void SetBGMusicMute(bool mute);
    // Whoever wants quiet for a while says so, and takes it back. What the player has set stays as it is.
    void SilenceMusic(bool silent);
    bool IsMusicSilent() const { return bgMusicMute_ || musicSilences_ > 0; }
    float SFXVolume() const { return sfxVolume_; }
    void SetSFXVolume(float volume);
    bool SFXMute() const { return sfxMute_; }
    void SetSFXMute(bool mute);
    float SFXPitch() const { return sfxPitch_; }
    void SetSFXPitch(float pitch);  // follows the speed of a battle
    base::Event<> BGMusicVolumeChanged, BGMusicMuteChanged, SFXVolumeChanged, SFXMuteChanged, SFXPitchChanged;

    // What was saved, at the start: nobody is told.
    void InitBGMusicVolume(int volume) { bgMusicVolume_ = float(volume); }
    void InitBGMusicMute(bool mute) { bgMusicMute_ = mute; }
    void InitSFXVolume(int volume) { sfxVolume_ = float(volume); }
    void InitSFXMute(bool mute) { sfxMute_ = mute; }

    base::Ref<engine::AudioMixerGroup> uiSoundAudioMixerGroup;

    void Init() override;
    void Fini() override;
    void Tick() override;

private:
    std::vector<IMusicController*> controllerList_;
    float bgMusicVolume_ = 1;
    bool bgMusicMute_ = false;
    int musicSilences_ = 0;
    float sfxVolume_ = 1;
    bool sfxMute_ = false;
    float sfxPitch_ = 1;
};

// Stands in the start scene and hands over the sources that were made ready there.
class MBAudioSourceCollector : public engine::Component {
public:
    base::Ref<engine::AudioSource> bgMusicKeynoteAudioSource, bgMusicMainThemeAudioSource, bgMusicMinorThemeAudioSource;
    base::Ref<engine::Transform> uiSoundAudioSourcesParent;

protected:
    void OnCreate() override;
};
