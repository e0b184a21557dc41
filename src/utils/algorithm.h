// Points on curves.
#pragma once

#include "base/maths.h"

namespace Framework::Algorithm {

// From p0 (t = 0) to p3 (t = 1), drawn towards p1 and p2.
base::Vector3 CalculateCubicBezierPoint(float t, base::Vector3 p0, base::Vector3 p1, base::Vector3 p2,
                                        base::Vector3 p3);
// From p1 (t = 0) to p2 (t = 1), coming from p0 and going on to p3.
base::Vector3 CatmullRomPoint(float t, base::Vector3 p0, base::Vector3 p1, base::Vector3 p2, base::Vector3 p3);

}  // namespace Framework::Algorithm
