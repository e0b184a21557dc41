/*
 * Checks a format in which one Serialize function both writes and reads, depending on the
 * serializer passed to it. There are no tags, so the order of the Mount calls alone decides which
 * bytes belong to which field. The tests compare exact bytes, then read them back, and finally
 * feed in counts and lengths that can't be right.
 */
#include "config/serializer.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

struct Room : ISerialiable {
    uint32_t id = 0;
    int32_t height = 0;
    float scale = 0;
    // comment starts as null, so that null and empty texts can both be tested.
    base::Text name, comment = nullptr;
    std::vector<uint32_t> doors;

    void Serialize(ISeriailizer& serializer) override {
        serializer.Mount(id);
        serializer.Mount(height);
        serializer.Mount(scale);
        serializer.Mount(name);
        serializer.Mount(comment);
        serializer.Mount(doors);
    }
    // Of comment it compares only whether it is null, not its text.
    bool operator==(const Room& other) const {
        return std::tie(id, height, scale, name, doors) ==
                   std::tie(other.id, other.height, other.scale, other.name, other.doors) &&
               comment.IsNull() == other.comment.IsNull();
    }
};

TEST(Serializer, ReadsWithTheFunctionThatWrote) {
    Room first, second;
    // 300 is 2 * 128 + 44, so it is written as 0xAC (44 with the top bit set) and 0x02. The signed
    // height always takes four bytes.
    first.id = 300;
    first.height = -2;
    first.scale = 1.5f;
    first.name = "Ä";
    // The count takes four bytes, then each door one to five: 127 still fits in one, 128 needs two
    // and the largest value five.
    first.doors = {0, 127, 128, 0xFFFFFFFF};
    // An empty text has the length 0, while the null comment of the first room is written as
    // length -1.
    second.comment = "";

    CodedOutputStream output;
    WriteSerializer writer(output);
    writer.Mount(std::array<ISerialiable*, 2>{&first, &second});
    EXPECT_EQ(Bytes(output.Bytes().begin(), output.Bytes().end()),
              Bytes({2,    0,    0,    0,                                                           // number of records
                     0xAC, 0x02,                                                                    // id
                     0xFE, 0xFF, 0xFF, 0xFF, 0,    0,    0xC0, 0x3F,                                // height, scale
                     2,    0,    0,    0,    0xC3, 0x84, 0xFF, 0xFF, 0xFF, 0xFF,                    // name, comment
                     4,    0,    0,    0,    0,    0x7F, 0x80, 0x01, 0xFF, 0xFF, 0xFF, 0xFF, 0x0F,  // doors
                     0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,     // all of the second
                     0,    0,    0,    0,    0,    0,    0,    0}));

    CodedInputStream input(output.Bytes());
    ReadSerializer reader(input);
    // There is one place more than records, which is allowed. The opposite, below, is refused.
    Room read[3];
    reader.Mount(std::array<ISerialiable*, 3>{&read[0], &read[1], &read[2]});
    EXPECT_EQ(read[0], first);
    EXPECT_EQ(read[1], second);
    EXPECT_TRUE(input.ReachedLimit());

    CodedInputStream again(output.Bytes());
    ReadSerializer small(again);
    EXPECT_THROW(small.Mount(std::array<ISerialiable*, 1>{&read[0]}), CodedStreamError);
}

TEST(Serializer, RefusesWrongCountsAndLengths) {
    // value is a copy of its own type, and its type alone selects the Mount that is tested.
    auto fails = [](Bytes bytes, auto value) {
        CodedInputStream input(bytes);
        EXPECT_THROW(ReadSerializer(input).Mount(value), CodedStreamError);
    };
    // Claims over two billion elements with one byte left, which must fail as an error of the
    // stream.
    fails({0xFF, 0xFF, 0xFF, 0x7F, 1}, std::vector<uint32_t>());
    fails({0xFF, 0xFF, 0xFF, 0xFF}, std::vector<uint32_t>());
    fails({0xFF, 0xFF, 0xFF, 0x7F, 'a'}, base::Text());
    // -1 stands for a null text, but -2 has no meaning.
    fails({0xFE, 0xFF, 0xFF, 0xFF, 'a'}, base::Text());
    // A 32-bit number takes at most five groups of seven bits, and this one goes on into a sixth
    // byte.
    fails({0x80, 0x80, 0x80, 0x80, 0x80, 0}, uint32_t());
}

}  // namespace
