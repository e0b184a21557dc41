/*
 * Runs coroutines that pause until a later frame, a condition or the end of the frame. Start runs
 * the body to its next pause; Resume, called with the phase of the frame, first serves the
 * innermost nested routine. Both return whether the routine is still unfinished.
 */
#include "engine/routine.h"

#include "engine/time.h"

namespace engine {

bool Routine::Start() {
    handle_.resume();
    if (auto& error = handle_.promise().error) std::rethrow_exception(std::exchange(error, nullptr));
    return !handle_.done();
}

bool Routine::Resume(bool atEndOfFrame) {
    promise_type& promise = handle_.promise();
    if (promise.inner) {
        try {
            if (promise.inner->Resume(atEndOfFrame)) return true;
        } catch (...) {
            promise.error = std::current_exception();
        }
        // Must precede Start, since the body may set a new inner routine at once.
        promise.inner.reset();
        return Start();
    }
    if (promise.atEndOfFrame != atEndOfFrame) return true;
    // A wait lasts at least until the next frame, even Seconds(0); an empty wait, as from
    // NextFrame, ends there.
    if (!atEndOfFrame && (promise.frame == Time::FrameCount() || (promise.wait && !promise.wait()))) return true;
    return Start();
}

std::suspend_always Routine::promise_type::await_transform(Wait until) {
    wait = std::move(until);
    atEndOfFrame = false;
    frame = Time::FrameCount();
    return {};
}

std::suspend_always Routine::promise_type::await_transform(FrameEnd) {
    atEndOfFrame = true;
    return {};
}

Routine::promise_type::Nested Routine::promise_type::await_transform(Routine nested) {
    // A nested routine that finishes without pausing is never stored.
    if (nested.Start()) inner = std::make_unique<Routine>(std::move(nested));
    return {*this};
}

Routine::Wait NextFrame() {
    return nullptr;
}
Routine::Wait Seconds(float scaled) {
    // The time counts from this call, not from the co_await.
    return [due = Time::Now() + scaled] { return Time::HasCome(due); };
}
Routine::Wait Until(std::function<bool()> condition) {
    return condition;
}
Routine::FrameEnd EndOfFrame() {
    return {};
}

}  // namespace engine
