/*
 * Finds where rays enter colliders. Physics::Raycast asks a tree of world boxes for candidates,
 * and Collider::Raycast takes the ray into the object's local space, where FindHit of each shape
 * does the geometry. The hit then goes back to world space. Enabling, disabling, moving or
 * reshaping a collider only sets a flag in Space, and the next ray pays for one rebuild however
 * many changes came before it.
 */
#include "engine/physics.h"

#include "engine/box_tree.h"
#include "engine/graphics/mesh.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

namespace {

// A tree of the active colliders' boxes. After a change, the next ray rebuilds it.
class Space {
public:
    static Space& Get() { return Current().Service<Space>(); }

    // The tree knows boxes by their index in Collider::All(), so a change in that list outdates it
    // just as a moved box does.
    const BoxTree& Tree() {
        if (!hasChanged) return tree_;
        std::vector<Bounds> boxes;
        for (Collider* collider : Collider::All()) boxes.push_back(collider->WorldBounds());
        tree_ = BoxTree(boxes);
        hasChanged = false;
        return tree_;
    }

    bool hasChanged = false;

private:
    BoxTree tree_;
};

std::optional<Ray> WithUnitDirection(const Ray& ray) {
    const float length = glm::length(ray.direction);
    // Written as a negation so that a NaN length is refused along with zero.
    if (!(length > 0)) return std::nullopt;
    return Ray{ray.origin, ray.direction / length};
}

}  // namespace

std::optional<RayHit> Physics::Raycast(const Ray& ray, float maxDistance, int layerMask) {
    const auto unit = WithUnitDirection(ray);
    if (!unit) return std::nullopt;
    std::optional<RayHit> nearest;
    Space& space = Space::Get();
    const BoxTree& tree = space.Tree();
    const auto& colliders = Collider::All();
    tree.Cast(*unit, maxDistance, [&](int number, float limit) {
        const Collider& collider = *colliders[number];
        // The shift binds tighter than the &: with mask 8, layer 3 gives 1 and passes, layer 2
        // gives 2 & 1 = 0 and doesn't.
        if (!(layerMask >> collider.GetObject().Layer() & 1)) return limit;
        auto hit = collider.Raycast(*unit, limit);
        if (!hit) return limit;
        nearest = std::move(hit);
        // Each hit becomes the new limit, so a later collider counts only if it isn't farther
        // away.
        return nearest->distance;
    });
    return nearest;
}

// What all colliders share

std::optional<RayHit> Collider::Raycast(const Ray& ray, float maxDistance) const {
    const auto unit = WithUnitDirection(ray);
    if (!unit || !IsActiveAndEnabled()) return std::nullopt;
    const auto toLocal = Inverse(GetTransform().LocalToWorld());
    if (!toLocal) return std::nullopt;  // the collider is scaled to nothing
    // The local direction is deliberately not normalized, which keeps distances equal in both
    // spaces. If the object is scaled by 2, a unit direction becomes 0.5 long; a side 3 local
    // units away is then hit at 3 / 0.5 = 6, the distance in the world.
    const Ray local{base::TransformPoint(*toLocal, unit->origin), base::TransformDirection(*toLocal, unit->direction)};
    const auto hit = FindHit(local, maxDistance);
    if (!hit) return std::nullopt;
    // Normals need the inverse transpose of the object's matrix to stay upright on unevenly scaled
    // surfaces. toLocal is the inverse already. FindHit may return normals of any length, since
    // they are normalized here.
    const Vector3 normal = Normalized(glm::transpose(glm::mat3(*toLocal)) * hit->normal);
    return RayHit{unit->At(hit->distance), normal, hit->distance, const_cast<Collider*>(this)};
}

Bounds Collider::WorldBounds() const {
    return LocalBounds().Transformed(GetTransform().LocalToWorld());
}

void Collider::OnEnable() {
    Listed::OnEnable();
    // The tree holds world boxes, so moves of the object must outdate it too.
    GetTransform().ReportMoves(Space::Get().hasChanged);
    ShapeChanged();
}

void Collider::OnDisable() {
    Listed::OnDisable();
    ShapeChanged();
}

void Collider::ShapeChanged() {
    Space::Get().hasChanged = true;
}

DESCRIBE(Collider, "Collider") {
    type.base<Component>();
}

// Boxes

void BoxCollider::SetCenter(const Vector3& center) {
    box_.center = center;
    ShapeChanged();
}
void BoxCollider::SetSize(const Vector3& size) {
    // Half the size on each side: (2, -4, 6) gives extents of (1, 2, 3). FindHit relies on extents
    // that aren't negative.
    box_.extents = glm::abs(size) / 2.0f;
    ShapeChanged();
}

// Intersects the ray with the space between each pair of opposite sides. The latest entry is the
// hit, unless the ray has left another pair before it. From (-2, 0.2, 0) along +x, the default box
// is entered at 2 - 0.5 = 1.5 and left at 2.5, so the hit is at 1.5 with a normal along -x.
std::optional<Collider::Hit> BoxCollider::FindHit(const Ray& ray, float maxDistance) const {
    // The ray is inside the box once it has passed the front sides on all three axes.
    Hit hit{-1, {}};
    float leave = ANY_DISTANCE;
    for (int axis = 0; axis < 3; ++axis) {
        const float offset = box_.center[axis] - ray.origin[axis], direction = ray.direction[axis];
        if (direction == 0) {
            // A ray parallel to these sides never crosses them: it is between them all the way or
            // not at all.
            if (std::fabs(offset) > box_.extents[axis]) return std::nullopt;
            continue;
        }
        const float reach = std::copysign(box_.extents[axis], direction);
        leave = std::min(leave, (offset + reach) / direction);
        const float enter = (offset - reach) / direction;
        if (enter <= hit.distance) continue;
        hit = {enter, {}};
        hit.normal[axis] = direction > 0 ? -1.0f : 1.0f;
    }
    // A negative distance means that the ray starts inside the box or past it, which is no hit.
    if (hit.distance < 0 || hit.distance > leave || hit.distance > maxDistance) return std::nullopt;
    return hit;
}

DESCRIBE(BoxCollider, "BoxCollider") {
    type.base<Collider>();
    type.stored("center", &BoxCollider::Center, &BoxCollider::SetCenter);
    type.stored("size", &BoxCollider::Size, &BoxCollider::SetSize);
}

// Spheres

void SphereCollider::SetCenter(const Vector3& center) {
    center_ = center;
    ShapeChanged();
}
void SphereCollider::SetRadius(float radius) {
    radius_ = std::fabs(radius);
    ShapeChanged();
}

std::optional<Collider::Hit> SphereCollider::FindHit(const Ray& ray, float maxDistance) const {
    // The ray enters the sphere half a chord before the point that is nearest to the center.
    const float lengthSquared = SquaredLength(ray.direction);
    const float nearest = glm::dot(center_ - ray.origin, ray.direction) / lengthSquared;
    const float rest = radius_ * radius_ - SquaredLength(ray.At(nearest) - center_);
    if (!(rest >= 0)) return std::nullopt;
    const float distance = nearest - std::sqrt(rest / lengthSquared);
    // From inside the sphere the entry lies behind the origin, so there is no hit.
    if (distance < 0 || distance > maxDistance) return std::nullopt;
    return Hit{distance, ray.At(distance) - center_};
}

DESCRIBE(SphereCollider, "SphereCollider") {
    type.base<Collider>();
    type.stored("center", &SphereCollider::Center, &SphereCollider::SetCenter);
    type.stored("radius", &SphereCollider::Radius, &SphereCollider::SetRadius);
}

// Planes

void PlaneCollider::SetSize(const Vector2& size) {
    size_ = glm::abs(size);
    ShapeChanged();
}

std::optional<Collider::Hit> PlaneCollider::FindHit(const Ray& ray, float maxDistance) const {
    // Rays that rise, run level or start below miss; this also keeps the division from meeting
    // zero.
    if (ray.direction.y >= 0 || ray.origin.y < 0) return std::nullopt;
    const float distance = -ray.origin.y / ray.direction.y;
    const Vector3 point = ray.At(distance);
    // The y of the size is the extent along z.
    if (distance > maxDistance || std::fabs(point.x) > size_.x / 2 || std::fabs(point.z) > size_.y / 2)
        return std::nullopt;
    return Hit{distance, UP};
}

DESCRIBE(PlaneCollider, "PlaneCollider") {
    type.base<Collider>();
    type.stored("size", &PlaneCollider::Size, &PlaneCollider::SetSize);
}

// Meshes

struct MeshCollider::Triangles {
    std::vector<std::array<Vector3, 3>> corners;
    Bounds bounds;
    BoxTree tree;

    explicit Triangles(const MeshData& mesh) {
        std::vector<Bounds> boxes;
        for (const SubMesh& part : mesh.subMeshes) {
            if (part.topology != Topology::Triangles) continue;
            for (size_t i = 0; i < part.indices.size(); i += 3) {
                auto corner = [&](size_t at) { return mesh.vertices[part.indices[i + at]]; };
                const auto& [a, b, c] = corners.emplace_back(std::array{corner(0), corner(1), corner(2)});
                boxes.push_back(Bounds::FromMinMax(min(min(a, b), c), max(max(a, b), c)));
            }
        }
        // Starting from the first box keeps the default bounds out of the total.
        if (!boxes.empty()) bounds = boxes[0];
        for (const Bounds& box : boxes) bounds.Encapsulate(box);
        tree = BoxTree(boxes);
    }
};

namespace {

// Solves for the distance and for the weights b and c of the second and third corner; the point is
// inside if neither is negative and their sum is at most 1. For the corners (0, 0, 0), (1, 0, 0)
// and (0, 1, 0), a ray from (0.25, 0.5, 2) along -z gives b = 0.25, c = 0.5 and distance 2. The
// distance may be negative, which the caller must check.
std::optional<float> HitTriangle(const std::array<Vector3, 3>& corners, const Ray& ray) {
    // A ray must not slip through the edge that two triangles share.
    constexpr float TOLERANCE = 1e-5f;
    const Vector3 sideB = corners[1] - corners[0], sideC = corners[2] - corners[0], normal = glm::cross(sideB, sideC);
    const float approach = -glm::dot(ray.direction, normal);
    // Only a ray that runs against the normal passes: back sides and parallel rays miss.
    if (!(approach > 0)) return std::nullopt;
    const Vector3 offset = ray.origin - corners[0], across = glm::cross(offset, ray.direction);
    const float b = glm::dot(sideC, across) / approach, c = -glm::dot(sideB, across) / approach;
    if (!(b >= -TOLERANCE && c >= -TOLERANCE && b + c <= 1 + TOLERANCE)) return std::nullopt;
    return glm::dot(offset, normal) / approach;
}

}  // namespace

std::shared_ptr<const MeshCollider::Triangles> MeshCollider::TrianglesOf(const Mesh& mesh) {
    struct Known {
        std::map<std::pair<int, uint32_t>, std::weak_ptr<const Triangles>> all;  // by the mesh's id and version
    };
    auto& known = Current().Service<Known>().all;
    if (auto found = known[{mesh.Id(), mesh.Version()}].lock()) return found;
    if (mesh.SubMeshCount() > 0 && mesh.Data().subMeshes.empty())
        throw std::invalid_argument("The mesh " + mesh.Name() + " is kept for drawing only: rays can't hit it");
    auto triangles = std::make_shared<const Triangles>(mesh.Data());
    // The weak pointers let triangles go with their last collider; this removes the entries left
    // behind, so the map doesn't grow with each new version.
    std::erase_if(known, [](auto& each) { return each.second.expired(); });
    known[{mesh.Id(), mesh.Version()}] = triangles;
    return triangles;
}

void MeshCollider::SetMesh(Ref<Mesh> mesh) {
    // Comes first because it can throw: the collider then keeps its former mesh and triangles.
    triangles_ = mesh ? TrianglesOf(*mesh) : nullptr;
    mesh_ = std::move(mesh);
    ShapeChanged();
}

std::optional<Collider::Hit> MeshCollider::FindHit(const Ray& ray, float maxDistance) const {
    if (!mesh_) return std::nullopt;
    std::optional<Hit> nearest;
    triangles_->tree.Cast(ray, maxDistance, [&](int number, float limit) {
        const auto& corners = triangles_->corners[number];
        const auto distance = HitTriangle(corners, ray);
        if (!distance || *distance < 0 || *distance > limit) return limit;
        nearest = Hit{*distance, glm::cross(corners[1] - corners[0], corners[2] - corners[0])};
        return *distance;
    });
    return nearest;
}

Bounds MeshCollider::LocalBounds() const {
    // Without a mesh the collider still has a box in the tree, but FindHit reports nothing for it.
    return triangles_ ? triangles_->bounds : Bounds{};
}

DESCRIBE(MeshCollider, "MeshCollider") {
    type.base<Collider>();
    type.stored("mesh", &MeshCollider::GetMesh, &MeshCollider::SetMesh);
}

}  // namespace engine
