// Frame time. Each frame adds its length to the unscaled time, and its length times the scale to the scaled time.
#pragma once

#include "base/common.h"

namespace engine::Time {

float Delta();
float UnscaledDelta();
double Now();          // scaled seconds since the start
double UnscaledNow();  // unscaled seconds since the start
double RealNow();      // seconds since the start on the host's clock, which also runs during a frame
int FrameCount();

float Scale();
void SetScale(float scale);  // not below 0

// Seconds of a fixed-rate step. During such a step, Now and Delta are those of the step.
inline constexpr float FIXED_DELTA = 0.02f;

int64_t UtcTicks();

// Whether `now` has reached `due`, give or take a microsecond: rounding errors must not delay anything by a frame.
bool HasCome(double due, double now = Now());

}  // namespace engine::Time
