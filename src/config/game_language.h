// The game's language, as a value of engine::Language.
#pragma once

#include "config/json_wrapper.h"

class GameLanguageAgent {
public:
    // The player's choice; without one the distribution's; without that the device's.
    static int GetGameLanguageId();
    // Loaded texts keep their language until the game starts again.
    static void SetGameLanguageId(int id);
    static int GetSystemLanguage();

    // Returns the distribution's configuration, or nullptr until it is loaded. Set by the library that loads it.
    static std::function<const JsonWrapper*()> DistributionConfig;
};
