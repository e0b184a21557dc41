// Turns a world map that people write as text into the file that the client loads.
#include <algorithm>

#include "base/json.h"
#include "engine/files.h"
#include "worldmap/data/map_controller.h"

namespace {

constexpr const char* USAGE =
    "world_map SOURCE OUTPUT\n"
    "  SOURCE  is JSON: \"units\" gives each sign the id of a SceneUnitTemplate, \"cells\" has a text of signs for "
    "each\n"
    "          row, the northern one first, and \"shires\" a text of digits. \"cities\" have an \"id\" and stand "
    "\"at\" a\n"
    "          column and row; \"states\" have an \"id\" and \"shires\"\n";

using Rows = std::vector<std::string>;

char At(const Rows& rows, const Point& point) {
    return rows.at(rows.size() - 1 - size_t(point.y)).at(size_t(point.x));
}

// The cells that have a neighbour in another state or none.
std::vector<Point> Outline(const MapController& map, const std::vector<uint32_t>& shires) {
    auto isInside = [&](const Point& point) {
        uint32_t shire = map.GetCell(point).shireId();
        return map.Exist(point) && std::find(shires.begin(), shires.end(), shire) != shires.end();
    };
    auto isNeighbourInside = [&](const Point& point, const HPoint& direction) {
        return isInside((HPoint(point) + direction).ToPoint());
    };
    std::vector<Point> outline;
    for (int y = 0; y < map.GetHeight(); ++y)
        for (int x = 0; x < map.GetWidth(); ++x) {
            const Point point(x, y);
            auto inside = [&](const HPoint& direction) { return isNeighbourInside(point, direction); };
            const auto& adjoins = MapConstant::Adjoins;
            if (isInside(point) && !std::all_of(adjoins.begin(), adjoins.end(), inside)) outline.push_back(point);
        }
    return outline;
}

std::string Convert(const base::Json& source) {
    const auto cells = source.at("cells").get<Rows>();
    const auto shires = source.at("shires").get<Rows>();
    const base::Json& units = source.at("units");
    MapController map;
    map.Reset(int(cells.at(0).size()), int(cells.size()));
    for (int y = 0; y < map.GetHeight(); ++y)
        for (int x = 0; x < map.GetWidth(); ++x) {
            const uint32_t shire = uint32_t(At(shires, {x, y}) - '0');
            map.SetCell({x, y}, {shire, units.at(std::string(1, At(cells, {x, y}))).get<uint32_t>()});
        }
    MapData& data = map.GetMapData();
    for (const base::Json& city : source.at("cities"))
        data.Cities.push_back({{city.at("at").at(0), city.at("at").at(1)}, city.at("id")});
    for (const base::Json& state : source.at("states"))
        data.States.push_back({state.at("id"), Outline(map, state.at("shires"))});
    return map.Write();
}

}  // namespace

int main(int count, char** words) {
    if (count != 3) {
        std::fputs(USAGE, stderr);
        return 1;
    }
    try {
        engine::Files::Write(words[2], Convert(base::ParseJson(engine::Files::Read(words[1]), words[1])));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", words[1], error.what());
        return 1;
    }
}
