/*
 * Reads and writes a world map as a binary stream: a header, the raw cells, then cities, states
 * and adjoins, each list led by its count. ReadMap and WriteMap mirror each other, so a change to
 * the order or width of a field must be made in both. Rooms and the city look-up tables stay out
 * of the stream; ReadMap rebuilds the tables from the cities.
 */
#include "worldmap/data/map_data.h"

#include "base/format.h"
#include "config/config_data_manager.h"
#include "config/tables/WorldStateTemplate.h"
#include "engine/files.h"

using base::Format;

VersionException::VersionException(int dataVersion)
    : std::runtime_error(Format("the world map has version {0} instead of {1}", dataVersion, MapData::CURRENT_VERSION)),
      DataVersion(dataVersion) {}

// Doesn't reserve memory for `count`, because a broken file may contain any number.
template <class Record, class Function>
static std::vector<Record> ReadList(CodedInputStream& reader, Function readRecord) {
    std::vector<Record> records;
    for (int count = reader.ReadInt(); count > 0; --count) records.push_back(readRecord());
    return records;
}

static_assert(sizeof(Point) == 2 * sizeof(int32_t), "points stand in the file as in memory");
// Copies a whole outline at once, which works because Point::Write puts x before y, as in memory.
static std::vector<Point> ReadPoints(CodedInputStream& reader) {
    const int count = reader.ReadInt();
    if (count <= 0) return {};
    // The byte count must fit into 32 bits, and at 8 bytes each that allows 536870911 cells.
    if (size_t(count) > std::numeric_limits<uint32_t>::max() / sizeof(Point))
        throw CodedStreamError(Format("an outline can't have {0} cells", count));
    const std::string_view bytes = reader.ReadText(uint32_t(count * sizeof(Point)));
    // Allocated after ReadText has returned the bytes, so that memory isn't taken on the word of
    // count alone.
    std::vector<Point> points;
    points.resize(size_t(count));
    memcpy(points.data(), bytes.data(), bytes.size());
    return points;
}

MapData ReadMap(CodedInputStream& reader) {
    MapData map;
    map.Version = reader.ReadShort();
    // Checked before the other fields are read, because the layout below holds for the current
    // version alone.
    if (map.Version != MapData::CURRENT_VERSION) throw VersionException(map.Version);
    map.SerialNumber = reader.ReadInt();
    map.Width = reader.ReadInt();
    map.Height = reader.ReadInt();

    // As unsigned, a negative count becomes huge and fails the check below: -1 turns into
    // 4294967295, far above the limit of 536870911.
    auto cellCount = uint32_t(reader.ReadInt());
    if (cellCount > std::numeric_limits<int32_t>::max() / MapCell::ByteSize)
        throw CodedStreamError(Format("a world map can't have {0} cells", cellCount));
    map.Cells = reader.ReadText(cellCount * uint32_t(MapCell::ByteSize));

    auto readPoint = [&] {
        Point point;
        point.Read(reader);
        return point;
    };
    map.Cities = ReadList<CityInfo>(reader, [&] {
        Point point = readPoint();
        return CityInfo{point, uint32_t(reader.ReadInt())};
    });
    for (const CityInfo& city : map.Cities) {
        map.PointToCitiesId.emplace_back(city.mPoint.index(), int(city.mCityId));
        map.CityIdToPoint.emplace_back(int(city.mCityId), city.mPoint.index());
    }
    // MapController's look-up does a binary search, so both tables must be sorted. The sort is
    // stable: if a city id has several cells, they stay in the order of the file, and the look-up
    // returns the last one.
    auto isBefore = [](const auto& a, const auto& b) { return a.first < b.first; };
    for (MapData::Pairs* pairs : {&map.PointToCitiesId, &map.CityIdToPoint})
        if (!std::is_sorted(pairs->begin(), pairs->end(), isBefore))
            std::stable_sort(pairs->begin(), pairs->end(), isBefore);
    // Relies on the sort, which puts equal keys side by side. Cells must be unique here, but a
    // city id may repeat.
    const auto twice = std::adjacent_find(map.PointToCitiesId.begin(), map.PointToCitiesId.end(),
                                          [](const auto& a, const auto& b) { return a.first == b.first; });
    if (twice != map.PointToCitiesId.end())
        throw CodedStreamError(Format("two cities lie on the cell {0} of the world map", Point(twice->first)));
    map.States = ReadList<StateInfo>(reader, [&] {
        auto id = uint32_t(reader.ReadInt());
        return StateInfo{id, ReadPoints(reader)};
    });
    map.Adjoins = ReadList<AdjoinInfo>(reader, [&] {
        Point point = readPoint();
        return AdjoinInfo{point, reader.ReadByte()};
    });
    return map;
}

void WriteMap(const MapData& map, CodedOutputStream& writer) {
    writer.WriteShort(map.Version);
    writer.WriteInt(map.SerialNumber);
    writer.WriteInt(map.Width);
    writer.WriteInt(map.Height);
    // Counted from the bytes rather than from Width * Height, so that the count fits the raw cells
    // that follow.
    writer.WriteInt(int(map.Cells.size() / MapCell::ByteSize));
    writer.WriteRawBytes(map.Cells);

    writer.WriteInt(int(map.Cities.size()));
    for (const CityInfo& city : map.Cities) {
        city.mPoint.Write(writer);
        writer.WriteInt(int(city.mCityId));
    }
    writer.WriteInt(int(map.States.size()));
    for (const StateInfo& state : map.States) {
        writer.WriteInt(int(state.mStateId));
        writer.WriteInt(int(state.mPoints.size()));
        for (const Point& point : state.mPoints) point.Write(writer);
    }
    writer.WriteInt(int(map.Adjoins.size()));
    for (const AdjoinInfo& adjoin : map.Adjoins) {
        adjoin.Pos.Write(writer);
        writer.WriteByte(adjoin.Sign);
    }
}

void RoomInfo::Write(CodedOutputStream& writer) const {
    writer.WriteInt(int(roomId));
    firstPoint.Write(writer);
}
void RoomInfo::Read(CodedInputStream& reader) {
    roomId = uint32_t(reader.ReadInt());
    firstPoint.Read(reader);
}

// Writes one row per cell of the state: id, name, column and row. If the tables lack the state,
// its name is built from null and the rows are written all the same.
void StateInfo::DebugOutCSV(const std::string& fileName) const {
    auto* state = ConfigDataManager::Instance().GetWorldStateTemplate(int(mStateId));
    base::Text name = state ? state->Name.Get() : nullptr;
    std::string text;
    for (const Point& point : mPoints) text += Format("{0}, {1}, {2}, {3}\n", mStateId, name, point.x, point.y);
    engine::Files::Write(fileName, text);
}
