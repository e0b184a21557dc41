// Points on curves.
#pragma once

#include "base/maths.h"

namespace Framework::Algorithm {

// A point between p0 (t = 0) and p3 (t = 1), with p1 and p2 as control points.
base::Vector3 CalculateCubicBezierPoint(float t, base::Vector3 p0, base::Vector3 p1, base::Vector3 p2,
                                        base::Vector3 p3);
// A point between p1 (t = 0) and p2 (t = 1) on the curve that comes from p0 and goes on to p3.
base::Vector3 CatmullRomPoint(float t, base::Vector3 p0, base::Vector3 p1, base::Vector3 p2, base::Vector3 p3);

}  // namespace Framework::Algorithm
