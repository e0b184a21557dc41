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
void SetScale(float scale);

float FixedDelta();  // the length of a fixed-rate step, 0.02 s

int64_t UtcTicks();

}  // namespace engine::Time
