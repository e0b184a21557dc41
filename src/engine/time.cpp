/*
 * Reads frame time from the current engine's Clock service, while RealNow and UtcTicks ask the
 * host at the moment of the call.
 */
#include "engine/time.h"

#include "engine/clock.h"

namespace engine::Time {
namespace {

Clock& TheClock() {
    return Current().Service<Clock>();
}

}  // namespace

float Delta() {
    return float(TheClock().delta);
}
float UnscaledDelta() {
    return float(TheClock().unscaledDelta);
}
double Now() {
    return TheClock().now;
}
double UnscaledNow() {
    return TheClock().unscaledNow;
}
double RealNow() {
    return Current().GetHost().SteadySeconds() - TheClock().start;
}
int FrameCount() {
    return TheClock().frameCount;
}

float Scale() {
    return float(TheClock().scale);
}
void SetScale(float scale) {
    // Negated so that NaN, for which every comparison is false, is refused too. 0 is allowed.
    if (!(scale >= 0)) throw std::invalid_argument("Time can't run at the scale " + std::to_string(scale));
    TheClock().scale = scale;
}

int64_t UtcTicks() {
    return Current().GetHost().UtcTicks();
}

bool HasCome(double due, double now) {
    // With `due` at 2, a `now` of 1.9999995 is enough.
    return now + 1e-6 >= due;
}

}  // namespace engine::Time
