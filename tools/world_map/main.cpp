// Turns a world map that people write as text into the file that the client loads.
#include <algorithm>

#include "base/format.h"
#include "base/json.h"
#include "engine/files.h"
#include "framework/scene/scene_viewer.h"
#include "worldmap/data/map_controller.h"

namespace {

using base::Format, base::Json;

constexpr const char* USAGE =
    "world_map SOURCE OUTPUT\n"
    "  SOURCE is JSON:\n"
    "  \"cells\"   a text for each row, the northern one first, with a sign for each cell\n"
    "  \"units\"   what the signs mean: ids of SceneUnitTemplate\n"
    "  \"shires\"  whose the cells are, written in the same way, or as a list of numbers for each row\n"
    "  \"shireIds\"  what the signs there mean; digits may stand for themselves\n"
    "  \"cities\"  have an \"id\" and stand \"at\" a column and row, counted from the south-west\n"
    "  \"states\"  have an \"id\" and \"shires\"\n";

// Converts the rows of "cells" or "shires" into a number for each cell.
struct Grid {
    const char* name;
    // Both JSON members are references, so the source has to outlive the Grid.
    const Json& rows;
    const Json& ids;   // the number for each sign
    uint32_t largest;  // number that the map file has room for
    bool hasDigits;

    // Counts rows from 1 and from the top, as the author of the map sees them. As it never
    // returns, NumberOf and Checked may end with a call to it.
    [[noreturn]] void Fail(size_t row, const std::string& what) const {
        throw std::invalid_argument(Format("row {0} of \"{1}\": {2}", row + 1, name, what));
    }

    // The first row sets the width that Row then demands of the others. In a text each byte counts
    // as a cell, so a sign has to be a single byte. Without rows, `at` throws.
    size_t Width() const {
        const Json& first = rows.at(0);
        return first.is_string() ? first.get_ref<const std::string&>().size() : first.size();
    }
    // A row is either a text of signs or a list of numbers, whichever way the other rows are
    // written. The width is compared last, so a bad sign or number is reported before a wrong
    // length.
    std::vector<uint32_t> Row(size_t row, size_t width) const {
        const Json& written = rows.at(row);
        std::vector<uint32_t> numbers;
        if (written.is_string())
            for (char sign : written.get_ref<const std::string&>()) numbers.push_back(NumberOf(sign, row));
        else
            for (const Json& number : written) numbers.push_back(Checked(number, row));
        if (numbers.size() != width) Fail(row, Format("{0} cells instead of {1}", numbers.size(), width));
        return numbers;
    }

private:
    // The ids come before the digits: if they map "3" to 12, the sign 3 means 12, and only without
    // such an entry does it mean 3.
    uint32_t NumberOf(char sign, size_t row) const {
        if (auto found = ids.find(std::string(1, sign)); found != ids.end()) return Checked(*found, row);
        if (hasDigits && sign >= '0' && sign <= '9') return uint32_t(sign - '0');
        Fail(row, Format("nothing says what '{0}' means", std::string(1, sign)));
    }
    // Negative numbers, fractions and texts are refused. The comparison is made in 64 bits before
    // narrowing, as 4294967297 would otherwise turn into 1 and pass.
    uint32_t Checked(const Json& number, size_t row) const {
        if (number.is_number_unsigned() && number.get<uint64_t>() <= largest) return number.get<uint32_t>();
        Fail(row, Format("{0} is no number from 0 to {1}", number.dump(), largest));
    }
};

// Throws if the map is larger than the scene, because nothing beyond the scene's end would ever be shown.
void CheckSize(const Point& size) {
    constexpr float END = Framework::SceneViewer::SCENE_START + Framework::SceneViewer::SCENE_SIZE;
    // The conversion to int rounds down, so a cell that fits only partly doesn't count. A map of
    // exactly this size is still accepted.
    constexpr Point MOST(int(END / MapConstant::CellLength), int(END / MapConstant::CellWidth));
    if (size.x > MOST.x || size.y > MOST.y)
        throw std::invalid_argument(
            Format("a map of {0} by {1} cells is larger than the scene, which can show {2} by {3}", size.x, size.y,
                   MOST.x, MOST.y));
}

// The cells of a state that have a neighbour outside of it.
std::vector<Point> Outline(const MapController& map, const std::vector<uint32_t>& shires) {
    auto isInside = [&](const Point& point) {
        uint32_t shire = map.GetCell(point).shireId();
        return map.Exist(point) && std::find(shires.begin(), shires.end(), shire) != shires.end();
    };
    // The directions in Adjoins are steps between HPoints, so the cell is converted before the
    // step is added, and the sum is converted back for isInside.
    auto isNeighbourInside = [&](const Point& point, const HPoint& direction) {
        return isInside((HPoint(point) + direction).ToPoint());
    };
    std::vector<Point> outline;
    for (int y = 0; y < map.GetHeight(); ++y)
        for (int x = 0; x < map.GetWidth(); ++x) {
            const Point point(x, y);
            auto inside = [&](const HPoint& direction) { return isNeighbourInside(point, direction); };
            const auto& adjoins = MapConstant::Adjoins;
            // A neighbour beyond the map isn't inside, so a state's cells at the map's edge belong
            // to its outline too. Cells are collected row by row from y = 0, and a state without
            // shires gets an empty outline.
            if (isInside(point) && !std::all_of(adjoins.begin(), adjoins.end(), inside)) outline.push_back(point);
        }
    return outline;
}

// Fills the cells first, then adds cities and states, and finally turns the whole map into the
// bytes of the file. A missing "cells", "units", "shires", "cities" or "states" throws, so even an
// empty list has to be written down; only "shireIds" may be left out.
std::string Convert(const Json& source) {
    // Static, so that the reference in the Grid below stays valid when the source has no
    // "shireIds".
    static const Json NO_IDS = Json::object();
    // Units go up to 2047 and shires up to 1023. Digits mean nothing by themselves in "cells", so
    // each sign there needs an entry in "units".
    const Grid cells{"cells", source.at("cells"), source.at("units"), 0x7FF, false};
    const Grid shires{"shires", source.at("shires"), source.contains("shireIds") ? source["shireIds"] : NO_IDS, 0x3FF,
                      true};
    const size_t width = cells.Width(), height = cells.rows.size();
    // Compares only the number of rows; the widths of both grids are checked row by row in the
    // loop below.
    if (shires.rows.size() != height)
        throw std::invalid_argument(Format("\"shires\" has {0} rows instead of {1}", shires.rows.size(), height));
    MapController map;
    CheckSize({int(width), int(height)});
    map.Reset(int(width), int(height));
    for (size_t row = 0; row < height; ++row) {
        const auto units = cells.Row(row, width), owners = shires.Row(row, width);
        // The text starts in the north but y grows from the south, so the rows are flipped: with 3
        // rows, row 0 goes to y = 2 and row 2 to y = 0.
        for (size_t x = 0; x < width; ++x) map.SetCell({int(x), int(height - 1 - row)}, {owners[x], units[x]});
    }

    MapData& data = map.GetMapData();
    for (const Json& city : source.at("cities")) {
        // The row is already counted from the south here, so unlike the cells it isn't flipped.
        const Point point(city.at("at").at(0), city.at("at").at(1));
        if (!map.Exist(point)) throw std::invalid_argument(Format("the city {0} lies outside", city.at("id").dump()));
        data.Cities.push_back({point, city.at("id")});
    }
    // Has to follow the loop that sets the cells, because Outline reads from the map which shire
    // each cell belongs to.
    for (const Json& state : source.at("states"))
        data.States.push_back({state.at("id"), Outline(map, state.at("shires"))});
    std::string file = map.Write();
    map.Load(file);  // throws if the client couldn't load it
    return file;
}

}  // namespace

int main(int count, char** words) {
    if (count != 3) {
        std::fputs(USAGE, stderr);
        return 1;
    }
    try {
        const std::string bytes = Convert(base::ParseJson(engine::Files::Read(words[1]), words[1]));
        // Reached only once Convert has succeeded, so a faulty source leaves an existing map file
        // as it was.
        engine::Files::Write(words[2], bytes, engine::Files::Readers::All);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", words[1], error.what());
        return 1;
    }
}
