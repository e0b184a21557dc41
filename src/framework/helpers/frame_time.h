// Frame time for the game's makers: what the engine's own (engine/time.h) is called there.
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
