// Benchmarks. Most results are ratios: our code is compared with a well-known reference, such as another library, that
// does the same work in the same run.
#pragma once

#include "base/common.h"

namespace bench {

// One measurement. `ours` and `reference` each do the work once, with data that was prepared before.
struct Measurement {
    std::function<void()> ours;
    std::function<void()> reference;
};

// Registers a measurement that must not exceed `allowed` times its reference:
//   static bench::Ratio decode("battle report, reading", 1.0, [] { return Measurement{...}; });
struct Ratio {
    Ratio(std::string name, double allowed, std::function<Measurement()> prepare);
};

// Registers a measurement that computes its own figure, for what a Ratio can't measure (memory, a share of a frame). It
// runs three times, and the median counts.
struct Figure {
    Figure(std::string name, double allowed, std::function<double()> measure);
};

// Seconds that one call takes: the fastest of a few runs that are long enough to time.
double Seconds(const std::function<void()>& work);

// Keeps the compiler from optimizing the value away.
template <class T>
void Keep(const T& value) {
    asm volatile("" : : "r,m"(value) : "memory");
}

}  // namespace bench
