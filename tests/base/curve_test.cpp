/*
 * Checks curves at, between and beyond their keys, and random numbers for repeatability and range.
 * A key holds its time, its value and the slopes at which the curve arrives and leaves. The random
 * tests use fixed seeds, so their statistical bounds give the same result in each run.
 */
#include "base/curve.h"

#include <gtest/gtest.h>

#include "base/random.h"

namespace base {
namespace {

constexpr float INFINITE = std::numeric_limits<float>::infinity();

TEST(Curve, RunsThroughItsKeys) {
    struct Case {
        Curve curve;
        float time, value;
    };
    // Rises from 0 to 4 in a time of 2, flat at both ends. At 0.5, a quarter of the way, 3t² - 2t³
    // is 0.15625, and 4 times that is 0.625. Times outside the keys give the nearest key's value,
    // and NAN gives the first. An infinite slope on either side holds the earlier value up to the
    // next key.
    Curve smooth({{0, 0, 0, 0}, {2, 4, 0, 0}});
    for (auto& [curve, time, value] :
         {Case{Curve(), 3, 0}, Case{Curve::Constant(7), 3, 7}, Case{smooth, -1, 0}, Case{smooth, 5, 4},
          Case{smooth, 0.5f, 0.625f}, Case{smooth, 1, 2}, Case{smooth, NAN, 0},
          // both keys have the value 0, but their slopes, 3 and -3, lift the curve between them
          Case{Curve({{0, 0, 0, 3}, {2, 0, -3, 0}}), 1, 1.5f},
          Case{Curve({{0, 1, 0, INFINITE}, {1, 5, 0, 0}}), 0.9f, 1},
          Case{Curve({{0, 1, 0, 0}, {1, 5, -INFINITE, 0}}), 0.9f, 1},
          Case{Curve({{0, 1, 0, INFINITE}, {1, 5, 0, 0}}), 1, 5},
          // keys out of order, and two at one time: a jump to the later one
          Case{Curve({{4, 9}, {2, 3}, {2, 5}, {0, 3}}), 2, 5}, Case{Curve({{4, 9}, {2, 3}, {2, 5}, {0, 3}}), 1, 3}})
        EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
}

TEST(Curve, LinearKeysGiveExactlyTheLine) {
    Curve line({{0, 0, 1, 1}, {1, 1, 1, 1}});
    // Compared exactly, without a tolerance: the summed steps are uneven numbers, and rounding in
    // the cubic must not show.
    for (float time = 0; time <= 1; time += 0.001f) ASSERT_EQ(line.Evaluate(time), time);
    EXPECT_EQ(Curve::Linear(0, 0, 1, 1), line);
}

TEST(Random, IsTheSameEverywhereForASeed) {
    Random random(42);
    // Pins the generator itself: another algorithm would change what existing seeds produce.
    EXPECT_EQ(random.Next(), 0xBDD73226u);
    Random first(7), second(8);
    second.Seed(7);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(first.Float(), second.Float());
}

TEST(Random, StaysInItsRangesAndFillsThem) {
    Random random(1);
    std::map<int, int> counts;
    // The upper end is left out, so the values are -2, -1, 0 and 1, with about 10000 draws each.
    for (int i = 0; i < 40000; ++i) ++counts[random.Int(-2, 2)];
    ASSERT_EQ(counts.size(), 4u);
    for (auto [value, count] : counts) EXPECT_NEAR(count, 10000, 500) << value;

    EXPECT_EQ(random.Int(5, 5), 5);
    EXPECT_EQ(random.Int(5, 2), 5);
    // The width of this range, 2³² - 1, doesn't fit into a signed 32-bit number.
    for (int i = 0; i < 1000; ++i) EXPECT_LT(random.Int(INT32_MIN, INT32_MAX), INT32_MAX);

    // The starting values lie outside what can be drawn, so the first draw replaces them.
    float least = 9, most = -9, farthest = 0;
    for (int i = 0; i < 10000; ++i) {
        float value = random.Float(-3, 5);
        least = std::min(least, value);
        most = std::max(most, value);
        farthest = std::max({farthest, glm::length(random.InsideUnitSphere()), glm::length(random.InsideUnitCircle())});
    }
    EXPECT_TRUE(least >= -3 && least < -2.9f && most <= 5 && most > 4.9f);
    EXPECT_TRUE(farthest <= 1.000001f && farthest > 0.99f);
}

}  // namespace
}  // namespace base
