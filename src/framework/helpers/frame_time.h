// Other names for the engine's frame time (engine/time.h), and a time scale that is always 1.
#pragma once

#include "engine/time.h"

// Independent of the game's speed.
struct RealTime {
    static double time() { return engine::Time::UnscaledNow(); }
    static float deltaTime() { return engine::Time::UnscaledDelta(); }
};

struct GameScaleTime {
    static constexpr float ScaleRate = 1;
};
