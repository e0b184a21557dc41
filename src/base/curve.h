// A curve through keyframes, as animations and authored settings use it.
#pragma once

#include "base/common.h"

namespace base {

struct Keyframe {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // slopes before and after the key; an infinite one makes a step
    bool operator==(const Keyframe&) const = default;
};

// Interpolates smoothly from key to key and holds the end values outside them. Without keys it is 0 everywhere.
class Curve {
public:
    Curve() = default;
    Curve(std::vector<Keyframe> keys);
    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    static Curve Constant(float value);

    float Evaluate(float time) const;

    // Sorted by time.
    const std::vector<Keyframe>& Keys() const { return keys_; }
    void SetKeys(std::vector<Keyframe> keys);
    bool Empty() const { return keys_.empty(); }

    bool operator==(const Curve&) const = default;

private:
    std::vector<Keyframe> keys_;
};

}  // namespace base
