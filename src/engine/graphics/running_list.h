// The components of a class that run, in the order in which they began to.
#pragma once

#include "engine/engine.h"

namespace engine {

// T keeps its place in the list in `place_`.
template <class T>
class RunningList {
public:
    static RunningList& Get() { return Current().Service<RunningList>(); }

    void Join(T& component) {
        component.place_ = all_.size();
        all_.push_back(&component);
    }
    void Leave(T& component) {
        all_[component.place_] = nullptr;
        hasGaps_ = true;
    }
    const std::vector<T*>& All() {
        if (hasGaps_) {
            std::erase(all_, nullptr);
            for (size_t i = 0; i < all_.size(); ++i) all_[i]->place_ = i;
            hasGaps_ = false;
        }
        return all_;
    }

private:
    std::vector<T*> all_;
    bool hasGaps_ = false;
};

}  // namespace engine
