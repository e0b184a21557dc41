#include "worldmap/data/map_data_manager.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "engine/assets/text_asset.h"

using Framework::ResourceManager;

void MapDataManager::Init() {
    Fini();
    std::string folder = base::Format(WorldResPath, VersionedDataModule::Instance().CurrnetVersion());
    resource_ =
        ResourceManager::Instance().LoadAsync(folder + std::string(MapResName), {this, &MapDataManager::OnLoaded});
}

void MapDataManager::OnLoaded(Framework::ResourceRef resource) {
    map_ = std::make_unique<MapController>();
    try {
        auto* file = dynamic_cast<engine::TextAsset*>(resource->Asset());
        if (!file) throw AssetLoadFailedException("there is no world map at " + resource->Path());
        map_->Load(file->Bytes());
    } catch (const std::exception& error) {
        base::log::Error(base::Format("OnLoadedCallBack() Capture:{0}", error));
    }
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

void MapDataManager::Fini() {
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    map_ = nullptr;
}

const MapController& MapDataManager::Map() const {
    static const MapController EMPTY;
    return map_ ? *map_ : EMPTY;
}

static MapDataManager& Manager() {
    return MapDataManager::Instance();
}

Point MapDataController::MapSize() {
    return Manager().Map().GetMapSize();
}
MapCell MapDataController::GetCell(const Point& point) {
    return Manager().IsInited() ? Manager().Map().GetCell(point) : MapCell::Default;
}
std::vector<CityData> MapDataController::GetCityList() {
    return Manager().Map().GetCityList();
}
std::vector<StateData> MapDataController::GetStateList() {
    return Manager().Map().GetStateList();
}
int MapDataController::GetSystemCityIdByPoint(const Point& point) {
    return Manager().IsInited() ? Manager().Map().GetSystemCityIdByPoint(point) : 0;
}
int MapDataController::GetPointIndexByCityId(int cityId) {
    return Manager().IsInited() ? Manager().Map().GetPointIndexByCityId(cityId) : 0;
}

DESCRIBE(MapDataController, "MapDataController") {
    MEMBERS(GetCell, GetCityList, GetStateList, GetSystemCityIdByPoint, GetPointIndexByCityId);
    PROPERTIES(MapSize);
    type.staticProperty(
        "CityDataAction", [] { return MapDataManager::Instance().CityDataAction; },
        [](base::Callback<void(CityData)> action) { MapDataManager::Instance().CityDataAction = std::move(action); });
    type.staticProperty(
        "CityDataPredicate", [] { return MapDataManager::Instance().CityDataPredicate; },
        [](base::Callback<bool(CityData)> test) { MapDataManager::Instance().CityDataPredicate = std::move(test); });
}
