/*
 * Implements the vector, rotation and matrix helpers on top of GLM, without any shared state.
 * Small templates serve the 2D and 3D overloads alike. Functions that build a rotation from
 * directions normalize them first and check for the zero vector that this yields for very short
 * input, so they return the identity instead of dividing by zero. The clamped interpolations limit
 * t and pass it to the unclamped ones, and the view matrix is built from the inverse transform.
 */
#include "base/maths.h"

#include <glm/gtc/matrix_transform.hpp>

namespace base {
namespace {

constexpr float TOO_SHORT = 1e-5f;  // vectors below this length have no direction

template <class Vector>
Vector UnitOrZero(const Vector& vector) {
    float length = glm::length(vector);
    // A NaN length fails the comparison as well, so it gives zero.
    return length > TOO_SHORT ? vector / length : Vector(0);
}

// Exact for tiny angles too, where the arc cosine is not.
template <class Vector>
float AngleBetween(const Vector& a, const Vector& b) {
    float lengthA = glm::length(a), lengthB = glm::length(b);
    if (lengthA == 0 || lengthB == 0) return 0;
    Vector unitA = a / lengthA, unitB = b / lengthB;
    // For unit vectors, the difference has the length 2 sin(half the angle) and the sum 2 cos(half
    // the angle). At a right angle both are the square root of 2, so atan2 gives 45 degrees,
    // doubled to 90.
    return glm::degrees(2 * std::atan2(glm::length(unitA - unitB), glm::length(unitA + unitB)));
}

template <class Vector>
Vector StepTowards(const Vector& current, const Vector& target, float maxDelta) {
    Vector way = target - current;
    float length = glm::length(way);
    // The length is checked for zero before the division below. A negative maxDelta steps away
    // from the target: from 0 towards 10 with -2 gives -2.
    if (length == 0 || (maxDelta >= 0 && length <= maxDelta)) return target;
    return current + way / length * maxDelta;
}

// Returns b or -b, which are the same rotation, whichever is closer to a.
Quaternion SameSide(const Quaternion& a, const Quaternion& b) {
    return glm::dot(a, b) < 0 ? -b : b;
}

}  // namespace

bool Approximately(float a, float b) {
    // Near zero the relative tolerance vanishes, and the strict comparison would find 0 different
    // from 0 without this floor.
    constexpr float TINY = 8 * std::numeric_limits<float>::denorm_min();
    return std::fabs(b - a) < std::max(1e-6f * std::max(std::fabs(a), std::fabs(b)), TINY);
}

int RoundToInt(float value) {
    return int(std::lrint(value));
}

float InverseLerp(float a, float b, float value) {
    // Also works when a is above b: for a = 10, b = 0 and value = 4 it is -6 / -10 = 0.6.
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

float Repeat(float value, float length) {
    // floor rounds down for negative values too, so -30 with a length of 360 becomes -30 + 360 =
    // 330. The clamp catches rounding errors at either end.
    return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}

float DeltaAngle(float from, float to) {
    // From 350 to 10 the difference of -340 wraps to 20. From 10 to 350 it is 340, which becomes
    // -20.
    float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

Vector2 Normalized(const Vector2& vector) {
    return UnitOrZero(vector);
}
Vector3 Normalized(const Vector3& vector) {
    return UnitOrZero(vector);
}
float SquaredLength(const Vector3& vector) {
    return glm::dot(vector, vector);
}
float Angle(const Vector2& a, const Vector2& b) {
    return AngleBetween(a, b);
}
float Angle(const Vector3& a, const Vector3& b) {
    return AngleBetween(a, b);
}

float MoveTowards(float current, float target, float maxDelta) {
    if (std::fabs(target - current) <= maxDelta) return target;
    return current + std::copysign(1.0f, target - current) * maxDelta;
}
Vector2 MoveTowards(const Vector2& current, const Vector2& target, float maxDelta) {
    return StepTowards(current, target, maxDelta);
}
Vector3 MoveTowards(const Vector3& current, const Vector3& target, float maxDelta) {
    return StepTowards(current, target, maxDelta);
}

Quaternion MakeQuaternion(float x, float y, float z, float w) {
    return Quaternion(w, x, y, z);
}

Quaternion FromEuler(const Vector3& degrees) {
    // A quaternion holds the cosine and sine of half the angle. ToEuler relies on the
    // multiplication order below, so the two must change together.
    Vector3 half = glm::radians(degrees) * 0.5f;
    Quaternion aboutX(std::cos(half.x), std::sin(half.x), 0, 0);
    Quaternion aboutY(std::cos(half.y), 0, std::sin(half.y), 0);
    Quaternion aboutZ(std::cos(half.z), 0, 0, std::sin(half.z));
    return aboutY * aboutX * aboutZ;
}

Quaternion FromEuler(float x, float y, float z) {
    return FromEuler(Vector3(x, y, z));
}

Vector3 ToEuler(const Quaternion& q) {
    // The Euler angles follow from two 2D vectors. With X, Y and Z as half the angles,
    // (w + x, y - z) has the length cos X + sin X and the angle Y - Z, and
    // (w - x, y + z) has the length cos X - sin X and the angle Y + Z.
    // This is exact for every rotation, even if it looks straight up or down.
    double differenceCos = double(q.w) + q.x, differenceSin = double(q.y) - q.z;
    double sumCos = double(q.w) - q.x, sumSin = double(q.y) + q.z;
    double differenceLength = std::hypot(differenceCos, differenceSin), sumLength = std::hypot(sumCos, sumSin);

    constexpr double NO_ARROW = 1e-5;
    double difference = std::atan2(differenceSin, differenceCos), sum = std::atan2(sumSin, sumCos);
    // Looking straight down or up, one of the two vectors vanishes and its angle is mere noise.
    // Using the other angle for both makes z, their difference, 0 and gives y the whole turn.
    if (sumLength < NO_ARROW) sum = difference;
    if (differenceLength < NO_ARROW) difference = sum;

    // The atan2 yields 45 degrees minus half of x. Equal lengths give 90 - 2 * 45 = 0, and a
    // sumLength of 0 gives 90.
    double x = glm::half_pi<double>() - 2 * std::atan2(sumLength, differenceLength);
    auto inCircle = [](double radians) {
        constexpr double NOISE = 5e-5;  // a rounding error just below zero must not read as nearly 360
        // fmod keeps the sign, so -90 stays negative here and becomes 270 below.
        double degrees = std::fmod(glm::degrees(radians), 360);
        if (degrees < 0) degrees = degrees > -NOISE ? 0 : degrees + 360;
        // A double just below 360 can round to 360 as a float, which must read as 0.
        return float(degrees) < 360 ? float(degrees) : 0;
    };
    return {inCircle(x), inCircle(sum + difference), inCircle(sum - difference)};
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up) {
    Vector3 z = Normalized(forward);
    if (z == Vector3(0)) return Quaternion();
    // `up` is normalized first so that its length doesn't decide whether the cross product counts
    // as too short. The product is zero if `up` is parallel to `forward` or has no length; then
    // any roll will do.
    Vector3 x = Normalized(glm::cross(Normalized(up), z));
    if (x == Vector3(0)) return FromToRotation(FORWARD, z);
    // The columns are the directions to which the x, y and z axes turn.
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

Quaternion FromToRotation(const Vector3& from, const Vector3& to) {
    Vector3 a = Normalized(from), b = Normalized(to);
    if (a == Vector3(0) || b == Vector3(0)) return Quaternion();
    Vector3 halfway = Normalized(a + b);
    // Opposite directions have no middle, so any perpendicular serves. The cross product needs an
    // axis that isn't nearly parallel to a: for a = RIGHT it takes UP.
    if (halfway == Vector3(0)) halfway = Normalized(glm::cross(std::fabs(a.x) < 0.9f ? RIGHT : UP, a));
    // The angle from a to halfway is half the turn, so the dot and cross products are just the
    // cosine and sine parts that a quaternion needs.
    return glm::normalize(Quaternion(glm::dot(a, halfway), glm::cross(a, halfway)));
}

Quaternion AngleAxis(float degrees, const Vector3& axis) {
    Vector3 unit = Normalized(axis);
    if (unit == Vector3(0)) return Quaternion();
    float half = glm::radians(degrees) * 0.5f;
    return Quaternion(std::cos(half), unit * std::sin(half));
}

Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t) {
    return LerpUnclamped(a, b, Clamp01(t));
}

Quaternion LerpUnclamped(const Quaternion& a, const Quaternion& b, float t) {
    // The blend of two unit quaternions is shorter than 1 in between, hence the normalization.
    return glm::normalize(a * (1 - t) + SameSide(a, b) * t);
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
    return SlerpUnclamped(a, b, Clamp01(t));
}

Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t) {
    // Needs no SameSide, because glm::slerp itself negates one side when the dot product is
    // negative.
    return glm::normalize(glm::slerp(a, b, t));
}

float Angle(const Quaternion& a, const Quaternion& b) {
    Quaternion between = glm::conjugate(a) * b;
    // The absolute value of w treats b and -b as the same rotation and keeps the result within 180
    // degrees.
    return glm::degrees(2 * std::atan2(glm::length(Vector3(between.x, between.y, between.z)), std::fabs(between.w)));
}

Matrix4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    glm::mat3 turn = glm::mat3_cast(rotation);
    // Scaling the columns of the rotation is the same as scaling a point before turning it.
    return Matrix4(Vector4(turn[0] * scale.x, 0), Vector4(turn[1] * scale.y, 0), Vector4(turn[2] * scale.z, 0),
                   Vector4(position, 1));
}

Matrix4 InverseTRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    glm::mat3 axes = glm::mat3_cast(rotation);
    // The columns scaled here become rows in the transpose, so a point is turned back first and
    // then unscaled. Scales that are denormal, infinite or NaN count as zero too.
    for (int axis = 0; axis < 3; ++axis) axes[axis] *= std::isnormal(scale[axis]) ? 1 / scale[axis] : 0;
    axes = glm::transpose(axes);
    Matrix4 back(axes);
    // Moves the position to the origin: at (4, 0, 0), unrotated and with a scale of 2, the
    // translation is (-2, 0, 0).
    back[3] = Vector4(axes * -position, 1);
    return back;
}

std::optional<Matrix4> Inverse(const Matrix4& matrix) {
    // Also refuses a determinant that is denormal or infinite.
    if (!std::isnormal(glm::determinant(matrix))) return std::nullopt;
    return glm::inverse(matrix);
}

Vector3 TransformPoint(const Matrix4& matrix, const Vector3& point) {
    return Vector3(matrix * Vector4(point, 1));
}

Vector3 ProjectPoint(const Matrix4& matrix, const Vector3& point) {
    Vector4 result = matrix * Vector4(point, 1);
    return Vector3(result) / result.w;
}

Vector3 TransformDirection(const Matrix4& matrix, const Vector3& direction) {
    return Vector3(matrix * Vector4(direction, 0));
}

Matrix4 ViewMatrix(const Vector3& position, const Quaternion& rotation) {
    // The scale of -1 flips z: a point 5 units ahead of the camera ends up at z = -5.
    return InverseTRS(position, rotation, Vector3(1, 1, -1));
}

Matrix4 Perspective(float fieldOfView, float aspect, float near, float far) {
    // Right-handed, since ViewMatrix has already flipped z.
    return glm::perspectiveRH_NO(glm::radians(fieldOfView), aspect, near, far);
}

Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far) {
    return glm::orthoRH_NO(left, right, bottom, top, near, far);
}

}  // namespace base
