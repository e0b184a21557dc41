// Runs a hero to the target of a melee skill, and back to its own place.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

// Ends shortly before the hero arrives, so that the clip of the cast fades in during the run. A hero who already stands
// in front of this target stays there.
engine::Routine RunToTarget(Unit::BattleUnit& hero, Unit::BattleUnit& target, Unit::Unit::ActionType cast);
engine::Routine RunHome(Unit::BattleUnit& hero);

}  // namespace Client::Battle
