// How a hero comes to the target of a melee skill, and home again.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

// Over when the cast is to begin: it fades in while the hero still runs. One who stands there already stays.
engine::Routine RunToTarget(Unit::BattleUnit& hero, Unit::BattleUnit& target, Unit::Unit::ActionType cast);
engine::Routine RunHome(Unit::BattleUnit& hero);

}  // namespace Client::Battle
