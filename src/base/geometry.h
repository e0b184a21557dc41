// Rectangles, rays, planes and boxes.
#pragma once

#include "base/maths.h"

namespace base {

// x and y are the lower left corner, or the upper left one where y points down (engine/gui/gui.h).
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vector2 Position() const { return {x, y}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to the rectangle, the right and upper ones don't.
    bool Contains(const Vector2& point) const;

    bool operator==(const Rect&) const = default;
};

struct Ray {
    Vector3 origin;
    Vector3 direction = FORWARD;  // distances along the ray are multiples of this vector's length

    Vector3 At(float distance) const { return origin + direction * distance; }

    bool operator==(const Ray&) const = default;
};

// The points where dot(normal, point) + distance is 0; the normal points to its front.
struct Plane {
    Vector3 normal = UP;
    float distance = 0;

    static Plane Through(const Vector3& point, const Vector3& normal);
    // Positive in front of the plane.
    float DistanceTo(const Vector3& point) const { return glm::dot(normal, point) + distance; }
    // The distance along the ray to the plane, from either side; none if the plane lies behind the ray or parallel to
    // it.
    std::optional<float> Intersect(const Ray& ray) const;

    bool operator==(const Plane&) const = default;
};

// An axis-aligned bounding box; extents are half its size.
struct Bounds {
    Vector3 center;
    Vector3 extents;

    static Bounds FromMinMax(const Vector3& min, const Vector3& max);
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2.0f; }

    // Grows to hold the point or box as well.
    void Encapsulate(const Vector3& point);
    void Encapsulate(const Bounds& other);
    bool Contains(const Vector3& point) const;
    // The distance along the ray to the box; 0 if the ray starts inside, none if it misses the box.
    std::optional<float> Intersect(const Ray& ray) const;
    // The smallest axis-aligned box around this one after the transformation.
    Bounds Transformed(const Matrix4& matrix) const;

    bool operator==(const Bounds&) const = default;
};

// The left, right, bottom, top, near and far planes of a camera's view frustum. Their normals point inwards.
std::array<Plane, 6> FrustumPlanes(const Matrix4& viewProjection);
// False only when the box lies wholly behind one of the planes.
bool TestPlanes(std::span<const Plane> planes, const Bounds& bounds);

}  // namespace base
