#include "engine/canvas/canvas_renderer.h"

#include "engine/canvas/graphic.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(CanvasRenderer, "CanvasRenderer") {
    type.base<Component>();
    type.stored("color", &CanvasRenderer::GetColor, &CanvasRenderer::SetColor);
    type.property("alpha", &CanvasRenderer::Alpha, &CanvasRenderer::SetAlpha);
    type.method("GetAlpha", &CanvasRenderer::Alpha).method("SetAlpha", &CanvasRenderer::SetAlpha);
    type.method("SetMaterial", &CanvasRenderer::SetMaterial).method("SetTexture", &CanvasRenderer::SetTexture);
    type.method("Clear", &CanvasRenderer::Clear);
}

static Material& PlainMaterial() {
    struct Plain {
        Ref<Material> material;
    };
    Ref<Material>& material = Current().Service<Plain>().material;
    if (!material) material = &Asset::Make<Material>(*Shader::Find("Canvas"));
    return *material;
}

void CanvasRenderer::SetMesh(MeshData mesh) {
    if (!mesh_) mesh_ = std::make_unique<Mesh>();
    mesh_->Set(std::move(mesh));
}

void CanvasRenderer::SetMaterial(Ref<Material> material) {
    material_ = std::move(material);
}

void CanvasRenderer::SetTexture(Ref<Texture> texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    block_ = {};
    if (texture_) block_.SetTexture("_MainTex", texture_);
}

void CanvasRenderer::Refresh(float pixelsPerUnit) {
    if (graphic_) graphic_->Refresh(pixelsPerUnit);
}

void CanvasRenderer::Clip(const ClipArea* clip) {
    static const PropertyId IS_CLIPPED("_IsClipped"), AREA("_ClipArea"), SHAPE("_ClipShape");
    if (!clip && !block_.HasProperty(IS_CLIPPED)) return;
    block_.SetFloat(IS_CLIPPED, clip ? 1.0f : 0.0f);
    if (!clip) return;
    block_.SetMatrix(AREA, clip->worldToRect);
    block_.SetTexture(SHAPE, clip->shape);
    block_.SetVector(SHAPE.Placement(), clip->shapePlacement);
}

void CanvasRenderer::Draw(DrawList& list, float alpha, const ClipArea* clip) {
    static const PropertyId COLOR("_Color");
    const Material& material = material_ ? *material_ : PlainMaterial();
    Color color = color_ * material.MainColor();
    color.a *= alpha;
    if (!mesh_ || mesh_->SubMeshCount() == 0 || color.a <= 0) return;
    block_.SetColor(COLOR, color);
    Clip(clip);
    list.push_back(DrawCommand{.mesh = mesh_.get(),
                               .matrix = GetTransform().LocalToWorld(),
                               .material = &material,
                               .layer = GetObject().Layer(),
                               .block = block_,
                               .properties = material});
}

}  // namespace engine
