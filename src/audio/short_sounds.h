// What the controllers of short sounds share.
#pragma once

#include "config/config_data_manager.h"
#include "config/tables/AudioConstConfig.h"

namespace engine {
class AudioSource;
}

// How many sounds play at once, as the tables say it.
inline int SoundLimit(int configured) {
    constexpr int USUAL = 10;
    return configured < 1 ? USUAL : configured;
}

// The player's volume, mute and pitch of effect and interface sounds.
void ApplyEffectSettings(engine::AudioSource* source);
