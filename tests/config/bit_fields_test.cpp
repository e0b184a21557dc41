/*
 * Checks that fields are packed bit by bit into as few bytes as they need and come back the same,
 * and what the highest value of a given number of bits is.
 */
#include "config/bit_fields.h"

#include <gtest/gtest.h>

namespace {

struct Cell {
    uint32_t kind = 0;
    uint8_t level = 0;
    bool open = false;
    float unpacked = 0;
    // 3 + 6 + 1 = 10 bits need 2 bytes. `unpacked` isn't listed, so it is neither written nor
    // read.
    static constexpr auto BIT_FIELDS =
        std::tuple{BitLen{&Cell::kind, 3}, BitLen{&Cell::level, 6}, BitLen{&Cell::open, 1}};
};

struct Plain {
    static constexpr auto BIT_FIELDS = std::tuple{};
};

TEST(BitFields, PackIntoWholeBytes) {
    static_assert(BitFieldConvert::SIZEOF<Cell>() == 2);
    static_assert(BitFieldConvert::SIZEOF<Plain>() == 0);
    auto bytes = BitFieldConvert::ToBytes(Cell{5, 33, true, 1.5f});
    // The first field takes the lowest bits: 5 + (33 << 3) + (1 << 9) = 781 = 0x030D, with the low
    // byte first.
    EXPECT_EQ(bytes, (std::vector<uint8_t>{0x0D, 0x03}));

    Cell read;
    BitFieldConvert::FromBytes(bytes, read);
    EXPECT_EQ(std::tuple(read.kind, read.level, read.open, read.unpacked), std::tuple(5u, 33, true, 0.f));
    EXPECT_THROW(BitFieldConvert::FromBytes(std::vector<uint8_t>{1}, read), std::invalid_argument);
}

TEST(BitFields, KnowTheHighestValueOfALength) {
    // Zero and negative lengths give 0. A length of 32 is an edge case, because shifting a 32-bit
    // number by 32 is undefined in C++.
    for (auto [bits, value] : {std::pair{-5, 0u}, {0, 0u}, {1, 1u}, {8, 255u}, {31, 0x7FFFFFFFu}, {32, 0xFFFFFFFFu}})
        EXPECT_EQ(BitFieldConvert::MaxValue(bits), value);
}

}  // namespace
