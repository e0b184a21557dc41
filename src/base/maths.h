// Numbers, vectors, rotations and matrices in 32-bit floats.
// The world is left-handed: x right, y up, z forward. Angles are in degrees.
#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/common.h"

namespace base {

// By default, vectors are zero, and quaternions and matrices are the identity. The vector functions of GLM (dot, cross,
// length, distance, min, max, abs, ...) work on these types and are found without a prefix.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;  // GLM's constructor takes w first; MakeQuaternion takes it last
using Matrix4 = glm::mat4;     // matrix[column][row]; matrix * vector

inline constexpr Vector3 RIGHT{1, 0, 0};
inline constexpr Vector3 UP{0, 1, 0};
inline constexpr Vector3 FORWARD{0, 0, 1};

// Numbers

// False for NaN, and for vectors with a NaN component.
template <class T>
bool IsNumber(const T& value) {
    return value == value;
}
// True if the numbers differ by less than a millionth of the larger one, or by next to nothing.
bool Approximately(float a, float b);
inline float Clamp01(float value) {
    return value < 0 ? 0 : value > 1 ? 1 : value;
}
// Rounds to the nearest integer, halves to the even one.
int RoundToInt(float value);
// Where value stands between a (0) and b (1), within 0..1; 0 when both are the same.
float InverseLerp(float a, float b, float value);
// Wraps value into 0..length.
float Repeat(float value, float length);

// The shortest turn from one angle to another, above -180 and up to 180.
float DeltaAngle(float from, float to);

// Interpolates numbers, vectors and colours from a (t = 0) to b (t = 1).
template <class T>
T LerpUnclamped(const T& a, const std::type_identity_t<T>& b, float t) {
    return a + (b - a) * t;
}
template <class T>
T Lerp(const T& a, const std::type_identity_t<T>& b, float t) {
    return LerpUnclamped(a, b, Clamp01(t));
}

// Vectors

// The vector scaled to length 1, or zero if it is too short to have a direction.
Vector2 Normalized(const Vector2& vector);
Vector3 Normalized(const Vector3& vector);
float SquaredLength(const Vector3& vector);
// The angle between two vectors, 0..180; 0 if one of them has no length.
float Angle(const Vector2& a, const Vector2& b);
float Angle(const Vector3& a, const Vector3& b);
// A step towards target that never passes it.
float MoveTowards(float current, float target, float maxDelta);
Vector2 MoveTowards(const Vector2& current, const Vector2& target, float maxDelta);
Vector3 MoveTowards(const Vector3& current, const Vector3& target, float maxDelta);

// Rotations; first * second applies second first, rotation * vector turns the vector.

Quaternion MakeQuaternion(float x, float y, float z, float w);
// Turns about z, then x, then y.
Quaternion FromEuler(const Vector3& degrees);
Quaternion FromEuler(float x, float y, float z);
// Each angle lies in 0..360, and x never between 90 and 270. If the rotation looks straight up or down (gimbal lock), z
// is 0 and y holds the whole turn.
Vector3 ToEuler(const Quaternion& rotation);
// The rotation that turns the z axis to `forward` and the y axis as near to `up` as possible. Identity if `forward` has
// no length.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = UP);
// The shortest turn that brings one direction to the other.
Quaternion FromToRotation(const Vector3& from, const Vector3& to);
Quaternion AngleAxis(float degrees, const Vector3& axis);

// These interpolate the shorter way round.
Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion LerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
// The angle between two rotations, 0..180.
float Angle(const Quaternion& a, const Quaternion& b);

// Matrices

// Scales, then rotates, then translates.
Matrix4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
// The inverse of TRS. Where a scale is zero there is no inverse: along that axis, the result is zero.
Matrix4 InverseTRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
// None if the matrix is singular or contains NaN.
std::optional<Matrix4> Inverse(const Matrix4& matrix);
Vector3 TransformPoint(const Matrix4& matrix, const Vector3& point);
// For matrices with a perspective: divides by the resulting w.
Vector3 ProjectPoint(const Matrix4& matrix, const Vector3& point);
// Leaves out the translation.
Vector3 TransformDirection(const Matrix4& matrix, const Vector3& direction);

// World to camera space, where the camera looks along -z as OpenGL wants it.
Matrix4 ViewMatrix(const Vector3& position, const Quaternion& rotation);
// Camera space to clip space with depths from -1 to 1; fieldOfView is the vertical one.
Matrix4 Perspective(float fieldOfView, float aspect, float near, float far);
Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);

}  // namespace base
