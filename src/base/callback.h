// Callbacks that can be compared, so that a listener can be removed again, and events that call a list of them.
#pragma once

#include "base/common.h"

namespace base {

template <class Signature>
class FunctionRef;

// Non-owning reference to a function. Only for parameters that aren't kept after the call.
template <class Result, class... Args>
class FunctionRef<Result(Args...)> {
public:
    template <class Function>
    requires(!std::is_same_v<std::remove_cvref_t<Function>, FunctionRef>) FunctionRef(Function&& function)
        : function_(const_cast<void*>(static_cast<const void*>(&function))), call_([](void* target, Args... args) {
              return static_cast<Result>(
                  (*static_cast<std::remove_reference_t<Function>*>(target))(std::forward<Args>(args)...));
          }) {}
    Result operator()(Args... args) const { return call_(function_, std::forward<Args>(args)...); }

private:
    void* function_;
    Result (*call_)(void*, Args...);
};

[[noreturn]] void ThrowEmptyCallback();

template <class Signature>
class Callback;

// Callbacks are equal if they are copies of one another, or call the same free function or the same method of the same
// object. A method's object may be held by a plain pointer or by any reference that tests as false once its object is
// gone; the callback then does nothing. Calling an empty callback is an error.
template <class Result, class... Args>
class Callback<Result(Args...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template <class Function>
    requires std::is_invocable_r_v<Result, Function&, Args...> &&
        (!std::is_same_v<std::decay_t<Function>, Callback>)Callback(Function function) {
        if constexpr (requires { function == nullptr; } && !std::is_class_v<Function>)
            if (function == nullptr) return;
        target_ = std::make_shared<FunctionTarget<Function>>(std::move(function));
    }

    template <class Object, class Method>
    requires std::is_member_function_pointer_v<Method> Callback(Object object, Method method)
        : target_(std::make_shared<MethodTarget<Object, Method>>(std::move(object), method)) {}

    Result operator()(Args... args) const {
        if (!target_) ThrowEmptyCallback();
        return target_->Call(std::forward<Args>(args)...);
    }

    explicit operator bool() const { return target_ != nullptr; }

    // The function that the callback was made from, or nullptr if it isn't of that type.
    template <class Function>
    const Function* Holds() const {
        auto target = dynamic_cast<const FunctionTarget<Function>*>(target_.get());
        return target ? &target->function : nullptr;
    }

    friend bool operator==(const Callback& a, const Callback& b) {
        return a.target_ == b.target_ || (a.target_ && b.target_ && a.target_->Same(*b.target_));
    }

private:
    struct Target {
        virtual ~Target() = default;
        virtual Result Call(Args... args) = 0;
        virtual bool Same(const Target& other) const = 0;
    };

    template <class Function>
    struct FunctionTarget final : Target {
        explicit FunctionTarget(Function function) : function(std::move(function)) {}
        Result Call(Args... args) override { return std::invoke(function, std::forward<Args>(args)...); }
        bool Same(const Target& other) const override {
            if constexpr (std::equality_comparable<Function>) {
                auto same = dynamic_cast<const FunctionTarget*>(&other);
                return same && same->function == function;
            } else {
                return false;
            }
        }
        Function function;
    };

    template <class Object, class Method>
    struct MethodTarget final : Target {
        MethodTarget(Object object, Method method) : object(std::move(object)), method(method) {}
        Result Call(Args... args) override {
            if (!object) return Result();
            return ((*object).*method)(std::forward<Args>(args)...);
        }
        bool Same(const Target& other) const override {
            auto same = dynamic_cast<const MethodTarget*>(&other);
            return same && same->object == object && same->method == method;
        }
        Object object;
        Method method;
    };

    std::shared_ptr<Target> target_;
};

// Runs `work`. A std::exception is logged and not passed on.
void LogErrors(FunctionRef<void()> work);

// Calls all callbacks in order. An exception of one is logged, and the next one is called.
template <class Callbacks, class... Args>
void CallEach(const Callbacks& callbacks, const Args&... args) {
    for (auto& callback : callbacks) LogErrors([&] { callback(args...); });
}

// Calls its callbacks in the order in which they were added. An event may be changed, or destroyed, while it runs: a
// callback removed meanwhile is not called any more, one added meanwhile waits for the next run.
template <class... Args>
class Event {
public:
    using Handler = Callback<void(Args...)>;

    void Add(Handler handler) {
        if (handler) list_->handlers.push_back(std::move(handler));
    }

    // Of several equal callbacks, removes the one added last.
    void Remove(const Handler& handler) {
        auto& handlers = list_->handlers;
        auto found = std::find(handlers.rbegin(), handlers.rend(), handler);
        if (!handler || found == handlers.rend()) return;
        *found = nullptr;
        list_->Tidy();
    }

    void Clear() {
        for (auto& handler : list_->handlers) handler = nullptr;
        list_->Tidy();
    }

    bool Empty() const { return Count() == 0; }
    size_t Count() const {
        return std::count_if(list_->handlers.begin(), list_->handlers.end(), [](auto& h) { return bool(h); });
    }

    // An exception of a callback reaches the caller, and the callbacks after it are not called.
    void operator()(Args... args) const {
        ForEach([&](const Handler& handler) { handler(args...); });
    }
    // An exception of a callback is logged, and the next one is called.
    void CallEach(Args... args) const {
        ForEach([&](const Handler& handler) { LogErrors([&] { handler(args...); }); });
    }

    Event() = default;
    Event(const Event& other) : list_(std::make_shared<List>(*other.list_)) { list_->running = 0; }
    Event& operator=(const Event& other) {
        if (this == &other) return *this;
        Clear();
        for (auto& handler : other.list_->handlers) Add(handler);
        return *this;
    }

private:
    struct List {
        std::vector<Handler> handlers;
        int running = 0;
        void Tidy() {
            if (running == 0) std::erase_if(handlers, [](auto& h) { return !h; });
        }
    };
    struct Running {
        explicit Running(List& list) : list(list) { ++list.running; }
        ~Running() {
            --list.running;
            list.Tidy();
        }
        List& list;
    };

    template <class Call>
    void ForEach(const Call& call) const {
        auto list = list_;
        Running running(*list);
        for (size_t i = 0, count = list->handlers.size(); i < count; ++i)
            if (Handler handler = list->handlers[i]) call(handler);
    }

    std::shared_ptr<List> list_ = std::make_shared<List>();
};

}  // namespace base
