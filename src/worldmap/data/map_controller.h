// Reads and changes a world map.
#pragma once

#include "worldmap/data/map_data.h"

// What scripts get from GetCityList and GetStateList.
struct CityData {
    Point point;
    uint32_t id = 0;
};
struct StateData {
    std::vector<Point> points;
    uint32_t id = 0;
};

class MapController {
public:
    explicit MapController(MapData map = {}) : map_(std::move(map)) {}
    MapData& GetMapData() { return map_; }

    Point GetMapSize() const { return {map_.Width, map_.Height}; }
    int GetWidth() const { return map_.Width; }
    int GetHeight() const { return map_.Height; }
    int GetTotalCellCount() const { return map_.Width * map_.Height; }
    // The cell's position in MapData::Cells, counted in cells.
    int64_t GetIndex(const Point& point) const { return point.x + int64_t(point.y) * map_.Width; }
    bool Exist(const Point& point) const { return point.InField(map_.Width, map_.Height); }

    // The column isn't checked: one past the end of a row is the first of the next row. Outside of the data, GetCell
    // returns MapCell::Invalid and SetCell does nothing.
    MapCell GetCell(const Point& point) const;
    void SetCell(const Point& point, const MapCell& value);

    // Both functions change the cells from `min` to `max`, excluding the column and row of `max`.
    void Clear(const Point& min, const Point& max, const MapCell& data);
    void Clear(const Point& min, const Point& max, const std::function<MapCell(const MapCell&)>& func);
    void ClearAll();  // also empties MapData::Rooms
    // Makes a blank map of this size, but keeps the Cities, States and Adjoins of MapData.
    void Reset(int width, int height);

    std::vector<CityData> GetCityList() const;
    std::vector<StateData> GetStateList() const;
    // Both return -1 if there is no such city.
    int GetSystemCityIdByPoint(const Point& point) const;
    int GetPointIndexByCityId(int cityId) const;

    // How the cell joins up with its neighbours. Those outside of the map count as the same ground.
    AdjoinInfo NewAdjoinInfo(const Point& point) const;
    // Calls back for each cell that is a road, river or hill, row by row.
    void ForeachAdjoinsInfoList(const std::function<void(const AdjoinInfo&)>& callback) const;

    // Throws if the map can't be read, and keeps the previous one.
    void Load(std::string_view bytes);
    std::string Write() const;

private:
    // The offset of the cell's bytes in MapData::Cells; none if the cell lies outside.
    std::optional<size_t> PlaceOf(const Point& point) const;

    MapData map_;
};
