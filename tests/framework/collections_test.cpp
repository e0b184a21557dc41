/*
 * Checks the helpers for lists, maps, arrays, texts and type names, with the stress on edge cases:
 * absent containers, empty functions, duplicates and limits. Many helpers accept a container or a
 * pointer to one, and a null pointer stands for an absent container. Some then return a default
 * and others throw, so each case is pinned down on its own. Checks joined by && run from left to
 * right, and some of them rely on what an earlier one changed.
 */
#include "framework/helpers/collections.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <list>
#include <mutex>

#include "base/describe.h"
#include "framework/helpers/texts.h"

namespace Framework {
namespace {

// Has nothing but a static member, which is what makes it count as a static class in the type
// tests below.
struct Tools {
    static int Two() { return 2; }
};
DESCRIBE(Tools, "Tests.Tools") {
    MEMBERS(Two);
}

using testing::ElementsAre;
using List = std::vector<int>;
const List* const ABSENT = nullptr;

TEST(Collections, SearchSaysWhereItWouldStand) {
    auto same = [](auto key) { return key; };
    auto search = [&](int key) { return ExtendedBinarySearch::BinarySearchEx(List{1, 3, 3, 5}, key, same); };
    // A key that is not found gives -(place + 1), where place is the index at which it would be
    // inserted: 4 belongs at 3, giving -4. The added 1 keeps place 0 apart from a match at index
    // 0.
    for (auto [key, place] : {std::pair{3, 1}, {4, -4}, {6, -5}, {0, -1}}) EXPECT_EQ(search(key), place) << key;
    // A float key a hair below 2 counts as equal, but one as far above it counts as greater and
    // belongs at index 2.
    EXPECT_EQ(ExtendedBinarySearch::BinarySearchEx(std::vector{1.0f, 2.0f}, 1.9999995f, same), 1);
    EXPECT_EQ(ExtendedBinarySearch::BinarySearchEx(std::vector{1.0f, 2.0f}, 2.0000005f, same), -3);
    EXPECT_THROW(ExtendedBinarySearch::BinarySearchEx(ABSENT, 1, same), std::invalid_argument);
}

TEST(Collections, EqualElementsKeepTheirOrder) {
    std::vector<std::pair<int, char>> list{{2, 'a'}, {1, 'b'}, {2, 'c'}, {1, 'd'}};
    ExtendedSort::InsertSortEx(list, [](auto& a, auto& b) { return a.first - b.first; });
    std::string order;
    for (auto& each : list) order += each.second;
    // Both 1s come first as b, d and both 2s follow as a, c, each pair in its old order.
    EXPECT_EQ(order, "bdac");
    EXPECT_THROW(ExtendedSort::InsertSortEx(List(), std::function<int(int, int)>()), std::invalid_argument);
}

TEST(Collections, WithoutAnActionNothingIsDone) {
    const std::function<void(int)> action;
    const std::function<bool(int)> predicate;
    const std::function<void(int*)> pointers;
    // The list has an element, so a helper that did not check for an empty std::function would
    // call it and throw.
    List list{1};
    EXPECT_NO_THROW(ExtendedForEach::ForEachEx(list, action));
    EXPECT_NO_THROW(ExtendedForEach::ForEachNotNullEx(std::vector{&list[0]}, pointers));
    EXPECT_EQ(ExtendedLinkedList::FindEx(list, predicate), nullptr);
}

template <class Map>
void TryMap(Map map) {
    using namespace ExtendedIDictionary;
    Map* const none = nullptr;
    AddEx(map, 1, 10);
    EXPECT_TRUE(GetEx(map, 1) == 10 && GetEx(map, 2) == 0 && GetEx(map, 2, 5) == 5 && GetEx(none, 1, 5) == 5);
    // The first call inserts 7 and the second finds it, so 8 is ignored. With no map the result is
    // 0, not the given 5.
    EXPECT_TRUE(SetDefaultEx(map, 2, 7) == 7 && SetDefaultEx(map, 2, 8) == 7 && SetDefaultEx(none, 1, 5) == 0);
    EXPECT_THROW(AddEx(map, 1, 0), std::invalid_argument);
    EXPECT_EQ(AddEx(none, 1, 3), 3);
    // Unlike AddEx, which throws on a key that is present, adding a range overwrites: key 2 goes
    // from 7 to 20.
    AddRangeEx(map, std::map<int, int>{{2, 20}, {3, 30}});
    EXPECT_TRUE(GetEx(map, 2) == 20 && GetEx(map, 3) == 30);
}

TEST(Collections, Maps) {
    TryMap(std::map<int, int>());
    TryMap(base::OrderedMap<int, int>());
}

TEST(Collections, Lists) {
    using namespace ExtendedList;
    List list;
    // Capacity starts at 4 and doubles, so 5 needs 8. Where doubling is not enough, the wanted
    // size is taken as it is, and a smaller wish never shrinks the list.
    for (auto [wanted, capacity] : {std::pair{3, 4}, {5, 8}, {50, 50}, {1, 50}}) {
        ReserveEx(list, size_t(wanted));
        EXPECT_EQ(list.capacity(), size_t(capacity));
    }
    EXPECT_TRUE(AddUniqueEx(list, 4) && AddUniqueEx(list, 5) && !AddUniqueEx(list, 4));
    EXPECT_TRUE(BackEx(list) == 5 && PopBackEx(list) == 5 && Extend::Pop(list) == 4 && Extend::Pop(list) == 0);
    // An absent list is not reported as empty, although its last element reads as 0.
    EXPECT_TRUE(EmptyEx(list) && !EmptyEx(ABSENT) && BackEx(ABSENT) == 0);
    // A unique_ptr can't be copied, so the element has to be moved out of the list.
    std::vector<std::unique_ptr<int>> owners(1);
    EXPECT_TRUE(!PopBackEx(owners) && owners.empty());

    List from{1, 2}, to{0};
    std::mutex lock;
    // Without a lock nothing is moved, and the next line still finds both elements in place. The
    // cast gives the null pointer a type to deduce.
    EXPECT_EQ(ExtendedIList::MoveToEx(from, to, static_cast<std::mutex*>(nullptr)), 0);
    EXPECT_EQ(ExtendedIList::MoveToEx(from, to, &lock), 2);
    EXPECT_THAT(to, ElementsAre(0, 1, 2));
    EXPECT_TRUE(from.empty());
    std::list<int> chain{1, 4, 6};
    EXPECT_EQ(*ExtendedLinkedList::FindEx(chain, [](int n) { return n > 2; }), 4);
    EXPECT_EQ(ExtendedLinkedList::FindEx(chain, [](int n) { return n > 6; }), nullptr);
}

TEST(Collections, Arrays) {
    using namespace ExtendedArray;
    List array{1, 2};
    EXPECT_THAT(AppendEx(&array, 3), ElementsAre(1, 2, 3));
    // The result is a new array: 3 follows 1, 2 again because the previous call left its argument
    // alone.
    EXPECT_THAT(AppendEx(&array, std::list{3, 4}), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(AppendEx(ABSENT, 3), ElementsAre(3));
    EXPECT_THAT(AppendEx(std::vector<std::string>{"a"}, "x"), ElementsAre("a", "x"));
    const int plane[2][3] = {};
    EXPECT_TRUE(GetTotalLengthEx(plane) == 6 && GetTotalLengthEx(array) == 2 && GetTotalLengthEx(ABSENT) == 0);
    ClearEx(array);
    // Clearing sets the elements to zero and keeps the length.
    EXPECT_THAT(array, ElementsAre(0, 0));
    EXPECT_TRUE(IsNullOrEmptyEx(ABSENT) && !IsNullOrEmptyEx(array));
}

TEST(Texts, OperationsOfAllKinds) {
    using namespace ExtendedString;
    const std::string_view none;
    const std::vector<std::string_view> words{"ab", "cd"};
    EXPECT_TRUE(StartsWithAnyEx("cde", words) && !StartsWithAnyEx("de", words) && !StartsWithAnyEx(none, words));
    EXPECT_TRUE(EndsWithAnyEx("xab", words) && StartsWithAnyEx("cde", std::vector<std::string>{"ab", "cd"}));
    EXPECT_TRUE(StartsWithAnyEx("cde", {"ab", "cd"}) && StartsWithAnyEx("cde", &words));
    EXPECT_THROW(StartsWithAnyEx("a", std::vector{none}), std::invalid_argument);
    EXPECT_EQ(JoinEx(", ", std::vector<std::string>{"a", "", "b"}) + JoinEx("-", List{1, 2}), "a, , b1-2");
    // Absent texts are left out together with their separator, whereas the empty one above kept
    // its own.
    EXPECT_EQ(JoinEx(", ", std::vector<std::string_view>{none, "a", none, "b"}), "a, b");
    EXPECT_EQ(JoinEx("-", List{1, 2}, [](int n) { return std::to_string(n); }), "1-2");
    // Texts of equal length are compared from the end, where b is greater than a. In the next line
    // the length decides first, so the shorter "b" is less.
    EXPECT_EQ(ReversedCompareToEx("ab", "ba"), 1);
    EXPECT_EQ(ReversedCompareToEx("b", "aa"), -1);
    // The 1 leaves the differing last letter out of the comparison.
    EXPECT_TRUE(ReversedEqualsEx("abX", "abY", 1) && !ReversedEqualsEx("abX", "abY") && !ReversedEqualsEx(none, ""));

    struct Case {
        const char *text, *from, *to, *result;
    };
    // Matches made by a replacement are replaced too: "aAbb" becomes "abb" and then "bb". Matches
    // are taken from the right, hence "Ax". The last case has no expected result and only has to
    // return, since repeating it would go on for good: "aab" leads to "bbaabaa", which holds "aab"
    // again.
    for (auto [text, from, to, result] : {Case{"Bad bAD bad", "bad", "***", "*** *** ***"},
                                          {"aAbb", "ab", "b", "bb"},
                                          {"ПЛОХО", "плохо", "-", "-"},
                                          {"aaaaabbbbb", "ab", "ba", "bbbbbaaaaa"},
                                          {"Aaa", "aa", "x", "Ax"},
                                          {"a", "A", "aa", "aa"},
                                          {"aab", "ab", "bbaa", nullptr}})
        if (const std::string replaced = ReplaceIgnoreCase(text, from, to); result) EXPECT_EQ(replaced, result) << text;
    std::string large, replaced;
    for (int i = 0; i < 100'000; ++i) large += "bAD ", replaced += "*** ";
    EXPECT_EQ(ReplaceIgnoreCase(large, "bad", "***"), replaced);
    EXPECT_EQ(ReplaceIgnoreCase("a", none, "b"), "a");
    EXPECT_THROW(ReplaceIgnoreCase("a", "", "b"), std::invalid_argument);
}

TEST(Texts, SizesAndNames) {
    using namespace ExtendedMemoryFormatter;
    // The unit is chosen before rounding, so one byte less than a megabyte shows as 1024.0 KB.
    // Negative sizes choose it by their magnitude.
    for (auto [size, text] :
         {std::pair{1536, "1.5 KB"}, {1048575, "1024.0 KB"}, {1048576, "1.0 MB"}, {-1024, "-1.0 KB"}})
        EXPECT_EQ(ToStringHB(size), text);
    const base::Type* tween = base::Type::Find("Framework.TweenAlpha");
    EXPECT_EQ(ExtendedType::GetNameEx(tween), "TweenAlpha");
    EXPECT_EQ(ExtendedType::GetAssemblyQualifiedNameEx(tween), "Framework.TweenAlpha");
    EXPECT_EQ(ExtendedType::GetNameEx(nullptr), "");
    EXPECT_FALSE(ExtendedType::IsStaticClassEx(tween) || ExtendedType::IsStaticClassEx(nullptr));
    EXPECT_TRUE(ExtendedType::IsStaticClassEx(&base::Type::Of<Tools>()));
}

}  // namespace
}  // namespace Framework
