// Pictures that surfaces are drawn with, and pictures that are drawn into.
#pragma once

#include "engine/graphics/asset.h"
#include "engine/graphics/image.h"

namespace engine {

enum class FilterMode { Point, Bilinear, Trilinear };
enum class WrapMode { Repeat, Clamp };

class Texture : public Asset {
public:
    int Width() const { return width_; }
    int Height() const { return height_; }

    FilterMode filter = FilterMode::Bilinear;
    WrapMode wrap = WrapMode::Repeat;

protected:
    Texture(int width, int height);

private:
    int width_;
    int height_;
};

// A texture with pixels in memory. Row 0 is at the bottom.
class Texture2D : public Texture {
public:
    Texture2D(int width, int height, base::Color32 color = {255, 255, 255, 255});
    explicit Texture2D(Image image);

    // Outside the picture, the nearest pixel counts.
    base::Color GetPixel(int x, int y) const;
    void SetPixel(int x, int y, const base::Color& color);  // outside, it does nothing
    const Image& Pixels() const { return image_; }
    void SetPixels(std::vector<base::Color32> pixels);  // fails unless there are as many as before

    // Replaces a part of the pixels, whose lower left corner is at x and y. Fails if the part doesn't fit.
    void SetPixels(int x, int y, const Image& part);

    bool mayShrink = false;  // whether QualitySettings::masterTextureLimit applies; set for pictures from files

    // Makes changed pixels visible.
    void Apply() { ++version_; }
    uint32_t Version() const { return version_; }
    // The first row that has changed since the last call, and the one after the last. For the graphics device, which
    // doesn't upload the others again.
    std::pair<int, int> TakeChangedRows() const;

private:
    void MarkRows(int begin, int end);

    Image image_;
    uint32_t version_ = 1;
    mutable std::pair<int, int> changedRows_;
};

// A texture that cameras and full-screen copies draw into.
class RenderTexture : public Texture {
public:
    RenderTexture(int width, int height, int depthBits = 0);
    int DepthBits() const { return depthBits_; }

    // A texture from a pool, for a short time. It returns to the pool when its last owner lets go of it, and can then
    // be used again, even in the same frame. Unused for a while, it is destroyed.
    static std::shared_ptr<RenderTexture> Temporary(int width, int height, int depthBits = 0,
                                                    FilterMode filter = FilterMode::Bilinear,
                                                    WrapMode wrap = WrapMode::Clamp);
    static int TemporariesInUse();
    static void EndFrame();

private:
    int depthBits_;
};

}  // namespace engine
