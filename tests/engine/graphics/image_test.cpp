#include "engine/graphics/image.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using base::Color32;
using testing::HasSubstr;
using testing::ThrowsMessage;

constexpr Color32 RED{255, 0, 0, 255}, BLUE{0, 0, 255, 128};

// Red below, blue above.
Image TwoHalves() {
    Image image(16, 16, RED);
    for (int y = 8; y < 16; ++y)
        for (int x = 0; x < 16; ++x) image.At(x, y) = BLUE;
    return image;
}

}  // namespace

TEST(Image, PngKeepsEveryPixel) {
    EXPECT_EQ(DecodeImage(EncodePng(TwoHalves()), "test"), TwoHalves());
}

TEST(Image, JpegKeepsTheWayUpAndNearlyTheColors) {
    Image read = DecodeImage(EncodeJpeg(TwoHalves(), 95), "test");
    ASSERT_EQ(read.width, 16);
    EXPECT_NEAR(read.At(4, 2).r, 255, 8);
    EXPECT_NEAR(read.At(4, 13).b, 255, 8);
    EXPECT_EQ(read.At(4, 13).a, 255);
}

TEST(Image, BrokenFilesAreNamed) {
    auto cut = [](std::vector<uint8_t> file) {
        file.resize(file.size() * 2 / 3);
        return file;
    };
    std::vector<uint8_t> huge = EncodePng(TwoHalves());
    huge[16] = 0x7F;  // the width's highest octet
    std::vector<uint8_t> text = {'t', 'e', 'x', 't'};
    for (const auto& file : {cut(EncodePng(TwoHalves())), cut(EncodeJpeg(TwoHalves())), huge, text, {}})
        EXPECT_THAT([&] { DecodeImage(file, "textures/door.png"); },
                    ThrowsMessage<std::runtime_error>(HasSubstr("textures/door.png")));
}

}  // namespace engine
