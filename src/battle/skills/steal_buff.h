// Passes a buff from one unit to another: an effect flies between them, and then the other unit has the buff, unless
// the report says that adding it failed.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

engine::Routine PassBuffOn(const Report::RemoveBuffEffect& removal, Unit::BattleUnit& from);

}  // namespace Client::Battle
