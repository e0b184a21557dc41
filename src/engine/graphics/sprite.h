// Sprites: parts of textures, and the component that shows one as a flat picture in the scene.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

struct Sprite : Asset {
    Sprite() = default;
    explicit Sprite(Texture& whole);

    base::Ref<Texture> texture;
    base::Rect rect;                  // the part of the texture that is shown, in pixels from its lower left corner
    base::Vector2 pivot{0.5f, 0.5f};  // which point of the sprite lies at the scene object's position, from 0 to 1
    float pixelsPerUnit = 100;
    // Borders at the left, lower, right and upper edge, in pixels: they keep their width when an image is stretched.
    base::Vector4 border;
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
