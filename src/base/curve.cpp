#include "base/curve.h"

namespace base {

Curve::Curve(std::vector<Keyframe> keys) {
    SetKeys(std::move(keys));
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    if (startTime == endTime) return Constant(endValue);
    float slope = (endValue - startValue) / (endTime - startTime);
    return Curve({{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}});
}

Curve Curve::Constant(float value) {
    return Curve({{0, value, 0, 0}});
}

float Curve::Evaluate(float time) const {
    if (keys_.empty()) return 0;
    if (!(time > keys_.front().time)) return keys_.front().value;
    if (time >= keys_.back().time) return keys_.back().value;

    auto next =
        std::upper_bound(keys_.begin(), keys_.end(), time, [](float t, const Keyframe& key) { return t < key.time; });
    const Keyframe &left = next[-1], &right = *next;
    if (std::isinf(left.outTangent) || std::isinf(right.inTangent)) return left.value;

    // A cubic Hermite curve, written as the straight line between the keys plus a bend. The bend is 0 if both tangents
    // have the slope of the line.
    float length = right.time - left.time, rise = right.value - left.value;
    float t = (time - left.time) / length;
    float bend = (left.outTangent * length - rise) * (1 - t) - (right.inTangent * length - rise) * t;
    return left.value + rise * t + bend * t * (1 - t);
}

void Curve::SetKeys(std::vector<Keyframe> keys) {
    keys_ = std::move(keys);
    std::stable_sort(keys_.begin(), keys_.end(), [](auto& a, auto& b) { return a.time < b.time; });
}

}  // namespace base
