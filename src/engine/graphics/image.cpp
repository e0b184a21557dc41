/*
 * Turns PNG and JPEG bytes into pixels and back, and halves pictures. Decoding picks one of two
 * decoders by the file's first bytes; each reads the header, has MakeImage check the size and
 * allocate, and only then fills in the pixels. Both directions have the libraries flip the rows,
 * because row 0 of an Image is at the bottom. Failures that the libraries report end in Refuse,
 * which throws, so their state is held by objects that free it on that way out, too.
 */
#include "engine/graphics/image.h"

#include <png.h>
#include <turbojpeg.h>

namespace engine {
namespace {

// Limits, because a small file can claim a huge picture.
constexpr uint32_t LONGEST_SIDE = 16384;
// Bounds the area as well as the sides: 16384 x 4096 just fits, 16384 x 4097 does not.
constexpr uint64_t MOST_PIXELS = 8192 * 8192;

// Copies the fault into the exception, so the text may belong to a library object that is freed
// while the exception leaves.
[[noreturn]] void Refuse(const std::string& name, const std::string& fault) {
    throw std::runtime_error("Picture " + name + ": " + fault);
}

// Has to come before the pixels are allocated. A negative size from a decoder becomes a huge
// unsigned one and is refused. The bound on the sides also keeps the row length of width * 4
// within an int.
Image MakeImage(uint32_t width, uint32_t height, const std::string& name) {
    if (width == 0 || height == 0 || width > LONGEST_SIDE || height > LONGEST_SIDE ||
        uint64_t(width) * height > MOST_PIXELS)
        Refuse(name, "its size of " + std::to_string(width) + " x " + std::to_string(height) + " is out of bounds");
    return Image(int(width), int(height));
}

struct PngImage : png_image {
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngImage() { png_image_free(this); }
};

Image DecodePng(std::span<const uint8_t> file, const std::string& name) {
    PngImage png;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) Refuse(name, png.message);
    Image image = MakeImage(png.width, png.height, name);
    png.format = PNG_FORMAT_RGBA;
    png.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // as other tools write 16-bit files; the library's default is linear light
    // A negative row length tells libpng that the buffer starts with the bottom row; the pointer
    // passed is still the buffer's start.
    int bottomUp = -image.width * 4;
    if (!png_image_finish_read(&png, nullptr, image.pixels.data(), bottomUp, nullptr) || PNG_IMAGE_FAILED(png))
        Refuse(name, png.message);
    return image;
}

using Jpeg = std::unique_ptr<void, decltype(&tjDestroy)>;

Image DecodeJpeg(std::span<const uint8_t> file, const std::string& name) {
    Jpeg jpeg(tjInitDecompress(), &tjDestroy);
    int width = 0, height = 0, subsampling = 0, colors = 0;
    if (tjDecompressHeader3(jpeg.get(), file.data(), file.size(), &width, &height, &subsampling, &colors))
        Refuse(name, tjGetErrorStr2(jpeg.get()));
    // TurboJPEG can't convert these colours to RGBA, so they get a clear message here.
    if (colors == TJCS_CMYK || colors == TJCS_YCCK) Refuse(name, "its colours are those of a printer (CMYK)");
    Image image = MakeImage(width, height, name);
    auto* pixels = reinterpret_cast<uint8_t*>(image.pixels.data());
    // Stopping on warnings makes a damaged file, such as one that is cut short, an error instead
    // of a partly filled picture.
    if (tjDecompress2(jpeg.get(), file.data(), file.size(), pixels, width, 0, height, TJPF_RGBA,
                      TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING))
        Refuse(name, tjGetErrorStr2(jpeg.get()));
    return image;
}

bool StartsWith(std::span<const uint8_t> file, std::string_view start) {
    return file.size() >= start.size() && std::memcmp(file.data(), start.data(), start.size()) == 0;
}

}  // namespace

Image Halved(const Image& image) {
    Image half(std::max(image.width / 2, 1), std::max(image.height / 2, 1));
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x) {
            std::array<int, 4> sum{};
            for (int part = 0; part < 4; ++part) {
                // The four parts are the columns 2x and 2x + 1 in the rows 2y and 2y + 1. The
                // clamp matters for a side of length 1, whose only row or column is read twice. Of
                // an odd side such as 5, the half has 2 and the last one is left out.
                const base::Color32 pixel =
                    image.At(std::min(2 * x + part % 2, image.width - 1), std::min(2 * y + part / 2, image.height - 1));
                sum[0] += pixel.r, sum[1] += pixel.g, sum[2] += pixel.b, sum[3] += pixel.a;
            }
            // Adding 2 rounds to the nearest: a sum of 5 gives 1, a sum of 6 gives 2, and the
            // largest, 1020, gives 255.
            auto mean = [&](int channel) { return uint8_t((sum[size_t(channel)] + 2) / 4); };
            half.At(x, y) = {mean(0), mean(1), mean(2), mean(3)};
        }
    return half;
}

Image DecodeImage(std::span<const uint8_t> file, const std::string& name) {
    if (StartsWith(file, "\x89PNG")) return DecodePng(file, name);
    if (StartsWith(file, "\xFF\xD8")) return DecodeJpeg(file, name);
    Refuse(name, "it is neither PNG nor JPEG");
}

std::vector<uint8_t> EncodePng(const Image& image) {
    PngImage png;
    png.width = image.width;
    png.height = image.height;
    png.format = PNG_FORMAT_RGBA;
    int bottomUp = -image.width * 4;
    std::vector<uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(png));
    // Goes in as the room in the buffer, which suffices for the worst case, and comes back as the
    // bytes written.
    size_t size = file.size();
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, image.pixels.data(), bottomUp, nullptr))
        Refuse("to be written", png.message);
    file.resize(size);
    return file;
}

std::vector<uint8_t> EncodeJpeg(const Image& image, int quality) {
    Jpeg jpeg(tjInitCompress(), &tjDestroy);
    auto* pixels = reinterpret_cast<const uint8_t*>(image.pixels.data());
    // Null and 0 make TurboJPEG allocate the output itself, so it must be freed with tjFree.
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    int failed = tjCompress2(jpeg.get(), pixels, image.width, 0, image.height, TJPF_RGBA, &bytes, &size, TJSAMP_420,
                             quality, TJFLAG_BOTTOMUP);
    // Takes ownership before the check for failure, so the buffer is freed whether this throws or
    // returns its copy.
    std::unique_ptr<unsigned char, decltype(&tjFree)> kept(bytes, &tjFree);
    if (failed) Refuse("to be written", tjGetErrorStr2(jpeg.get()));
    return {bytes, bytes + size};
}

}  // namespace engine
