/*
 * Checks the arithmetic of cells in their three forms: Point, which packs into one int, HPoint
 * with its third coordinate, and positions in space. Most results are compared with numbers worked
 * out by hand or taken from one form to another and back. Further down, scripts run through a
 * ScriptTest: Start hands over their files by name, the script runs, and the test reads a global
 * that it has left behind.
 */
#include <gtest/gtest.h>

#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "tests/lua/scripts.h"
#include "worldmap/data/utility.h"
#include "worldmap/editor/map_network_test.h"

using base::Vector3;
using Worldmap::Utility;

TEST(Hex, PackedPointsKeepWhatFits) {
    EXPECT_EQ(Point(3, 5).index(), 3 << 16 | 5);
    EXPECT_EQ(Point(3 << 16 | 5), Point(3, 5));
    // Negative coordinates don't survive packing: fifteen bits of each come back, so -1 reads as
    // 32767.
    EXPECT_EQ(Point(Point(-1, -1).index()), Point(32767, 32767));
}

TEST(Hex, PositionsRoundAwayFromZero) {
    EXPECT_EQ(Point(Vector3(2.5f, -2.5f, 9)), Point(3, -3));
    EXPECT_EQ(Point(Vector3()), Point::Zero);
}

TEST(Hex, BothFormsOfACellLeadToEachOther) {
    EXPECT_EQ(HPoint(Point(3, 2)), HPoint(3, 4));
    HPoint shifted(4, 5, 1);
    EXPECT_EQ(shifted.ToPoint(), Point(3, 2));
    // ToPoint has taken the third coordinate off the other two and kept that in the object itself.
    // Comparing alone doesn't, so (1, 1, 1) differs from the origin.
    EXPECT_EQ(shifted, HPoint(3, 4)) << "it is normalized";
    EXPECT_NE(HPoint(1, 1, 1), HPoint());
    // Four columns cover even and odd ones, whose centres lie half a cell apart. HPoint's vector
    // has its second axis in y, the position on the ground has it in z.
    for (int x = 0; x < 4; ++x)
        for (int y = 0; y < 4; ++y) {
            Point cell(x, y);
            EXPECT_EQ(HPoint(HPoint(cell).ToVector()).ToPoint(), cell);
            EXPECT_EQ(Utility::GetCellPoint(Utility::GetCellPosition(cell)), cell);
            Vector3 flat = HPoint(cell).ToVector(), ground = Utility::GetCellPosition(cell);
            EXPECT_NEAR(glm::distance(flat, Vector3(ground.x, ground.z, 0)), 0, 1e-6);
        }
}

TEST(Hex, RingDistanceCountsSteps) {
    struct Case {
        HPoint point;
        int distance;
    };
    // The distances equal the largest coordinate minus the smallest: 2 - (-1) = 3 for the first
    // case, 1 - 1 = 0 for the last.
    for (auto& [point, distance] : {Case{{2, -1, 0}, 3}, {{2, 1, 0}, 2}, {{-3, -3, 0}, 3}, {{1, 1, 1}, 0}})
        EXPECT_EQ(point.ringDistance(), distance) << point.ToString();
    // The table runs outwards: the centre, then rings of 6, 12 and 18 cells, which begin at 1, 7
    // and 19.
    for (size_t i = 0; i < MapConstant::FixedHPoint.size(); ++i)
        EXPECT_EQ(MapConstant::FixedHPoint[i].ringDistance(), i == 0 ? 0 : i < 7 ? 1 : i < 19 ? 2 : 3) << i;
}

TEST(Hex, NeighboursLieOneCellWidthAway) {
    for (Point cell : {Point(4, 4), Point(5, 4)})
        for (int i = 0; i < MapConstant::EDGE_COUNT; ++i) {
            int neighbour = Utility::GetAdjoinPointIndex(cell.index(), i);
            EXPECT_NEAR(Point::GetDistance(cell, Point(neighbour)), MapConstant::CellWidth, 1e-6);
            EXPECT_EQ(Utility::GetAdjoinIndex(cell.index(), neighbour), i);
            // One more than the direction, because entry 0 of the fixed table is the centre.
            EXPECT_EQ(Utility::GetFixedHPointIndex(neighbour, cell.index()), i + 1);
        }
    EXPECT_EQ(Utility::GetAdjoinIndex(0, 0), -1);
    EXPECT_EQ(Utility::GetFixedHPointIndex(Point(9, 0).index(), 0), -1);
    // The neighbour (-1, -1) is outside the map and still gives an index, so a caller can't tell
    // the border by a negative number.
    EXPECT_EQ(Utility::GetAdjoinPointIndex(0, 1), Point(32767, 32767).index());
    EXPECT_EQ(Utility::GetAdjoinPointIndex(Point(5, 4).index(), 0), Point(4, 5).index()) << "north-west";
}

TEST(Hex, TheCellUnderAPosition) {
    // Centres of columns are 0.75 apart, so column 1 begins halfway, at 0.375. On the left, -0.5
    // is two thirds of a column away and yet gives 0, not -1.
    EXPECT_EQ(Utility::GetCellPoint({0.375f, 0, 0}).x, 1);
    EXPECT_EQ(Utility::GetCellPoint({0.3749f, 0, 0}).x, 0);
    EXPECT_EQ(Utility::GetCellPoint({-0.5f, 0, 0}).x, 0);
    // From a height of 10 the ray takes ten lengths of its direction to reach the ground, which
    // brings z to 10. A level ray gives the zero vector.
    EXPECT_EQ(Utility::GetWorldmapIntersection({{0, 10, 0}, {0, -1, 1}}), Vector3(0, 0, 10));
    EXPECT_EQ(Utility::GetWorldmapIntersection({{3, 10, 0}, {0, 0, 1}}), Vector3());
}

TEST(Hex, NumbersBeyondAnyMapDoNoHarm) {
    constexpr int LARGEST = std::numeric_limits<int>::max();
    // Sums wrap around, while a float that is too large stops at the largest int.
    EXPECT_EQ(Point(LARGEST, 0) + Point(1, 0), Point(-LARGEST - 1, 0));
    EXPECT_EQ(HPoint(Point(LARGEST, LARGEST)).ToPoint(), Point(LARGEST, LARGEST));
    EXPECT_EQ(Point(Vector3(1e30f, std::nanf(""), 0)).x, LARGEST);
    HPoint(LARGEST, -LARGEST, LARGEST).ringDistance();
    Utility::GetCellPoint({-1e30f, 0, 1e30f});
}

using WorldmapScripts = ScriptTest;

// The script sets passed on its last line, so an assertion that fails before it leaves the global
// unset. Point.Left hands out copies: changing left.x doesn't change it, but assigning to it does,
// so the script puts (-1, 0) back. InField excludes its bounds: (3, 5) is in a field of 4 by 6 and
// not in one of 3 by 6.
TEST_F(WorldmapScripts, PointsAreValues) {
    Start({{"points.lua", R"(
        local point = TestLuaExport.GetData()[1]
        assert(point.x == 1 and point.y == 2 and tostring(point) == "[1,2]")
        local copy = Point(point)
        copy.x = 7
        assert(point.x == 1 and copy ~= point and copy == Point(7, 2))
        assert(point + Point.One * 2 - Point(1, 1) == Point(2, 3))
        Point.Left = Point(-2, 0)
        local left = Point.Left
        left.x = 5
        assert(Point.Left == Point(-2, 0))
        Point.Left = Point(-1, 0)
        point.index = Point.Pack(3, 5)
        local x, y = Point.Unpack(point.index)
        assert(x == 3 and y == 5 and point:InField(4, 6) and not point:InField(3, 6))
        assert(Point(point.index) == point and Point(Vector3(2.5, 0, 0)).x == 3)
        assert(HPoint(Point(3, 2)):ToPoint() == Point(3, 2) and #HPoint.vertices == 6)
        assert(UPoint(HPoint(3, 4, 0)):ToPoint() == Point(3, 2))
        assert(#Worldmap.Utility.FixedHPoint == 37 and Worldmap.Utility.Adjoins[1] == HPoint(-1, 0, 0))
        assert(Worldmap.Utility.GetCellPosition(Point(1, 0)) == Worldmap.Utility.GetCellPosition(1, 0))
        assert(Worldmap.Utility.GetCellPosition(Point.Pack(1, 0)) == Worldmap.Utility.GetCellPosition(1, 0))
        assert(Point.GetDistance(0, Point.Pack(1, 0)) == Point.GetDistance(Point(), Point(1, 0)))
        assert(MapDataController.GetCell(Point(3, 4)) == MapDataController.GetCell(Point.Pack(3, 4)))
        assert(Worldmap.UnitResourceHelper.Instance:GetInfoByPoint(5).BasicType == 63) -- there is no map yet
        local writer = CodedOutputStream()
        point:Write(writer)
        assert(writer.Bytes == "\3\0\0\0\5\0\0\0")
        copy:Read(CodedInputStream(writer.Bytes))
        assert(copy == point)
        passed = true)"}});
    LuaManager::Instance().Lua()->LoadBufferFenv("require('points') return {}", "test");
    EXPECT_EQ(Global("passed"), "true");
}

// Calling the class of the route manager leads to the shared instance, so the 7 set through one is
// read through the other. GetOffsetPoints has to refuse 40000 the second time too: nothing half
// made by the first call may answer it.
TEST_F(WorldmapScripts, ThingsOfTheMapCanBeMade) {
    Start({{"things.lua", R"(
        assert(MapCell().shireId == 0 and not ObjectId().Valid)
        Worldmap.AttackRouteManager().MaximumVisibleCount = 7
        assert(Worldmap.AttackRouteManager.Instance.MaximumVisibleCount == 7 and not Worldmap.ModelManager().Root)
        local edges = Worldmap.GroundHexagonEdgeMngr
        edges.Instance = edges.Instance
        assert(not pcall(function() edges.Instance = nil end))
        local route = Worldmap.AttackRoute(Vector3(), Vector3(1, 0, 0), nil, nil)
        route:SetProgress(0.5)
        assert(route.Id ~= Worldmap.AttackRoute(Vector3(), Vector3(1, 0, 0), nil, nil).Id)
        assert(not pcall(Client.WorldMapCamera.Load, nil))
        local isCrossed, place = ScreenDirectionHint.TryGetLineIntersect(
            Vector2(0, 0), Vector2(10, 0), Vector2(4, -1), Vector2(4, 1))
        assert(isCrossed and place == Vector2(4, 0))
        local hint = SceneObject("hint"):AddComponent("ScreenDirectionHint")
        assert(hint.WorldCamera == ScreenDirectionHint.WorldCamera)
        local graph = HexGraph()
        for _ = 1, 2 do assert(not pcall(function() graph:GetOffsetPoints(40000) end)) end
        passed = true)"}});
    LuaManager::Instance().Lua()->LoadBufferFenv("require('things') return {}", "test");
    EXPECT_EQ(Global("passed"), "true");
}

TEST_F(WorldmapScripts, DevelopersCallAScriptsFunctions) {
    Start({{"Test/March.lua", "return {go = function() marched = (marched or 0) + 1 end, speed = 3}"}});
    // Created inactive, so that luaScript is set before SetActive wakes the component.
    auto& tester = engine::SceneObject::Create("tester", nullptr, false).Add<MapNetworkTest>();
    tester.luaScript = "Test/March.lua";
    tester.GetObject().SetActive(true);
    ASSERT_EQ(tester.nodes.size(), 2u);
    EXPECT_EQ(tester.nodes[0].eventName, "go");
    // Both nodes are asked for and three frames go by. A request is used up by one call, so go
    // runs once.
    tester.nodes[0].call = tester.nodes[1].call = true;
    for (int frame = 0; frame < 3; ++frame) engine.Step(0.1);
    EXPECT_EQ(Global("marched"), "1");
}
