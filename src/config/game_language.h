// The game's language, as a value of engine::Language.
#pragma once

#include "config/json_wrapper.h"

class GameLanguageAgent {
public:
    // The player's choice, or else the language in the distributor's configuration, or else simplified Chinese if the
    // device uses it and English if not.
    static int GetGameLanguageId();
    // Loaded texts keep their language until they are loaded again.
    static void SetGameLanguageId(int id);
    static int GetSystemLanguage();

    // Returns the configuration that this build's distributor provides, or nullptr until it is loaded. Set at startup.
    static std::function<const JsonWrapper*()> DistributionConfig;
};
