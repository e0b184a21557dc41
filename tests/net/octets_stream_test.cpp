#include "net/octets_stream.h"

#include <gtest/gtest.h>

namespace Vortel::Common {
namespace {

using Array = std::vector<uint8_t>;

OctetsStream Of(Array bytes) {
    return OctetsStream(Octets(bytes));
}

TEST(OctetsStream, CompactUnsigned) {
    struct Case {
        uint32_t value;
        Array wire;
    };
    for (auto& [value, wire] : std::vector<Case>{{0, {0}},
                                                 {0x3F, {0x3F}},
                                                 {0x40, {0x80, 0x40}},
                                                 {0x3FFF, {0xBF, 0xFF}},
                                                 {0x4000, {0xC0, 0x00, 0x40, 0x00}},
                                                 {0x1FFFFFFF, {0xDF, 0xFF, 0xFF, 0xFF}},
                                                 {0x20000000, {0xE0, 0x20, 0x00, 0x00, 0x00}},
                                                 {0xFFFFFFFF, {0xE0, 0xFF, 0xFF, 0xFF, 0xFF}}}) {
        OctetsStream stream;
        stream.compact_uint32(value);
        EXPECT_EQ(stream.getBytes(), wire);
        EXPECT_EQ(stream.uncompact_uint32(), value);
        EXPECT_TRUE(stream.eos());
    }
    EXPECT_EQ(Of({0x7F}).uncompact_uint32(), 127u);
}

TEST(OctetsStream, CompactSigned) {
    struct Case {
        int32_t value;
        Array wire;
    };
    constexpr int32_t LEAST = std::numeric_limits<int32_t>::min();
    for (auto& [value, wire] : std::vector<Case>{{63, {0x3F}},
                                                 {64, {0x80, 0x40}},
                                                 {8191, {0x9F, 0xFF}},
                                                 {8192, {0xC0, 0x00, 0x20, 0x00}},
                                                 {268435455, {0xCF, 0xFF, 0xFF, 0xFF}},
                                                 {268435456, {0xE0, 0x10, 0x00, 0x00, 0x00}},
                                                 {-1, {0x41}},
                                                 {-63, {0x7F}},
                                                 {-64, {0xA0, 0x40}},
                                                 {-8192, {0xD0, 0x00, 0x20, 0x00}},
                                                 {-268435456, {0xF0, 0x10, 0x00, 0x00, 0x00}},
                                                 {LEAST, {0xF0, 0x80, 0x00, 0x00, 0x00}}}) {
        OctetsStream stream;
        stream.compact_sint32(value);
        EXPECT_EQ(stream.getBytes(), wire);
        EXPECT_EQ(stream.uncompact_sint32(), value);
        EXPECT_TRUE(stream.eos());
    }
    EXPECT_EQ(Of({0x40}).uncompact_sint32(), 0);
}

TEST(OctetsStream, FixedWidthValues) {
    OctetsStream stream;
    stream.marshal(true).marshal(uint8_t{200}).marshal(int16_t{-2}).marshal(7).marshal(int64_t{-3}).marshal(1.5);
    stream.marshal(-0.25f).marshal(-1.0000019);
    EXPECT_EQ(Octets(stream, 16, 8).ToString(), "000000000016e360");
    EXPECT_TRUE(stream.unmarshal_bool());
    EXPECT_EQ(stream.unmarshal_sbyte(), -56);
    EXPECT_EQ(stream.unmarshal_ushort(), 0xFFFE);
    EXPECT_EQ(stream.unmarshal_int(), 7);
    EXPECT_EQ(stream.unmarshal_long(), -3);
    EXPECT_EQ(stream.unmarshal_double(), 1.5);
    EXPECT_EQ(stream.unmarshal_float(), -0.25f);
    EXPECT_EQ(stream.unmarshal_double(), -1.000001);
    EXPECT_FALSE(Of({2}).unmarshal_bool());
}

TEST(OctetsStream, TextsAndOctetsMayBeMissing) {
    OctetsStream stream;
    stream.marshal(std::nullopt).marshal("").marshal("\u4e2d").marshal(Octets(Array{9})).push("ab");
    EXPECT_EQ(stream.ToString(),
              "00"
              "0100"
              "0103e4b8ad"
              "010109"
              "026162");
    EXPECT_EQ(stream.unmarshal_String(), std::nullopt);
    EXPECT_EQ(stream.unmarshal_String(), "");
    EXPECT_EQ(stream.unmarshal_String(), "\u4e2d");
    EXPECT_EQ(stream.unmarshal_Octets()->getBytes(), Array{9});
    EXPECT_EQ(stream.popString(), "ab");
    EXPECT_EQ(Of({2, 1, 'x'}).unmarshal_String(), "x");
    EXPECT_EQ(Of({1, 2, 'x', 0xFF}).unmarshal_String(), "x\uFFFD");
}

TEST(OctetsStream, ShortReadsThrowAndStopWhereTheyStarted) {
    struct Case {
        Array wire;
        void (*read)(OctetsStream&);
        int position;
    };
    for (auto& [wire, read, position] : std::vector<Case>{
             {{1, 2, 3}, [](OctetsStream& s) { s.unmarshal_int(); }, 0},
             {{}, [](OctetsStream& s) { s.uncompact_uint32(); }, 0},
             {{0x80}, [](OctetsStream& s) { s.uncompact_sint32(); }, 0},
             {{0xE0, 1, 2}, [](OctetsStream& s) { s.uncompact_uint32(); }, 1},
             {{3, 1, 2}, [](OctetsStream& s) { s.popString(); }, 1},
             {{0xE0, 0xFF, 0xFF, 0xFF, 0xFF, 1}, [](OctetsStream& s) { s.PopBytes(); }, 5},
         }) {
        OctetsStream stream = Of(wire);
        EXPECT_THROW(read(stream), MarshalException);
        EXPECT_EQ(stream.position(), position);
    }
}

TEST(OctetsStream, CommitDiscardsOnlyWhatIsWorthTheMove) {
    OctetsStream stream(Octets(Array(20100, 5)));
    stream.position(16383);
    EXPECT_EQ(stream.Commit().size(), 20100);
    stream.position(20000);
    EXPECT_EQ(stream.Commit().size(), 100);
    EXPECT_EQ(stream.position(), 0);
    stream.Begin().unmarshal_long();
    EXPECT_EQ(stream.Rollback().remain(), 100);
    EXPECT_THROW(stream.position(101), std::out_of_range);
}

TEST(OctetsStream, WrapTakesTheContentOver) {
    Octets octets(Array{1, 2});
    OctetsStream stream = OctetsStream::wrap(octets);
    EXPECT_EQ(octets.size(), 0);
    EXPECT_EQ(octets.capacity(), 128);
    EXPECT_EQ(stream.unmarshal_short(), 0x102);
}

}  // namespace
}  // namespace Vortel::Common
