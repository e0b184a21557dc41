// The sound hub: the player's volumes and mutes, and one controller each for music, interface, effect and world sounds.
// Cutscenes play their sounds themselves.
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

    // A change applies at once to what the controllers play, except world sounds. The setters clamp volumes to 0..1,
    // and the mutes are saved across starts.
    float BGMusicVolume() const { return bgMusicVolume_; }
    void SetBGMusicVolume(float volume);
    bool BGMusicMute() const { return bgMusicMute_; }
    void SetBGMusicMute(bool mute);
    // Mutes the music temporarily; calls are counted, so each `true` needs a `false` later. The player's own setting
    // stays as it is.
    void SilenceMusic(bool silent);
    bool IsMusicSilent() const { return bgMusicMute_ || musicSilences_ > 0; }
    float SFXVolume() const { return sfxVolume_; }
    void SetSFXVolume(float volume);
    bool SFXMute() const { return sfxMute_; }
    void SetSFXMute(bool mute);
    float SFXPitch() const { return sfxPitch_; }
    void SetSFXPitch(float pitch);  // battles set it back to 1
    base::Event<> BGMusicVolumeChanged, BGMusicMuteChanged, SFXVolumeChanged, SFXMuteChanged, SFXPitchChanged;

    // Take over the saved settings at startup, without raising the events.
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

// A component in the start scene, which passes the scene's audio sources to AudioSourceManager.
class MBAudioSourceCollector : public engine::Component {
public:
    base::Ref<engine::AudioSource> bgMusicKeynoteAudioSource, bgMusicMainThemeAudioSource, bgMusicMinorThemeAudioSource;
    base::Ref<engine::Transform> uiSoundAudioSourcesParent;

protected:
    void OnCreate() override;
};
