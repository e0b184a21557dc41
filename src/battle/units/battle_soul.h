// The soul that a hero carries, beside it on the scene.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle::Unit {

class BattleSoul final : public Unit {
public:
    // Whether there is such a soul. It comes when its model is there.
    bool LoadSoul(BattleUnit& battleUnit, int soulID, const Framework::ResourceGroupRef& group);
};

}  // namespace Client::Battle::Unit
