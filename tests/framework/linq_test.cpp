/*
 * Checks collection functions on small fixed inputs that come in three forms: a vector, a
 * forward_list without size(), and a pointer that may be null. The form decides what happens at
 * the edges. A range too long for a vector throws, while a chain is simply walked to its end, and
 * null gives an absent result, an empty answer or an exception, depending on the function. Apart
 * from Sort on a mutable list, which works in place, the functions leave their input as it is.
 */
#include "framework/helpers/linq.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <forward_list>

namespace LinqUtils::Linq {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::Pair;
using List = std::vector<int>;

const List NUMBERS{3, 7, 1, 7};
const std::forward_list<int> CHAIN{3, 7, 1};  // a collection that doesn't know its size
const List* const ABSENT = nullptr;
constexpr auto IS_ODD = [](int n) { return n % 2 != 0; };

// EXPECT_THROW doesn't compare the text, so the call is wrapped by hand. An exception of another
// type isn't caught here and fails the test in gtest.
template <class Error, class Call>
void ExpectError(const char* text, Call call) {
    try {
        call();
        ADD_FAILURE() << text;
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), text);
    }
}

TEST(Linq, WalksWhatIsThereByThen) {
    List list{1, 2};
    int sum = 0;
    ForEach(list, [&](int n) {
        // The list grows while it is walked, and the new element is visited too: 1 + 2 + 10 = 13.
        // Since n is a copy, it stays valid when push_back moves the elements.
        if (n == 1) list.push_back(10);
        sum += n;
    });
    EXPECT_EQ(sum, 13);
    std::string text;
    // A map hands its key and value to the callback as two arguments.
    ForEach(std::map<int, std::string>{{1, "a"}, {2, "b"}},
            [&](int key, auto& value) { text += value + char('0' + key); });
    EXPECT_EQ(text, "a1b2");
}

TEST(Linq, GivesNewCollections) {
    EXPECT_THAT(Select(NUMBERS, [](int n) { return n + 0.5; }), ElementsAre(3.5, 7.5, 1.5, 7.5));
    EXPECT_THAT(Select(CHAIN, [](int n) { return -n; }), ElementsAre(-3, -7, -1));
    EXPECT_THAT(Where(NUMBERS, [](int n) { return n > 2; }), ElementsAre(3, 7, 7));
    // The 7 occurs twice, so the set holds three numbers; the same duplicate makes ToDictionary
    // throw below.
    EXPECT_EQ(ToHashSet(NUMBERS).size(), 3);
    EXPECT_EQ(*ToDictionary(CHAIN, [](int n) { return n * 2; }).Find(14), 7);
    ExpectError<std::invalid_argument>("An item with the same key has already been added.",
                                       [] { ToDictionary(NUMBERS, [](int n) { return n; }); });
}

// The vector of four refuses a count of five, with a different exception for Skip and for Take.
// The chain can't tell beforehand, so Skip comes out empty and Take fills the two missing places
// with zeros.
TEST(Linq, Pieces) {
    EXPECT_THAT(Skip(NUMBERS, 3), ElementsAre(7));
    EXPECT_THAT(Skip(CHAIN, 5), IsEmpty());
    EXPECT_THROW(Skip(NUMBERS, 5), std::overflow_error);
    EXPECT_THAT(Take(NUMBERS, 2), ElementsAre(3, 7));
    EXPECT_THAT(Take(NUMBERS, 0), IsEmpty());
    EXPECT_THAT(Take(CHAIN, 5), ElementsAre(3, 7, 1, 0, 0));
    EXPECT_THROW(Take(NUMBERS, 5), std::out_of_range);
}

TEST(Linq, Order) {
    List list = NUMBERS;
    EXPECT_EQ(&Sort(list), &list);
    EXPECT_THAT(list, ElementsAre(1, 3, 7, 7));
    // A callback with two arguments compares, and a negative result puts a first, so b - a sorts
    // downwards. A callback with one argument gives a key instead.
    EXPECT_EQ(&Sort(&list, [](int a, int b) { return b - a; }), &list);
    EXPECT_THAT(list, ElementsAre(7, 7, 3, 1));
    EXPECT_THAT(Sort(NUMBERS, [](int a, int b) { return b - a; }), ElementsAre(7, 7, 3, 1));
    EXPECT_THAT(OrderBy(CHAIN, [](int n) { return -n; }), ElementsAre(7, 3, 1));
    const std::map<int, int> prices{{1, 70}, {2, 50}};
    EXPECT_THAT(OrderBy(prices, [](auto& each) { return each.second; }), ElementsAre(Pair(2, 50), Pair(1, 70)));
    // Pairs compare by their first member, so key 2 wins although its price is lower.
    EXPECT_THAT(Max(prices), Pair(2, 50));
    EXPECT_THAT(Min(prices, [](auto& a, auto& b) { return a.second - b.second; }), Pair(2, 50));

    const std::vector<std::pair<int, char>> pairs{{7, 'a'}, {2, 'b'}, {7, 'c'}, {2, 'd'}};
    auto byNumber = [](auto& a, auto& b) { return a.first - b.first; };
    // Among equals the first one wins, for Max and Min alike. With a key function, as in the third
    // line, the result is the key itself and not the element.
    EXPECT_EQ(Max(pairs, byNumber).second, 'a');
    EXPECT_EQ(Min(pairs, byNumber).second, 'b');
    EXPECT_EQ(Max(pairs, [](auto& each) { return each.second; }), 'd');
    EXPECT_TRUE(Max(NUMBERS, [](int n) { return n == 1; }) && !Min(NUMBERS, [](int n) { return n == 1; }));
    ExpectError<std::invalid_argument>("collection is empty", [] { Max(List()); });
    ExpectError<std::invalid_argument>("collection is null", [] { Min(ABSENT); });
    ExpectError<std::invalid_argument>("compare is null", [] { Max(NUMBERS, std::function<int(int, int)>()); });
}

TEST(Linq, Questions) {
    EXPECT_TRUE(Count(CHAIN) == 3 && Count(NUMBERS, IS_ODD) == 4 && Any(NUMBERS) && !Any(List()));
    // On an empty collection All holds and Any doesn't.
    EXPECT_TRUE(All(NUMBERS, IS_ODD) && All(List(), IS_ODD) && !Any(List(), IS_ODD));
    EXPECT_EQ(First(CHAIN, [](int n) { return n < 3; }), 1);
    EXPECT_EQ(FirstOrDefault(
                  NUMBERS, [](int n) { return n > 9; }, -1),
              -1);
    EXPECT_ANY_THROW(First(List()));
}

TEST(Linq, Sums) {
    // A sum of int wraps around at the top, while int16_t values are added in a wider type, so
    // 32767 + 1 stays 32768.
    EXPECT_EQ(Sum(List{2147483647, 1}), INT32_MIN);
    EXPECT_EQ(Sum(std::vector<int16_t>{32767, 1}), 32768);
    EXPECT_EQ(Average(std::vector<double>{1, 2}), 1.5);
    EXPECT_TRUE(std::isnan(Average(std::vector<double>())));
}

TEST(Linq, AbsentCollections) {
    // Given a pointer, these return something that may itself be absent, so it is tested like a
    // bool and read through *.
    EXPECT_FALSE(Where(ABSENT, IS_ODD) || Select(ABSENT, IS_ODD) || Skip(ABSENT, 1) || Take(ABSENT, 1));
    EXPECT_THAT(*Where(&NUMBERS, IS_ODD), ElementsAre(3, 7, 1, 7));
    // Questions and sums take null for an empty collection, whereas ToList and Sort below reject
    // it.
    EXPECT_TRUE(Count(ABSENT) == 0 && Sum(ABSENT) == 0 && All(ABSENT, IS_ODD) && !Any(ABSENT, IS_ODD));
    EXPECT_EQ(FirstOrDefault(ABSENT, 4), 4);
    EXPECT_EQ(ToDictionary(ABSENT, [](int n) { return n; }).size(), 0);
    EXPECT_THROW(ToList(ABSENT), std::invalid_argument);
    EXPECT_THROW(Sort(ABSENT), std::invalid_argument);
}

}  // namespace
}  // namespace LinqUtils::Linq
