// Counts up towards a total, such as a progress or a timeout.
#pragma once

#include "base/common.h"

namespace Framework {

class Counter {
public:
    static constexpr float INFINITE = std::numeric_limits<float>::infinity();

    explicit Counter(float total = INFINITE) { Redefine(total); }  // a negative total means INFINITE

    float Current() const { return current_; }
    float Total() const { return total_; }

    void Redefine(float total) {
        total_ = total < 0 ? INFINITE : total;
        current_ = 0;
    }
    void Reset() { current_ = 0; }
    void Zero() { Redefine(0); }
    void Infinity() { Redefine(INFINITE); }
    void Exceed() { current_ = total_; }

    // Stops at the total, and returns whether it is reached.
    bool Increase(float delta) {
        current_ = std::min(current_ + delta, total_);
        return IsExceed();
    }

    bool IsExceed() const { return current_ >= total_; }
    bool IsNotExceed() const { return current_ < total_; }
    bool IsZero() const { return total_ == 0; }
    bool IsInfinity() const { return total_ == INFINITE; }
    bool IsFinity() const { return total_ < INFINITE; }
    bool IsPositiveFinity() const { return total_ > 0 && IsFinity(); }

    // Here, a total of 0 or infinity counts as reached: nothing remains.
    float CurrentNormalized() const { return IsPositiveFinity() ? current_ / total_ : 1; }
    float Remain() const { return IsPositiveFinity() ? total_ - current_ : 0; }
    float RemainNormalized() const { return Remain() / (IsPositiveFinity() ? total_ : 1); }

private:
    float current_ = 0;
    float total_ = INFINITE;
};

}  // namespace Framework
