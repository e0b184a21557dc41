/*
 * Checks the world map's small building blocks on their own: path search, rings of hexagons,
 * conversion between screen and picture, numbers kept by number, timed tasks, moves of forces and
 * volumes of cells. Each test builds its own objects and compares them with values worked out by
 * hand. The two tests that run tasks and states start a TestEngine first. Time is set by hand
 * through MapUtil, so nothing waits for a clock.
 */
#include <gtest/gtest.h>

#include "engine/test_host.h"
#include "worldmap/data/hex_graph.h"
#include "worldmap/data/map_location.h"
#include "worldmap/data/world_objects.h"
#include "worldmap/prototypes/map_logic.h"
#include "worldmap/prototypes/map_players.h"
#include "worldmap/prototypes/search_path.h"
#include "worldmap/prototypes/volume.h"

using base::Vector2;

TEST(SearchPath, LeadsFromCellToCell) {
    // A wall stands at x = 2, with its only gap at y = 5, the last row of the 6 by 6 field.
    auto isOpen = [](const Point& point) { return point.InField(6, 6) && (point.x != 2 || point.y == 5); };
    SearchPath search(isOpen);
    using Path = std::vector<Point>;
    EXPECT_EQ(search.Execute({0, 0}, {0, 3}), (Path{{0, 0}, {0, 1}, {0, 2}, {0, 3}}));
    EXPECT_EQ(search.Execute({1, 1}, {1, 1}), (Path{{1, 1}}));
    EXPECT_TRUE(search.Execute({0, 0}, {2, 2}).empty()) << "nobody can stand there";

    // The shortest way takes 5 steps across, 5 down to the gap and 5 back up. Many paths are that
    // short, so the test checks the rules of a path, not its cells.
    Path path = search.Execute({0, 0}, {5, 0});  // through the gap in the wall
    ASSERT_FALSE(path.empty());
    EXPECT_EQ(path.front(), Point(0, 0));
    EXPECT_EQ(path.back(), Point(5, 0));
    // Each step goes to one of four neighbours: a sum of 1 rules out diagonals, jumps and standing
    // still.
    for (size_t i = 1; i < path.size(); ++i) {
        Point step = path[i] - path[i - 1];
        EXPECT_EQ(std::abs(step.x) + std::abs(step.y), 1);
        EXPECT_TRUE(isOpen(path[i]));
    }

    // This field has no edge and only its start is closed. The goal is 51 + 50 = 101 steps away,
    // so the search has to give up by itself, after asking about 4001 points at most.
    int tested = 0;
    SearchPath endless([&](const Point& point) { return ++tested, point != Point(-1, 0); });
    EXPECT_TRUE(endless.Execute({-1, 0}, {50, 50}).empty());
    EXPECT_LE(tested, 4001);
}

TEST(HexGraph, RingsOfOffsets) {
    using Ring = std::vector<HPoint>;
    // The argument is one more than the distance: 1 gives the centre itself, 2 its six neighbours,
    // and 4 the ring at distance 3 with 6 * 3 = 18 cells.
    EXPECT_EQ(HexGraph::MakeOffsetPoints(1), (Ring{{0, 0, 0}}));
    EXPECT_EQ(HexGraph::MakeOffsetPoints(2),
              (Ring{{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}));
    EXPECT_TRUE(HexGraph::MakeOffsetPoints(0).empty());
    Ring ring = HexGraph::MakeOffsetPoints(4);
    EXPECT_EQ(ring.size(), 18u);
    // Three coordinates can name one cell in several ways, so the points are normalized before
    // they are counted. 18 different texts mean that no cell comes twice.
    std::set<std::string> cells;
    for (HPoint point : ring) {
        EXPECT_EQ(point.ringDistance(), 3);
        cells.insert(point.normalized().ToString());
    }
    EXPECT_EQ(cells.size(), 18u);
}

TEST(MapLocation, LeadsToThePictureAndBack) {
    // The picture is five times as large as its 200 by 100 rectangle on the screen, so 100 becomes
    // 500 and 50 becomes 250.
    MapLocationUtil straight({0, 0}, {200, 100}, 0, {0, 0, 1000, 500});
    EXPECT_EQ(straight.GetMapPoint({100, 50}), Vector2(500, 250));
    EXPECT_EQ(straight.GetScreenPosition({1000, 500}), Vector2(200, 100));
    // After a quarter turn the picture's x axis runs along the screen's y axis. Turning leaves
    // small rounding errors, hence the distance instead of equality.
    MapLocationUtil turned({0, 0}, {-100, 200}, 90, {0, 0, 200, 100});
    EXPECT_LT(glm::distance(turned.GetScreenPosition({200, 0}), Vector2(0, 200)), 1e-3f);
    EXPECT_LT(glm::distance(turned.GetMapPoint(turned.GetScreenPosition({30, 40})), Vector2(30, 40)), 1e-3f);
}

TEST(WorldObjects, KeepNumbersByNumber) {
    WorldMap::Object object;
    // Digits after the third decimal are cut off, not rounded: 1.2345 is read as 1.234. A number
    // that is 0 still exists, while one that was never set is read as 0 too, so only Exist tells
    // them apart.
    object.SetFloat(1, 1.2345f);
    EXPECT_FLOAT_EQ(object.GetFloat(1), 1.234f);
    object.SetFloat(2, -0.0009f);
    EXPECT_TRUE(object.Exist(2) && object.GetInt(2) == 0);
    EXPECT_FALSE(object.Exist(3));
    EXPECT_EQ(object.GetInt(3), 0);

    WorldMap::TaskManager tasks;
    // Both tasks have the id 5. The earlier one is found until it is removed, then the later one.
    // Adding a null pointer must do no harm.
    auto first = std::make_shared<WorldMap::Task>(), second = std::make_shared<WorldMap::Task>();
    first->id = second->id = 5;
    for (auto& task : {first, second, std::shared_ptr<WorldMap::Task>()}) tasks.AddTask(task);
    EXPECT_EQ(tasks.Get(5), first);
    tasks.RemoveTask(5);
    EXPECT_EQ(tasks.Get(5), second);
    EXPECT_EQ(tasks.Get(6), nullptr);
}

TEST(MapPlayers, TasksTakeTheirTime) {
    engine::TestEngine engine;
    MapPlayer player;
    auto controller = player.controller();
    auto home = controller.AddFortress(), camp = controller.AddFortress();
    auto force = controller.AddForce(home, home);
    EXPECT_EQ(camp->fortressId, home->fortressId + 1);

    // Building starts at 100 and lasts 10, while the transfer is over at the first update, without
    // any time passing.
    MapUtil::Instance().Time = 100;
    controller.RunTask(std::make_shared<MapTaskBuildFortress>(camp, 10));
    EXPECT_TRUE(controller.RunTask(std::make_shared<MapTaskTransfer>(force, home, camp)));
    EXPECT_FALSE(controller.RunTask(std::make_shared<MapTaskTransfer>(force, home, camp))) << "it is on its way";
    controller.UpdateTask();
    EXPECT_EQ(force->fortress, camp);
    EXPECT_EQ(force->state, MapForceState::Idle);
    EXPECT_TRUE(camp->building);
    // The end itself counts as done: 100 + 10 = 110.
    MapUtil::Instance().Time = 110;
    controller.UpdateTask();
    EXPECT_FALSE(camp->building);
    EXPECT_TRUE(player.taskTable.empty());
    // A disposed fortress can't be the goal of a transfer, and the force has left home by now
    // anyway.
    camp->Dispose();
    EXPECT_FALSE(controller.RunTask(std::make_shared<MapTaskTransfer>(force, home, camp)));
}

TEST(MapLogic, ForcesMoveWhereThereIsSpace) {
    engine::TestEngine engine;
    using namespace MapLogic;
    auto user = LogicController::CreateUser();
    auto city = LogicController::CreateCity(user, 1, 2, true), other = LogicController::CreateCity(user, 5, 2, false);
    auto force = LogicController::CreateForce(city), second = LogicController::CreateForce(city);
    auto role = LogicController::CreateRole(user, 7);
    EXPECT_TRUE(LogicController::EnterForce(force, 2, role) && LogicController::Exist(*force, role));
    // The role is in the force already, so it can't enter again, neither with the same number nor
    // with another.
    EXPECT_FALSE(LogicController::EnterForce(force, 2, role) || LogicController::EnterForce(force, 3, role));

    // Setting the state moves the force at once, without an update, and takes the only space in
    // the other city.
    force->state.Set(std::make_shared<StateTransfer>(force, other));
    EXPECT_EQ(force->fortress.lock(), other);
    EXPECT_EQ(other->Space(), 0);
    EXPECT_EQ(LogicController::CreateForce(other), nullptr);
    // The city is full, so the second force ends up in no fortress: it has left the old one and
    // can't enter the new one.
    second->state.Set(std::make_shared<StateTransfer>(second, other));
    EXPECT_EQ(second->fortress.lock(), nullptr);
    user->Update();
    EXPECT_EQ(force->state.Current(), Idle::main);
    EXPECT_FALSE(LogicController::CreateFortress() || LogicController::ExitForce() || LogicController::StartTransfer());
}

TEST(Volume, HoldsCells) {
    // The minimum belongs to the volume and the maximum doesn't: these are the cells with x from 1
    // to 4 and y from 1 to 3.
    const Volume field{{1, 1}, {5, 4}};
    EXPECT_EQ(field.ToString(), "[min:[1,1],max:[5,4]]");
    EXPECT_TRUE(field.IncludePoint({1, 1}) && !field.IncludePoint({5, 1}) && !field.IncludePoint({1, 4}));
    // {4, 3} is the last cell of the field, so the first volume shares it. The second one begins
    // at x = 5 and only touches the field.
    EXPECT_TRUE(field.HitVolume({{4, 3}, {9, 9}}) && !field.HitVolume({{5, 1}, {9, 9}}));
    // Moved by {1, 1}, the second part reaches from {3, 2} to {5, 4} and just fits. Unmoved it
    // fits as well, so it is the identity volume that then lies outside.
    const Volume parts[] = {Volume::identity, {{2, 1}, {4, 3}}};
    EXPECT_TRUE(field.IncludeVolumes(parts, {1, 1}));
    EXPECT_FALSE(field.IncludeVolumes(parts));
    EXPECT_EQ(field.Center(), Point(2, 1));
    EXPECT_EQ(field.Size(), Point(5, 4));
    // Cells are centred on whole numbers, so their edges lie half a unit lower: 1 becomes 0.5 and
    // 5 becomes 4.5.
    EXPECT_EQ(field.ToBounds(), base::Bounds::FromMinMax({0.5f, 0.5f, -0.5f}, {4.5f, 3.5f, -0.5f}));
}
