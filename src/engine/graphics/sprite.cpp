/*
 * Turns a rectangle of a texture into a flat quad and gives it to a renderer. SetSprite builds a
 * mesh for the renderer and puts the texture into its property block, so that renderers with
 * different sprites can share one material. Both setters read the block, change one entry and
 * write it back, which keeps the entry of the other.
 */
#include "engine/graphics/sprite.h"

namespace engine {

using namespace base;

Sprite::Sprite(Texture& whole) : texture(&whole), rect{0, 0, float(whole.Width()), float(whole.Height())} {}

static MeshData QuadOf(const Sprite& sprite) {
    MeshData quad = MakeQuad();
    Vector2 whole = sprite.texture ? Vector2(sprite.texture->Width(), sprite.texture->Height()) : Vector2(1);
    for (size_t i = 0; i < 4; ++i) {
        Vector2 corner = quad.uvs[i];
        // A sprite of 200 x 100 pixels with its pivot at 0.5, 0.5 and 100 pixels per unit reaches
        // from -1 to 1 in x and from -0.5 to 0.5 in y.
        quad.vertices[i] = Vector3((corner - sprite.pivot) * sprite.rect.Size() / sprite.pixelsPerUnit, 0);
        quad.uvs[i] = (sprite.rect.Position() + corner * sprite.rect.Size()) / whole;
    }
    return quad;
}

static Material& PlainMaterial() {
    struct Plain {
        Ref<Material> material;
    };
    Ref<Material>& material = Current().Service<Plain>().material;
    if (!material) material = &Asset::Make<Material>(*Shader::Find("Unlit Transparent"));
    return *material;
}

void SpriteRenderer::SetSprite(Ref<Sprite> sprite) {
    sprite_ = std::move(sprite);
    if (!sprite_) return;
    // The mesh is built only here, so later changes to the sprite's rect or pivot show after
    // another SetSprite.
    mesh_ = std::make_unique<Mesh>(QuadOf(*sprite_));
    if (SharedMaterials().empty()) SetSharedMaterial(&PlainMaterial());
    MaterialPropertyBlock block = PropertyBlock();
    block.SetTexture("_MainTex", sprite_->texture);
    SetPropertyBlock(std::move(block));
}

void SpriteRenderer::SetColor(const Color& color) {
    color_ = color;
    MaterialPropertyBlock block = PropertyBlock();
    block.SetColor("_Color", color);
    SetPropertyBlock(std::move(block));
}

DESCRIBE(Sprite, "Sprite") {
    type.base<Asset>();
    MEMBERS(texture, rect, pivot, pixelsPerUnit, border);
}

DESCRIBE(SpriteRenderer, "SpriteRenderer") {
    type.base<Renderer>();
    type.stored("sprite", &SpriteRenderer::GetSprite, &SpriteRenderer::SetSprite);
    type.stored("color", &SpriteRenderer::GetColor, &SpriteRenderer::SetColor);
}

}  // namespace engine
