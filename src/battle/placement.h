// Places the units of a side on the scene, as a rule with each row centred.
#pragma once

#include "base/ordered_map.h"
#include "scene/battle_scene.h"

namespace Client::Battle::UnitPosHelper {

// Maps each unit's id to its place on the scene. The keys of `posInfoDic` are positions in the formation: 1 to 3 in
// front, 4 to 6 behind.
base::OrderedMap<int64_t, int> SortUnitScenePosDic(const base::OrderedMap<int, int64_t>& posInfoDic,
                                                   PlayerUIPosType side);

}  // namespace Client::Battle::UnitPosHelper
