/*
 * Feeds raw events to Input and checks what a game sees of them frame by frame. Events wait in a
 * queue until the engine steps, so a test first queues them, then steps, then compares. StateOf()
 * and Phases() turn the state of a key or of the touches into a short string, which lets a whole
 * sequence of frames be listed as plain text.
 */
#include "engine/input.h"

#include <gtest/gtest.h>

#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

class InputTest : public testing::Test {
protected:
    // Those of the words "down", "held" and "up" that are true for the key.
    static std::string StateOf(std::string_view key) {
        std::string state;
        if (Input::WentDown(key)) state += "down ";
        if (Input::IsDown(key)) state += "held ";
        if (Input::WentUp(key)) state += "up ";
        return state;
    }
    static std::string Phases() {
        std::string phases;
        // The value of the phase picks its letter: B for begun, M for moved, S for still, E for
        // ended and C for cancelled. The order of the letters must match the enum.
        for (const Touch& touch : Input::Touches())
            phases += std::to_string(touch.finger) + "BMSEC"[int(touch.phase)] + " ";
        return phases;
    }
    std::string NextPhases() {
        engine.Step(0.1);
        return Phases();
    }

    TestEngine engine;
};

TEST_F(InputTest, KeysShowTheirChangesForOneFrame) {
    Input::Press("escape");
    EXPECT_EQ(StateOf("escape"), "") << "nothing changes inside a frame";
    for (const char* state : {"down held ", "held ", "held "}) {
        engine.Step(0.1);
        EXPECT_EQ(StateOf("escape"), state);
        Input::Press("escape");  // a key that repeats is pressed once
    }
    Input::Release("escape");
    Input::Release("f9");  // was never pressed
    for (const char* state : {"up ", ""}) {
        engine.Step(0.1);
        EXPECT_EQ(StateOf("escape"), state);
        EXPECT_EQ(StateOf("f9"), "");
    }
}

TEST_F(InputTest, QuickPressesAreAllSeenInTheirOrderAndPlace) {
    // Both clicks are queued before a frame runs. They take four frames, since a press and its
    // release are shown one after the other, and the pointer waits at x = 0 until the first
    // release has been seen.
    for (int i = 0; i < 2; ++i) {
        Input::MovePointer({10.0f * i, 5});
        Input::Press(Input::POINTER);
        Input::Release(Input::POINTER);
    }
    struct Frame {
        const char* state;
        float x;
    };
    for (auto [state, x] : {Frame{"down held ", 0}, {"up ", 0}, {"down held ", 10}, {"up ", 10}, {"", 10}}) {
        engine.Step(0.1);
        EXPECT_EQ(StateOf(Input::POINTER), state);
        EXPECT_EQ(Input::PointerPosition(), Vector2(x, 5));
    }
}

TEST_F(InputTest, NamedButtonsStandForAnyOfTheirKeys) {
    Input::NameButton("Back", {"escape", "backspace"});
    Input::Press("backspace");
    Input::Press("space");
    engine.Step(0.1);
    EXPECT_TRUE(Input::WentDown("Back"));
    // Jump isn't named here, so the engine itself ties it to the space key.
    EXPECT_TRUE(Input::WentDown("Jump"));
    EXPECT_FALSE(Input::WentDown("Fire1"));
}

TEST_F(InputTest, WheelAndTextBelongToTheirFrame) {
    Input::TurnWheel(1);
    Input::TurnWheel(0.5f);
    Input::Type("ä");
    Input::Type("b");
    engine.Step(0.1);
    // Turns within one frame add up, 1 + 0.5, and are gone in the next.
    EXPECT_EQ(Input::Wheel(), 1.5f);
    EXPECT_EQ(Input::TypedText(), "äb");
    engine.Step(0.1);
    EXPECT_EQ(Input::Wheel(), 0);
    EXPECT_EQ(Input::TypedText(), "");
}

TEST_F(InputTest, TouchesGoThroughTheirPhases) {
    Input::BeginTouch(7, {1, 1});
    Input::BeginTouch(2, {50, 50});
    EXPECT_EQ(NextPhases(), "7B 2B ");
    Input::MoveTouch(2, {60, 50});
    Input::MoveTouch(2, {60, 55});
    Input::MoveTouch(3, {0, 0});  // this finger doesn't touch the screen
    EXPECT_EQ(NextPhases(), "7S 2M ");
    // Two moves between frames become one, from (50, 50) to (60, 55).
    EXPECT_EQ(Input::Touches()[1].movement, Vector2(10, 5));
    Input::CancelTouch(2);
    Input::EndTouch(7);
    // Touches keep the order in which the fingers came down, although finger 2 left first.
    EXPECT_EQ(NextPhases(), "7E 2C ");
    EXPECT_EQ(Input::Touches()[1].position, Vector2(60, 55));
    EXPECT_EQ(NextPhases(), "");

    // Two taps of the same finger between two frames.
    for (int i = 0; i < 2; ++i) {
        Input::BeginTouch(0, {1, 1});
        Input::EndTouch(0);
    }
    // The second touch can't begin before the end of the first has been shown, so two taps take
    // four frames.
    for (const char* phases : {"0B ", "0E ", "0B ", "0E ", ""}) EXPECT_EQ(NextPhases(), phases);
}

TEST_F(InputTest, TheFirstFingerIsThePointer) {
    Input::BeginTouch(1, {10, 20});
    Input::BeginTouch(2, {30, 40});
    engine.Step(0.1);
    EXPECT_EQ(StateOf(Input::POINTER), "down held ");
    Input::MoveTouch(1, {11, 20});
    Input::MoveTouch(2, {31, 40});
    // Neither the moves nor the end of the second finger affect the pointer, which stays held
    // until finger 1 is lifted.
    Input::EndTouch(2);
    engine.Step(0.1);
    EXPECT_EQ(StateOf(Input::POINTER), "held ");
    EXPECT_EQ(Input::PointerPosition(), Vector2(11, 20));
    Input::EndTouch(1);
    engine.Step(0.1);
    EXPECT_EQ(StateOf(Input::POINTER), "up ");
}

}  // namespace
}  // namespace engine
