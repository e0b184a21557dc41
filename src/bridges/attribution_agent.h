// Tells an outside service that the game was started, which finds out where the player heard of it.
#pragma once

#include "engine/engine.h"

class AttributionAgent {
public:
    using IsObject = void;
    static AttributionAgent& Instance() { return engine::Current().Service<AttributionAgent>(); }

    void Init() const;

    // The game's own, from its settings.
    std::string appleAppID;
    std::string developerKey;
};
