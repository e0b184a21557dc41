// An object pool. Of the idle objects, the one that has waited longest is reused first.
#pragma once

#include <deque>

#include "base/common.h"

namespace Framework {

// T is how the pool holds an object: a value, a std::unique_ptr, a Ref.
template <class T>
class Pool {
public:
    using Builder = std::function<T()>;
    using Destroyer = std::function<void(T)>;

    static constexpr int UNLIMITED = std::numeric_limits<int>::max();

    // Without a builder, new objects are default-constructed; without a destroyer, those beyond maxSize are just
    // dropped.
    explicit Pool(int maxSize, Builder builder = nullptr, Destroyer destroyer = nullptr)
        : maxSize_(maxSize), builder_(std::move(builder)), destroyer_(std::move(destroyer)) {}

    T Spawn() {
        if (idle_.empty()) return builder_ ? builder_() : T();
        T oldest = std::move(idle_.front());
        idle_.pop_front();
        return oldest;
    }

    void Recycle(T object) {
        if (IsMissing(object)) return;
        if (Count() != maxSize_)
            idle_.push_back(std::move(object));
        else if (destroyer_)
            destroyer_(std::move(object));
    }

    void Clear() {
        for (T& object : std::exchange(idle_, {}))
            if (destroyer_ && !IsMissing(object)) destroyer_(std::move(object));
    }

    int Count() const { return int(idle_.size()); }

private:
    static bool IsMissing(const T& object) {
        if constexpr (requires { object == nullptr; })
            return object == nullptr;
        else
            return false;
    }

    int maxSize_;
    Builder builder_;
    Destroyer destroyer_;
    std::deque<T> idle_;
};

}  // namespace Framework
