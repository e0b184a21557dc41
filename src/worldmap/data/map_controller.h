// Asks and changes a world map.
#pragma once

#include "worldmap/data/map_data.h"

// As scripts get them.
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
    int64_t GetIndex(const Point& point) const { return point.x + int64_t(point.y) * map_.Width; }  // in Cells
    bool Exist(const Point& point) const { return point.InField(map_.Width, map_.Height); }

    // The column is not checked: one past the end of a row is the first of the next. Outside of the cells it answers
    // MapCell::Invalid, and setting does nothing.
    MapCell GetCell(const Point& point) const;
    void SetCell(const Point& point, const MapCell& value);

    // From min up to and without max.
    void Clear(const Point& min, const Point& max, const MapCell& data);
    void Clear(const Point& min, const Point& max, const std::function<MapCell(const MapCell&)>& func);
    void ClearAll();  // and forgets the rooms
    // A blank map of that size. Cities, states and signs stay.
    void Reset(int width, int height);

    std::vector<CityData> GetCityList() const;
    std::vector<StateData> GetStateList() const;
    // -1 when there is none.
    int GetSystemCityIdByPoint(const Point& point) const;
    int GetPointIndexByCityId(int cityId) const;

    // How the cell joins up with its neighbours: what lies outside of the map counts as the same ground.
    AdjoinInfo NewAdjoinInfo(const Point& point) const;
    // Of all roads, rivers and hills, row after row.
    void ForeachAdjoinsInfoList(const std::function<void(const AdjoinInfo&)>& callback) const;

    // A map that can't be read fails and leaves the one that was there.
    void Load(std::string_view bytes);
    std::string Write() const;

private:
    // Where its word stands in the data; none outside.
    std::optional<size_t> PlaceOf(const Point& point) const;

    MapData map_;
};
