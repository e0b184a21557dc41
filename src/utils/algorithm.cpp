/*
 * Evaluates cubic curves through their polynomials; t isn't clamped, so values outside 0 to 1
 * extrapolate.
 */
#include "utils/algorithm.h"

namespace Framework::Algorithm {

using base::Vector3;

Vector3 CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
    float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

Vector3 CatmullRomPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
    // Nested form of the cubic; at t = 0.5 the weights are -1/16, 9/16, 9/16 and -1/16.
    return p1 +
           0.5f * t * (p2 - p0 + t * (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3 + t * (3.0f * p1 - p0 - 3.0f * p2 + p3)));
}

}  // namespace Framework::Algorithm
