// Attributes that consist of three parts: the value is basic * relative + absolute.
#pragma once

#include "base/common.h"

namespace Framework {

struct AttributeVariable {
    float Basic = 0;
    float Relative = 0;
    float Absolute = 0;
    bool Nonnegative = false;  // results below 0 count as 0

    float Value() const {
        float value = Basic * Relative + Absolute;
        return Nonnegative ? std::max(value, 0.0f) : value;
    }
    // These leave Nonnegative as it is.
    void Redefine(float basic, float relative, float absolute) {
        Basic = basic, Relative = relative, Absolute = absolute;
    }
    void CopyFrom(const AttributeVariable& other) { Redefine(other.Basic, other.Relative, other.Absolute); }
};

// A value that is limited by two attributes, a minimum and a maximum, which are never negative.
template <class Number>
class RangeAttributeVariable {
public:
    RangeAttributeVariable(Number min, Number max, Number value, float minRelative, float minAbsolute,
                           float maxRelative, float maxAbsolute) {
        Redefine(min, max, value, minRelative, minAbsolute, maxRelative, maxAbsolute);
    }
    void Redefine(Number min, Number max, Number value, float minRelative, float minAbsolute, float maxRelative,
                  float maxAbsolute) {
        MinBasic = float(min), MinRelative = minRelative, MinAbsolute = minAbsolute;
        MaxBasic = float(max), MaxRelative = maxRelative, MaxAbsolute = maxAbsolute;
        value_ = value;
    }
    void CopyFrom(const RangeAttributeVariable& other) { *this = other; }

    float MinBasic, MinRelative, MinAbsolute;
    float MaxBasic, MaxRelative, MaxAbsolute;

    float Min() const { return AttributeVariable{MinBasic, MinRelative, MinAbsolute, true}.Value(); }
    float Max() const { return AttributeVariable{MaxBasic, MaxRelative, MaxAbsolute, true}.Value(); }

    // Reading stores the limited value: a limit that widens later doesn't restore what was cut off. If the minimum is
    // above the maximum, the minimum wins.
    Number Value() const { return value_ = std::max(Limit(Min()), std::min(Limit(Max()), value_)); }
    void SetValue(Number value) { value_ = value; }

private:
    static Number Limit(float limit) {
        using Limits = std::numeric_limits<Number>;
        return limit >= float(Limits::max()) ? Limits::max() : Number(limit);
    }

    mutable Number value_;
};

using RangeAttributeVariable_float = RangeAttributeVariable<float>;
using RangeAttributeVariable_int = RangeAttributeVariable<int>;

}  // namespace Framework
