// Runs a hero to the target of a melee skill, and back to its own place.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

// Ends when the cast's clip is to begin, which is faded in while the hero still runs. A hero who is there already
// stays.
engine::Routine RunToTarget(Unit::BattleUnit& hero, Unit::BattleUnit& target, Unit::Unit::ActionType cast);
engine::Routine RunHome(Unit::BattleUnit& hero);

}  // namespace Client::Battle
