/*
 * Checks the bits of cells, the file format of a map and the signs that say how roads join up with
 * their neighbours. Controllers made by hand are asked directly, or written and read back. For the
 * map shared with scripts, Load writes the bytes into a versioned folder and lets the agent fetch
 * them; MapDataController and UnitResourceHelper then answer from that map. Until then they answer
 * as if there were no cells.
 */
#include "config/config_data_manager.h"
#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"
#include "worldmap/data/hex_graph.h"
#include "worldmap/data/map_data_manager.h"
#include "worldmap/data/tiling.h"

using namespace base;
using GameConfiguration::SceneUnitTemplate;
using MapCellType = GameConfiguration::Constant::MapCellType;

namespace {

constexpr uint32_t GRASS = 1, ROAD = 2, RIVER = 3, HILL = 4;

class MapTest : public engine::AssetTest {
protected:
    MapTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        AddUnit(GRASS, MapCellType::Common);
        AddUnit(ROAD, MapCellType::Road);
        AddUnit(RIVER, MapCellType::RiverA);
        AddUnit(HILL, MapCellType::HillB);
    }
    // The tables are a shared instance, so the units added above must not stay for the next test.
    ~MapTest() override { ConfigDataManager::Instance().Release(); }

    static void AddUnit(uint32_t id, MapCellType type) {
        auto unit = MakeShared<SceneUnitTemplate>();
        unit->Id = int(id);
        unit->Type = int(type);
        ConfigDataManager::Instance().SceneUnitTemplates.Add(unit);
    }
    static MapController Blank(int width, int height) {
        MapController map;
        map.Reset(width, height);
        return map;
    }
    void Load(const std::string& file) {
        Write("VersionedData/101001/World/TheWorldMap.bytes", file);
        agent.Init();
        // Init only starts the loading. It gets further with the updates of the resource manager,
        // hence the loop.
        EXPECT_FALSE(agent.IsInited());
        Await([&] {
            Framework::ResourceManager::Instance().Update();
            return agent.IsInited();
        });
    }
    MapDataAgent agent;
};

MapController Sample() {
    MapController map;
    map.Reset(5, 4);
    map.SetCell({3, 2}, {7, 2, 9});
    MapData& data = map.GetMapData();
    data.SerialNumber = 12;
    // Id 40 stands at two places and state 6 has no points; a file has to keep both.
    data.Cities = {{{3, 2}, 40}, {{0, 1}, 41}, {{1, 1}, 40}};
    data.States = {{5, {{0, 0}, {1, 0}}}, {6, {}}};
    data.Adjoins = {{{3, 2}, 0x91}};
    return map;
}

}  // namespace

TEST_F(MapTest, ACellIsAWordOfBits) {
    struct Case {
        MapCell cell;
        uint32_t word;
    };
    // The first value starts at bit 3, the second at bit 13 and the third at bit 24: 5 << 3 is
    // 0x28, 300 << 13 is 0x258000 and 2 << 24 is 0x2000000. MapCellToUint leaves the third out.
    for (auto& [cell, word] :
         {Case{MapCell::Default, 0x00002000}, {MapCell::Invalid, 0x00001FF8}, {{5, 300, 2}, 0x02258028}}) {
        EXPECT_EQ(cell.Word(), word);
        EXPECT_EQ(MapCell(word | 7), cell) << "the three lowest bits are nobody's";
    }
    EXPECT_FALSE(MapCell::Invalid.IsValid());
    EXPECT_EQ(MapCell::MapCellToUint({5, 300, 2}), 0x00258028u);
}

TEST_F(MapTest, TheTablesSayWhatGroundACellIs) {
    EXPECT_TRUE(MapCell(0, ROAD).IsRoad() && MapCell(0, RIVER).IsRiver() && MapCell(0, HILL).IsHill());
    EXPECT_TRUE(MapCell(0, ROAD).IsSpace() && !MapCell(0, RIVER).IsSpace());
    EXPECT_FALSE(MapCell(0, GRASS).IsSameGroundType({0, GRASS})) << "plain ground has nothing to join up";
    EXPECT_TRUE(MapCell(0, ROAD).IsSameGroundType({3, ROAD, 1}) && !MapCell(0, ROAD).IsSameGroundType({0, HILL}));
    // An id without a unit counts as space and is logged.
    EXPECT_TRUE(MapCell(0, 99).IsSpace());
    EXPECT_TRUE(log.Has(LogLevel::Info, "SceneUnitTemplate is null, _objectId = 99"));
}

TEST_F(MapTest, CellsOutsideAreInvalid) {
    MapController map = Blank(3, 2);
    EXPECT_TRUE(log.Has(LogLevel::Info, "[Reset MapData]cell count:6"));
    map.SetCell({0, 1}, {4, 4});
    // The index is 0 * 3 + 3 = 3, the same as for (0, 1). GetCell refuses an index past the end, 2
    // * 3 = 6 for (0, 2), but not an x past its row; Exist looks at both.
    EXPECT_EQ(map.GetCell({3, 0}), MapCell(4, 4)) << "rows follow one another";
    EXPECT_EQ(map.GetCell({0, 2}), MapCell::Invalid);
    EXPECT_EQ(map.GetCell({0x7FFFFFFF, 0x7FFFFFFF}), MapCell::Invalid);
    EXPECT_FALSE(map.Exist({3, 0}) || map.Exist({0, 2}));
    map.ClearAll();
    EXPECT_EQ(map.GetCell({0, 1}), MapCell::Default);
}

TEST_F(MapTest, AFileReadsBackTheSame) {
    const std::string file = Sample().Write();
    MapController map;
    map.Load(file + "whatever follows");
    EXPECT_EQ(map.Write(), file);
    EXPECT_EQ(map.GetCell({3, 2}), MapCell(7, 2, 9));
    EXPECT_EQ(map.GetSystemCityIdByPoint({0, 1}), 41);
    EXPECT_EQ(map.GetSystemCityIdByPoint({0, 2}), -1);
    EXPECT_EQ(map.GetPointIndexByCityId(40), Point(1, 1).index()) << "the last one of that id";
    EXPECT_EQ(map.GetStateList().at(0).points.size(), 2u);
}

TEST_F(MapTest, ABrokenFileLeavesTheMapThatWasThere) {
    const std::string file = Sample().Write();
    MapController map = Sample();
    // Each file that is cut short has to fail, and none may touch the map, which the last line of
    // the test compares.
    for (size_t length = 0; length < file.size(); ++length)
        EXPECT_THROW(map.Load(file.substr(0, length)), CodedStreamError);
    std::string old = file;
    // The first byte belongs to the version, which is checked before the rest is read.
    old[0] = 6;
    try {
        map.Load(old);
        FAIL();
    } catch (const VersionException& error) {
        EXPECT_EQ(error.DataVersion, 6);
    }
    MapController twice = Sample();
    // Two cities on one point are refused, though two with one id are not.
    twice.GetMapData().Cities.push_back({{0, 1}, 42});
    EXPECT_THROW(map.Load(twice.Write()), CodedStreamError);
    EXPECT_EQ(map.Write(), file);
}

TEST_F(MapTest, TheVersionsMapLoadsForTheScripts) {
    EXPECT_EQ(MapDataController::MapSize(), Point::Zero);
    EXPECT_EQ(MapDataController::GetCell({}), MapCell::Default);
    EXPECT_EQ(MapDataController::GetSystemCityIdByPoint({}), 0);
    Load(Sample().Write());
    EXPECT_EQ(MapDataController::MapSize(), Point(5, 4));
    EXPECT_EQ(MapDataController::GetCell({3, 2}), MapCell(7, 2, 9));
    EXPECT_EQ(MapDataController::GetSystemCityIdByPoint({}), -1);
    // (0, 1) and (0, 3) touch (0, 2) as well, but they lie in column 0.
    EXPECT_EQ(HexGraph().GetOffsetPointIndex(2, Point(0, 2).index()),
              (std::vector{Point(1, 2).index(), Point(1, 1).index()}))
        << "the first column doesn't count";
    agent.Release();
    EXPECT_FALSE(agent.IsInited());
}

TEST_F(MapTest, AMapThatCantBeReadIsEmpty) {
    Load("nonsense");
    EXPECT_EQ(MapDataController::MapSize(), Point::Zero);
    EXPECT_TRUE(log.Has(LogLevel::Error, "OnLoadedCallBack() Capture:the world map has version"));
}

TEST_F(MapTest, RoadsJoinUpWithRoads) {
    MapController map = Blank(8, 8);
    // A sign holds six bits for the neighbours above two for the variant. The bits go clockwise
    // from the north, unlike the directions of GetAdjoinPointIndex, which begin in the north-west.
    // So 9 is 1 + 8, north and south. At (0, 0) bits 2 to 5 point out of the map: 4 + 8 + 16 + 32
    // = 60.
    auto mask = [&](const Point& point) { return map.NewAdjoinInfo(point).Sign >> 2; };
    map.SetCell({4, 4}, {0, ROAD});
    EXPECT_EQ(map.NewAdjoinInfo({4, 4}).Sign, 0);
    EXPECT_EQ(map.NewAdjoinInfo({4, 5}).Sign, 1) << "the variant follows from the place";
    map.SetCell({4, 5}, {0, ROAD});
    map.SetCell({4, 3}, {0, ROAD});
    map.SetCell({5, 4}, {0, RIVER});
    EXPECT_EQ(mask({4, 4}), 9) << "north and south; a river is other ground";
    map.SetCell({0, 0}, {0, ROAD});
    EXPECT_EQ(mask({0, 0}), 60) << "what lies outside counts as road";
    int signs = 0;
    map.ForeachAdjoinsInfoList([&](const AdjoinInfo&) { ++signs; });
    EXPECT_EQ(signs, 5);
}

TEST_F(MapTest, EveryMaskIsATurnedBasicOne) {
    auto& infos = Worldmap::UnitResourceHelper::Instance().Infos;
    struct Case {
        int mask, basicType;
        float angle;
    };
    for (auto [mask, basicType, angle] : {Case{2, 1, 60}, {13, 19, 120}, {32, 1, 300}, {41, 19, 300}, {60, 15, 120}}) {
        EXPECT_EQ(infos.at(mask).BasicType, basicType) << mask;
        EXPECT_EQ(infos.at(mask).RotateAngle, angle) << mask;
    }
    int turnedBack = 0;
    for (int mask = 0; mask < 64; ++mask) {
        const int turns = int(infos[mask].RotateAngle) / 60, basic = infos[mask].BasicType;
        // Turns the basic mask within six bits, one bit for 60 degrees: 19 turned twice is 76,
        // which keeps 12 in the six bits, and the bit pushed out comes back as 1, giving 13.
        turnedBack += ((basic << turns | basic >> (6 - turns)) & 63) == mask;
    }
    EXPECT_EQ(turnedBack, 64);
    int basicType = 0, angle = 0;
    Worldmap::UnitModelIndex::GetInfoType(64, basicType, angle);
    EXPECT_EQ(basicType, -1);
}

TEST_F(MapTest, ScriptsGiveACellAnotherSign) {
    MapController map = Blank(8, 8);
    for (int y : {3, 4, 5}) map.SetCell({4, y}, {0, ROAD});
    auto& helper = Worldmap::UnitResourceHelper::Instance();
    const Point point(4, 4);
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 63) << "before a map is there, all lies outside";
    Load(map.Write());
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 9);
    helper.UpdatePointAdjoinInfo(point, 0, false);  // the northern neighbour doesn't count
    // 9 without bit 0 is 8, which is the basic mask 1 turned by 180 degrees.
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 1);
    helper.UpdatePointAdjoinInfo(point, 0, true);
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 9);
    // The cast picks the overload that replaces the whole mask.
    helper.UpdatePointAdjoinInfo(point, uint8_t(63));
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 63);
    // Init works the signs out from the map again and drops what was set by hand.
    helper.Init();
    EXPECT_EQ(helper.GetInfoByPoint(point).BasicType, 9);
}
