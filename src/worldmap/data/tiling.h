// Chooses the model of a road, river or hill that joins up with the same ground in the neighbouring cells.
#pragma once

#include "worldmap/data/map_controller.h"

namespace Worldmap {

// A mask has a bit for each of the six neighbours, which is set if the neighbour counts as the same ground: the highest
// bit is direction 0 of MapConstant::Adjoins, the lowest is direction 5. A sign is the mask shifted left by two bits;
// the two lowest bits are a variant of the model.
struct UnitModelIndex {
    // Every mask is one of these, turned in steps of 60 degrees.
    static constexpr std::array BASIC_TYPE = {0, 1, 3, 5, 7, 9, 11, 15, 19, 21, 23, 27, 31, 63};
    static void GetInfoType(int index, int& basicType, int& angle);  // both are -1 if no basic type fits
};

struct ModelResourceInfo {
    float RotateAngle = 0;
    int BasicType = 0;
};

class UnitResourceHelper {
public:
    using IsObject = void;
    enum class GroundType { mountain, river, road, grass };
    static constexpr int INFO_AMOUNTS = 64;

    static UnitResourceHelper& Instance();
    UnitResourceHelper();

    void Init() { signs_.clear(); }

    std::vector<ModelResourceInfo> Infos;  // by mask, for scripts
    ModelResourceInfo GetInfoByPoint(const Point& point) const;

    // These change the mask that GetInfoByPoint uses for a cell, but not the map. `newInfo` is the new mask.
    void UpdatePointAdjoinInfo(const Point& point, uint8_t newInfo);
    // Clears the mask's bit `index` (0 is the lowest). If `value` is true, the cell gets the map's mask back instead.
    void UpdatePointAdjoinInfo(const Point& point, int index, bool value);

private:
    uint8_t SignOf(const Point& point) const;
    std::unordered_map<int, uint8_t> signs_;  // signs that replace the map's, by packed point
};

}  // namespace Worldmap
