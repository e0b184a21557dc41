/*
 * Copies the hub's current values once, so a later change needs another call; null is ignored.
 */
#include "audio/short_sounds.h"

#include "audio/audio_source_manager.h"

void ApplyEffectSettings(engine::AudioSource* source) {
    if (!source) return;
    const auto& hub = AudioSourceManager::Instance();
    source->volume = hub.SFXVolume();
    source->mute = hub.SFXMute();
    source->pitch = hub.SFXPitch();
}
