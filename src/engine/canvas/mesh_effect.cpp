/*
 * Rebuilds a graphic's mesh with shifted, tinted copies of itself. Changing an effect only marks
 * the graphic dirty; the copies are made when ChangeMesh runs. Shadow and Outline differ only in
 * the offsets that they hand to AddBehind.
 */
#include "engine/canvas/mesh_effect.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(MeshEffect, "BaseMeshEffect") {
    type.base<Component>();
}

DESCRIBE(Shadow, "Shadow") {
    type.base<MeshEffect>();
    type.stored("effectColor", &Shadow::EffectColor, &Shadow::SetEffectColor);
    type.stored("effectDistance", &Shadow::EffectDistance, &Shadow::SetEffectDistance);
    type.stored("useGraphicAlpha", &Shadow::UsesGraphicAlpha, &Shadow::SetUsesGraphicAlpha);
}

DESCRIBE(Outline, "Outline") {
    type.base<Shadow>();
}

void MeshEffect::MarkGraphic() {
    if (auto* graphic = GetObject().Get<Graphic>()) graphic->MarkDirty();
}

void Shadow::ChangeMesh(MeshData& mesh) const {
    AddBehind(mesh, {{distance_}});
}

void Outline::ChangeMesh(MeshData& mesh) const {
    // The default distance (1, -1) gives the offsets (1, -1), (-1, 1), (1, 1) and (-1, -1), one
    // for each diagonal.
    const Vector2& distance = EffectDistance();
    const Vector2 across(distance.x, -distance.y);
    AddBehind(mesh, {{distance, -distance, across, -across}});
}

void Shadow::AddBehind(MeshData& mesh, std::span<const Vector2> offsets) const {
    // The first submesh is read below, so there has to be one.
    if (mesh.subMeshes.empty()) return;
    const MeshData front = std::move(mesh);
    mesh = {};
    mesh.subMeshes.resize(1);
    auto add = [&](const Vector2& offset, bool isEffect) {
        // Indices count from the copy's first vertex: in the second copy of a quad, index 2
        // becomes 6.
        const auto first = uint32_t(mesh.vertices.size());
        for (const Vector3& vertex : front.vertices) mesh.vertices.push_back(vertex + Vector3(offset, 0));
        mesh.uvs.insert(mesh.uvs.end(), front.uvs.begin(), front.uvs.end());
        for (const Color32& own : front.colors) {
            // An effect alpha of 128 on a vertex alpha of 128 gives 128 * 128 / 255 = 64.
            Color32 color = isEffect ? ToColor32(color_) : own;
            // Transparent parts throw no shadow.
            if (isEffect && (usesAlpha_ || own.a == 0)) color.a = uint8_t(color.a * own.a / 255);
            mesh.colors.push_back(color);
        }
        for (uint32_t index : front.subMeshes[0].indices) mesh.subMeshes[0].indices.push_back(first + index);
    };
    for (const Vector2& offset : offsets) add(offset, true);
    // The graphic's own triangles come last, so that they are drawn over the copies.
    add({}, false);
}

}  // namespace engine
