/*
 * Keeps what a graphic's CanvasRenderer draws in step with the graphic. Changes only set a mark;
 * Refresh later has the subclass fill a mesh, lets the active mesh effects alter it in turn and
 * hands it to the renderer with texture and material. Enabling and disabling tie the graphic to
 * its renderer and untie it.
 */
#include "engine/canvas/graphic.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/mesh_effect.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(Graphic, "Graphic") {
    type.base<Component>();
    type.stored("color", &Graphic::GetColor, &Graphic::SetColor);
    type.stored("material", &Graphic::GetMaterial, &Graphic::SetMaterial);
    MEMBERS(raycastTarget);
    type.property("rectTransform", &Graphic::GetRectTransform).property("canvasRenderer", &Graphic::GetRenderer);
    type.method("SetAllDirty", &Graphic::MarkDirty);
}

DESCRIBE(RawImage, "RawImage") {
    type.base<Graphic>();
    type.stored("texture", &RawImage::GetTexture, &RawImage::SetTexture);
    type.stored("uvRect", &RawImage::UvRect, &RawImage::SetUvRect);
}

void Graphic::OnAttach() {
    GetObject().GetOrAdd<RectTransform>();
    GetObject().GetOrAdd<CanvasRenderer>();
}

void Graphic::OnEnable() {
    GetRenderer().graphic_ = this;
    MarkDirty();
    Canvas::MarkTree();
    Layout::MarkChanged(GetTransform());
}

void Graphic::OnDisable() {
    Layout::MarkChanged(GetTransform());
    auto* renderer = GetObject().Get<CanvasRenderer>();
    // The renderer may by now belong to another graphic of the object, whose mesh must stay.
    if (!renderer || renderer->graphic_ != this) return;
    renderer->Clear();
    renderer->graphic_ = nullptr;
    Canvas::MarkTree();
}

void Graphic::Reshape() {
    MarkDirty();
    Layout::MarkChanged(GetTransform());
}

RectTransform& Graphic::GetRectTransform() const {
    // The cast is unchecked and relies on OnAttach having added a RectTransform.
    return static_cast<RectTransform&>(GetTransform());
}

CanvasRenderer& Graphic::GetRenderer() const {
    return GetObject().GetOrAdd<CanvasRenderer>();
}

// For graphics without a material of their own; nullptr is the default one of canvases.
static Ref<Material> MaterialFor(const Ref<Texture>& texture) {
    // Only render textures need the special material. It is made on first use and then shared.
    if (!dynamic_cast<const RenderTexture*>(texture.Get())) return nullptr;
    struct ForPictures {
        Ref<Material> material;
    };
    Ref<Material>& material = Current().Service<ForPictures>().material;
    if (!material) material = &Asset::Make<Material>(*Shader::Find("Canvas Picture"));
    return material;
}

void Graphic::Refresh(float pixelsPerUnit) {
    const Rect rect = GetRectTransform().GetRect();
    // The rectangle is compared because resizing it doesn't set the mark.
    if (!isDirty_ && rect == filled_ && !IsOutdated(pixelsPerUnit)) return;
    // Cleared before filling, so a change made while the mesh is filled leads to another refresh.
    isDirty_ = false;
    filled_ = rect;
    MeshData mesh;
    FillMesh(mesh, pixelsPerUnit);
    for (const MeshEffect* effect : GetObject().GetAll<MeshEffect>())
        if (effect->IsActiveAndEnabled()) effect->ChangeMesh(mesh);
    CanvasRenderer& renderer = GetRenderer();
    renderer.SetMesh(std::move(mesh));
    renderer.SetTexture(DrawnTexture());
    // Has to follow SetTexture, as the choice depends on the renderer's texture. A material set on
    // the graphic takes precedence.
    renderer.SetMaterial(material_ ? material_ : MaterialFor(renderer.texture_));
    renderer.white_ = WhitePlace();
}

void AddRect(MeshData& mesh, const Rect& place, const Rect& uv, const Color& color) {
    // Lets several rectangles share a mesh: after one with vertices 0 to 3, the next gets the
    // triangles 4, 5, 6 and 6, 7, 4.
    const auto first = uint32_t(mesh.vertices.size());
    for (const Vector2& corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        mesh.vertices.emplace_back(place.Position() + place.Size() * corner, 0);
        mesh.uvs.push_back(uv.Position() + uv.Size() * corner);
        mesh.colors.push_back(ToColor32(color));
    }
    mesh.AddTriangles({first, first + 1, first + 2, first + 2, first + 3, first});
}

void RawImage::FillMesh(MeshData& mesh, float) {
    AddRect(mesh, GetRectTransform().GetRect(), uvRect_, GetColor());
}

}  // namespace engine
