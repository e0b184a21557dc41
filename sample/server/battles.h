// The battles that the sample's players can watch.
#pragma once

#include "net/messages/GBattleReport.h"

namespace sample {

// Returns a battle's report, or that of the first battle if the id is unknown. The viewer leads the attackers.
base::Shared<Vortel::Realm::GBattleReport> TellBattle(int64_t id, int64_t viewer);

}  // namespace sample
