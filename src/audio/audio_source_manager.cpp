/*
 * Holds the music and effect settings and pushes their changes to the sound controllers. A setter
 * stores the new value, then raises its event, and the controllers subscribed to it run
 * ApplySettings. Init, Tick and Fini pass through to the controllers in list order. The scene's
 * collector supplies the audio sources separately, when it is created.
 */
#include "audio/audio_source_manager.h"

#include "audio/setting_game_manager.h"
#include "base/describe.h"

// Subscribing here rather than in Init keeps one subscription per handler even if the module is
// inited again after Fini.
AudioSourceManager::AudioSourceManager() {
    for (auto* changed : {&BGMusicVolumeChanged, &BGMusicMuteChanged})
        changed->Add({&BackgroundMusicController, &::BackgroundMusicController::ApplySettings});
    for (auto* changed : {&SFXVolumeChanged, &SFXMuteChanged, &SFXPitchChanged}) {
        changed->Add({&UISoundController, &::UISoundController::ApplySettings});
        changed->Add({&SFXSoundController, &::SFXSoundController::ApplySettings});
    }
}

void AudioSourceManager::Init() {
    // Assigned, not appended, so another Init can't list a controller twice.
    controllerList_ = {&BackgroundMusicController, &UISoundController, &SFXSoundController, &WorldSoundController};
    for (IMusicController* controller : controllerList_) controller->Init();
}

void AudioSourceManager::Fini() {
    for (IMusicController* controller : controllerList_) controller->Fini();
}

void AudioSourceManager::Tick() {
    for (IMusicController* controller : controllerList_) controller->Tick();
}

void AudioSourceManager::SetBGMusicVolume(float volume) {
    if (volume == bgMusicVolume_) return;
    // The value must be stored before the event, because the music players read it back through
    // BGMusicVolume().
    bgMusicVolume_ = base::Clamp01(volume);
    BGMusicVolumeChanged();
}

void AudioSourceManager::SetBGMusicMute(bool mute) {
    if (mute == bgMusicMute_) return;
    bgMusicMute_ = mute;
    SettingGameManager::Instance().SetBGMusicMute(mute);
    BGMusicMuteChanged();
}

void AudioSourceManager::SilenceMusic(bool silent) {
    // Two overlapping silences bring the count to 2; ending one leaves 1, and the music stays mute
    // until the other ends too. No event is raised, since the player's setting hasn't changed.
    musicSilences_ += silent ? 1 : -1;
    BackgroundMusicController.ApplySettings();
}

void AudioSourceManager::SetSFXVolume(float volume) {
    if (volume == sfxVolume_) return;
    sfxVolume_ = base::Clamp01(volume);
    SFXVolumeChanged();
}

void AudioSourceManager::SetSFXMute(bool mute) {
    if (mute == sfxMute_) return;
    sfxMute_ = mute;
    SettingGameManager::Instance().SetSFXMute(mute);
    SFXMuteChanged();
}

void AudioSourceManager::SetSFXPitch(float pitch) {
    if (pitch == sfxPitch_) return;
    sfxPitch_ = pitch;
    SFXPitchChanged();
}

void MBAudioSourceCollector::OnCreate() {
    auto& hub = AudioSourceManager::Instance();
    hub.BackgroundMusicController.SetBackgroundMusicAudioSource(bgMusicKeynoteAudioSource, bgMusicMainThemeAudioSource,
                                                                bgMusicMinorThemeAudioSource);
    hub.UISoundController.SetUISoundAudioSourceParent(uiSoundAudioSourcesParent.Get());
}

DESCRIBE(AudioSourceManager, "AudioSourceManager") {
    using Hub = AudioSourceManager;
    MEMBERS(BackgroundMusicController, UISoundController, SFXSoundController, WorldSoundController,
            BGMusicVolumeChanged, BGMusicMuteChanged, SFXVolumeChanged, SFXMuteChanged, SFXPitchChanged, Init, Fini,
            Tick);
    PROPERTIES(Instance);
    // These properties go through the setters, so an assignment by reflection raises the events
    // just as a call from C++ does.
    type.property("BGMusicVolume", &Hub::BGMusicVolume, &Hub::SetBGMusicVolume);
    type.property("BGMusicMute", &Hub::BGMusicMute, &Hub::SetBGMusicMute);
    type.property("SFXVolume", &Hub::SFXVolume, &Hub::SetSFXVolume);
    type.property("SFXMute", &Hub::SFXMute, &Hub::SetSFXMute);
    type.property("SFXPitch", &Hub::SFXPitch, &Hub::SetSFXPitch);
    type.property("uiSoundAudioMixerGroup", [](Hub& hub) { return hub.uiSoundAudioMixerGroup; });
}

DESCRIBE(MBAudioSourceCollector, "MBAudioSourceCollector") {
    type.base<engine::Component>();
    MEMBERS(bgMusicKeynoteAudioSource, bgMusicMainThemeAudioSource, bgMusicMinorThemeAudioSource,
            uiSoundAudioSourcesParent);
}
