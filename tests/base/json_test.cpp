/*
 * Checks that JSON is read up to MOST_JSON_LEVELS levels of nesting and refused beyond, before the
 * recursion can exhaust the stack.
 */
#include "base/json.h"

#include <gtest/gtest.h>

namespace base {
namespace {

std::string Nested(int levels, const std::string& inside) {
    return std::string(size_t(levels), '[') + inside + std::string(size_t(levels), ']');
}

TEST(Json, NothingIsNestedDeeperThanRecursionBears) {
    // Brackets inside a string, even after an escaped quote, don't count as levels.
    EXPECT_EQ(ParseJson(Nested(MOST_JSON_LEVELS, R"("[[\"[[")"), "x").dump(), Nested(MOST_JSON_LEVELS, R"("[[\"[[")"));
    for (int levels : {MOST_JSON_LEVELS + 1, 1'000'000}) {
        EXPECT_THROW(ParseJson(Nested(levels, ""), "x"), ValueError);
        EXPECT_TRUE(ParseJsonOrNull(Nested(levels, "")).is_null());
    }
    EXPECT_TRUE(ParseJsonOrNull("{").is_null());
}

}  // namespace
}  // namespace base
