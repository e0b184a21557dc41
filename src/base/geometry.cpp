/*
 * Answers questions about simple shapes: whether they hold a point, where a ray meets them, and
 * whether a box may be visible. Boxes are kept as center and extents, which lets the tests take
 * absolute values instead of looking at corners. FrustumPlanes supplies planes with normals
 * pointing inwards, as TestPlanes expects them.
 */
#include "base/geometry.h"

namespace base {

bool Rect::Contains(const Vector2& point) const {
    return point.x >= x && point.x < Right() && point.y >= y && point.y < Top();
}

// The normal may have another length than 1; a unit normal makes DistanceTo a true distance. Point
// (0, 2, 0) with normal (0, 3, 0) gives distance -2.
Plane Plane::Through(const Vector3& point, const Vector3& normal) {
    Vector3 unit = Normalized(normal);
    return {unit, -glm::dot(unit, point)};
}

std::optional<float> Plane::Intersect(const Ray& ray) const {
    // How much the distance to the plane changes per step along the ray. From height 4 over a
    // floor with direction (0, -2, 0) it is -2, and the result is 2.
    float approach = glm::dot(normal, ray.direction);
    if (Approximately(approach, 0)) return std::nullopt;
    float along = -DistanceTo(ray.origin) / approach;
    if (along < 0) return std::nullopt;
    return along;
}

// min must not exceed max on any axis: with a negative extent, Contains is false for every point.
Bounds Bounds::FromMinMax(const Vector3& min, const Vector3& max) {
    Vector3 extents = (max - min) * 0.5f;
    return {min + extents, extents};
}

// A box of size zero still holds its center, so begin with the first point rather than with a box
// at the origin.
void Bounds::Encapsulate(const Vector3& point) {
    *this = FromMinMax(glm::min(Min(), point), glm::max(Max(), point));
}

void Bounds::Encapsulate(const Bounds& other) {
    *this = FromMinMax(glm::min(Min(), other.Min()), glm::max(Max(), other.Max()));
}

bool Bounds::Contains(const Vector3& point) const {
    return glm::all(glm::lessThanEqual(glm::abs(point - center), extents));
}

// Narrows the stretch of the ray that is between both faces on each axis. It starts at 0, which
// drops what lies behind the origin.
std::optional<float> Bounds::Intersect(const Ray& ray) const {
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        float offset = center[axis] - ray.origin[axis], direction = ray.direction[axis];
        // Parallel to these faces: the ray is between them all along or not at all, and dividing
        // by 0 is avoided.
        if (direction == 0) {
            if (std::fabs(offset) > extents[axis]) return std::nullopt;
            continue;
        }
        // With the sign of the direction, minus gives the nearer face and plus the farther one.
        // Center 5, extent 1 and direction 2 give 2 and 3.
        float reach = std::copysign(extents[axis], direction);
        enter = std::max(enter, (offset - reach) / direction);
        leave = std::min(leave, (offset + reach) / direction);
    }
    if (enter > leave) return std::nullopt;
    return enter;
}

// Absolute matrix columns add up the farthest reach of any corner. The matrix must be affine,
// since reach leaves out its last row.
Bounds Bounds::Transformed(const Matrix4& matrix) const {
    Vector3 reach = glm::abs(Vector3(matrix[0])) * extents.x + glm::abs(Vector3(matrix[1])) * extents.y +
                    glm::abs(Vector3(matrix[2])) * extents.z;
    return {TransformPoint(matrix, center), reach};
}

std::array<Plane, 6> FrustumPlanes(const Matrix4& viewProjection) {
    // glm stores columns; transposed, an index gives a row.
    Matrix4 rows = glm::transpose(viewProjection);
    std::array<Plane, 6> planes;
    for (int i = 0; i < 6; ++i) {
        // A point is inside where -w <= x <= w, that is w + x >= 0 and w - x >= 0, and likewise
        // for y and depth.
        Vector4 plane = i % 2 == 0 ? rows[3] + rows[i / 2] : rows[3] - rows[i / 2];
        float length = glm::length(Vector3(plane));
        if (length > 0) plane /= length;
        planes[i] = {Vector3(plane), plane.w};
    }
    return planes;
}

// Adds the box's reach along the normal to its center's distance. A box outside near a corner of
// the frustum can still pass.
bool TestPlanes(std::span<const Plane> planes, const Bounds& bounds) {
    for (const Plane& plane : planes)
        if (plane.DistanceTo(bounds.center) + glm::dot(glm::abs(plane.normal), bounds.extents) < 0) return false;
    return true;
}

}  // namespace base
