// The content of a world map file: the map's cells, the cities that exist from the start, and its states' outlines.
#pragma once

#include "worldmap/data/hex.h"
#include "worldmap/data/map_cell.h"

struct CityInfo {
    Point mPoint;
    uint32_t mCityId = 0;  // key in the table SceneCityTemplate
};

struct StateInfo {
    uint32_t mStateId = 0;       // key in the table WorldStateTemplate
    std::vector<Point> mPoints;  // the cells of its outline

    // Writes a line for each point of the outline, for people who check the map.
    void DebugOutCSV(const std::string& fileName) const;
};

// Map files don't contain rooms, so MapData::Rooms is empty unless a map editor fills it.
struct RoomInfo {
    uint32_t roomId = 0;
    Point firstPoint;
    void Write(CodedOutputStream& writer) const;
    void Read(CodedInputStream& reader);
    bool operator==(const RoomInfo&) const = default;
};

// How a cell of a road, river or hill joins up with its neighbours. worldmap/data/tiling.h explains the sign.
struct AdjoinInfo {
    Point Pos;
    uint8_t Sign = 0;
    bool operator==(const AdjoinInfo&) const = default;
};

struct MapData {
    static constexpr int16_t CURRENT_VERSION = 7;

    int16_t Version = 0;
    int SerialNumber = 0;
    int Width = 0, Height = 0;
    std::string Cells;  // MapCell::Word() of each cell, row by row, as in the file
    std::vector<RoomInfo> Rooms;
    std::vector<CityInfo> Cities;
    std::vector<StateInfo> States;
    std::vector<AdjoinInfo> Adjoins;
    // Look-up tables with packed points, sorted by the first number. If a city has several points, the last one counts.
    using Pairs = std::vector<std::pair<int, int>>;
    Pairs PointToCitiesId, CityIdToPoint;
};

struct VersionException : std::runtime_error {
    explicit VersionException(int dataVersion);
    int CodeVersion = MapData::CURRENT_VERSION;
    int DataVersion;
};

struct AssetLoadFailedException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Throws if the data is broken. Bytes after the last record are ignored.
MapData ReadMap(CodedInputStream& reader);
void WriteMap(const MapData& map, CodedOutputStream& writer);
