// Where the units of a side stand: each row is centred.
#pragma once

#include "base/ordered_map.h"
#include "scene/battle_scene.h"

namespace Client::Battle::UnitPosHelper {

// From the formation's positions (1 to 3 in front, 4 to 6 behind) to those of the scene, by unit.
base::OrderedMap<int64_t, int> SortUnitScenePosDic(const base::OrderedMap<int, int64_t>& posInfoDic,
                                                   PlayerUIPosType side);

}  // namespace Client::Battle::UnitPosHelper
