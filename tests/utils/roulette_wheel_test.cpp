/*
 * Spins a roulette wheel in simulated time and checks where, when and how it stops. The fixture
 * creates the wheel and counts its OnStop calls; Spin() steps the engine until that count changes.
 */
#include "utils/roulette_wheel.h"

#include <gtest/gtest.h>

#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace {

class RouletteTest : public testing::Test {
protected:
    RouletteTest() {
        // The `stops` handler was added before this first frame and `lateStops` comes after it;
        // the tests expect only the former to be called.
        engine.StepFrames(1);
        wheel.OnStop.Add([&] { ++lateStops; });
    }
    // Turns the wheel and returns the seconds until it stops.
    double Spin() {
        const int before = stops;
        wheel.StartRotate();
        double seconds = 0;
        // The 60 second cap turns a wheel that never stops into a failed time check.
        for (; stops == before && seconds < 60; seconds += 0.01) engine.Step(0.01);
        return seconds;
    }
    // Turns the Euler angle into a clockwise one: z = 60 gives 300, the place of block 2.
    float Angle() const { return std::fmod(360 - wheel.GetTransform().Euler().z, 360.0f); }

    engine::TestEngine engine;
    int stops = 0, lateStops = 0;
    RouletteWheelController& wheel = [this]() -> auto& {
        auto& made = engine::SceneObject::Create("Wheel").Add<RouletteWheelController>();
        made.OnStop.Add([this] { ++stops; });
        return made;
    }
    ();
};

TEST_F(RouletteTest, StopsOnTheChosenBlock) {
    for (auto [block, angle] : {std::pair{1, 0.0f}, {2, 300.0f}, {6, 60.0f}, {2, 300.0f}}) {
        wheel.targetBlockIndex = block;
        EXPECT_NEAR(Spin(), 4, 0.1);
        EXPECT_NEAR(Angle(), angle, 0.01f) << block;
        EXPECT_EQ(wheel.CurSpeed, 0);
    }
    EXPECT_EQ(stops, 4);
    EXPECT_EQ(lateStops, 0);
}

TEST_F(RouletteTest, TurnsClockwiseAndNeverBack) {
    wheel.targetBlockIndex = 3;
    wheel.StartRotate();
    float last = 0;
    // 380 steps of 0.01 make 3.8 seconds, just short of the 4 second spin, so no stop is due yet.
    for (int i = 0; i < 380; ++i) {
        engine.Step(0.01);
        if (wheel.CurAngle != 360) EXPECT_GE(wheel.CurAngle, last);
        last = wheel.CurAngle;
        EXPECT_LE(wheel.CurSpeed, 1441);
    }
    // CurAngle adds up over turns instead of wrapping: 1800 is five full turns.
    EXPECT_GT(last, 1800);
    wheel.Clear();
    wheel.StartRotate();
    engine.StepFrames(3);
    EXPECT_EQ(stops, 0);
}

}  // namespace
