// Pictures in memory, and as PNG and JPEG files.
#pragma once

#include "base/color.h"

namespace engine {

// Row 0 is at the bottom.
struct Image {
    int width = 0;
    int height = 0;
    std::vector<base::Color32> pixels;

    Image() = default;
    Image(int width, int height, base::Color32 color = {}) : width(width), height(height) {
        pixels.assign(size_t(width) * height, color);
    }
    base::Color32& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    base::Color32 At(int x, int y) const { return pixels[size_t(y) * width + x]; }
    bool operator==(const Image&) const = default;
};

// The image with half the width and height, at least 1 each: every pixel is the mean of four.
Image Halved(const Image& image);

// Reads PNG and JPEG, told apart by their first bytes. A broken file fails with its name and what is wrong.
Image DecodeImage(std::span<const uint8_t> file, const std::string& name);
std::vector<uint8_t> EncodePng(const Image& image);
std::vector<uint8_t> EncodeJpeg(const Image& image, int quality = 75);  // leaves the alpha out

}  // namespace engine
