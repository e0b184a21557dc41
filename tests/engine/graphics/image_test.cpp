/*
 * Writes small images as PNG and JPEG and reads them back, checking size, direction, color and
 * alpha. It then feeds DecodeImage damaged data and expects an exception that names the file.
 */
#include "engine/graphics/image.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using base::Color32;
using testing::HasSubstr;
using testing::ThrowsMessage;

// The alpha of 128 shows whether a format keeps transparency.
constexpr Color32 RED{255, 0, 0, 255}, BLUE{0, 0, 255, 128};

// An image that is red below and blue above.
Image TwoHalves() {
    // The halves differ, so an image read upside down can't pass for the right one.
    Image image(16, 16, RED);
    for (int y = 8; y < 16; ++y)
        for (int x = 0; x < 16; ++x) image.At(x, y) = BLUE;
    return image;
}

}  // namespace

TEST(Image, PngKeepsEveryPixel) {
    EXPECT_EQ(DecodeImage(EncodePng(TwoHalves()), "test"), TwoHalves());
}

// The file holds one pixel of a middle grey in 16 bits, as other tools write it.
TEST(Image, DeepPngIsAsBrightAsOthers) {
    const std::vector<uint8_t> file = {
        0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A, 0x00, 0x00, 0x00, 0x0D, 0x49, 0x48, 0x44, 0x52, 0x00,
        0x00, 0x00, 0x01, 0x00, 0x00, 0x00, 0x01, 0x10, 0x00, 0x00, 0x00, 0x00, 0x6A, 0xEE, 0x47, 0x16, 0x00,
        0x00, 0x00, 0x0B, 0x49, 0x44, 0x41, 0x54, 0x08, 0xD7, 0x63, 0x68, 0x60, 0x00, 0x00, 0x01, 0x03, 0x00,
        0x81, 0xA6, 0x34, 0x6B, 0x37, 0x00, 0x00, 0x00, 0x00, 0x49, 0x45, 0x4E, 0x44, 0xAE, 0x42, 0x60, 0x82};
    // The single grey value fills all three color channels, and the pixel is opaque.
    EXPECT_EQ(DecodeImage(file, "test").At(0, 0), (Color32{128, 128, 128, 255}));
}

TEST(Image, JpegKeepsTheWayUpAndNearlyTheColors) {
    Image read = DecodeImage(EncodeJpeg(TwoHalves(), 95), "test");
    // Stops here on a wrong size, before At reads outside the image.
    ASSERT_EQ(read.width, 16);
    EXPECT_NEAR(read.At(4, 2).r, 255, 8);
    EXPECT_NEAR(read.At(4, 13).b, 255, 8);
    // JPEG has no alpha, so the 128 written comes back as 255.
    EXPECT_EQ(read.At(4, 13).a, 255);
}

TEST(Image, BrokenFilesAreNamed) {
    auto cut = [](std::vector<uint8_t> file) {
        file.resize(file.size() * 2 / 3);
        return file;
    };
    std::vector<uint8_t> huge = EncodePng(TwoHalves());
    // The width becomes 0x7F000010, over two billion, which must be refused.
    huge[16] = 0x7F;  // the width's highest octet
    std::vector<uint8_t> text = {'t', 'e', 'x', 't'};
    for (const auto& file : {cut(EncodePng(TwoHalves())), cut(EncodeJpeg(TwoHalves())), huge, text, {}})
        EXPECT_THAT([&] { DecodeImage(file, "textures/door.png"); },
                    ThrowsMessage<std::runtime_error>(HasSubstr("textures/door.png")));
}

}  // namespace engine
