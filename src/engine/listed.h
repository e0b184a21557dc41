// A list of all running components of a class.
#pragma once

#include "engine/component.h"
#include "engine/engine.h"

namespace engine {

// Base class of a component class T whose running components are listed. If T overrides OnEnable or OnDisable, it has
// to call the versions here, too.
template <class T>
class Listed : public Component {
public:
    // The running components, in the order in which they were enabled. Until the next call of All, a component that is
    // disabled leaves a nullptr in the list, and one that is enabled is appended.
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
