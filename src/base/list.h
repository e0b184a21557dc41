// The list type that records (base/schema.h) use.
#pragma once

#include "base/common.h"

namespace base {

// The part of a list that doesn't depend on the element type, for code that works on any record.
class AnyList {
public:
    size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }
    bool IsNull() const { return isNull_; }
    void* Elements() const { return elements_; }

protected:
    [[noreturn]] static void ThrowMissing() { throw std::out_of_range("The element that is used is missing"); }

    // Raw storage for capacity_ elements, of which only the first size_ are constructed. Growing,
    // shrinking and destroying all rely on this.
    void* elements_ = nullptr;
    uint32_t size_ = 0;
    // Shares 32 bits with the null flag, which is why reserve refuses 2^31 elements or more.
    uint32_t capacity_ : 31 = 0;
    uint32_t isNull_ : 1 = false;
};

// Used like a std::vector, but a third smaller, and it can be null. A null list reads as an empty one, and stops being
// null as soon as it is assigned to or something is added.
template <class T>
class List : public AnyList {
public:
    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    List() = default;
    // Not explicit, so that nullptr can be passed or assigned where a list is expected.
    List(std::nullptr_t) { isNull_ = true; }
    explicit List(size_t size) { resize(size); }
    List(std::initializer_list<T> elements) : List(elements.begin(), elements.end()) {}
    template <std::forward_iterator Iterator>
    List(Iterator first, Iterator last) {
        // The range is walked more than once, here to count and then to copy, so single-pass
        // iterators are not accepted.
        reserve(std::distance(first, last));
        std::uninitialized_copy(first, last, begin());
        size_ = uint32_t(std::distance(first, last));
    }
    // Copying the elements alone would turn a null list into an empty one, so the flag is copied
    // separately.
    List(const List& other) : List(other.begin(), other.end()) { isNull_ = other.isNull_; }
    List(List&& other) noexcept { swap(other); }
    // The parameter is already a copy or a moved list. After the swap it holds the old elements
    // and destroys them, so assigning a list to itself works too.
    List& operator=(List other) noexcept {
        swap(other);
        return *this;
    }
    ~List() {
        std::destroy(begin(), end());
        std::allocator<T>().deallocate(data(), capacity_);
    }
    // Swaps the whole base part, because std::swap can't take references to the bit-fields.
    void swap(List& other) noexcept { std::swap(static_cast<AnyList&>(*this), static_cast<AnyList&>(other)); }

    T* data() { return static_cast<T*>(elements_); }
    const T* data() const { return static_cast<const T*>(elements_); }
    T* begin() { return data(); }
    T* end() { return data() + size_; }
    const T* begin() const { return data(); }
    const T* end() const { return data() + size_; }
    T& operator[](size_t index) { return data()[Checked(index)]; }
    const T& operator[](size_t index) const { return data()[Checked(index)]; }
    T& front() { return (*this)[0]; }
    const T& front() const { return (*this)[0]; }
    // On an empty list the index wraps around to the largest size_t, which Checked refuses.
    T& back() { return (*this)[size() - 1]; }
    const T& back() const { return (*this)[size() - 1]; }

    template <class... Args>
    T& emplace_back(Args&&... args) {
        if (size_ < capacity_) return Append(std::forward<Args>(args)...);
        T element(std::forward<Args>(args)...);  // the arguments may be part of this list
        // Doubles the size in 64 bits, so that it can't wrap before reserve checks it. A full list
        // of 4 grows to 8, one of 5 to 10.
        reserve(std::max<size_t>(4, size_ * size_t{2}));
        return Append(std::move(element));
    }
    void push_back(T element) { emplace_back(std::move(element)); }
    // back() throws on an empty list before size_ can drop below zero.
    void pop_back() { std::destroy_at(&back()), --size_; }
    T* insert(const T* at, T element) {
        // Taken before the element is added, since growing moves the elements and leaves `at`
        // dangling. Inserting x at index 1 of a, b, c first gives a, b, c, x, and the rotation
        // makes it a, x, b, c.
        size_t index = at - begin();
        emplace_back(std::move(element));
        std::rotate(begin() + index, end() - 1, end());
        return begin() + index;
    }
    T* erase(const T* first, const T* last) {
        // Moves the tail over the gap, then destroys what is left at the end. Erasing indices 1 to
        // 2 of a, b, c, d moves d to index 1 and leaves a size of 2.
        T* kept = std::move(begin() + (last - begin()), end(), begin() + (first - begin()));
        std::destroy(kept, end());
        size_ = uint32_t(kept - begin());
        return begin() + (first - begin());
    }
    T* erase(const T* at) { return erase(at, at + 1); }
    // Keeps the capacity, and turns a null list into an empty one.
    void clear() { resize(0); }

    void resize(size_t size) {
        reserve(size);
        // New elements are value-initialized, so numbers start at zero. Unlike emplace_back, this
        // reserves exactly the size asked for.
        if (size > size_)
            std::uninitialized_value_construct(end(), begin() + size);
        else
            std::destroy(begin() + size, end());
        size_ = uint32_t(size);
        isNull_ = false;
    }
    void reserve(size_t capacity) {
        // Never shrinks. Beyond this line, the elements move and pointers to them become invalid.
        if (capacity <= capacity_) return;
        if (capacity >= 1u << 31) throw std::length_error("a list holds less than 2^31 elements");
        T* grown = std::allocator<T>().allocate(capacity);
        std::uninitialized_move(begin(), end(), grown);
        std::destroy(begin(), end());
        std::allocator<T>().deallocate(data(), capacity_);
        elements_ = grown;
        capacity_ = uint32_t(capacity);
    }

    // Ignores the null flag: a null list equals an empty one.
    friend bool operator==(const List& a, const List& b) { return std::equal(a.begin(), a.end(), b.begin(), b.end()); }

private:
    size_t Checked(size_t index) const {
        if (index >= size_) ThrowMissing();
        return index;
    }
    template <class... Args>
    T& Append(Args&&... args) {
        // Needs spare capacity, which emplace_back ensures. The size grows only after
        // construction, so a constructor that throws leaves the list unchanged.
        T* added = std::construct_at(end(), std::forward<Args>(args)...);
        ++size_;
        isNull_ = false;
        return *added;
    }
};

}  // namespace base
