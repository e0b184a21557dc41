// The tool that turns JSON files into map files.
#include <filesystem>

#include "base/json.h"
#include "engine/files.h"
#include "engine/test_host.h"
#include "worldmap/data/map_controller.h"

namespace {

namespace fs = std::filesystem;
using base::Json;
using engine::Files::Read;

// Runs the built tool as a process of its own, then looks at the map it wrote or at what it said.
// The source below is valid, and each test changes only what it is about.
class WorldMapToolTest : public testing::Test {
protected:
    // Returns the tool's error message, which is empty if it has written the map.
    std::string Run(const Json& source) {
        engine::Files::Write(folder + "/map.json", source.dump());
        // The tool is found from the place of the running test program, so the working directory
        // doesn't matter.
        const fs::path tool = fs::read_symlink("/proc/self/exe").parent_path() / "sample/versions/world_map";
        const int result =
            std::system((tool.string() + " " + folder + "/map.json " + folder + "/map 2>" + folder + "/log").c_str());
        const std::string said = Read(folder + "/log");
        // The exit code and the message have to agree: success is silent, and a failure always
        // says why.
        EXPECT_EQ(result == 0, said.empty());
        return said;
    }

    // The host has to stand before the folder, because members are initialized in this order and
    // the folder comes from the host.
    engine::TestHost host;
    const std::string folder = host.WritableFolder();
    Json source = {{"units", {{".", 1}, {"t", 2}}},
                   {"cells", {"..t", "..."}},
                   {"shires", {"0ab", "111"}},
                   {"shireIds", {{"a", 700}, {"b", 1023}}},
                   {"cities", Json::array({{{"id", 5}, {"at", {2, 1}}}})},
                   {"states", Json::array()}};
};

TEST_F(WorldMapToolTest, ShiresAreSignsOrNumbers) {
    EXPECT_EQ(Run(source), "");
    MapController map;
    map.Load(Read(folder + "/map"));
    // The first row of text has y = 1. Its second sign is 'a', which shireIds turns into 700, and
    // '.' stands for unit 1.
    EXPECT_EQ(map.GetCell({1, 1}), MapCell(700, 1));
    EXPECT_EQ(map.GetCell({2, 1}), MapCell(1023, 2)) << "the northern row comes first";
    EXPECT_EQ(map.GetCell({2, 0}), MapCell(1, 1));
    // A row may also be a list of numbers, even next to a row of signs.
    source["shires"][0] = {0, 12, 1000};
    EXPECT_EQ(Run(source), "");
    map.Load(Read(folder + "/map"));
    EXPECT_EQ(map.GetCell({1, 1}), MapCell(12, 1));
}

TEST_F(WorldMapToolTest, WhatCantBeWrittenIsRefused) {
    struct Case {
        const char* place;
        Json value;
        const char* said;
    };
    // Each place is a JSON pointer to the one value that is replaced. The map is 3 cells wide, so
    // x = 3 is the first place outside it.
    for (const auto& [place, value, said] :
         {Case{"/shires/1", "1x1", "row 2 of \"shires\": nothing says what 'x' means"},
          Case{"/shires/0", {1, 2, 1024}, "row 1 of \"shires\": 1024 is no number from 0 to 1023"},
          Case{"/shires/0", "00", "row 1 of \"shires\": 2 cells instead of 3"},
          Case{"/units/t", 2048, "row 1 of \"cells\": 2048 is no number from 0 to 2047"},
          Case{"/cities/0/at", {3, 0}, "the city 5 lies outside"},
          Case{"/cells/0", std::string(3000, '.'), "is larger than the scene, which can show 2730 by 2364"}}) {
        // A fresh copy for each case keeps the faults from adding up.
        Json wrong = source;
        wrong[Json::json_pointer(place)] = value;
        EXPECT_NE(Run(wrong).find(said), std::string::npos) << Read(folder + "/log");
    }
}

}  // namespace
