/*
 * Fills a map with 1000 keys, removes every second one and checks that walking it gives the rest
 * in the order of adding.
 */
#include "base/ordered_map.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(OrderedMap, KeepsTheOrderOfAddingThroughGrowthAndRemoval) {
    OrderedMap<int, int> map;
    // 7919 and 1000 share no factor, so the 1000 keys are all different.
    for (int i = 0; i < 1000; ++i) EXPECT_TRUE(map.Add(i * 7919 % 1000, i));
    EXPECT_FALSE(map.Add(5, 0));
    for (int i = 0; i < 1000; i += 2) EXPECT_TRUE(map.Remove(i * 7919 % 1000));
    int expected = 1;
    for (auto& [key, value] : map) {
        EXPECT_EQ(key, expected * 7919 % 1000);
        EXPECT_EQ(*map.Find(key), expected);
        expected += 2;
    }
    EXPECT_EQ(map.size(), 500u);
    EXPECT_FALSE(map.Contains(0));
    map[0] = 3;
    EXPECT_EQ((map.end() - 1)->second, 3);
}

}  // namespace
}  // namespace base
