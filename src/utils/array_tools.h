// Operations on arrays that return new arrays. Indexes outside an array throw std::out_of_range, but Shift clamps them.
#pragma once

#include "base/random.h"

namespace ArrayTools {

template <class T>
using Array = std::vector<T>;
template <class T>
using Same = std::type_identity_t<T>;

base::Random& TheRandom();  // the engine's random numbers

namespace detail {
inline void Check(bool isInside) {
    if (!isInside) throw std::out_of_range("ArrayTools: an index lies outside the array");
}
}  // namespace detail

template <class T>
Array<T> InsertAt(Array<T> array, const Same<Array<T>>& value, int index) {
    detail::Check(index >= 0 && index <= int(array.size()));
    array.insert(array.begin() + index, value.begin(), value.end());
    return array;
}
template <class T>
Array<T> InsertAt(Array<T> array, const Same<T>& value, int index) {
    return InsertAt(std::move(array), Array<T>{value}, index);
}
template <class T>
Array<T> Push(Array<T> array, const Same<T>& value) {
    return InsertAt(std::move(array), value, 0);
}
template <class T>
Array<T> PushLast(Array<T> array, const Same<T>& value) {
    array.push_back(value);
    return array;
}

template <class T>
Array<T> RemoveAt(Array<T> array, int start, int count) {
    detail::Check(start >= 0 && count >= 0 && start <= int(array.size()) && count <= int(array.size()) - start);
    array.erase(array.begin() + start, array.begin() + start + count);
    return array;
}
template <class T>
Array<T> RemoveAt(Array<T> array, int index) {
    return RemoveAt(std::move(array), index, 1);
}
template <class T>
Array<T> RemoveRange(Array<T> array, int start, int end) {  // end included
    return RemoveAt(std::move(array), start, end - start + 1);
}
template <class T>
Array<T> Pop(Array<T> array, int count = 1) {
    return RemoveAt(std::move(array), 0, count);
}
template <class T>
Array<T> PopLast(Array<T> array, int count = 1) {
    int start = int(array.size()) - count;
    return RemoveAt(std::move(array), start, count);
}
template <class T>
Array<T> Remove(Array<T> array, const Same<T>& value) {  // only the first match
    auto found = std::find(array.begin(), array.end(), value);
    if (found != array.end()) array.erase(found);
    return array;
}
template <class T>
Array<T> RemoveAll(Array<T> array, const Same<T>& value) {
    std::erase(array, value);
    return array;
}

// Moves the `count` elements that start at `indice` by `decalage` places, at most to the array's ends.
template <class T>
Array<T> Shift(Array<T> array, int indice, int count, int decalage) {
    int length = int(array.size());
    int start = std::max(0, std::min(indice, length - 1));
    int size = std::clamp(count, 0, length - start);
    int move = std::clamp(decalage, -start, length - start - size);
    auto first = array.begin() + start;
    if (move < 0)
        std::rotate(first + move, first, first + size);
    else
        std::rotate(first, first + size, first + size + move);
    return array;
}
template <class T>
Array<T> Shr(Array<T> array, int indice) {
    return Shift(std::move(array), indice, 1, 1);
}
template <class T>
Array<T> Shl(Array<T> array, int indice) {
    return Shift(std::move(array), indice, 1, -1);
}

template <class T>
Array<T> Concat(const Array<Array<T>>& arrays) {
    Array<T> all;
    for (auto& array : arrays) all.insert(all.end(), array.begin(), array.end());
    return all;
}
template <class T>
Array<T> SubArray(const Array<T>& source, int start, int end) {  // end not included
    detail::Check(start >= 0 && start <= end && end <= int(source.size()));
    return {source.begin() + start, source.begin() + end};
}

// Puts the elements from start to end, both included, into a random order.
template <class T>
Array<T> Shuffle(Array<T> array, int start, int end) {
    detail::Check(start >= 0 && end < int(array.size()));
    base::Random& random = TheRandom();
    for (int i = end; i > start; --i) std::swap(array[i], array[random.Int(start, i + 1)]);
    return array;
}
template <class T>
Array<T> Shuffle(Array<T> array) {
    int end = int(array.size()) - 1;
    return Shuffle(std::move(array), 0, end);
}

// Inserts the value `count` times at random places between the elements at lowerBound and upperBound. With
// includeBounds, it may also come right before the first or right after the last of them.
template <class T>
Array<T> Sow(Array<T> array, const Same<T>& value, int count, int lowerBound, int upperBound, bool includeBounds) {
    base::Random& random = TheRandom();
    int inset = includeBounds ? 0 : 1;
    for (int i = 0; i < count; ++i)
        array = InsertAt(std::move(array), value, random.Int(lowerBound + inset, upperBound + i + 2 - inset));
    return array;
}
template <class T>
Array<T> Sow(Array<T> array, const Same<T>& value, int count) {
    int last = int(array.size()) - 1;
    return Sow(std::move(array), value, count, 0, last, true);
}

template <class T>
Array<T> CreateRepeat(const T& value, int count) {
    return Array<T>(count, value);
}
Array<int> CreateRandom(int count, int min, int max);  // max not included
// Fills an array with the results of `constructor`, which may take the index.
template <class Constructor>
auto Create(int count, Constructor constructor) {
    if constexpr (std::is_invocable_v<Constructor, int>) {
        Array<std::invoke_result_t<Constructor, int>> array;
        for (int i = 0; i < count; ++i) array.push_back(constructor(i));
        return array;
    } else {
        Array<std::invoke_result_t<Constructor>> array;
        for (int i = 0; i < count; ++i) array.push_back(constructor());
        return array;
    }
}

// Replaces the elements from start to end, both included, by the results of `selectFunc`, which may take the index as
// well.
template <class T, class Function>
Array<T> Update(Array<T> array, Function selectFunc, int start, int end) {
    detail::Check(start >= 0 && end < int(array.size()));
    for (int i = start; i <= end; ++i) {
        if constexpr (std::is_invocable_v<Function, const T&, int>)
            array[i] = selectFunc(array[i], i);
        else
            array[i] = selectFunc(array[i]);
    }
    return array;
}
template <class T, class Function>
Array<T> Update(Array<T> array, Function selectFunc) {
    int end = int(array.size()) - 1;
    return Update(std::move(array), selectFunc, 0, end);
}

template <class T>
bool Equals(const Array<T>& a, const Same<Array<T>>& b) {
    return a == b;
}

}  // namespace ArrayTools
