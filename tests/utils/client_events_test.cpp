/*
 * Exercises a client event bus: immediate and queued delivery, changes made from inside a handler,
 * a handler that throws, and one-time events. A Listener writes one text line per event it hears
 * and can then run a callback, which lets a test re-enter the bus in mid-delivery. Counting those
 * lines also clears them, so each count covers only what came since the last one.
 */
#include "utils/client_events.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/test_host.h"

using enum ClientEvents;
using Usage = ClientEventManager::Usage;

namespace {

struct Listener {
    std::string heard;
    std::function<void()> then;
    void Hear(ClientEventArgs& args) {
        heard += args.ToString() + "\n";
        if (then) then();
    }
    // Each call builds a new handler value, so unsubscribing has to match on listener and method.
    ClientEventManager::Handler Handler() { return {this, &Listener::Hear}; }
};

class ClientEventBus : public testing::Test {
protected:
    void Fire() { bus.FireEvent(std::make_shared<HPChangedEvent>(5), Usage::Immediate); }
    int Heard(Listener& listener) {
        int lines = int(std::count(listener.heard.begin(), listener.heard.end(), '\n'));
        listener.heard.clear();
        return lines;
    }

    engine::TestEngine engine;
    ClientEventManager& bus = ClientEventManager::Instance();
    base::LogCapture log;
    Listener a, b;
};

TEST_F(ClientEventBus, DeliversAtOnceOrAfterATick) {
    bus.SubscribeEvent(HPChanged, a.Handler());
    Fire();
    EXPECT_EQ(a.heard, "Type:HPChangedEvent, eventType:HPChanged\n");
    a.then = [&] {
        a.then = nullptr;
        bus.FireEvent(HPChanged, Usage::AfterTick);
    };
    bus.FireEvent(HPChanged, Usage::AfterTick);
    // This line comes from the immediate Fire() above; the AfterTick event is still queued.
    EXPECT_EQ(Heard(a), 1);
    bus.Tick(0.1f);
    // The queued event makes `a` queue another from inside the tick, and the same tick delivers
    // both.
    EXPECT_EQ(Heard(a), 2);
    bus.Tick(0.1f);
    EXPECT_EQ(Heard(a), 0);
    bus.UnsubscribeEvent(HPChanged, a.Handler());
    Fire();
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "[FireEvent()] OnEvent is null"));
}

TEST_F(ClientEventBus, ChangesDuringADeliveryFollowItInTheirOrder) {
    bus.SubscribeEvent(HPChanged, a.Handler());
    a.then = [&] {  // `a` ends up subscribed once, and so does `b`
        // Replayed in the reverse order, the second subscription would be a duplicate and the
        // removal would then leave `a` out.
        bus.UnsubscribeEvent(HPChanged, a.Handler());
        bus.SubscribeEvent(HPChanged, a.Handler());
        bus.SubscribeEvent(HPChanged, b.Handler());
        bus.SubscribeEvent(HPChanged, b.Handler());
        a.then = nullptr;
    };
    Fire();
    EXPECT_TRUE(log.Has(base::LogLevel::Warning, "Can not SubscribeEvent during FireEvent[HPChanged]! Check Code!"));
    EXPECT_EQ(Heard(a), 1);
    EXPECT_EQ(Heard(b), 0);
    Fire();
    EXPECT_EQ(Heard(a), 1);
    EXPECT_EQ(Heard(b), 1);
}

TEST_F(ClientEventBus, GoesOnAfterAHandlerThatThrows) {
    bus.SubscribeEvent(HPChanged, a.Handler());
    a.then = [&] {
        bus.SubscribeEvent(HPChanged, b.Handler());
        throw std::runtime_error("handler");
    };
    EXPECT_THROW(Fire(), std::runtime_error);
    a.then = nullptr;
    // `b` hears this only if the throw ended the delivery and kept the subscription requested
    // before it.
    Fire();
    EXPECT_EQ(Heard(b), 1);
}

TEST_F(ClientEventBus, OneshotFiresATypeOnce) {
    bus.SubscribeEvent(HPChanged, a.Handler());
    ClientEventOneshot oneshot;
    oneshot.FireEventOneshot(HPChanged, Usage::Immediate);
    oneshot.FireEventOneshot(HPChanged, Usage::Immediate);
    EXPECT_EQ(Heard(a), 1);
    // The one-time rule does not hold back a plain FireEvent of the same type.
    oneshot.FireEvent(HPChanged, Usage::Immediate);
    EXPECT_EQ(Heard(a), 1);
}

}  // namespace
