/*
 * Checks the number, vector, rotation and matrix functions against results worked out by hand or
 * by going there and back. The world is left-handed, with x to the right, y up and z forward, and
 * angles are in degrees. Euler angles are compared through Apart, since 359.99 and 0 are nearly
 * the same, and points through ExpectNear.
 */
#include "base/maths.h"

#include <gtest/gtest.h>

namespace base {
namespace {

// The tolerance is for the distance between the points, not for each part. A NaN fails too, since
// it is never less than or equal to anything.
void ExpectNear(const Vector3& actual, const Vector3& expected, float tolerance = 1e-5f) {
    EXPECT_LE(glm::distance(actual, expected), tolerance)
        << "is (" << actual.x << ", " << actual.y << ", " << actual.z << "), expected (" << expected.x << ", "
        << expected.y << ", " << expected.z << ")";
}

// The difference between two angles, full turns aside.
float Apart(float a, float b) {
    return std::fabs(DeltaAngle(a, b));
}

TEST(Maths, NumbersFollowTheirRules) {
    EXPECT_TRUE(Approximately(1, 1.0000005f));
    EXPECT_FALSE(Approximately(1, 1.000002f));
    // Next to 0 a relative tolerance would vanish, so a fixed one takes over: 8 times the smallest
    // float, itself excluded.
    EXPECT_TRUE(Approximately(0, 7 * 1.4e-45f));
    EXPECT_FALSE(Approximately(0, 8 * 1.4e-45f));

    struct Rounding {
        float value;
        int result;
    };
    // Halves go to the even neighbour, so 1.5 and 2.5 both become 2.
    for (auto [value, result] : {Rounding{0.5f, 0}, {1.5f, 2}, {2.5f, 2}, {-0.5f, 0}, {-1.5f, -2}, {2.4f, 2}})
        EXPECT_EQ(RoundToInt(value), result) << value;

    EXPECT_FLOAT_EQ(Repeat(-1, 3), 2);
    // The sign tells the direction of the shorter way: from 350 to 10 it is 20 forward, across 0.
    EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
    EXPECT_FLOAT_EQ(MoveTowards(1.0f, -5, 2), -1);
    EXPECT_EQ(MoveTowards(1.0f, 2, 3), 2);
    // The share is held at 1 here; unclamped it gives 2 + 1.5 * 2 = 5.
    EXPECT_EQ(Lerp(2.0f, 4, 1.5f), 4);
    EXPECT_EQ(LerpUnclamped(2.0f, 4, 1.5f), 5);
    EXPECT_EQ(InverseLerp(2, 4, 3), 0.5f);
}

TEST(Maths, ValuesStartDefined) {
    EXPECT_EQ(*std::make_unique<Vector3>(), Vector3(0));
    // MakeQuaternion takes w last, so this is the rotation that turns nothing.
    EXPECT_EQ(*std::make_unique<Quaternion>(), MakeQuaternion(0, 0, 0, 1));
    EXPECT_EQ(*std::make_unique<Matrix4>(), Matrix4(1));
}

TEST(Maths, VectorsWithoutLengthHaveNoDirection) {
    // Too short to divide by its length, so the zero vector comes back.
    EXPECT_EQ(Normalized(Vector3(0, 0, 1e-6f)), Vector3(0));
    ExpectNear(Normalized(Vector3(3, 0, 4)), {0.6f, 0, 0.8f});
    EXPECT_EQ(Angle(Vector3(0), UP), 0);
    EXPECT_NEAR(Angle(UP, Vector3(1, -1, 0)), 135, 1e-4);
    // So small an angle has a cosine only a few float steps below 1, so an arc cosine in floats
    // would miss this tolerance.
    EXPECT_NEAR(Angle(UP, Vector3(0.001f, 1, 0)), 0.0572958f, 1e-6);
    ExpectNear(MoveTowards(Vector3(0), Vector3(0, 10, 0), 3), {0, 3, 0});
    EXPECT_EQ(MoveTowards(Vector3(0), Vector3(0, 10, 0), 30), Vector3(0, 10, 0));
}

TEST(Rotation, TurnsAsInALeftHandedWorld) {
    struct Case {
        Vector3 euler, from, to;
    };
    // In the case {90, 0, 90}, z turns right to up, and then x turns up to forward.
    for (auto& [euler, from, to] :
         {Case{{90, 0, 0}, FORWARD, -UP}, Case{{0, 90, 0}, FORWARD, RIGHT}, Case{{0, 0, 90}, RIGHT, UP},
          // about z first, then x, then y
          Case{{90, 0, 90}, RIGHT, FORWARD}, Case{{90, 90, 0}, FORWARD, -UP}, Case{{0, 90, 90}, RIGHT, UP}})
        ExpectNear(FromEuler(euler) * from, to);

    Quaternion known = FromEuler(30, 60, 90);
    EXPECT_NEAR(known.x, 0.5f, 1e-6);
    EXPECT_NEAR(known.y, 0.1830127f, 1e-6);
    EXPECT_NEAR(known.z, 0.5f, 1e-6);
    EXPECT_NEAR(known.w, 0.6830127f, 1e-6);
}

TEST(Rotation, EulerAnglesReadBackAsTheyWereWritten) {
    // Stops short of 90 and 270, where y and z turn about the same line and can't be told apart.
    for (float x : {0.0f, 30.0f, 89.0f, 271.0f, 330.0f})
        for (float y = 0; y < 360; y += 15)
            for (float z : {0.0f, 45.0f, 180.0f, 300.0f}) {
                Vector3 read = ToEuler(FromEuler(x, y, z));
                EXPECT_LE(Apart(read.x, x) + Apart(read.y, y) + Apart(read.z, z), 2e-3f) << x << ' ' << y << ' ' << z;
                EXPECT_TRUE(read.x >= 0 && read.x < 360 && read.y >= 0 && read.y < 360 && read.z >= 0 && read.z < 360);
            }
}

// Each frame starts from the angles read back from the last one, so small errors could add up over
// 1000 frames. At a tilt of 90 or 270 the whole turn has to be read as y, with z staying at 0, or
// the spin would stall or jump.
TEST(Rotation, ASteadySpinReadsBackSteadily) {
    for (float tilt : {0.0f, 40.0f, 90.0f, 270.0f}) {
        Quaternion rotation = FromEuler(tilt, 0, 0);
        for (int frame = 1; frame <= 1000; ++frame) {
            Vector3 euler = ToEuler(rotation);
            rotation = FromEuler(euler.x, euler.y + 1.5f, euler.z);
            Vector3 read = ToEuler(rotation);
            ASSERT_LE(Apart(read.y, 1.5f * frame), 0.05f) << tilt << " in frame " << frame;
            ASSERT_LE(Apart(read.x, tilt) + Apart(read.z, 0), 0.05f) << tilt << " in frame " << frame;
        }
    }
}

TEST(Rotation, LooksAlongADirection) {
    // UP and -UP run along the default up direction, so that can't settle the rotation and another
    // has to stand in.
    for (auto& forward : {Vector3(0, 0, -2), Vector3(1, 2, 3), Vector3(-5, 0.1f, 0), UP, -UP}) {
        Quaternion rotation = LookRotation(forward);
        ExpectNear(rotation * FORWARD, glm::normalize(forward));
        EXPECT_GE((rotation * UP).y, -1e-6f);
        EXPECT_NEAR(glm::length(rotation), 1, 1e-5);
    }
    ExpectNear(LookRotation(RIGHT, FORWARD) * UP, FORWARD);
    EXPECT_EQ(LookRotation(Vector3(0)), Quaternion());
}

TEST(Rotation, TurnsFromOneDirectionToAnother) {
    // For opposite directions there is no single axis to turn about, so one must be chosen. The
    // nearly opposite case has an axis from a very short product, hence the wider tolerance.
    for (auto& to : {Vector3(0, 3, 0), Vector3(0, -1, 0), Vector3(1, 1, -1), Vector3(1e-3f, -1, 0)})
        ExpectNear(FromToRotation(UP, to) * UP, glm::normalize(to), 1e-4f);
    ExpectNear(FromToRotation(RIGHT, -RIGHT) * RIGHT, -RIGHT);
    ExpectNear(AngleAxis(90, Vector3(0, 5, 0)) * FORWARD, RIGHT);
}

TEST(Rotation, BlendsTheShorterWayRound) {
    // The short way is 40 degrees, across 0: a quarter of it leads to 0, and twice the way,
    // unclamped, to 70. `-end` is the same rotation as `end`, so negating it must not send the
    // blend the long way round.
    Quaternion start = FromEuler(0, 350, 0), end = FromEuler(0, 30, 0);
    struct Case {
        Quaternion result;
        float y;
    };
    for (auto& [result, y] :
         {Case{Slerp(start, end, 0.25f), 0}, Case{Slerp(start, end, 2), 30}, Case{Slerp(start, -end, 0.5f), 10},
          Case{SlerpUnclamped(start, end, 2), 70}, Case{SlerpUnclamped(start, end, -1), 310},
          Case{Lerp(start, end, 0.5f), 10}, Case{Lerp(start, -end, 3), 30}})
        EXPECT_LE(Apart(ToEuler(result).y, y), 1e-3f) << y;

    EXPECT_NEAR(Angle(start, end), 40, 1e-3);
    EXPECT_NEAR(Angle(start, -end), 40, 1e-3);
    EXPECT_NEAR(Angle(Quaternion(), FromEuler(0, 180, 0)), 180, 1e-3);
}

TEST(Matrix, ScalesThenRotatesThenTranslates) {
    // FORWARD is scaled to (0, 0, 4), turned to (4, 0, 0) and moved to (5, 2, 3). A direction
    // leaves out the move.
    Matrix4 matrix = TRS({1, 2, 3}, FromEuler(0, 90, 0), {2, 2, 4});
    ExpectNear(TransformPoint(matrix, FORWARD), {5, 2, 3});
    ExpectNear(TransformDirection(matrix, FORWARD), {4, 0, 0});
    ExpectNear(TransformPoint(Inverse(matrix).value(), {5, 2, 3}), FORWARD);
    ExpectNear(TransformPoint(InverseTRS({1, 2, 3}, FromEuler(0, 90, 0), {2, 2, 4}), {5, 2, 3}), FORWARD);
}

TEST(Matrix, WhatFlattensSpaceLeadsBackAlongTheAxesThatAreLeft) {
    const Quaternion turn = FromEuler(10, 20, 30);
    // With a scale of 0 in y the height is lost, so there is no full inverse. InverseTRS still
    // leads x and z back and gives 0 for y.
    const Matrix4 flat = TRS({1, 2, 3}, turn, {2, 0, 4});
    EXPECT_FALSE(Inverse(flat));
    EXPECT_FALSE(Inverse(Matrix4(std::nanf(""))));
    ExpectNear(TransformPoint(InverseTRS({1, 2, 3}, turn, {2, 0, 4}) * flat, {5, 6, 7}), {5, 0, 7});
}

TEST(Matrix, ACameraSeesWhatStandsBeforeIt) {
    // The camera stands at x = 10 and looks along +x, so its right is -z.
    Matrix4 view = ViewMatrix({10, 0, 0}, FromEuler(0, 90, 0));
    // The point is 5 ahead, 2 up and 1 to the right. In view space the camera looks along -z,
    // hence the -5.
    ExpectNear(TransformPoint(view, {15, 2, -1}), {1, 2, -5});

    // Near and far planes, 1 and 101 ahead, land on depths -1 and 1. At a distance of 5 the view
    // reaches 5 up and, being twice as wide, 10 to the right, so that point is the upper right
    // corner. Its depth is multiplied away.
    Matrix4 perspective = Perspective(90, 2, 1, 101) * view;
    ExpectNear(ProjectPoint(perspective, {11, 0, 0}), {0, 0, -1});
    ExpectNear(ProjectPoint(perspective, {111, 0, 0}), {0, 0, 1});
    ExpectNear(ProjectPoint(perspective, {15, 5, -10}) * Vector3(1, 1, 0), {1, 1, 0});

    // Here the size doesn't depend on the distance: 4 to the right is the edge, 1 of 2 up is 0.5,
    // and 5 of 10 ahead is the middle depth.
    Matrix4 flat = Orthographic(-4, 4, -2, 2, 0, 10) * view;
    ExpectNear(ProjectPoint(flat, {15, 1, -4}), {1, 0.5f, 0});
}

}  // namespace
}  // namespace base
