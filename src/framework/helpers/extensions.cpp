#include "framework/helpers/extensions.h"

namespace Framework {

engine::Transform* ExtendedTransform::DeepFindEx(engine::Transform* father, std::string_view name) {
    if (!father || father->Name() == name) return father;
    if (engine::Transform* child = father->Find(name)) return child;
    for (engine::Transform* child : father->Children())
        if (engine::Transform* found = DeepFindEx(child, name)) return found;
    return nullptr;
}

base::Plane MathUtility::TransformPlane(const base::Plane& plane, const base::Matrix4& matrix) {
    base::Vector3 normal = base::TransformDirection(matrix, plane.normal);
    base::Vector3 point = base::ProjectPoint(matrix, -plane.normal * plane.distance);
    return {base::Normalized(normal), -glm::dot(normal, point)};
}

}  // namespace Framework
