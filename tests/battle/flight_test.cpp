/*
 * Checks single steps of flights: where Fly puts the flying thing next and whether it has arrived.
 * At makes a flight along z at a speed of 1, so that its time equals the way flown, and the tests
 * change the values they are about.
 */
#include "battle/gfx/caster/flight.h"

#include <gtest/gtest.h>

namespace Client::GFXProcessor::GFXCaster {
namespace {

using namespace base;
using Trail = GameConfiguration::Constant::FlyTrailType;

// A flight from the origin to the point 10 ahead, at a speed of 1, after `time` seconds.
Flight At(Trail trail, float time, float height = 2, float turn = 0) {
    return {.trail = trail,
            .speed = 1,
            .acceleration = 0,
            .turn = turn,
            .height = height,
            .start = {},
            .time = time,
            .deltaTime = 0.1f,
            .position = {0, 0, time},
            .forward = FORWARD,
            .target = Vector3(0, 0, 10)};
}

TEST(FlightTest, CurvesRiseFromTheLineAndComeBack) {
    struct Case {
        Trail trail;
        float time, y, z, height = 2, turn = 0;
    };
    for (auto [trail, time, y, z, height, turn] : {
             // A line moves on from its position by speed * deltaTime, to 5 + 0.1, while the
             // curves are placed by time. After a quarter of the way the parabola is 4 * 2 * 0.25
             // * 0.75 = 1.5 high; a turn of 180 makes it bulge downwards.
             Case{Trail::Line, 5, 0, 5.1f},
             {Trail::Parabola, 0, 0, 0},
             {Trail::Parabola, 2.5f, 1.5f, 2.5f},
             {Trail::Parabola, 5, 2, 5},
             {Trail::Parabola, 5, -2, 5, 2, 180},
             {Trail::Arc, 0, 0, 0},
             {Trail::Arc, 5, 2, 5},
             {Trail::Arc, 5, 5, 5, 70},  // an arc is at most half a circle, so it rises by 5 instead of 70
             {Trail::Arc, 5, 0, 5, 0},
             {Trail::Sin, 2.5f, 2, 2.5f},
             {Trail::Sin, 7.5f, -2, 7.5f},
             {Trail::Cos, 2.5f, -2, 2.5f},
             {Trail::ArchimedesSpiral, 0, 0, 0},
             {Trail::ArchimedesSpiral, 9.999f, 0, 10},
         }) {
        const FlightStep step = Fly(At(trail, time, height, turn));
        EXPECT_NEAR(step.position.y, y, 0.01f) << int(trail) << " at " << time;
        EXPECT_NEAR(step.position.z, z, 0.01f) << int(trail) << " at " << time;
        EXPECT_FALSE(step.hasArrived);
    }
    EXPECT_TRUE(Fly(At(Trail::Sin, 10)).hasArrived);
}

TEST(FlightTest, CurvesBulgeAcrossALineThatRises) {
    // The way is 10 * sqrt(2) long, so this is its middle, (0, 5, 5). The bulge stands at right
    // angles to the line, which makes its parts up and back equal.
    Flight flight = At(Trail::Parabola, 5 * std::sqrt(2.0f));
    flight.target = Vector3(0, 10, 10);
    const Vector3 offset = Fly(flight).position - Vector3(0, 5, 5);
    EXPECT_NEAR(length(offset), 2, 0.01f);
    EXPECT_NEAR(offset.y, -offset.z, 0.01f);
    EXPECT_GT(offset.y, 0);
}

TEST(FlightTest, CurvesRiseFromALineThatIsLevelButForRounding) {
    // A tiny slope, even a downward one, must not turn the bulge over.
    for (float height : {1e-6f, -1e-6f, 1e-4f}) {
        Flight flight = At(Trail::Parabola, 5);
        flight.target = Vector3(0, height, 10);
        EXPECT_NEAR(Fly(flight).position.y, 2, 0.01f) << height;
    }
}

TEST(FlightTest, AFlightThatSlowsDownStopsAndStillArrives) {
    // After 4 seconds the speed is 4 - 4 = 0 and the way flown 4 * 4 - 4 * 4 / 2 = 8, short of 10.
    // Unless it counted as arrived later, the flight would never end.
    Flight flight = At(Trail::Line, 4);
    flight.speed = 4;
    flight.acceleration = -1;
    EXPECT_EQ(Fly(flight).position, flight.position);
    EXPECT_FALSE(Fly(flight).hasArrived);
    flight.time = 5;
    EXPECT_TRUE(Fly(flight).hasArrived);
}

TEST(FlightTest, WithoutATargetItGoesStraightOn) {
    Flight flight = At(Trail::Arc, 20);
    flight.target = std::nullopt;
    flight.forward = RIGHT;
    // Just the position plus forward * speed * deltaTime, as the arc has no end to curve towards.
    EXPECT_EQ(Fly(flight).position, Vector3(0.1f, 0, 20));
    EXPECT_FALSE(Fly(flight).hasArrived);
}

}  // namespace
}  // namespace Client::GFXProcessor::GFXCaster
