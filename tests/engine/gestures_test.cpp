/*
 * Feeds touches, the pointer and the wheel into Input and compares the gestures that come out as
 * short texts. The listeners of the fixture turn each gesture into a line in `events`, and Frame
 * empties them, steps once and returns the new ones. Input given before a call of Frame thus
 * belongs to that frame, and each expectation covers one frame alone.
 */
#include "engine/gestures/gestures.h"

#include <gmock/gmock.h>

#include "base/format.h"
#include "engine/graphics/screen.h"
#include "engine/test_host.h"
#include "engine/time.h"

namespace engine {
namespace {

using base::Vector2;
using testing::ElementsAre;
using testing::IsEmpty;

class GesturesTest : public testing::Test {
protected:
    GesturesTest() {
        Screen::Get().dpi = 100;  // up to 6 pixels count as standing still
        // Picks a sign by the value of the phase: + begins, ~ goes on, - ends. The finger follows,
        // so "drag+2 10,0" means that finger 2 began a drag by 10 pixels to the right.
        auto phase = [](GesturePhase phase) { return std::string("+~-").substr(size_t(phase), 1); };
        auto at = [](const Vector2& point) { return base::Format("{0},{1}", point.x, point.y); };
        gestures.OnDrag.Add([=, this](const DragGesture& drag) {
            events.push_back("drag" + phase(drag.phase) + std::to_string(drag.finger) + " " + at(drag.movement));
        });
        gestures.OnTap.Add([=, this](const TapGesture& tap) { events.push_back("tap " + at(tap.position)); });
        gestures.OnLongPress.Add([=, this](const LongPressGesture&) { events.push_back("press"); });
        gestures.OnPinch.Add([=, this](const PinchGesture& pinch) {
            events.push_back("pinch" + phase(pinch.phase) + " " + base::Format("{0}", pinch.delta));
        });
    }
    // Steps a frame and returns its events.
    std::vector<std::string> Frame(double seconds = 0.02) {
        events.clear();
        engine.Step(seconds);
        return events;
    }

    // Members are made in the order of their declaration, so the engine exists by the time
    // Gestures::Get() runs.
    TestEngine engine;
    Gestures& gestures = Gestures::Get();
    std::vector<std::string> events;
};

TEST_F(GesturesTest, AFingerTapsRestsOrDrags) {
    Input::BeginTouch(1, {100, 100});
    EXPECT_THAT(Frame(), IsEmpty());
    // 4 pixels stay within the limit of 6, so this is still a tap, reported where the finger was
    // lifted.
    Input::MoveTouch(1, {104, 100});
    Input::EndTouch(1);
    EXPECT_THAT(Frame(), ElementsAre("tap 104,100"));

    Time::SetScale(0);  // gestures run on unscaled time
    Input::BeginTouch(1, {100, 100});
    Frame();
    EXPECT_THAT(Frame(0.5), IsEmpty());
    EXPECT_THAT(Frame(0.5), ElementsAre("press"));
    // After a long press, lifting the finger is no tap.
    Input::EndTouch(1);
    EXPECT_THAT(Frame(), IsEmpty());

    Input::BeginTouch(2, {100, 100});
    Frame();
    // Beyond the limit, the drag reports the whole way of 10 pixels, including the part that was
    // held back.
    Input::MoveTouch(2, {110, 100});
    EXPECT_THAT(Frame(), ElementsAre("drag+2 10,0"));
    Input::MoveTouch(2, {110, 95});
    EXPECT_THAT(Frame(), ElementsAre("drag~2 0,-5"));
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_THAT(Frame(0.1), ElementsAre("drag~2 0,0")) << "it stands still";
    Input::MoveTouch(2, {111, 95});
    Input::EndTouch(2);
    EXPECT_THAT(Frame(), ElementsAre("drag~2 1,0", "drag-2 0,0"));
    Input::BeginTouch(2, {100, 100});
    Frame();
    Input::CancelTouch(2);
    EXPECT_THAT(Frame(), IsEmpty());
}

TEST_F(GesturesTest, WhatEndsInASlowFrameIsStillATapOrAFling) {
    Input::BeginTouch(1, {100, 100});
    Frame();
    Input::EndTouch(1);
    // The finger went up in this frame, so its full second must not turn the tap into a long
    // press.
    EXPECT_THAT(Frame(1), ElementsAre("tap 100,100"));
    Input::BeginTouch(1, {100, 100});
    Frame();
    Input::MoveTouch(1, {150, 100});
    Frame();
    Input::EndTouch(1);
    // No "drag~1 0,0" may come before the end, as it would say that the finger had stopped.
    EXPECT_THAT(Frame(1), ElementsAre("drag-1 0,0"));

    Input::Press(Input::POINTER);
    Frame();
    Input::Release(Input::POINTER);
    // Nobody moved the pointer: it is where the first touch was last.
    EXPECT_THAT(Frame(1), ElementsAre("tap 150,100"));
}

TEST_F(GesturesTest, TwoFingersPinch) {
    Input::BeginTouch(1, {100, 100});
    Input::BeginTouch(2, {200, 100});
    EXPECT_THAT(Frame(), IsEmpty());
    Input::MoveTouch(2, {204, 100});
    EXPECT_THAT(Frame(), IsEmpty());
    Input::MoveTouch(2, {210, 100});
    // The distance grew from 100 to 110, and the pinch gives all 10 at once.
    EXPECT_THAT(Frame(), ElementsAre("drag+2 10,0", "pinch+ 10"));
    Input::MoveTouch(1, {103, 100});
    // Finger 1 moved too little for a drag of its own, but a running pinch follows each change:
    // 110 to 107.
    EXPECT_THAT(Frame(), ElementsAre("pinch~ -3"));
    Input::EndTouch(1);
    EXPECT_THAT(Frame(), ElementsAre("pinch- 0")) << "nobody taps with two fingers";
    Input::MoveTouch(2, {210, 110});
    EXPECT_THAT(Frame(), ElementsAre("drag~2 0,10"));
}

TEST_F(GesturesTest, AListenerThatFailsStopsNobody) {
    gestures.OnDrag.Clear();
    // Added first, so that the other listener is called only if the exception is caught in
    // between.
    gestures.OnDrag.Add([](const DragGesture&) { throw std::runtime_error("the script has a fault"); });
    gestures.OnDrag.Add(
        [this](const DragGesture& drag) { events.push_back(drag.phase == GesturePhase::Ended ? "end" : "drag"); });
    Input::BeginTouch(1, {100, 100});
    Frame();
    Input::MoveTouch(1, {150, 100});
    Input::EndTouch(1);
    EXPECT_THAT(Frame(), ElementsAre("drag", "end"));
    Input::BeginTouch(2, {100, 100});
    Frame();
    Input::EndTouch(2);
    EXPECT_THAT(Frame(), ElementsAre("tap 100,100"));
}

TEST_F(GesturesTest, WhatTheFilterStopsIsNoGesture) {
    gestures.filter = [](int, const Vector2& position) { return position.x > 50; };
    Input::BeginTouch(1, {10, 100});
    Frame();
    Input::BeginTouch(2, {100, 100});
    Frame();
    // The filter judges where a touch begins. Moving into the permitted area later doesn't help,
    // and the finger doesn't count as a second one that would spoil the tap.
    Input::MoveTouch(1, {100, 100});
    Input::EndTouch(2);
    EXPECT_THAT(Frame(), ElementsAre("tap 100,100"));
    Input::EndTouch(1);
    EXPECT_THAT(Frame(), IsEmpty());
}

TEST_F(GesturesTest, TheMouseIsAFingerThatPinchesWithItsWheel) {
    Input::MovePointer({60, 60});
    Input::Press(Input::POINTER);
    Frame();
    Input::MovePointer({80, 60});
    // The mouse is finger -1, hence the two signs in a row.
    EXPECT_THAT(Frame(), ElementsAre("drag+-1 20,0"));
    Input::Release(Input::POINTER);
    EXPECT_THAT(Frame(), ElementsAre("drag--1 0,0"));
    Input::TurnWheel(2);
    // The wheel has no beginning or end, so one event with the last phase carries it all: 2
    // notches of 50 each.
    EXPECT_THAT(Frame(), ElementsAre("pinch- 100"));
}

}  // namespace
}  // namespace engine
