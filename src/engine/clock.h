// The frame clock that Time reads. Internal to the engine.
#pragma once

#include "engine/engine.h"

namespace engine {

struct Clock {
    explicit Clock(Engine& engine) : start(engine.GetHost().SteadySeconds()) {}

    double start;  // when the engine was made, on the host's clock
    double scale = 1;
    double delta = 0, unscaledDelta = 0;
    double now = 0, unscaledNow = 0;
    int64_t fixedSteps = 0;
    int frameCount = 0;

    void Step(double seconds) {
        unscaledDelta = seconds;
        delta = seconds * scale;
        unscaledNow += unscaledDelta;
        now += delta;
        ++frameCount;
    }

    // Runs the fixed-rate steps that are due by the end of this frame. After a long frame, only the last MOST of them
    // run.
    template <class Run>
    void RunFixedSteps(Run run) {
        constexpr double LENGTH = 0.02;
        constexpr int64_t MOST = 50;
        const double frameNow = now, frameDelta = delta;
        const int64_t due = int64_t((frameNow + 1e-6) / LENGTH);
        fixedSteps = std::max(fixedSteps, due - MOST);
        delta = LENGTH;
        while (fixedSteps < due) {
            now = double(++fixedSteps) * LENGTH;
            run();
        }
        now = frameNow;
        delta = frameDelta;
    }
};

}  // namespace engine
