// A hero's soul: a companion that stands beside the hero. In battles, only the developers' console loads it.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle::Unit {

class BattleSoul final : public Unit {
public:
    // Returns false if the soul isn't configured. Otherwise it appears once its model is loaded.
    bool LoadSoul(BattleUnit& battleUnit, int soulID, const Framework::ResourceGroupRef& group);
};

}  // namespace Client::Battle::Unit
