// Pieces of textures, and flat pictures in the scene.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

struct Sprite : Asset {
    Sprite() = default;
    explicit Sprite(Texture& whole);

    base::Ref<Texture> texture;
    base::Rect rect;                  // of the texture, in pixels from its lower left corner
    base::Vector2 pivot{0.5f, 0.5f};  // what stands at its object's place, from 0 to 1
    float pixelsPerUnit = 100;
    base::Vector4 border;  // left, lower, right and upper: what keeps its width when an image is stretched
};

class SpriteRenderer : public Renderer {
public:
    base::Ref<Sprite> GetSprite() const { return sprite_; }
    void SetSprite(base::Ref<Sprite> sprite);
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color);

    Mesh* DrawnMesh() const override { return sprite_ ? mesh_.get() : nullptr; }

private:
    base::Ref<Sprite> sprite_;
    base::Color color_ = base::Color::WHITE;
    std::unique_ptr<Mesh> mesh_;
};

}  // namespace engine
