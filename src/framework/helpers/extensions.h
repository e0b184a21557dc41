// What several rooms ask of scene objects and planes beyond what the engine and the ground have.
#pragma once

#include "base/geometry.h"
#include "engine/transform.h"

namespace Framework {

namespace ExtendedTransform {

// The father itself or a descendant of that name, or none. At every level the children come before their own.
engine::Transform* DeepFindEx(engine::Transform* father, std::string_view name);

}  // namespace ExtendedTransform

namespace MathUtility {

// Exact for matrices that move and turn. Under a scale the distance comes out scaled twice; those who cull with such
// planes rely on it.
base::Plane TransformPlane(const base::Plane& plane, const base::Matrix4& matrix);

}  // namespace MathUtility

}  // namespace Framework
