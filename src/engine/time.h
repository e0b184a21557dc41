// Frame time. Scaled values advance by the unscaled step times the scale.
#pragma once

#include "base/common.h"

namespace engine::Time {

float Delta();
float UnscaledDelta();
double Now();          // scaled seconds since the start
double UnscaledNow();  // unscaled seconds since the start
double RealNow();      // the host's clock since the start, also inside a frame
int FrameCount();

float Scale();
void SetScale(float scale);  // not below 0

// During a fixed-rate step, Now and Delta are the step's.
inline constexpr float FIXED_DELTA = 0.02f;

int64_t UtcTicks();

// Whether `now` has reached a moment that was computed in other steps: rounding must not cost a frame.
bool HasCome(double due, double now = Now());

}  // namespace engine::Time
