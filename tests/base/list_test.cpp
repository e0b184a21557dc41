/*
 * Checks that List behaves like a vector and that lists, texts and maps can be missing as well as
 * empty. CanBeMissing takes each of them through the same assignments.
 */
#include "base/list.h"

#include <gmock/gmock.h>

#include "base/nullable.h"

namespace base {
namespace {

using testing::ElementsAre;

TEST(List, IsUsedLikeAVector) {
    List<std::string> list{"b", "d"};
    list.insert(list.begin(), "a");
    list.insert(list.begin() + 2, "c");
    for (int i = 0; i < 100; ++i) list.push_back(list.front());  // an element of the list itself, while it grows
    // Cuts off the hundred copies of "a" and leaves the first four elements.
    list.erase(list.begin() + 4, list.end());
    EXPECT_THAT(list, ElementsAre("a", "b", "c", "d"));
    list.erase(list.begin() + 1);
    list.resize(4);
    EXPECT_THAT(list, ElementsAre("a", "c", "d", ""));
    List<std::string> copy = list;
    // The copy has its own elements, so the original keeps its empty last one.
    copy.back() = "e";
    EXPECT_EQ(list.back(), "");
    EXPECT_FALSE(copy == list);
    list = std::move(copy);
    EXPECT_THAT(list, ElementsAre("a", "c", "d", "e"));
}

// A missing container also reads as empty, so IsNull alone tells the two apart. Being missing
// survives a copy, and assigning {} gives an empty container, not a missing one.
template <class Container>
void CanBeMissing(Container& container, const Container& full) {
    EXPECT_FALSE(container.IsNull());
    container = nullptr;
    EXPECT_TRUE(container.IsNull());
    EXPECT_TRUE(Container(container).IsNull());
    EXPECT_TRUE(container.empty());
    container = full;
    EXPECT_FALSE(container.IsNull());
    container = nullptr;
    container = {};
    EXPECT_FALSE(container.IsNull());
}

TEST(Nullable, TellsMissingFromEmpty) {
    List<int> list;
    CanBeMissing(list, {1});
    Text text;
    CanBeMissing(text, Text("x"));
    text = nullptr;
    text = "";
    EXPECT_FALSE(text.IsNull());
    Map<int, int> map;
    CanBeMissing(map, {{1, 2}});
}

}  // namespace
}  // namespace base
