// The world map of the data version in use.
#pragma once

#include "config/versioned_data.h"
#include "worldmap/data/map_controller.h"

// If the map's file can't be read, the error is logged and the map is empty.
class MapDataManager {
public:
    static constexpr std::string_view WorldResPath = "VersionedData/{0}/World/";
    static constexpr std::string_view MapResName = "TheWorldMap";
    static MapDataManager& Instance() { return engine::Current().Service<MapDataManager>(); }

    void Init();
    bool IsInited() const { return map_ != nullptr; }
    void Fini();
    MapController* GetController() { return map_.get(); }  // null until loading has ended
    const MapController& Map() const;                      // empty until then

    // Only scripts use these.
    base::Callback<void(CityData)> CityDataAction;
    base::Callback<bool(CityData)> CityDataPredicate;

private:
    void OnLoaded(Framework::ResourceRef resource);

    Framework::ResourceRef resource_;  // only set while the map loads
    std::unique_ptr<MapController> map_;
};

// Loads the map together with the other data of a version.
class MapDataAgent final : public IVersioned {
public:
    void Init() override { MapDataManager::Instance().Init(); }
    bool IsInited() override { return MapDataManager::Instance().IsInited(); }
    void Release() override { MapDataManager::Instance().Fini(); }
};

// Lets scripts read the map. Until it has loaded, there are no cities and states, and every cell is MapCell::Default.
struct MapDataController {
    static Point MapSize();
    static MapCell GetCell(const Point& point);
    static std::vector<CityData> GetCityList();
    static std::vector<StateData> GetStateList();
    // Both return -1 if there is no such city, and 0 until the map has loaded.
    static int GetSystemCityIdByPoint(const Point& point);
    static int GetPointIndexByCityId(int cityId);
};
