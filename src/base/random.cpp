/*
 * Draws whole numbers, fractions and points from one 64-bit state that moves on with each Next, so
 * results depend on the seed and on the order of the calls.
 */
#include "base/random.h"

namespace base {

// SplitMix64: even neighbouring seeds start unrelated sequences.
uint32_t Random::Next() {
    uint64_t mixed = state_ += 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return uint32_t((mixed ^ mixed >> 31) >> 32);
}

int Random::Int(int start, int end) {
    if (end <= start) return start;
    // Counted in 64 bits, since the distance between two ints can exceed an int.
    uint64_t size = uint64_t(int64_t(end) - start);
    return int(start + int64_t(Next() * size >> 32));
}

float Random::Float(float min, float max) {
    // Next() >> 8 is at most 16777215, so part reaches exactly 1.
    constexpr uint32_t STEPS = (1 << 24) - 1;
    double part = double(Next() >> 8) / STEPS;
    return float(min * (1 - part) + max * part);
}

Vector2 Random::InsideUnitCircle() {
    while (true) {
        float x = Float(-1, 1), y = Float(-1, 1);
        if (x * x + y * y <= 1) return {x, y};
    }
}

Vector3 Random::InsideUnitSphere() {
    while (true) {
        float x = Float(-1, 1), y = Float(-1, 1), z = Float(-1, 1);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

}  // namespace base
