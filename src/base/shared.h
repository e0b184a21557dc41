// Reference-counted objects: the last reference deletes the object.
#pragma once

#include "base/common.h"

namespace base {

// An object and all references to it belong to one thread at a time.
class Counted {
public:
    Counted() = default;
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;
    virtual ~Counted() = default;

    bool IsShared() const { return owners_ > 0; }  // false on the stack and inside other objects

private:
    friend class SharedAny;
    uint32_t owners_ = 0;
};

// A reference to an object whose class is unknown; every Shared<T> is one.
class SharedAny {
public:
    SharedAny() = default;
    explicit SharedAny(Counted* object) : object_(object) { Take(); }
    SharedAny(const SharedAny& other) : object_(other.object_) { Take(); }
    SharedAny(SharedAny&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    SharedAny& operator=(SharedAny other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~SharedAny() {
        if (object_ && --object_->owners_ == 0) delete object_;
    }

    Counted* Object() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }
    // Two references are equal when they hold the same object, whatever is in it.
    friend bool operator==(const SharedAny& a, const SharedAny& b) { return a.object_ == b.object_; }

protected:
    [[noreturn]] static void ThrowMissing() { throw std::logic_error("The record that is used is missing"); }

private:
    void Take() {
        if (object_) ++object_->owners_;
    }
    Counted* object_ = nullptr;
};

// A reference to a T, or to none. T may be incomplete until the object is used.
template <class T>
class Shared : public SharedAny {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    explicit Shared(T* object) : SharedAny(object) {}
    template <std::derived_from<T> Derived>
    Shared(Shared<Derived> other) : SharedAny(std::move(other)) {}

    T* get() const { return static_cast<T*>(Object()); }
    // Servers, data and scripts may leave out any record, so using a missing one throws instead of crashing.
    T* operator->() const {
        if (!Object()) ThrowMissing();
        return get();
    }
    T& operator*() const { return *operator->(); }
};

template <class T, class... Args>
Shared<T> MakeShared(Args&&... args) {
    return Shared<T>(new T(std::forward<Args>(args)...));
}

// Casts a reference without a check: the caller must know that the object is a T.
template <class T>
Shared<T> SharedCast(const SharedAny& object) {
    return Shared<T>(static_cast<T*>(object.Object()));
}

}  // namespace base

template <class T>
struct std::hash<base::Shared<T>> {
    size_t operator()(const base::Shared<T>& object) const {
        return reinterpret_cast<uintptr_t>(object.Object()) / alignof(std::max_align_t);
    }
};
