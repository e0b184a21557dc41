// Draws a mesh as a part of its canvas.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

class CanvasMask;
class Graphic;

// The part of a canvas that masks leave visible.
struct ClipArea {
    base::Rect rect;               // in the space of the canvas
    base::Matrix4 worldToRect{1};  // maps the world so that the rectangle reaches from (0, 0) to (1, 1)
    base::Ref<Texture> shape;      // if there is one, only its opaque parts are left visible
    base::Vector4 shapePlacement{1, 1, 0, 0};
    // For a shape with borders that aren't stretched: which part of the mask's own rectangle this one is (size and
    // offset), and how wide the borders are on the mask, and in the shape. `shapePlacement` is that of the whole mask.
    base::Matrix4 slices{0};
    bool IsSliced() const { return slices[1] != base::Vector4(0); }
};

class CanvasRenderer : public Component {
public:
    // The colour that everything it draws is multiplied with.
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color) { color_ = color; }
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { color_.a = alpha; }

    // The mesh is in the space of the renderer's object. A graphic on the same object sets mesh, material and texture
    // by itself.
    void SetMesh(MeshData mesh);
    // Without a material, it draws with the default one of canvases.
    void SetMaterial(base::Ref<Material> material) { material_ = std::move(material); }
    // Without a texture, it draws with the material's.
    void SetTexture(base::Ref<Texture> texture) { texture_ = std::move(texture); }
    void Clear() { SetMesh({}); }
    const Mesh* GetMesh() const { return mesh_.get(); }
    Graphic* GetGraphic() const { return graphic_.Get(); }  // the graphic that makes the mesh, or nullptr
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
    uint64_t shape_ = 0;  // unique number of the mesh's content, another one after each change
    base::Ref<Material> material_;
    base::Ref<Texture> texture_;
    // Texture coordinates of a white pixel, if there is one. Meshes without a texture use it to join the same batch.
    std::optional<base::Vector2> white_;
    base::Ref<Graphic> graphic_;
};

}  // namespace engine
