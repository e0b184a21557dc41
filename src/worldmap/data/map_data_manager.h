// The world map of the data version in use.
#pragma once

#include "config/versioned_data.h"
#include "worldmap/data/map_controller.h"

// A file that can't be read is told to the log and leaves an empty map.
class MapDataManager {
public:
    static constexpr std::string_view WorldResPath = "VersionedData/{0}/World/";
    static constexpr std::string_view MapResName = "TheWorldMap";
    static MapDataManager& Instance() { return engine::Current().Service<MapDataManager>(); }

    void Init();
    bool IsInited() const { return map_ != nullptr; }
    void Fini();
    MapController* GetController() { return map_.get(); }  // none until the file has been handled
    const MapController& Map() const;                      // an empty one until then

    // For the scripts' own use.
    base::Callback<void(CityData)> CityDataAction;
    base::Callback<bool(CityData)> CityDataPredicate;

private:
    void OnLoaded(Framework::ResourceRef resource);

    Framework::ResourceRef resource_;  // while it loads
    std::unique_ptr<MapController> map_;
};

// Loads it together with the other data of a version.
class MapDataAgent final : public IVersioned {
public:
    void Init() override { MapDataManager::Instance().Init(); }
    bool IsInited() override { return MapDataManager::Instance().IsInited(); }
    void Release() override { MapDataManager::Instance().Fini(); }
};

// The loaded map as scripts ask it. Until there is one it answers like an empty one.
struct MapDataController {
    static Point MapSize();
    static MapCell GetCell(const Point& point);
    static std::vector<CityData> GetCityList();
    static std::vector<StateData> GetStateList();
    static int GetSystemCityIdByPoint(const Point& point);  // -1 where there is none, 0 without a map
    static int GetPointIndexByCityId(int cityId);
};
