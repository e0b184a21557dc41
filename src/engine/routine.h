// Work that goes on over several frames, written as a coroutine:
//
//   Routine Blink(Ref<Light> light) {
//       light->SetEnabled(false);
//       co_await Seconds(0.5f);
//       if (light) light->SetEnabled(true);
//   }
//   component.StartRoutine(Blink(light));
//
// The parameters of a coroutine are copied into it, but what a lambda captures is not. Pass objects as Ref and
// everything else by value.
#pragma once

#include <coroutine>

#include "base/common.h"

namespace engine {

class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    // Called once in each later frame; returns true when the wait is over. An empty Wait is over in the next frame.
    using Wait = std::function<bool()>;
    struct FrameEnd {};

    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }

    // Start runs the routine to its first wait, and Resume to the next one if the present wait is over. Both return
    // false when the routine has ended instead. An exception that escapes the routine ends it and is thrown here.
    bool Start();
    bool Resume(bool atEndOfFrame);

private:
    explicit Routine(Handle handle) : handle_(handle) {}
    Handle handle_;
};

struct Routine::promise_type {
    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    std::suspend_always await_transform(Wait until);
    std::suspend_always await_transform(FrameEnd);

    // A routine that awaits another one continues when the other has ended. An exception that escapes the other one is
    // thrown at the co_await.
    struct Nested {
        promise_type& outer;
        bool await_ready() const { return !outer.inner; }
        void await_suspend(Handle) const {}
        void await_resume() const {
            if (outer.error) std::rethrow_exception(std::exchange(outer.error, nullptr));
        }
    };
    Nested await_transform(Routine nested);

    Wait wait;
    bool atEndOfFrame = false;
    int frame = 0;  // in which the wait began
    std::unique_ptr<Routine> inner;
    std::exception_ptr error;
};

// What a routine can wait for, besides another routine.
Routine::Wait NextFrame();
Routine::Wait Seconds(float scaled);
Routine::Wait Until(std::function<bool()> condition);
Routine::FrameEnd EndOfFrame();  // after drawing

}  // namespace engine
