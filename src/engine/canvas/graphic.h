// What fills its rectangle on a canvas: pictures here, texts in text.h.
#pragma once

#include "engine/canvas/canvas_renderer.h"
#include "engine/canvas/rect_transform.h"
#include "engine/graphics/sprite.h"

namespace engine {

// Brings along a rectangle and the renderer that draws it. Its mesh is made anew before the next drawing whenever
// something has changed that it shows.
class Graphic : public Component {
public:
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color) { Change(color_, color); }
    base::Ref<Material> GetMaterial() const { return material_; }
    void SetMaterial(base::Ref<Material> material) { Change(material_, std::move(material)); }
    void MarkDirty() { isDirty_ = true; }
    bool raycastTarget = true;  // whether pointers meet it

    RectTransform& GetRectTransform() const;
    CanvasRenderer& GetRenderer() const;

protected:
    virtual void FillMesh(MeshData& mesh, float pixelsPerUnit) = 0;
    virtual base::Ref<Texture> DrawnTexture() const = 0;
    virtual bool IsOutdated(float pixelsPerUnit) const { return (void)pixelsPerUnit, false; }

    template <class T>
    void Change(T& value, std::type_identity_t<T> newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        MarkDirty();
    }

    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class CanvasRenderer;
    void Refresh(float pixelsPerUnit);

    base::Color color_ = base::Color::WHITE;
    base::Ref<Material> material_;
    bool isDirty_ = true;
    base::Rect filled_;  // the rectangle that the mesh was made for
};

// A rectangle with the same part of a texture on it.
void AddRect(MeshData& mesh, const base::Rect& place, const base::Rect& uv, const base::Color& color);

// A sprite; without one, an area of its colour. Scripts and data know it as Image.
class SpriteImage : public Graphic {
public:
    base::Ref<Sprite> GetSprite() const { return sprite_; }
    void SetSprite(base::Ref<Sprite> sprite) { Change(sprite_, std::move(sprite)); }

protected:
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override { return sprite_ ? sprite_->texture : nullptr; }

private:
    base::Ref<Sprite> sprite_;
};

class RawImage : public Graphic {
public:
    base::Ref<Texture> GetTexture() const { return texture_; }
    void SetTexture(base::Ref<Texture> texture) { Change(texture_, std::move(texture)); }
    const base::Rect& UvRect() const { return uvRect_; }  // the part of the texture that is seen
    void SetUvRect(const base::Rect& rect) { Change(uvRect_, rect); }

protected:
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override { return texture_; }

private:
    base::Ref<Texture> texture_;
    base::Rect uvRect_{0, 0, 1, 1};
};

}  // namespace engine
