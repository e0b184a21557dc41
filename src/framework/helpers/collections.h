// Small operations on lists, maps and arrays, in a namespace for each kind. A list is any range with the necessary
// operations. As in linq.h, a collection may also be passed as a pointer, which may be null. With a null collection or
// action, functions do nothing, but BinarySearchEx and InsertSortEx throw. Results are copies.
#pragma once

#include "framework/helpers/linq.h"

namespace Framework {

using LinqUtils::Linq::detail::Address, LinqUtils::Linq::detail::Present, LinqUtils::Linq::detail::Element,
    LinqUtils::Linq::detail::IsAbsent;

// Returns the index of the first element with the key in a list that is sorted by key, or else the complement (~) of
// the index where such an element belongs. A float key also matches a key that is less than 0.000001 larger.
namespace ExtendedBinarySearch {

template <class List, class Key, class Extract>
int BinarySearchEx(List&& list, const Key& key, Extract extract) {
    auto& range = Present(list, "list is null");
    auto found =
        std::partition_point(std::begin(range), std::end(range), [&](auto& each) { return extract(each) < key; });
    const int place = int(found - std::begin(range));
    if (found == std::end(range)) return ~place;
    if constexpr (std::is_same_v<Key, float>)
        return std::abs(extract(*found) - key) < 0.000001f ? place : ~place;
    else
        return extract(*found) == key ? place : ~place;
}

}  // namespace ExtendedBinarySearch

namespace ExtendedSort {

// Equal elements keep their order. The comparison returns a negative number, zero or a positive one.
template <class List, class Comparison>
void InsertSortEx(List&& list, Comparison comparison) {
    auto& range = Present(list, "list is null");
    if (IsAbsent(comparison)) throw std::invalid_argument("comparison is null");
    LinqUtils::Linq::Sort(range, comparison);
}

}  // namespace ExtendedSort

namespace ExtendedForEach {

template <class Collection, class Action>
void ForEachEx(Collection&& collection, Action action) {
    if (auto* range = Address(collection); range && !IsAbsent(action))
        for (auto&& element : *range) action(element);
}
template <class Collection, class Action>
void ForEachNotNullEx(Collection&& collection, Action action) {
    if (IsAbsent(action)) return;
    ForEachEx(collection, [&](auto&& element) {
        if (!IsAbsent(element)) action(element);
    });
}

}  // namespace ExtendedForEach

// For std::map, std::unordered_map and base::OrderedMap alike.
namespace ExtendedIDictionary {

template <class Map>
using ValueOf = std::decay_t<decltype(std::begin(std::declval<std::remove_pointer_t<std::decay_t<Map>>&>())->second)>;

template <class Map, class Key>
auto* Find(Map& map, const Key& key) {
    if constexpr (requires { map.Find(key); }) {
        return map.Find(key);
    } else {
        auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
}

template <class Map, class Key>
auto GetEx(Map&& map, const Key& key, ValueOf<Map> defaultValue = {}) {
    auto* present = Address(map);
    auto* value = present ? Find(*present, key) : nullptr;
    return value ? *value : defaultValue;
}
// Returns the key's value. If there is none, adds the default.
template <class Map, class Key>
ValueOf<Map> SetDefaultEx(Map&& map, const Key& key, ValueOf<Map> defaultValue = {}) {
    auto* present = Address(map);
    if (!present) return {};
    auto* value = Find(*present, key);
    return value ? *value : (*present)[key] = defaultValue;
}
// Throws if the map already has the key.
template <class Map, class Key>
auto AddEx(Map&& map, const Key& key, ValueOf<Map> value) {
    if (auto* present = Address(map)) {
        if (Find(*present, key)) throw std::invalid_argument("An item with the same key has already been added.");
        (*present)[key] = value;
    }
    return value;
}
template <class To, class From>
void AddRangeEx(To&& mapTo, From&& mapFrom) {
    auto* to = Address(mapTo);
    auto* from = Address(mapFrom);
    if (to && from)
        for (auto& [key, value] : *from) (*to)[key] = value;
}

}  // namespace ExtendedIDictionary

namespace ExtendedList {

template <class List>
void ReserveEx(List&& list, size_t minCapacity) {
    auto* present = Address(list);
    if (present && present->capacity() < minCapacity)
        present->reserve(std::max({present->capacity() * 2, size_t(4), minCapacity}));
}
template <class List>
auto BackEx(List&& list) {
    auto* present = Address(list);
    return present && !present->empty() ? present->back() : Element<List>();
}
template <class List>
auto PopBackEx(List&& list) {
    Element<List> last{};
    if (auto* present = Address(list); present && !present->empty()) {
        last = std::move(present->back());
        present->pop_back();
    }
    return last;
}
template <class List>
bool EmptyEx(List&& list) {
    auto* present = Address(list);
    return present && present->empty();
}
template <class List>
bool AddUniqueEx(List&& list, const Element<List>& item) {
    auto* present = Address(list);
    if (!present || std::find(present->begin(), present->end(), item) != present->end()) return false;
    present->push_back(item);
    return true;
}

}  // namespace ExtendedList

namespace ExtendedArray {

template <class Array>
void ClearEx(Array&& array) {
    if (auto* present = Address(array)) std::fill(std::begin(*present), std::end(*present), Element<Array>());
}
// Returns a longer copy: with one more element, or with all of another collection.
template <class Array, class More>
std::vector<Element<Array>> AppendEx(Array&& array, const More& more) {
    std::vector<Element<Array>> result;
    if (auto* present = Address(array)) result.assign(std::begin(*present), std::end(*present));
    if constexpr (std::is_convertible_v<const More&, Element<Array>>)
        result.push_back(more);
    else if (auto* list = Address(more))
        result.insert(result.end(), std::begin(*list), std::end(*list));
    return result;
}
template <class Array>
bool IsNullOrEmptyEx(Array&& array) {
    auto* present = Address(array);
    return !present || std::size(*present) == 0;
}
// Counts the elements of all dimensions of a built-in array.
template <class Array>
size_t GetTotalLengthEx(const Array& array) {
    if constexpr (std::is_array_v<Array>)
        return sizeof(Array) / sizeof(std::remove_all_extents_t<Array>);
    else
        return IsNullOrEmptyEx(array) ? 0 : std::size(*Address(array));
}

}  // namespace ExtendedArray

namespace ExtendedIList {

// Moves all elements to the end of the other list, and returns how many there were.
template <class From, class To>
size_t MoveToEx(From&& srcList, To&& destList) {
    auto* from = Address(srcList);
    auto* to = Address(destList);
    if (!from || !to) return 0;
    auto moved = std::exchange(*from, {});
    to->insert(to->end(), std::make_move_iterator(moved.begin()), std::make_move_iterator(moved.end()));
    return moved.size();
}
template <class From, class To, class Lock>
size_t MoveToEx(From&& srcList, To&& destList, Lock* locker) {
    if (!locker) return 0;
    std::lock_guard guard(*locker);
    return MoveToEx(srcList, destList);
}

}  // namespace ExtendedIList

namespace ExtendedLinkedList {

// Returns the first element that satisfies the predicate, or nullptr.
template <class List, class Predicate>
auto FindEx(List&& list, Predicate predicate) -> decltype(&*std::begin(*Address(list))) {
    if (auto* present = Address(list); present && !IsAbsent(predicate))
        for (auto& each : *present)
            if (predicate(each)) return &each;
    return nullptr;
}

}  // namespace ExtendedLinkedList

namespace ExtendedIDisposable {

template <class Disposable>
void DisposeEx(const Disposable& disposable) {
    if (!IsAbsent(disposable)) disposable->Dispose();
}

}  // namespace ExtendedIDisposable

}  // namespace Framework

namespace Extend {

// Removes the last element and returns it. An empty list gives a default-constructed one.
template <class List>
auto Pop(List& self) {
    return Framework::ExtendedList::PopBackEx(self);
}

}  // namespace Extend
