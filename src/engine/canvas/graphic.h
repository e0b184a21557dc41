// Graphics fill their rectangle on a canvas: images here, texts in text.h.
#pragma once

#include "engine/canvas/canvas_renderer.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/rect_transform.h"
#include "engine/graphics/sprite.h"

namespace engine {

// Adds a RectTransform and a CanvasRenderer to its object. Its mesh is made anew before the next drawing whenever
// something that it shows has changed.
class Graphic : public Component {
public:
    const base::Color& GetColor() const { return color_; }
    void SetColor(const base::Color& color) { Change(color_, color, &Graphic::MarkDirty, this); }
    base::Ref<Material> GetMaterial() const { return material_; }
    void SetMaterial(base::Ref<Material> material) {
        Change(material_, std::move(material), &Graphic::MarkDirty, this);
    }
    void MarkDirty() { isDirty_ = true; }
    bool raycastTarget = true;  // whether pointers hit it

    RectTransform& GetRectTransform() const;
    CanvasRenderer& GetRenderer() const;

protected:
    virtual void FillMesh(MeshData& mesh, float pixelsPerUnit) = 0;
    virtual base::Ref<Texture> DrawnTexture() const = 0;
    // Texture coordinates of a white pixel in the texture, if there is one. Graphics without a texture can then be
    // drawn in the same batch.
    virtual std::optional<base::Vector2> WhitePlace() const { return std::nullopt; }
    virtual bool IsOutdated(float pixelsPerUnit) const { return (void)pixelsPerUnit, false; }

    void Reshape();  // marks both its mesh and its layout as changed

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

// Adds a rectangle that shows the part `uv` of a texture.
void AddRect(MeshData& mesh, const base::Rect& place, const base::Rect& uv, const base::Color& color);

// Shows a sprite; without one, a plain area of its colour. Scripts and data know it as Image.
class SpriteImage : public Graphic, public LayoutSource {
public:
    enum class Type {
        Simple,
        Sliced,  // its borders keep their width
        Tiled,   // the same, but what is between the borders is repeated
        Filled   // only a part of it is seen: see FillMethod
    };
    enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

    base::Ref<Sprite> GetSprite() const { return sprite_; }
    void SetSprite(base::Ref<Sprite> sprite) { Change(sprite_, std::move(sprite), &SpriteImage::Reshape, this); }
    // Shows another sprite for a while, until this is called with nullptr. Clones don't take it over.
    void ShowInstead(base::Ref<Sprite> sprite) { Change(instead_, std::move(sprite), &SpriteImage::Reshape, this); }
    const base::Ref<Sprite>& SeenSprite() const { return instead_ ? instead_ : sprite_; }
    Type GetImageType() const { return type_; }
    void SetImageType(Type type) { Change(type_, type, &SpriteImage::Reshape, this); }
    bool PreservesAspect() const { return preservesAspect_; }
    void SetPreservesAspect(bool preserves) { Change(preservesAspect_, preserves, &Graphic::MarkDirty, this); }
    bool FillsCenter() const { return fillsCenter_; }  // whether Sliced and Tiled draw the middle
    void SetFillsCenter(bool fills) { Change(fillsCenter_, fills, &Graphic::MarkDirty, this); }

    FillMethod GetFillMethod() const { return fillMethod_; }
    void SetFillMethod(FillMethod method) { Change(fillMethod_, method, &Graphic::MarkDirty, this); }
    // Where the fill begins. Horizontal and Vertical: at the left or lower end (0), or at the other (1). Radial90: at a
    // corner, counted clockwise from the lower left one. Radial180: at a side, counted clockwise from the lower one.
    // Radial360: below (0), right (1), above (2) or left (3) of the centre.
    int FillOrigin() const { return fillOrigin_; }
    void SetFillOrigin(int origin) { Change(fillOrigin_, origin, &Graphic::MarkDirty, this); }
    float FillAmount() const { return fillAmount_; }  // from 0 to 1
    void SetFillAmount(float amount) { Change(fillAmount_, amount, &Graphic::MarkDirty, this); }
    bool FillsClockwise() const { return fillsClockwise_; }
    void SetFillsClockwise(bool clockwise) { Change(fillsClockwise_, clockwise, &Graphic::MarkDirty, this); }

    // The borders that keep their width, as parts of the sprite and of the rectangle: left, below, right and above.
    struct Borders {
        base::Vector4 ofSprite{0}, ofRect{0};
    };
    Borders SlicedBorders() const;

    base::Vector2 NativeSize() const;
    void SetNativeSize();
    float PreferredSize(Axis axis) const override;

protected:
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override { return SeenSprite() ? SeenSprite()->texture : nullptr; }

private:
    void Slice(MeshData& mesh, const base::Rect& place, const base::Rect& uv);
    void Fill(MeshData& mesh, const base::Rect& place, const base::Rect& uv);

    base::Ref<Sprite> sprite_, instead_;
    Type type_ = Type::Simple;
    bool preservesAspect_ = false;
    bool fillsCenter_ = true;
    FillMethod fillMethod_ = FillMethod::Radial360;
    int fillOrigin_ = 0;
    float fillAmount_ = 1;
    bool fillsClockwise_ = true;
};

class RawImage : public Graphic {
public:
    base::Ref<Texture> GetTexture() const { return texture_; }
    void SetTexture(base::Ref<Texture> texture) { Change(texture_, std::move(texture), &Graphic::MarkDirty, this); }
    const base::Rect& UvRect() const { return uvRect_; }  // the part of the texture that is seen
    void SetUvRect(const base::Rect& rect) { Change(uvRect_, rect, &Graphic::MarkDirty, this); }

protected:
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override { return texture_; }

private:
    base::Ref<Texture> texture_;
    base::Rect uvRect_{0, 0, 1, 1};
};

}  // namespace engine
