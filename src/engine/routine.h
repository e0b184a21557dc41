// Work that goes on over several frames, written as a coroutine:
//
//   Routine Blink(Light& light) {
//       light.SetEnabled(false);
//       co_await Seconds(0.5f);
//       light.SetEnabled(true);
//   }
//   component.StartRoutine(Blink(light));
#pragma once

#include <coroutine>

#include "base/common.h"

namespace engine {

class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    // Says each frame whether the wait is over.
    using Wait = std::function<bool()>;
    struct EndOfFrame {};

    struct promise_type {
        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        std::suspend_always await_transform(Wait until) {
            wait = std::move(until);
            return {};
        }
        std::suspend_always await_transform(EndOfFrame) {
            atEndOfFrame = true;
            return {};
        }
        std::suspend_always await_transform(Routine nested);  // until it has ended

        Wait wait;
        bool atEndOfFrame = false;
        std::unique_ptr<Routine> inner;
        std::exception_ptr error;
    };

    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }

    // Runs to the next wait. False once it has ended; an error that escaped it is thrown here.
    bool Resume(bool atEndOfFrame);

private:
    explicit Routine(Handle handle) : handle_(handle) {}
    Handle handle_;
};

Routine::Wait NextFrame();
Routine::Wait Seconds(float scaled);
Routine::Wait UnscaledSeconds(float seconds);
Routine::Wait Until(std::function<bool()> condition);

}  // namespace engine
