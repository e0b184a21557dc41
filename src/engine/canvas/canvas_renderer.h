// Draws a mesh as a part of its canvas.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

class Graphic;

class CanvasRenderer : public Component {
public:
    // Multiplies all that it draws.
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color) { color_ = color; }
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { color_.a = alpha; }

    // In the space of its object. A graphic beside it sets these by itself.
    void SetMesh(MeshData mesh);
    void SetMaterial(base::Ref<Material> material);  // without one, it draws with the plain one
    void SetTexture(base::Ref<Texture> texture);     // without one, with the material's
    void Clear() { SetMesh({}); }
    const Mesh* GetMesh() const { return mesh_.get(); }
    Graphic* GetGraphic() const { return graphic_.Get(); }  // what fills it

private:
    friend class Canvas;
    friend class Graphic;
    void Refresh(float pixelsPerUnit);
    void Draw(DrawList& list, float alpha);

    base::Color color_ = base::Color::WHITE;
    std::unique_ptr<Mesh> mesh_;
    base::Ref<Material> material_;
    base::Ref<Texture> texture_;
    base::Ref<Graphic> graphic_;
    MaterialPropertyBlock block_;
};

}  // namespace engine
