// Functions that the controllers of effect, interface and world sounds have in common.
#pragma once

#include "config/config_data_manager.h"
#include "config/tables/AudioConstConfig.h"

namespace engine {
class AudioSource;
}

// How many sounds may play at once. Configured values below 1 mean the default.
inline int SoundLimit(int configured) {
    constexpr int USUAL = 10;
    return configured < 1 ? USUAL : configured;
}

// Sets the source's volume, mute and pitch to AudioSourceManager's values for effect and interface sounds.
void ApplyEffectSettings(engine::AudioSource* source);
