/*
 * Checks the small value types with numbers that can be followed by hand: counters, attributes
 * with a factor and an offset, attributes held between two limits, and the object pool. The cases
 * sit at the edges, such as an empty or negative total, limits that cross and a full pool.
 */
#include <gtest/gtest.h>

#include "framework/attribute_variable.h"
#include "framework/counter.h"
#include "framework/pool.h"

namespace Framework {
namespace {

TEST(Counter, CountsUpToItsTotal) {
    Counter counter(5);
    EXPECT_FALSE(counter.Increase(2));
    EXPECT_FLOAT_EQ(counter.CurrentNormalized(), 0.4f);
    EXPECT_FLOAT_EQ(counter.RemainNormalized(), 0.6f);
    // 2 + 5 is held at the total of 5, and true says that the total is reached.
    EXPECT_TRUE(counter.Increase(5));
    EXPECT_EQ(counter.Current(), 5);
    EXPECT_FALSE(counter.Increase(-2));
    EXPECT_EQ(counter.Remain(), 2);
}

TEST(Counter, WithoutOrWithAnEmptyTotalNothingRemains) {
    // A negative total means no end, so no amount completes it. A total of 0 is complete at once.
    // Both report fixed shares, where a division by the total would make no sense.
    Counter endless(-1);
    EXPECT_TRUE(endless.IsInfinity());
    EXPECT_FALSE(endless.Increase(1e30f));
    Counter empty(0);
    EXPECT_TRUE(empty.Increase(0));
    for (const Counter& counter : {endless, empty}) {
        EXPECT_EQ(counter.CurrentNormalized(), 1);
        EXPECT_EQ(counter.Remain(), 0);
        EXPECT_EQ(counter.RemainNormalized(), 0);
    }
}

TEST(AttributeVariable, MayBeHeldAboveZero) {
    EXPECT_EQ((AttributeVariable{10, 0.5f, -8}.Value()), -3);
    AttributeVariable held{1, 1, 1, true};
    // Copies the three numbers but not the flag, so 10 * 0.5 - 8 = -3 is still held at 0.
    held.CopyFrom({10, 0.5f, -8});
    EXPECT_EQ(held.Value(), 0);
}

TEST(RangeAttributeVariable, ReadingSettlesTheValue) {
    // The limits come first, 2 and 5, then the value 10. Reading stores the clamped 5, so raising
    // the upper limit later doesn't bring the 10 back.
    RangeAttributeVariable_float range(2, 5, 10, 1, 0, 1, 0);
    EXPECT_EQ(range.Value(), 5);
    range.MaxBasic = 20;
    EXPECT_EQ(range.Value(), 5);
    range.MinBasic = 30;
    EXPECT_EQ(range.Value(), 30) << "the lower limit holds where they cross";
}

TEST(RangeAttributeVariable, WholeNumbersCutTheirLimitsOff) {
    // The upper limit 4 * 1 + 0.9 = 4.9 is cut to 4.
    RangeAttributeVariable_int range(0, 4, 7, 1, 0, 1, 0.9f);
    EXPECT_EQ(range.Value(), 4);
    constexpr int LARGEST = std::numeric_limits<int>::max();
    // As a float, the largest int rounds up to 2147483648, which no int can hold. The limit must
    // still let 7 through.
    EXPECT_EQ(RangeAttributeVariable_int(0, LARGEST, 7, 1, 0, 1, 0).Value(), 7);
}

TEST(Pool, TheOldestIsUsedFirst) {
    int built = 0;
    std::vector<int> destroyed;
    Pool<int> pool(
        2, [&] { return ++built; }, [&](int value) { destroyed.push_back(value); });
    EXPECT_EQ(pool.Spawn(), 1);
    // The pool keeps two, so 9 finds no room and is destroyed at once.
    for (int value : {7, 8, 9}) pool.Recycle(value);
    EXPECT_EQ(destroyed, std::vector{9});
    EXPECT_EQ(pool.Spawn(), 7);
    pool.Recycle(10);
    pool.Clear();
    EXPECT_EQ(destroyed, (std::vector{9, 8, 10}));
    EXPECT_EQ(pool.Count(), 0);
}

TEST(Pool, IgnoresMissingObjects) {
    Pool<std::unique_ptr<int>> pool(Pool<std::unique_ptr<int>>::UNLIMITED);
    pool.Recycle(nullptr);
    EXPECT_EQ(pool.Count(), 0);
}

}  // namespace
}  // namespace Framework
