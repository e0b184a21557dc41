/*
 * Works on the one MapData it holds: cells are read and changed as four-byte words inside Cells,
 * and cities are found through sorted look-up tables. GetCell and SetCell rely on PlaceOf, which
 * turns a Point into a byte offset or rejects it, and the Clear functions build on those two. Load
 * and Write leave the file format to ReadMap and WriteMap.
 */
#include "worldmap/data/map_controller.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"

// The limit is the number of stored cells, not Width and Height. In a map 10 wide, [3,2] is cell
// 23 and starts at byte 92.
std::optional<size_t> MapController::PlaceOf(const Point& point) const {
    const int64_t index = GetIndex(point);
    if (index < 0 || uint64_t(index) >= map_.Cells.size() / MapCell::ByteSize) return std::nullopt;
    return size_t(index) * MapCell::ByteSize;
}

MapCell MapController::GetCell(const Point& point) const {
    auto place = PlaceOf(point);
    if (!place) return MapCell::Invalid;
    uint32_t word = 0;
    memcpy(&word, map_.Cells.data() + *place, sizeof word);
    return MapCell(word);
}

void MapController::SetCell(const Point& point, const MapCell& value) {
    const uint32_t word = value.Word();
    if (auto place = PlaceOf(point)) memcpy(map_.Cells.data() + *place, &word, sizeof word);
}

void MapController::Clear(const Point& min, const Point& max, const MapCell& data) {
    Clear(min, max, [&](const MapCell&) { return data; });
}
// func also runs for coordinates outside of the data: it gets MapCell::Invalid there, and its
// result is dropped.
void MapController::Clear(const Point& min, const Point& max, const std::function<MapCell(const MapCell&)>& func) {
    for (int y = min.y; y < max.y; ++y)
        for (int x = min.x; x < max.x; ++x) SetCell({x, y}, func(GetCell({x, y})));
}

void MapController::ClearAll() {
    Clear(Point::Zero, GetMapSize(), MapCell::Default);
    map_.Rooms.clear();
}

void MapController::Reset(int width, int height) {
    base::log::Info(base::Format("[Reset MapData]cell count:{0}", width * height));
    map_.Width = width;
    map_.Height = height;
    map_.Version = MapData::CURRENT_VERSION;
    map_.Cells.assign(size_t(width) * size_t(height) * MapCell::ByteSize, '\0');
    // Needs the new size and the new cells in place, because it takes its bounds from the size and
    // SetCell can't add cells.
    ClearAll();
}

std::vector<CityData> MapController::GetCityList() const {
    std::vector<CityData> cities;
    for (const CityInfo& city : map_.Cities) cities.push_back({city.mPoint, city.mCityId});
    return cities;
}
std::vector<StateData> MapController::GetStateList() const {
    std::vector<StateData> states;
    for (const StateInfo& state : map_.States) states.push_back({state.mPoints, state.mStateId});
    return states;
}

// The pairs must be sorted by key. upper_bound stops just past the last match, so the later of two
// equal keys wins: among 2, 5, 5, 9, a search for 5 finds the second 5.
static int Find(const MapData::Pairs& pairs, int key) {
    auto next = std::upper_bound(pairs.begin(), pairs.end(), key, [](int a, auto& pair) { return a < pair.first; });
    return next == pairs.begin() || std::prev(next)->first != key ? -1 : std::prev(next)->second;
}
int MapController::GetSystemCityIdByPoint(const Point& point) const {
    return Find(map_.PointToCitiesId, point.index());
}
int MapController::GetPointIndexByCityId(int cityId) const {
    return Find(map_.CityIdToPoint, cityId);
}

AdjoinInfo MapController::NewAdjoinInfo(const Point& point) const {
    MapCell cell = GetCell(point);
    int mask = 0;
    for (const HPoint& direction : MapConstant::Adjoins) {
        Point neighbour = (HPoint(point) + direction).ToPoint();
        // Exist comes first, because GetCell would take a neighbour beyond the row's edge for a
        // cell of another row.
        bool isSame = !Exist(neighbour) || GetCell(neighbour).IsSameGroundType(cell);
        mask = mask << 1 | int(isSame);
    }
    // The first direction ends up in bit 7 and the last in bit 2, while x + y modulo 4 fills the
    // two low bits. At [2,3] with six equal neighbours, that is 63 << 2 | 1, or 253.
    return {point, uint8_t(mask << 2 | (((point.x & 3) + (point.y & 3)) & 3))};
}

void MapController::ForeachAdjoinsInfoList(const std::function<void(const AdjoinInfo&)>& callback) const {
    for (int y = 0; y < map_.Height; ++y)
        for (int x = 0; x < map_.Width; ++x) {
            MapCell cell = GetCell({x, y});
            if (cell.IsSameGroundType(cell)) callback(NewAdjoinInfo({x, y}));
        }
}

void MapController::Load(std::string_view bytes) {
    CodedInputStream reader({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    map_ = ReadMap(reader);
}

std::string MapController::Write() const {
    CodedOutputStream writer;
    WriteMap(map_, writer);
    return {writer.Bytes().begin(), writer.Bytes().end()};
}

DESCRIBE(CityData, "CityData") {
    type.constructor<>();
    MEMBERS(point, id);
}
DESCRIBE(StateData, "StateData") {
    type.constructor<>();
    MEMBERS(points, id);
}
