// Random numbers that are the same on every machine for the same seed.
#pragma once

#include "base/maths.h"

namespace base {

class Random {
public:
    explicit Random(uint64_t seed = 0) : state_(seed) {}
    void Seed(uint64_t seed) { state_ = seed; }

    uint32_t Next();
    // A number from start up to, but not including, end; an empty range gives its start.
    int Int(int start, int end);
    // Both ends included.
    float Float(float min = 0, float max = 1);
    Vector2 InsideUnitCircle();
    Vector3 InsideUnitSphere();

private:
    uint64_t state_;
};

}  // namespace base
