// Services of which one counts at a time: a new one takes the place of the one before.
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
    // nullptr when there is none.
    static T* Find() { return Place().one.get(); }

private:
    struct Holder {
        std::shared_ptr<T> one;
    };
    static Holder& Place() { return engine::Current().Service<Holder>(); }
};

}  // namespace Framework
