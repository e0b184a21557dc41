// How a buff passes from one unit to another: something flies between them, and then the buff is the other's.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

engine::Routine PassBuffOn(const Report::RemoveBuffEffect& removal, Unit::BattleUnit& from);

}  // namespace Client::Battle
