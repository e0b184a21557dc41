/*
 * Reads a Bounds from a list and a record, where missing fields stay 0, and writes a Color by its
 * field names.
 */
#include <gtest/gtest.h>

#include "base/color.h"
#include "base/geometry.h"
#include "base/json.h"

namespace base {

TEST(ValueTypes, AreReadFromListsAndRecords) {
    Bounds bounds;
    FromJson(ParseJson(R"({"center": [1, 2, 3], "extents": {"y": 0.5}})", "test"), bounds);
    EXPECT_EQ(bounds, (Bounds{{1, 2, 3}, {0, 0.5f, 0}}));
    EXPECT_EQ(ToJson(Color(1, 0.5f, 0, 1)).dump(), R"({"r":1.0,"g":0.5,"b":0.0,"a":1.0})");
}

}  // namespace base
