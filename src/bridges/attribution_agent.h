// Connects the game to an attribution service, which finds out how the player came to the game.
#pragma once

#include "engine/engine.h"

class AttributionAgent {
public:
    using IsObject = void;
    static AttributionAgent& Instance() { return engine::Current().Service<AttributionAgent>(); }

    void Init() const;

    // The game's ID in the app store and its key for the attribution service, both from the game's settings.
    std::string appleAppID;
    std::string developerKey;
};
