// The language that the game speaks, as a number of engine::Language.
#pragma once

#include "config/json_wrapper.h"

class GameLanguageAgent {
public:
    // The player's choice; without one the distribution's; without that the device's.
    static int GetGameLanguageId();
    // Takes effect where the language is next read.
    static void SetGameLanguageId(int id);
    static int GetSystemLanguage();

    // The room that loads the distribution's configuration fills this in; nullptr until that is there.
    static std::function<const JsonWrapper*()> DistributionConfig;
};
