// References that know when their object is gone.
#pragma once

#include "base/common.h"

namespace base {

// Control block that outlives its object: whether the object still counts as existing, and how many references there
// are to it.
struct Life {
    bool alive = true;
    uint32_t watchers = 1;   // number of references, plus one for the object itself
    uint32_t onlookers = 0;  // how many of the references are Onlookers
};

// Base of objects that have one owner and are referred to by Ref everywhere else.
// The owner can end the object's life first, so that all references read as missing at once, and delete the object when
// it is safe to.
class Living {
public:
    Living() : life_(new Life) {}
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;
    virtual ~Living() {
        life_->alive = false;
        Unwatch(life_);
    }

    bool IsAlive() const { return life_->alive; }
    Life* GetLife() const { return life_; }
    // Number of references to the object except for Onlookers. An asset without users may be unloaded.
    uint32_t Users() const { return life_->watchers - life_->onlookers - 1; }

    static void Unwatch(Life* life) {
        if (life && --life->watchers == 0) delete life;
    }

protected:
    void EndLife() { life_->alive = false; }

private:
    Life* life_;
};

// Reads as missing (false, nullptr) once its object's life has ended. Main thread only.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : Ref(object, object ? LifeOf(object) : nullptr) {}
    Ref(const Ref& other) : Ref(other.object_, other.life_) {}
    Ref(Ref&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
        : Ref(other.Get(), other.Get() ? other.GetLife() : nullptr) {}
    ~Ref() { Living::Unwatch(life_); }

    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        std::swap(life_, other.life_);
        return *this;
    }

    // The object, or nullptr when it is gone.
    T* Get() const { return life_ && life_->alive ? object_ : nullptr; }

    // Using a missing object is the caller's fault: it throws instead of touching freed memory.
    T* operator->() const {
        if (!life_ || !life_->alive) ThrowMissing();
        return object_;
    }
    T& operator*() const { return *operator->(); }

    explicit operator bool() const { return life_ && life_->alive; }
    Life* GetLife() const { return life_; }

    // All missing references are equal.
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    Ref(T* object, Life* life) : object_(object), life_(life) {
        if (life_) ++life_->watchers;
    }
    static Life* LifeOf(const Living* living) { return living->GetLife(); }
    [[noreturn]] static void ThrowMissing() {
        throw std::logic_error("The object that is used is missing or destroyed");
    }

    T* object_ = nullptr;
    Life* life_ = nullptr;
};

// Weak reference: reads as missing once its object is gone, like a Ref, but doesn't count as a user of the object.
template <class T>
class Onlooker {
public:
    Onlooker() = default;
    explicit Onlooker(T* object) : ref_(object) { Count(1); }
    Onlooker(const Onlooker& other) : ref_(other.ref_) { Count(1); }
    Onlooker(Onlooker&& other) noexcept : ref_(std::exchange(other.ref_, nullptr)) {}
    Onlooker& operator=(Onlooker other) noexcept {
        std::swap(ref_, other.ref_);
        return *this;
    }
    ~Onlooker() { Count(-1); }

    T* Get() const { return ref_.Get(); }
    T* operator->() const { return ref_.operator->(); }
    explicit operator bool() const { return bool(ref_); }

private:
    void Count(int change) {
        if (Life* life = ref_.GetLife()) life->onlookers += uint32_t(change);
    }
    Ref<T> ref_;
};

}  // namespace base

template <class T>
struct std::hash<base::Ref<T>> {
    size_t operator()(const base::Ref<T>& ref) const { return std::hash<T*>()(ref.Get()); }
};
