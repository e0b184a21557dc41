/*
 * Feeds hand-made server answers to ViewMapData and checks the texture that it makes of them,
 * where alpha 0 means seen and 1 unseen. Begin sets the sizes, AddBlock appends blocks, and OnMsg
 * takes the whole answer.
 */
#include "core/view_map_data.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/test_host.h"
#include "net/messages/GViewBitMapBlock.h"

namespace LogicData {
namespace {

using Vortel::Realm::FactionViewMap_Re;
using Vortel::Realm::GViewBitMapBlock;

class ViewMapTest : public testing::Test {
protected:
    void Begin(int side, int blockSide) {
        answer.bigVersion = 1;
        answer.mapW = answer.mapH = int16_t(side);
        answer.blockW = answer.blockH = int16_t(blockSide);
    }
    void AddBlock(int x, int y, bool isSeen, std::vector<uint8_t> bits = {}) {
        auto block = base::MakeShared<GViewBitMapBlock>();
        block->x = int16_t(x);
        block->y = int16_t(y);
        block->defaultvalue = isSeen;
        for (uint8_t byte : bits) block->data.push_back(byte);
        answer.blocklist.push_back(block);
    }

    FactionViewMap_Re answer;
    engine::TestEngine engine;
    base::LogCapture log;
    ViewMapData map;
};

TEST_F(ViewMapTest, WhatTheFactionSeesIsTransparent) {
    Begin(12, 8);
    // Each row of 8 pixels is a byte, lowest bit first: 0x01 is pixel (0, 0), and 0x80 in the
    // second byte is (7, 1). Pixel (8, 7) lies in a block that isn't sent and stays unseen.
    AddBlock(0, 0, false, {0x01, 0x80});
    AddBlock(1, 1, true);  // extends beyond the map
    map.OnMsg(answer);
    auto isSeen = [&](int x, int y) { return map.tex()->GetPixel(x, y).a == 0; };
    EXPECT_TRUE(isSeen(0, 0) && !isSeen(1, 0) && isSeen(7, 1) && !isSeen(6, 1));
    EXPECT_TRUE(isSeen(8, 8) && isSeen(11, 11) && !isSeen(8, 7));
}

// A few bytes must not take long just because they announce a huge block.
TEST_F(ViewMapTest, ABlockBesideTheMapIsNoWork) {
    Begin(8, 32767);
    // The block has about a billion pixels, all far outside the map, so it must be clipped before
    // its pixels are visited.
    AddBlock(-30000, -30000, true);
    const auto start = std::chrono::steady_clock::now();
    map.OnMsg(answer);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(200));
    EXPECT_EQ(map.tex()->GetPixel(0, 0).a, 1);
}

TEST_F(ViewMapTest, WhatCantBeIsRefused) {
    Begin(32767, 8);
    map.OnMsg(answer);
    EXPECT_FALSE(map.tex());
    // One block covers this whole map, so 3000 are refused by their number alone.
    Begin(4096, 4096);
    for (int i = 0; i < 3000; ++i) AddBlock(0, 0, true);
    map.OnMsg(answer);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "32767 by 32767"));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "comes in 3000 blocks, but there is room for 1"));
}

}  // namespace
}  // namespace LogicData
