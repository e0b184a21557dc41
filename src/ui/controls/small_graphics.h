// Small components for canvases.
#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/text.h"

namespace XUI {

// A text that is cut and ends with "..." if it is too long for its rectangle.
class XUIPreviewText final : public engine::Text {
public:
    // The text is cached until the rectangle has a size.
    void SetText(std::string text) override;
    const std::string& CacheText() const { return cacheText_; }
    void SetCacheText(std::string text) { cacheText_ = std::move(text); }

protected:
    void OnUpdate() override;

private:
    bool HasSize() const;
    std::string Shortened(const std::string& text) const;

    std::string cacheText_;
};

// An invisible graphic that catches pointer events.
class XUIRayCast final : public engine::Graphic {
protected:
    void FillMesh(engine::MeshData&, float) override {}
    base::Ref<engine::Texture> DrawnTexture() const override { return nullptr; }
};

class PolygonButton final : public engine::Button {};

class PolygonImage final : public engine::SpriteImage {
public:
    base::Ref<engine::SpriteImage> image;

protected:
    void OnStart() override { image = this; }
};

}  // namespace XUI
