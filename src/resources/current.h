// A base class for services with one current instance, which Make replaces.
#pragma once

#include "engine/engine.h"

namespace Framework {

template <class T>
class Current : public std::enable_shared_from_this<T> {
public:
    template <class Made = T, class... Args>
    static Made& Make(Args&&... args) {
        auto made = std::make_shared<Made>(std::forward<Args>(args)...);
        Made& current = *made;
        Place().one = std::move(made);
        return current;
    }
    // Returns the current instance, or nullptr.
    static T* Find() { return Place().one.get(); }

private:
    struct Holder {
        std::shared_ptr<T> one;
    };
    static Holder& Place() { return engine::Current().Service<Holder>(); }
};

}  // namespace Framework
