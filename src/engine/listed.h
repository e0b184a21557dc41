// The components of a class that run.
#pragma once

#include "engine/component.h"
#include "engine/engine.h"

namespace engine {

// What such a class T derives from. When it has more to do as it begins and ceases to run, it calls these two as well.
template <class T>
class Listed : public Component {
public:
    // In the order in which they began to. One that begins later stands at the end.
    static const std::vector<T*>& All() {
        auto& [all, hasGaps] = Current().Service<List>();
        if (std::exchange(hasGaps, false)) {
            std::erase(all, nullptr);
            for (size_t i = 0; i < all.size(); ++i) all[i]->Listed::place_ = i;
        }
        return all;
    }

protected:
    void OnEnable() override {
        auto& all = Current().Service<List>().all;
        place_ = all.size();
        all.push_back(static_cast<T*>(this));
    }
    void OnDisable() override {
        List& list = Current().Service<List>();
        list.all[place_] = nullptr;
        list.hasGaps = true;
    }

    size_t Place() const { return place_; }

private:
    struct List {
        std::vector<T*> all;
        bool hasGaps = false;
    };

    size_t place_ = 0;
};

}  // namespace engine
