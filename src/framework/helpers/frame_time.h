// Frame time by the names that the game's documents give it.
#pragma once

#include "engine/time.h"

// Goes on whatever happens to the speed of the game.
struct RealTime {
    static double time() { return engine::Time::UnscaledNow(); }
    static float deltaTime() { return engine::Time::UnscaledDelta(); }
};

struct GameScaleTime {
    static constexpr float ScaleRate = 1;
};
