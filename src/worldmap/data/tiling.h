// Which model of a road, river or hill joins up with the same ground around a cell.
#pragma once

#include "worldmap/data/map_controller.h"

namespace Worldmap {

// A mask has a bit for each neighbour that counts as the same ground: the highest of the six for direction 0 of
// MapConstant::Adjoins, the lowest for direction 5. A sign is the mask above two bits with a variant of the model.
struct UnitModelIndex {
    // Every mask is one of these, turned in steps of 60 degrees.
    static constexpr std::array BASIC_TYPE = {0, 1, 3, 5, 7, 9, 11, 15, 19, 21, 23, 27, 31, 63};
    static void GetInfoType(int index, int& basicType, int& angle);  // both are -1 for what is no mask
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

    std::vector<ModelResourceInfo> Infos;  // of each mask, for scripts
    ModelResourceInfo GetInfoByPoint(const Point& point) const;

    // Scripts may give a cell another sign than the map says: another mask, or one in which a neighbour doesn't count.
    // Its mask's bit is counted from the lowest; `value` true takes the cell's own sign back.
    void UpdatePointAdjoinInfo(const Point& point, uint8_t newInfo);
    void UpdatePointAdjoinInfo(const Point& point, int index, bool value);

private:
    uint8_t SignOf(const Point& point) const;
    std::unordered_map<int, uint8_t> signs_;  // by packed points
};

}  // namespace Worldmap
