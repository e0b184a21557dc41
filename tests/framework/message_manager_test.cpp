/*
 * Sends numbered messages over a bus and records the numbers that arrive. Posted messages wait for
 * Process, which delivers what was there when it began, while SendDirectly calls the handlers at
 * once. The checks take the record through Heard(), which also empties it for the next one.
 */
#include "framework/message_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

namespace Framework {
namespace {

using testing::ElementsAre;

struct Note : Message {
    explicit Note(int value) : value(value) {}
    int value;
};
struct LoudNote : Note {
    using Note::Note;
};

class MessageManagerTest : public testing::Test {
protected:
    MessageManager bus;
    std::vector<int> heard;
    // The cast is unchecked, so only Note and classes derived from it may reach this handler.
    MessageManager::Handler listen = [this](Message& m) { heard.push_back(static_cast<Note&>(m).value); };
    std::vector<int> Heard() { return std::exchange(heard, {}); }
    void Post(int value) { bus.Send(std::make_unique<Note>(value)); }
};

// Handlers are found by the exact class of the message: one for the base class hears neither
// message, and the one for LoudNote doesn't hear a plain Note.
TEST_F(MessageManagerTest, OnlyTheExactClassIsHeard) {
    bus.Register<Message>(listen);
    bus.Register<LoudNote>(listen);
    Post(1);
    bus.Send(std::make_unique<LoudNote>(2));
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(2));
}

TEST_F(MessageManagerTest, RegistrationsWaitForTheNextPass) {
    bus.Register<Note>(listen);
    bus.Unregister<Note>(listen);
    Post(1);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre());

    bus.Register<Note>(listen);
    bus.Register<Note>([this](Message&) { heard.push_back(0); });
    Post(2);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(2, 0));

    // Removed and added again, listen moves to the end of the order, hence 0 before 3.
    bus.Unregister<Note>(listen);
    bus.Register<Note>(listen);
    Post(3);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(0, 3));
}

TEST_F(MessageManagerTest, OrderOfDelivery) {
    bus.Register<Note>(listen);
    // Sent first but heard last: Process delivers these after the messages from Send.
    std::thread([&] { bus.SendThreadSafely(std::make_unique<Note>(3)); }).join();
    Post(1);
    Post(2);
    Note direct(0);
    bus.SendDirectly(direct);
    EXPECT_THAT(Heard(), ElementsAre(0));
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(1, 2, 3));
}

TEST_F(MessageManagerTest, WhatAHandlerPostsWaitsForTheNextPass) {
    bus.Register<Note>([&](Message& m) {
        heard.push_back(static_cast<Note&>(m).value);
        if (heard.back() == 1) Post(2);
    });
    Post(1);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(1));
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(2));
}

TEST_F(MessageManagerTest, AFailingHandlerLosesOneMessageOnly) {
    bus.Register<Note>([&](Message& m) {
        if (static_cast<Note&>(m).value == 1) throw std::runtime_error("broken");
    });
    bus.Register<Note>(listen);
    Post(1);
    Post(2);
    // The first handler throws on 1 before listen has had its turn, so that message is lost, while
    // 2 stays queued.
    EXPECT_THROW(bus.Process(), std::runtime_error);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre(2));
}

TEST_F(MessageManagerTest, ClearForgetsEverything) {
    bus.Register<Note>(listen);
    bus.Process();
    Post(1);
    std::thread([&] { bus.SendThreadSafely(std::make_unique<Note>(2)); }).join();
    // Both ways of sending must be emptied. As listen is registered again afterwards, a message
    // left over would be heard as 1 or 2.
    bus.Clear();
    bus.Register<Note>(listen);
    bus.Process();
    EXPECT_THAT(Heard(), ElementsAre());
}

}  // namespace
}  // namespace Framework
