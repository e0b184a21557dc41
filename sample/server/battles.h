// The battles that the sample's players can watch.
#pragma once

#include "net/messages/GBattleReport.h"

namespace sample {

// Returns the report of a battle, or of the first battle if the id is unknown. `viewer` is the id of the player who
// watches it. He leads the attackers.
base::Shared<Vortel::Realm::GBattleReport> TellBattle(int64_t id, int64_t viewer);

}  // namespace sample
