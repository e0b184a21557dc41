/*
 * Checks the growable byte buffer by chaining its calls and comparing the bytes that come out.
 * Much of it turns on the gap between the size, which is the used part, and the capacity, which is
 * the storage behind it. Each test builds its own buffers.
 */
#include "net/octets.h"

#include <gtest/gtest.h>

#include "net/octets_stream.h"

namespace Vortel::Common {
namespace {

using Array = std::vector<uint8_t>;

Octets Of(Array bytes) {
    return Octets(bytes);
}

TEST(Octets, CapacityIsAPowerOfTwoAndOnlyGrows) {
    EXPECT_EQ(Octets().capacity(), 128);
    EXPECT_EQ(Octets(0).capacity(), 16);
    EXPECT_EQ(Octets(5).capacity(), 16);
    EXPECT_EQ(Octets().reserve(129).capacity(), 256);
    EXPECT_EQ(Octets().reserve(131070).capacity(), 131072);
    EXPECT_EQ(Of({1, 2, 3}).reserve(1000).reserve(1).capacity(), 1024);
    EXPECT_THROW(Octets(-1), std::out_of_range);
    // The next power of two would be 2^31, which a signed 32-bit int can't hold.
    EXPECT_THROW(Octets().reserve((1 << 30) + 1), std::out_of_range);
}

TEST(Octets, SpareBytesKeepWhatTheyHeldAndAreZeroWhereNothingWas) {
    Octets octets = Of({1, 2, 3, 4, 5, 6, 7, 8});
    octets.resize(4);
    // The shorter size wiped nothing. Single bytes are checked against the capacity of 16 and not
    // the size, so 15 is the last index that works below.
    EXPECT_EQ(octets.getByte(5), 6);
    EXPECT_EQ(octets.resize(10).getBytes(), (Array{1, 2, 3, 4, 5, 6, 7, 8, 0, 0}));
    EXPECT_EQ(octets.erase(0, 8).getBytes(), (Array{0, 0}));
    EXPECT_EQ(octets.getByte(15), 0);
    octets.setByte(15, 9);
    EXPECT_EQ(octets.getByte(15), 9);
    EXPECT_THROW(octets.getByte(16), std::out_of_range);
    EXPECT_EQ(Octets().reserve(500).resize(300).getBytes(), Array(300));
    EXPECT_EQ(Octets(Octets(), 0, 5).getBytes(), Array(5));
}

TEST(Octets, InsertsAndErases) {
    Octets octets = Of({1, 2, 3});
    // Traced: 1 2 3 4 5, then the lone 8 goes in front, then the buffer goes into itself behind
    // that 8. The source is the same object, so its six bytes must be read as they were before the
    // shift.
    octets.insert(3, Array{4, 5}).insert(0, Array{7, 8, 9}, 1, 1).insert(1, octets);
    EXPECT_EQ(octets.getBytes(), (Array{8, 8, 1, 2, 3, 4, 5, 1, 2, 3, 4, 5}));
    // The second argument is an exclusive end: indexes 1 to 6 go, and erase(2, 2) removes nothing.
    EXPECT_EQ(octets.erase(1, 7).erase(2, 2).getBytes(), (Array{8, 1, 2, 3, 4, 5}));
    EXPECT_THROW(octets.erase(2, 7), std::out_of_range);
    EXPECT_THROW(octets.erase(3, 2), std::out_of_range);
    EXPECT_THROW(octets.insert(7, Array{1}), std::out_of_range);
    EXPECT_THROW(octets.insert(0, Array{1}, 0, 2), std::out_of_range);
    EXPECT_EQ(octets.size(), 6);
}

TEST(Octets, WrapSharesTheArrayUntilItGrows) {
    Array array(1000);
    Octets octets = Octets::wrap(array, 2);
    octets.push_back(7);
    EXPECT_EQ(array[2], 7);
    EXPECT_EQ(octets.capacity(), 1000);
    // Growing past the 1000 wrapped bytes moves to storage of 1024, so the 8 no longer reaches the
    // array.
    octets.reserve(1001).setByte(2, 8);
    EXPECT_EQ(octets.capacity(), 1024);
    EXPECT_EQ(array[2], 7);
    EXPECT_THROW(Octets::wrap(array, 1001), std::out_of_range);
}

TEST(Octets, ComparesByLengthFirst) {
    EXPECT_EQ(Of({1, 2, 3}).CompareTo(Of({1, 2})), 1);
    EXPECT_EQ(Of({1, 2}).CompareTo(Of({1, 3})), -1);
    // Bytes count as unsigned: 255 - 1 = 254.
    EXPECT_EQ(Of({0xFF}).CompareTo(Of({1})), 254);
    EXPECT_EQ(Octets().CompareTo(Octets(500)), 0);
    EXPECT_TRUE(Of({1}).Equals(Of({1})));
    EXPECT_FALSE(Of({1}).Equals(OctetsStream(Of({1}))));
    EXPECT_EQ(Octets().GetHashCode(), 1);
    // The hash starts at 1 and takes 31 * hash + byte: 31 + 1 = 32, and 31 + 255 = 286.
    EXPECT_EQ(Of({1}).GetHashCode(), 32);
    EXPECT_EQ(Of({0xFF}).GetHashCode(), 286);
}

TEST(Octets, ConvertsText) {
    EXPECT_EQ(Of({0x0A, 0xFF}).ToString(), "0aff");
    EXPECT_EQ(Of({1, 0xFF}).dump(), "1 255 ");
    Octets octets;
    octets.setString("A");
    // The default charset writes two bytes for this letter, low byte first.
    EXPECT_EQ(octets.getBytes(), (Array{'A', 0}));
    EXPECT_EQ(octets.capacity(), 2);
    EXPECT_EQ(octets.getString(), "A");
    EXPECT_EQ(Octets::wrap("\u4e2d", "utf-8").getUTF8String(), "\u4e2d");
    EXPECT_THROW(octets.getString("EBCDIC"), std::invalid_argument);
    EXPECT_THROW(Octets::setDefaultCharset("EBCDIC"), std::invalid_argument);
    EXPECT_EQ(Octets("A").getBytes(), (Array{'A', 0}));
}

}  // namespace
}  // namespace Vortel::Common
