// Draws a mesh as a part of its canvas.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

class CanvasMask;
class Graphic;

// The part of a canvas that masks leave to be seen.
struct ClipArea {
    base::Rect rect;               // on the canvas
    base::Matrix4 worldToRect{1};  // where its corners are (0, 0) and (1, 1)
    base::Ref<Texture> shape;      // seen where this is opaque
    base::Vector4 shapePlacement{1, 1, 0, 0};
};

class CanvasRenderer : public Component {
public:
    // Multiplies all that it draws.
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color) { color_ = color; }
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { color_.a = alpha; }

    // In the space of its object. A graphic beside it sets these by itself.
    void SetMesh(MeshData mesh);
    // Without one, it draws with the plain one.
    void SetMaterial(base::Ref<Material> material) { material_ = std::move(material); }
    // Without one, it draws with the material's.
    void SetTexture(base::Ref<Texture> texture) { texture_ = std::move(texture); }
    void Clear() { SetMesh({}); }
    const Mesh* GetMesh() const { return mesh_.get(); }
    Graphic* GetGraphic() const { return graphic_.Get(); }  // what fills it
    bool IsUsed() const { return graphic_ || (mesh_ && mesh_->SubMeshCount() > 0); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Canvas;
    friend class CanvasDraws;
    friend class Graphic;
    void Refresh(float pixelsPerUnit);

    base::Color color_ = base::Color::WHITE;
    std::unique_ptr<Mesh> mesh_;
    uint64_t shape_ = 0;  // the number of what is in the mesh, different from all others
    base::Ref<Material> material_;
    base::Ref<Texture> texture_;
    std::optional<base::Vector2> white_;  // a place where the texture is so
    base::Ref<Graphic> graphic_;
};

}  // namespace engine
