// Tells an outside service that the game was started, which finds out where the player heard of it.
#pragma once

#include "engine/engine.h"

class AttributionAgent {
public:
    using IsObject = void;
    static AttributionAgent& Instance() { return engine::Current().Service<AttributionAgent>(); }

    void Init() const;

    std::string appleAppID = APPLE_APP_ID;

    // The game's own, from its settings.
    static std::string DEVELOPER_KEY;
    static std::string APPLE_APP_ID;
};
