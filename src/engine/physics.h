// Colliders: shapes in the scene that rays can hit. Surfaces are hit from outside only. Inactive colliders don't count.
#pragma once

#include "base/geometry.h"
#include "engine/listed.h"

namespace engine {

class Collider;
class Mesh;

struct RayHit {
    base::Vector3 point;
    base::Vector3 normal;
    float distance;
    Ref<Collider> collider;
};

inline constexpr float ANY_DISTANCE = std::numeric_limits<float>::infinity();

namespace Physics {

// The nearest hit of all colliders whose layers have their bit in the mask.
std::optional<RayHit> Raycast(const base::Ray& ray, float maxDistance = ANY_DISTANCE, int layerMask = -1);

}  // namespace Physics

class Collider : public Listed<Collider> {
public:
    std::optional<RayHit> Raycast(const base::Ray& ray, float maxDistance = ANY_DISTANCE) const;
    base::Bounds WorldBounds() const;

protected:
    // Rays and hits are in the object's local space, where a ray's direction may have any length.
    struct Hit {
        float distance;  // in lengths of the ray's direction
        base::Vector3 normal;
    };
    virtual std::optional<Hit> FindHit(const base::Ray& ray, float maxDistance) const = 0;
    virtual base::Bounds LocalBounds() const = 0;
    void ShapeChanged();

    void OnEnable() override;
    void OnDisable() override;
};

class BoxCollider : public Collider {
public:
    const base::Vector3& Center() const { return box_.center; }
    void SetCenter(const base::Vector3& center);
    base::Vector3 Size() const { return box_.Size(); }
    void SetSize(const base::Vector3& size);

protected:
    std::optional<Hit> FindHit(const base::Ray& ray, float maxDistance) const override;
    base::Bounds LocalBounds() const override { return box_; }

private:
    base::Bounds box_{{0, 0, 0}, {0.5f, 0.5f, 0.5f}};
};

class SphereCollider : public Collider {
public:
    const base::Vector3& Center() const { return center_; }
    void SetCenter(const base::Vector3& center);
    float Radius() const { return radius_; }
    void SetRadius(float radius);

protected:
    std::optional<Hit> FindHit(const base::Ray& ray, float maxDistance) const override;
    base::Bounds LocalBounds() const override { return {center_, base::Vector3(radius_)}; }

private:
    base::Vector3 center_{0, 0, 0};
    float radius_ = 0.5f;
};

// A rectangle in the x-z plane that is hit from above.
class PlaneCollider : public Collider {
public:
    const base::Vector2& Size() const { return size_; }
    void SetSize(const base::Vector2& size);

protected:
    std::optional<Hit> FindHit(const base::Ray& ray, float maxDistance) const override;
    base::Bounds LocalBounds() const override { return {{}, {size_.x / 2, 0, size_.y / 2}}; }

private:
    base::Vector2 size_{1, 1};
};

// The triangles of a mesh as they are when SetMesh is called. Later changes of the mesh have no effect.
class MeshCollider : public Collider {
public:
    const Ref<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ref<Mesh> mesh);  // fails when the mesh has dropped its data (Mesh::DropAfterUpload)

protected:
    std::optional<Hit> FindHit(const base::Ray& ray, float maxDistance) const override;
    base::Bounds LocalBounds() const override;

private:
    struct Triangles;
    static std::shared_ptr<const Triangles> TrianglesOf(const Mesh& mesh);

    Ref<Mesh> mesh_;
    std::shared_ptr<const Triangles> triangles_;  // shared by all colliders with this version of the mesh
};

}  // namespace engine
