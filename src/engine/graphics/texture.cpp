/*
 * Keeps pictures in memory and lends out render textures for a short time. Writing pixels widens
 * one range of changed rows, which TakeChangedRows hands over and empties. Temporary takes a
 * fitting spare from the pool or makes a new texture, and the deleter of the shared pointer brings
 * it back instead of destroying it. EndFrame counts the spares down and destroys those that have
 * waited too long.
 */
#include "engine/graphics/texture.h"

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/graphics/settings.h"

namespace engine {
namespace {

// A temporary render texture that waits in the pool.
struct Spare {
    std::unique_ptr<RenderTexture> texture;
    int framesLeft;
    int antiAliasing;  // that of the quality settings when it was taken: the device keeps its number of samples
};
constexpr int FRAMES_KEPT = 15;

struct Pool {
    std::vector<Spare> spares;
    int inUse = 0;
};

// The pool is shared, because textures that are still in use when the engine ends return to it later.
struct SharedPool {
    std::shared_ptr<Pool> pool = std::make_shared<Pool>();
};

const std::shared_ptr<Pool>& GetPool() {
    return Current().Service<SharedPool>().pool;
}

}  // namespace

Texture::Texture(int width, int height) : width_(width), height_(height) {
    // GetPixel relies on this check: for a width of 0, std::clamp would get an upper bound of -1,
    // below its lower one, which is undefined.
    if (width <= 0 || height <= 0)
        throw std::invalid_argument("A texture can't be " + std::to_string(width) + " x " + std::to_string(height));
}

Texture2D::Texture2D(int width, int height, base::Color32 color)
    : Texture(width, height), image_(width, height, color) {}

Texture2D::Texture2D(Image image) : Texture(image.width, image.height), image_(std::move(image)) {}

base::Color Texture2D::GetPixel(int x, int y) const {
    return base::ToColor(image_.At(std::clamp(x, 0, Width() - 1), std::clamp(y, 0, Height() - 1)));
}

void Texture2D::SetPixel(int x, int y, const base::Color& color) {
    if (x < 0 || y < 0 || x >= Width() || y >= Height()) return;
    image_.At(x, y) = base::ToColor32(color);
    // Only the rows are noted here; the version stays the same until Apply.
    MarkRows(y, y + 1);
}

void Texture2D::SetPixels(std::vector<base::Color32> pixels) {
    if (pixels.size() != image_.pixels.size())
        throw std::invalid_argument("Texture " + Name() + " has " + std::to_string(image_.pixels.size()) +
                                    " pixels, not " + std::to_string(pixels.size()));
    image_.pixels = std::move(pixels);
    MarkRows(0, Height());
}

void Texture2D::SetPixels(int x, int y, const Image& part) {
    if (x < 0 || y < 0 || x + part.width > image_.width || y + part.height > image_.height)
        throw std::out_of_range("The part doesn't fit texture " + Name());
    for (int row = 0; row < part.height; ++row)
        std::copy_n(part.pixels.begin() + row * part.width, part.width, &image_.At(x, y + row));
    MarkRows(y, y + part.height);
}

void Texture2D::MarkRows(int begin, int end) {
    // An empty range, with first equal to last, means no change. Rows 5 to 6 and then 2 to 3 give
    // 2 to 6: the unchanged rows between are included.
    auto& [first, last] = changedRows_;
    const bool isFirstChange = first == last;
    first = isFirstChange ? begin : std::min(first, begin);
    last = isFirstChange ? end : std::max(last, end);
}

std::pair<int, int> Texture2D::TakeChangedRows() const {
    // Works on a const texture because the range is mutable. Two equal numbers mean that nothing
    // has changed.
    return std::exchange(changedRows_, {});
}

RenderTexture::RenderTexture(int width, int height, int depthBits) : Texture(width, height), depthBits_(depthBits) {
    wrap = WrapMode::Clamp;
}

std::shared_ptr<RenderTexture> RenderTexture::Temporary(int width, int height, int depthBits, FilterMode filter,
                                                        WrapMode wrap) {
    const std::shared_ptr<Pool>& pool = GetPool();
    const int antiAliasing = QualitySettings::Get().antiAliasing;
    auto fits = [&](const Spare& spare) {
        const RenderTexture& texture = *spare.texture;
        // Filter and wrap needn't match, because they are set anew below. After a change of the
        // quality settings, older spares no longer fit and run out in EndFrame.
        return spare.antiAliasing == antiAliasing && texture.Width() == width && texture.Height() == height &&
               texture.DepthBits() == depthBits;
    };
    auto found = std::find_if(pool->spares.begin(), pool->spares.end(), fits);
    std::unique_ptr<RenderTexture> texture;
    if (found == pool->spares.end()) {
        texture = std::make_unique<RenderTexture>(width, height, depthBits);
    } else {
        texture = std::move(found->texture);
        pool->spares.erase(found);
    }
    texture->filter = filter;
    texture->wrap = wrap;
    ++pool->inUse;
    // The anti-aliasing is captured when the texture is taken, since the settings may change
    // before it comes back.
    return {texture.release(), [pool, antiAliasing](RenderTexture* returned) {
                --pool->inUse;
                pool->spares.push_back({std::unique_ptr<RenderTexture>(returned), FRAMES_KEPT, antiAliasing});
            }};
}

int RenderTexture::TemporariesInUse() {
    return GetPool()->inUse;
}

void RenderTexture::EndFrame() {
    // A spare comes back with 15, reaches 0 after fifteen calls and is destroyed by the sixteenth.
    // If it is taken in between, the count starts afresh at its return.
    std::erase_if(GetPool()->spares, [](Spare& spare) { return --spare.framesLeft < 0; });
}

DESCRIBE(FilterMode, "FilterMode") {
    VALUES(Point, Bilinear, Trilinear);
}

DESCRIBE(WrapMode, "WrapMode") {
    VALUES(Repeat, Clamp);
}

DESCRIBE(Texture, "Texture") {
    type.base<Asset>();
    type.property("width", &Texture::Width).property("height", &Texture::Height);
    type.field("filterMode", &Texture::filter).field("wrapMode", &Texture::wrap);
}

DESCRIBE(Texture2D, "Texture2D") {
    type.base<Texture>();
    MEMBERS(GetPixel, SetPixel, Apply);
}

DESCRIBE(RenderTexture, "RenderTexture") {
    type.base<Texture>();
    type.property("depth", &RenderTexture::DepthBits);
}

}  // namespace engine
