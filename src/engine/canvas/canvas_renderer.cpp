/*
 * Gives each new mesh of a renderer a number by which batches notice the change, and makes
 * canvases collect their parts again when a renderer begins or ceases to draw.
 */
#include "engine/canvas/canvas_renderer.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(CanvasRenderer, "CanvasRenderer") {
    type.base<Component>();
    type.stored("color", &CanvasRenderer::GetColor, &CanvasRenderer::SetColor);
    MEMBERS(SetAlpha, SetMaterial, SetTexture, Clear);
    type.property("alpha", &CanvasRenderer::Alpha, &CanvasRenderer::SetAlpha);
    type.method("GetAlpha", &CanvasRenderer::Alpha);
}

void CanvasRenderer::OnEnable() {
    Canvas::MarkTree();
}
void CanvasRenderer::OnDisable() {
    Canvas::MarkTree();
}

void CanvasRenderer::SetMesh(MeshData mesh) {
    const bool wasUsed = IsUsed();
    if (!mesh_) mesh_ = std::make_unique<Mesh>();
    mesh_->Set(std::move(mesh));
    struct Shapes {
        uint64_t last = 0;
    };
    // Renderers share the counter, so no two meshes get the same number; setting equal data again
    // also counts as a change.
    shape_ = ++Current().Service<Shapes>().last;
    if (IsUsed() != wasUsed) Canvas::MarkTree();
}

void CanvasRenderer::Refresh(float pixelsPerUnit) {
    if (graphic_) graphic_->Refresh(pixelsPerUnit);
}

}  // namespace engine
