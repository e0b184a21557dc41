// Queries on collections, evaluated at once and not lazily: Where(heroes, [](auto& hero) { return hero.IsAlive(); }).
//
// A collection is any range, or a pointer to one, which may be null. For a pointer, Select, Where, Skip and Take return
// a std::optional, which is empty for nullptr. Sort sorts an indexed list in place; all other results are copies.
// An action may change an indexed list that is being iterated: the iteration goes on with the changed list.
#pragma once

#include <unordered_set>

#include "base/ordered_map.h"

namespace LinqUtils::Linq {

namespace detail {

template <class Collection>
auto* Address(Collection& collection) {
    if constexpr (std::is_pointer_v<Collection>)
        return collection;
    else
        return std::addressof(collection);
}
template <class Collection>
using Range = std::remove_pointer_t<decltype(Address(std::declval<std::remove_reference_t<Collection>&>()))>;
template <class Value>
struct Changeable {
    using Type = Value;
};
template <class Key, class Value>  // an entry of a map, whose const key couldn't be assigned
struct Changeable<std::pair<const Key, Value>> {
    using Type = std::pair<Key, Value>;
};
template <class Collection>
using Element = typename Changeable<
    std::decay_t<std::iter_value_t<decltype(std::begin(std::declval<Range<Collection>&>()))>>>::Type;

template <class Collection>
inline constexpr bool MAY_BE_ABSENT = std::is_pointer_v<std::remove_cvref_t<Collection>>;
template <class Collection, class Result>
using Given = std::conditional_t<MAY_BE_ABSENT<Collection>, std::optional<Result>, Result>;

template <class Range>
inline constexpr bool IS_SIZED = requires(Range& range) {
    std::size(range);
};
template <class Range>
inline constexpr bool IS_INDEXED = IS_SIZED<Range>&& requires(Range& range) {
    std::begin(range)[0];
};

// Calls `step` for each element until it returns false.
template <class Range, class Step>
void Walk(Range& range, Step step) {
    if constexpr (IS_INDEXED<Range>) {
        for (size_t i = 0; i < std::size(range); ++i)
            if (!step(std::begin(range)[ptrdiff_t(i)])) return;
    } else {
        for (auto&& element : range)
            if (!step(element)) return;
    }
}

template <class Result, class Collection, class Make>
Given<Collection, Result> Unless(Collection& collection, Make make) {
    if constexpr (MAY_BE_ABSENT<Collection>)
        if (!collection) return std::nullopt;
    return make(*Address(collection));
}

template <class Collection>
auto& Present(Collection& collection, const char* error = "Value cannot be null.") {
    auto* address = Address(collection);
    if (!address) throw std::invalid_argument(error);
    return *address;
}

// Whether a text, a function or a pointer is null.
template <class Value>
bool IsAbsent(const Value& value) {
    if constexpr (requires { value.IsNull(); })
        return value.IsNull();
    else if constexpr (std::is_same_v<Value, std::string_view>)
        return !value.data();
    else if constexpr (requires { bool(value == nullptr); })
        return value == nullptr;
    else
        return false;
}

// Returns a negative number, zero or a positive one.
inline constexpr auto ORDER = []<class T>(const T& a, const std::type_identity_t<T>& b) {
    return a < b ? -1 : b < a ? 1 : 0;
};

}  // namespace detail

// Iterating

template <class Collection, class Action>
void ForEach(Collection&& collection, Action action) {
    if (auto* range = detail::Address(collection))
        detail::Walk(*range, [&](auto&& element) {
            if constexpr (requires { action(element.first, element.second); })
                action(element.first, element.second);  // an entry of a map
            else
                action(element);
            return true;
        });
}

template <class Collection, class Action>
auto Select(Collection&& collection, Action action) {
    using Results = std::vector<std::decay_t<decltype(action(*std::begin(*detail::Address(collection))))>>;
    return detail::Unless<Results>(collection, [&](auto& range) {
        Results results;
        if constexpr (detail::IS_SIZED<std::remove_reference_t<decltype(range)>>) results.reserve(std::size(range));
        ForEach(range, [&](auto&& element) { results.push_back(action(element)); });
        return results;
    });
}

template <class Collection, class Predicate>
auto Where(Collection&& collection, Predicate predicate) {
    using Results = std::vector<detail::Element<Collection>>;
    return detail::Unless<Results>(collection, [&](auto& range) {
        Results results;
        ForEach(range, [&](auto&& element) {
            if (predicate(element)) results.push_back(element);
        });
        return results;
    });
}

// Converting

template <class Collection>
auto ToList(Collection&& collection) {
    std::vector<detail::Element<Collection>> list;
    ForEach(detail::Present(collection), [&](auto&& element) { list.push_back(element); });
    return list;
}
template <class Collection>
auto ToArray(Collection&& collection) {
    return ToList(collection);
}
template <class Collection>
auto ToHashSet(Collection&& collection) {
    std::unordered_set<detail::Element<Collection>> set;
    ForEach(detail::Present(collection), [&](auto&& element) { set.insert(element); });
    return set;
}

// Throws if two elements have the same key.
template <class Collection, class Key, class Value>
auto ToDictionary(Collection&& collection, Key key, Value value) {
    using Element = detail::Element<Collection>&;
    base::OrderedMap<std::decay_t<std::invoke_result_t<Key, Element>>,
                     std::decay_t<std::invoke_result_t<Value, Element>>>
        dictionary;
    ForEach(collection, [&](auto&& element) {
        if (!dictionary.Add(key(element), value(element)))
            throw std::invalid_argument("An item with the same key has already been added.");
    });
    return dictionary;
}
template <class Collection, class Key>
auto ToDictionary(Collection&& collection, Key key) {
    return ToDictionary(collection, key, [](auto& element) { return element; });
}

// Counting and searching

template <class Collection>
int Count(Collection&& collection) {
    auto* range = detail::Address(collection);
    if (!range) return 0;
    if constexpr (detail::IS_SIZED<detail::Range<Collection>>)
        return int(std::size(*range));
    else
        return int(std::distance(std::begin(*range), std::end(*range)));
}
template <class Collection, class Predicate>
int Count(Collection&& collection, Predicate predicate) {
    int count = 0;
    ForEach(collection, [&](auto&& element) { count += predicate(element) ? 1 : 0; });
    return count;
}

template <class Collection, class Predicate>
bool Any(Collection&& collection, Predicate predicate) {
    bool found = false;
    if (auto* range = detail::Address(collection))
        detail::Walk(*range, [&](auto&& element) { return !(found = bool(predicate(element))); });
    return found;
}
template <class Collection>
bool Any(Collection&& collection) {
    return Count(collection) > 0;
}
template <class Collection, class Predicate>
bool All(Collection&& collection, Predicate predicate) {
    return !Any(collection, [&](auto&& element) { return !predicate(element); });
}

template <class Collection, class Predicate>
auto FirstOrDefault(Collection&& collection, Predicate predicate, detail::Element<Collection> defaultValue) {
    Any(collection, [&](auto&& element) {
        if (!predicate(element)) return false;
        defaultValue = element;
        return true;
    });
    return defaultValue;
}
template <class Collection>
auto FirstOrDefault(Collection&& collection, detail::Element<Collection> defaultValue) {
    return FirstOrDefault(
        collection, [](auto&&) { return true; }, defaultValue);
}
template <class Collection, class Predicate>
auto First(Collection&& collection, Predicate predicate) {
    std::optional<detail::Element<Collection>> first;
    Any(collection, [&](auto&& element) {
        if (predicate(element)) first.emplace(element);
        return first.has_value();
    });
    if (!first) throw std::invalid_argument("Value does not fall within the expected range.");
    return *first;
}
template <class Collection>
auto First(Collection&& collection) {
    return First(collection, [](auto&&) { return true; });
}

// Parts. If there are fewer elements than `count`, Skip throws for collections with a known size, and Take for those
// with random access. For others, Skip returns an empty list, and Take adds default-constructed elements.

template <class Collection>
auto Skip(Collection&& collection, int count) {
    using Results = std::vector<detail::Element<Collection>>;
    return detail::Unless<Results>(collection, [&](auto& range) {
        if constexpr (detail::IS_SIZED<std::remove_reference_t<decltype(range)>>)
            if (count > Count(range)) throw std::overflow_error("Arithmetic operation resulted in an overflow.");
        Results results;
        ForEach(range, [&](auto&& element) {
            if (count-- <= 0) results.push_back(element);
        });
        return results;
    });
}
template <class Collection>
auto Take(Collection&& collection, int count) {
    using Results = std::vector<detail::Element<Collection>>;
    return detail::Unless<Results>(collection, [&](auto& range) {
        if constexpr (detail::IS_INDEXED<std::remove_reference_t<decltype(range)>>)
            if (count > Count(range)) throw std::out_of_range("Index was outside the bounds of the array.");
        Results results;
        Any(range, [&](auto&& element) {
            if (int(results.size()) < count) results.push_back(element);
            return int(results.size()) >= count;
        });
        results.resize(size_t(std::max(count, 0)));
        return results;
    });
}

// Order

// Sorts an indexed list in place and returns it. A temporary, constant or other collection is returned as a sorted
// copy. The comparison returns a negative number, zero or a positive one.
template <class Collection, class Comparison>
decltype(auto) Sort(Collection&& collection, Comparison compare) {
    auto sort = [&](auto& list) {
        std::stable_sort(std::begin(list), std::end(list), [&](auto& a, auto& b) { return compare(a, b) < 0; });
    };
    using Range = detail::Range<Collection>;
    constexpr bool REMAINS = std::is_lvalue_reference_v<Collection> || detail::MAY_BE_ABSENT<Collection>;
    if constexpr (REMAINS && !std::is_const_v<Range> && detail::IS_INDEXED<Range>) {
        auto& range = detail::Present(collection);
        sort(range);
        return (range);
    } else {
        auto list = ToList(collection);
        sort(list);
        return list;
    }
}
template <class Collection>
decltype(auto) Sort(Collection&& collection) {
    return Sort(std::forward<Collection>(collection), detail::ORDER);
}
// Returns a sorted copy. The key is computed once for each element.
template <class Collection, class Key>
auto OrderBy(Collection&& collection, Key key) {
    auto keyed = Select(detail::Present(collection),
                        [&](auto&& element) { return std::pair(key(element), detail::Element<Collection>(element)); });
    Sort(keyed, [](auto& a, auto& b) { return detail::ORDER(a.first, b.first); });
    return Select(keyed, [](auto& each) { return each.second; });
}

// Extremes. Of equal elements, the first is returned. `how` either compares two elements, or computes a value for each:
// then the largest or smallest value is returned, not its element.

template <int SIGN, class Collection, class How>
auto Extreme(Collection&& collection, How how) {
    using Element = detail::Element<Collection>&;
    auto& range = detail::Present(collection, "collection is null");
    if constexpr (std::is_invocable_v<How, Element, Element>) {
        if (detail::IsAbsent(how)) throw std::invalid_argument("compare is null");
        std::optional<detail::Element<Collection>> best;
        ForEach(range, [&](auto&& element) {
            if (!best || how(*best, element) * SIGN < 0) best.emplace(element);
        });
        if (!best) throw std::invalid_argument("collection is empty");
        return *best;
    } else {
        return Extreme<SIGN>(Select(range, how), detail::ORDER);
    }
}
template <class Collection, class How = decltype(detail::ORDER)>
auto Max(Collection&& collection, How how = detail::ORDER) {
    return Extreme<1>(collection, how);
}
template <class Collection, class How = decltype(detail::ORDER)>
auto Min(Collection&& collection, How how = detail::ORDER) {
    return Extreme<-1>(collection, how);
}

// Sums. Integers wrap around on overflow; those with fewer than 32 bits are added up in 32 bits.

template <class Collection>
auto Sum(Collection&& collection) {
    using Element = detail::Element<Collection>;
    using Result = std::conditional_t<sizeof(Element) >= 4, Element,
                                      std::conditional_t<std::is_signed_v<Element>, int32_t, uint32_t>>;
    if constexpr (std::is_floating_point_v<Element>) {
        Result sum = 0;
        ForEach(collection, [&](Element element) { sum += element; });
        return sum;
    } else {
        std::make_unsigned_t<Result> sum = 0;
        ForEach(collection, [&](Element element) { sum += std::make_unsigned_t<Result>(element); });
        return Result(sum);
    }
}
template <class Collection>
double Average(Collection&& collection) {
    return Sum(collection) / double(Count(collection));
}

}  // namespace LinqUtils::Linq
