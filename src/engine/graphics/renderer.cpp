/*
 * Keeps the materials that a renderer draws with and the box that it fills in the world. Copies
 * made by Materials() take the place of the shared ones until SetSharedMaterials() or OnDestroy()
 * empties own_. Bounds() asks DrawnMesh() for the mesh, which a MeshRenderer takes from the
 * MeshFilter on its object.
 */
#include "engine/graphics/renderer.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

static void DestroyAll(std::vector<Ref<Material>>& materials) {
    for (auto& material : std::exchange(materials, {}))
        if (material) material->Destroy();
}

void Renderer::OnDestroy() {
    DestroyAll(own_);
}

void Renderer::SetSharedMaterials(std::vector<Ref<Material>> materials) {
    // Copies that come back in the new list leave own_ first. Otherwise, DestroyAll() would
    // destroy a material that is about to be drawn.
    std::erase_if(own_,
                  [&](auto& own) { return std::find(materials.begin(), materials.end(), own) != materials.end(); });
    DestroyAll(own_);
    materials_ = std::move(materials);
}

void Renderer::SetSharedMaterial(Ref<Material> material) {
    SetSharedMaterials({std::move(material)});
}

const std::vector<Ref<Material>>& Renderer::Materials() {
    // A missing material keeps its place as nullptr, because sub-meshes find theirs by index.
    if (own_.empty())
        for (auto& shared : materials_) own_.push_back(shared ? &Material::CopyOf(*shared) : nullptr);
    return own_;
}

Matrix4 Renderer::Matrix() const {
    return GetTransform().LocalToWorld();
}

const base::Bounds& Renderer::Bounds() const {
    const Transform& transform = GetTransform();
    const Mesh* mesh = DrawnMesh();
    const int meshId = mesh ? mesh->Id() : 0;
    const uint32_t meshVersion = mesh ? mesh->Version() : 0, placeVersion = transform.Version();
    // The box is computed again when the mesh, its version or the transform's version differs. No
    // mesh counts as 0 and the cache starts with -1, so the first call computes the box even
    // without a mesh.
    if (bounds_.meshId != meshId || bounds_.meshVersion != meshVersion || bounds_.placeVersion != placeVersion)
        bounds_ = {mesh ? mesh->WorldBounds(Matrix()) : base::Bounds().Transformed(Matrix()), meshId, meshVersion,
                   placeVersion};
    return bounds_.box;
}

Mesh* MeshRenderer::DrawnMesh() const {
    if (!filter_) filter_ = GetObject().Get<MeshFilter>();
    return filter_ ? filter_->mesh.Get() : nullptr;
}

DESCRIBE(Renderer, "Renderer") {
    type.base<Component>();
    type.stored("sharedMaterials", &Renderer::SharedMaterials, &Renderer::SetSharedMaterials);
    type.property("sharedMaterial", &Renderer::SharedMaterial, &Renderer::SetSharedMaterial);
    // Reading this makes the copies, unlike reading sharedMaterials.
    type.property("materials", &Renderer::Materials, &Renderer::SetSharedMaterials);
    type.property("material", &Renderer::OwnMaterial, &Renderer::SetSharedMaterial);
    type.field("castShadows", &Renderer::castsShadows).field("receiveShadows", &Renderer::receivesShadows);
    MEMBERS(SetPropertyBlock);
    type.property("bounds", &Renderer::Bounds);
    type.method("GetPropertyBlock", &Renderer::PropertyBlock);
}

DESCRIBE(MeshFilter, "MeshFilter") {
    type.base<Component>();
    type.field("sharedMesh", &MeshFilter::mesh);
}

DESCRIBE(MeshRenderer, "MeshRenderer") {
    type.base<Renderer>();
}

}  // namespace engine
