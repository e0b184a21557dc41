/*
 * Merges the meshes below a root that share layer and shadow settings into one mesh per group,
 * drawn by a new child of the root. Combine first collects and groups the renderers that pass
 * IsPlain and IsFixed, then has Group::Add copy their geometry in the root's space, and marks the
 * originals through `drawnBy`. The batch remembers the originals with their materials. OnFollow
 * compares them with their present state and, on a difference, destroys the batch and combines the
 * root again.
 */
#include "scene/static_batch.h"

#include "engine/physics.h"
#include "engine/scene_object.h"
#include "framework/helpers/linq.h"

using namespace base;
using engine::MeshData, engine::MeshRenderer, engine::SceneObject, engine::Transform;
using LinqUtils::Linq::All;

namespace {

// Walks up from the object to the root, which must be the object itself or one of its ancestors. A
// component of any other kind on the way could move the object, so it rules the object out. The
// root's own components aren't looked at: the batch is a child of the root and moves along with
// it.
bool IsFixed(const SceneObject& object, const SceneObject& root) {
    for (const Transform* at = &object.GetTransform(); at != &root.GetTransform(); at = at->Parent())
        for (const engine::Component* component : at->GetObject().GetAll<engine::Component>())
            if (!dynamic_cast<const engine::MeshFilter*>(component) && !dynamic_cast<const MeshRenderer*>(component) &&
                !dynamic_cast<const engine::Collider*>(component) && !dynamic_cast<const Transform*>(component))
                return false;
    return true;
}

// Rules out what a combined mesh can't carry: bones, billboard offsets, and a property block or
// materials that belong to one renderer.
bool IsPlain(const MeshRenderer& renderer) {
    const engine::Mesh* mesh = renderer.DrawnMesh();
    if (!mesh || !renderer.PropertyBlock().IsEmpty() || mesh->Data().vertices.empty() || !mesh->Data().bones.empty() ||
        !mesh->Data().billboardOffsets.empty())
        return false;
    // Add takes the material at the index of each submesh, so there must be at least as many
    // materials as submeshes. Transparent materials and topologies other than triangles are left
    // out.
    auto& materials = renderer.DrawnMaterials();
    return materials == renderer.SharedMaterials() && materials.size() >= size_t(mesh->SubMeshCount()) &&
           All(materials, [](auto& material) { return material && material->Queue() < engine::TRANSPARENT; }) &&
           All(mesh->Data().subMeshes, [](auto& part) { return part.topology == engine::Topology::Triangles; });
}

template <class Value>
void Append(std::vector<Value>& to, const std::vector<Value>& from, size_t count, const Value& missing) {
    // Keeps the attribute as long as the vertex list, since both are read by the same index. With
    // 10 entries in `to`, 3 in `from` and a `count` of 4, the insertion gives 13 and the resize 13
    // + 4 - 3 = 14, so one `missing` is added.
    to.insert(to.end(), from.begin(), from.end());
    to.resize(to.size() + count - from.size(), missing);
}

// The renderers with the same layer and shadow settings, and their combined mesh.
struct Group {
    std::vector<MeshRenderer*> renderers;
    // The material at an index belongs to the submesh of `mesh` at the same index.
    std::vector<Ref<engine::Material>> materials;
    MeshData mesh;

    void Add(const MeshRenderer& renderer, const Matrix4& toRoot) {
        const MeshData& data = renderer.DrawnMesh()->Data();
        const auto first = uint32_t(mesh.vertices.size());
        const size_t count = data.vertices.size();
        const Vector3 x(toRoot[0]), y(toRoot[1]), z(toRoot[2]);
        // A negative determinant means that the transform mirrors the mesh, as a scale of (-1, 1,
        // 1) does. That would turn the triangles inside out and flip the cofactor matrix's
        // normals, so both are turned back below.
        const bool isMirrored = glm::dot(x, glm::cross(y, z)) < 0;
        // This cofactor matrix keeps normals perpendicular to the surface under any scale, even if one axis is scaled
        // to 0.
        const glm::mat3 normalTurn =
            glm::mat3(glm::cross(y, z), glm::cross(z, x), glm::cross(x, y)) * (isMirrored ? -1.0f : 1.0f);
        for (const Vector3& vertex : data.vertices) mesh.vertices.push_back(TransformPoint(toRoot, vertex));
        for (const Vector3& normal : data.normals) mesh.normals.push_back(Normalized(normalTurn * normal));
        mesh.normals.resize(mesh.vertices.size(), UP);
        Append(mesh.uvs, data.uvs, count, Vector2(0));
        Append(mesh.colors, data.colors, count, Color32{255, 255, 255, 255});
        for (size_t i = 0; i < data.subMeshes.size(); ++i) {
            auto& indices = PartFor(renderer.DrawnMaterials()[i]).indices;
            // The part may already hold triangles of other renderers, which must keep their order.
            // From here on, a mirrored triangle (0, 1, 2) becomes (1, 0, 2).
            const size_t start = indices.size();
            for (uint32_t index : data.subMeshes[i].indices) indices.push_back(first + index);
            if (isMirrored)
                for (size_t at = start; at + 2 < indices.size(); at += 3) std::swap(indices[at], indices[at + 1]);
        }
    }

private:
    // Finds the submesh of the material or adds one, so that objects with the same material share
    // a draw call. The reference holds until the next submesh is added.
    engine::SubMesh& PartFor(const Ref<engine::Material>& material) {
        const size_t part = size_t(std::find(materials.begin(), materials.end(), material) - materials.begin());
        if (part == materials.size()) {
            materials.push_back(material);
            mesh.subMeshes.emplace_back();
        }
        return mesh.subMeshes[part];
    }
};

}  // namespace

void StaticBatch::Combine(SceneObject& root) {
    std::map<std::tuple<int, bool, bool>, Group> groups;
    for (auto* renderer : root.GetAllBelow<MeshRenderer>(false)) {
        if (!renderer->IsActiveAndEnabled() || renderer->drawnBy || !IsPlain(*renderer) ||
            !IsFixed(renderer->GetObject(), root))
            continue;
        // These settings apply to a renderer as a whole, so renderers that differ in them can't
        // share a batch.
        groups[{renderer->GetObject().Layer(), renderer->castsShadows, renderer->receivesShadows}].renderers.push_back(
            renderer);
    }
    for (auto& [settings, group] : groups) {
        // Combining a single renderer would save nothing, so it goes on drawing itself.
        if (group.renderers.size() < 2) continue;
        SceneObject& object = SceneObject::Create("static", &root.GetTransform());
        auto& batch = object.Add<StaticBatch>();
        for (MeshRenderer* renderer : group.renderers) {
            group.Add(*renderer, renderer->GetTransform().LocalTo(root.GetTransform()));
            renderer->drawnBy = &batch;
            batch.originals_.push_back({renderer, renderer->DrawnMaterials()});
        }
        // The group's mesh and materials are moved out here, so nothing may read them afterwards.
        batch.mesh_ = &engine::Asset::Make<engine::Mesh>(std::move(group.mesh));
        batch.SetSharedMaterials(std::move(group.materials));
        int layer;
        std::tie(layer, batch.castsShadows, batch.receivesShadows) = settings;
        object.SetLayer(layer);
    }
}

void StaticBatch::OnFollow() {
    auto isAsBefore = [this](const Original& original) {
        const auto& [renderer, materials] = original;
        return renderer && renderer->IsActiveAndEnabled() && renderer->DrawnMaterials() == materials &&
               renderer->PropertyBlock().IsEmpty() && renderer->GetObject().Layer() == GetObject().Layer();
    };
    if (std::ranges::all_of(originals_, isAsBefore)) return;
    // The root must be fetched while this object still has its parent. After Destroy, nothing of
    // the batch is used, as Combine is static.
    SceneObject& root = GetTransform().Parent()->GetObject();
    GetObject().Destroy();
    Combine(root);
}

void StaticBatch::OnDestroy() {
    Renderer::OnDestroy();
    // Combine made this mesh for this batch alone, so it goes with the batch.
    if (mesh_) mesh_->Destroy();
}

DESCRIBE(StaticBatch, "StaticBatch") {
    type.base<engine::Renderer>();
}
