/*
 * Checks when callbacks are equal, how an event bears handlers that change, destroy or interrupt
 * it during a call, and how long log listeners hear lines. Remove and StopListening are given a
 * callback equal to the one added, so a test keeps in a variable what it wants to take out again.
 */
#include "base/callback.h"

#include <gtest/gtest.h>

#include "base/log.h"

namespace base {
namespace {

int calls = 0;
void Count() {
    ++calls;
}

struct Counter {
    int count = 0;
    void Hit() { ++count; }
    void Other() {}
};

TEST(Callback, EqualityFollowsWhatIsCalled) {
    using Action = Callback<void()>;
    Counter a, b;
    Action lambda([&] { a.Hit(); });
    Action copy = lambda;
    EXPECT_EQ(lambda, copy);
    // Two lambdas with the same text are different, while a copy equals its original. Functions,
    // and methods together with their object, are compared by what they point to.
    EXPECT_NE(lambda, Action([&] { a.Hit(); }));
    EXPECT_EQ(Action(&Count), Action(&Count));
    EXPECT_EQ(Action(&a, &Counter::Hit), Action(&a, &Counter::Hit));
    EXPECT_NE(Action(&a, &Counter::Hit), Action(&b, &Counter::Hit));
    EXPECT_NE(Action(&a, &Counter::Hit), Action(&a, &Counter::Other));
    EXPECT_EQ(Action(), Action(nullptr));
}

TEST(Callback, AGoneObjectIsNotCalled) {
    // A method bound to a null object makes a callback that does nothing when called.
    Callback<void()> gone(static_cast<Counter*>(nullptr), &Counter::Hit);
    gone();
}

TEST(Event, SurvivesBeingChangedWhileItRuns) {
    Event<> event;
    std::string order;
    Event<>::Handler second([&] { order += "2"; });
    Event<>::Handler late([&] { order += "L"; });
    event.Add([&] {
        // During the call, a handler removed before its turn is skipped and one that was added
        // waits for the next call, hence "13". Of the three then registered, two remain once
        // `late` is removed.
        order += "1";
        event.Remove(second);
        event.Add(late);
    });
    event.Add(second);
    event.Add([&] { order += "3"; });
    event();
    EXPECT_EQ(order, "13");
    event.Remove(late);
    EXPECT_EQ(event.Count(), 2u);
}

TEST(Event, MayBeDestroyedByItsOwnHandler) {
    auto event = std::make_unique<Event<>>();
    int after = 0;
    // The handler destroys the event, and with it the owner of the list being run. The handlers of
    // this call must live on until it ends, so the second is still reached.
    event->Add([&] { event.reset(); });
    event->Add([&] { ++after; });
    (*event)();
    EXPECT_EQ(after, 1);
}

TEST(Event, StaysUsableAfterAHandlerThrew) {
    Event<> event;
    Event<>::Handler thrower([] { throw std::runtime_error("broken"); });
    event.Add(thrower);
    EXPECT_THROW(event(), std::runtime_error);
    // The exception has ended the call early. Removing must work as it does outside a call, or the
    // count would stay at 1.
    event.Remove(thrower);
    EXPECT_EQ(event.Count(), 0u);
}

TEST(Log, ReachesListenersUntilTheyStop) {
    log::Warning("before");
    LogCapture capture;
    std::string heard;
    const log::Listener listener([&](LogLevel, const std::string& line) { heard += line; });
    log::Listen(listener);
    log::Warning("careful");
    EXPECT_TRUE(capture.Has(LogLevel::Warning, "careful"));
    EXPECT_EQ(capture.Lines().size(), 1u);
    log::StopListening(listener);
    log::Warning("after");
    EXPECT_EQ(heard, "careful");
}

}  // namespace
}  // namespace base
