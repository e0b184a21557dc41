#include "worldmap/data/tiling.h"

#include "base/describe.h"
#include "base/log.h"
#include "worldmap/data/map_data_manager.h"

namespace Worldmap {

void UnitModelIndex::GetInfoType(int index, int& basicType, int& angle) {
    constexpr int STEPS = 6;
    for (int turns = 0; turns < STEPS; ++turns) {
        if (std::find(BASIC_TYPE.begin(), BASIC_TYPE.end(), index) != BASIC_TYPE.end()) {
            basicType = index;
            angle = turns * 360 / STEPS;
            return;
        }
        index = index >> 1 | (index & 1) << (STEPS - 1);
    }
    basicType = angle = -1;
}

static ModelResourceInfo InfoOf(int mask) {
    int basicType = 0, angle = 0;
    UnitModelIndex::GetInfoType(mask, basicType, angle);
    return {float(angle), basicType};
}

UnitResourceHelper& UnitResourceHelper::Instance() {
    return engine::Current().Service<UnitResourceHelper>();
}

UnitResourceHelper::UnitResourceHelper() {
    for (int mask = 0; mask < INFO_AMOUNTS; ++mask) Infos.push_back(InfoOf(mask));
}

ModelResourceInfo UnitResourceHelper::GetInfoByPoint(const Point& point) const {
    return InfoOf(SignOf(point) >> 2);
}

uint8_t UnitResourceHelper::SignOf(const Point& point) const {
    auto found = signs_.find(point.index());
    if (found != signs_.end()) return found->second;
    return MapDataManager::Instance().Map().NewAdjoinInfo(point).Sign;
}

void UnitResourceHelper::UpdatePointAdjoinInfo(const Point& point, uint8_t newInfo) {
    base::log::Error("此接口不应被访问了!T_T.......");
    signs_[point.index()] = uint8_t((SignOf(point) & 3) | newInfo << 2);
}

void UnitResourceHelper::UpdatePointAdjoinInfo(const Point& point, int index, bool value) {
    if (value)
        signs_.erase(point.index());
    else
        signs_[point.index()] = uint8_t(SignOf(point) & ~(1u << ((uint32_t(index) + 2) & 31)));
}

DESCRIBE(UnitModelIndex, "Worldmap.UnitModelIndex") {
    MEMBERS(GetInfoType);
}
DESCRIBE(ModelResourceInfo, "Worldmap.ModelResourceInfo") {
    type.constructor<>();
    MEMBERS(RotateAngle, BasicType);
}
DESCRIBE(UnitResourceHelper::GroundType, "Worldmap.UnitResourceHelper.GroundType") {
    VALUES(mountain, river, road, grass);
}
DESCRIBE(UnitResourceHelper, "Worldmap.UnitResourceHelper") {
    using Helper = UnitResourceHelper;
    MEMBERS(Init, Infos, GetInfoByPoint);
    PROPERTIES(Instance);
    type.method("UpdatePointAdjoinInfo", [](Helper& helper, const Point& point, uint8_t newInfo) {
        helper.UpdatePointAdjoinInfo(point, newInfo);
    });
    type.method("UpdatePointAdjoinInfo", [](Helper& helper, const Point& point, int index, bool value) {
        helper.UpdatePointAdjoinInfo(point, index, value);
    });
}

}  // namespace Worldmap
