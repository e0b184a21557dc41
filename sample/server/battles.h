// The battles that the sample's players can watch.
#pragma once

#include "net/messages/GBattleReport.h"

namespace sample {

// The first one for an id that none has. The viewer leads the attackers.
base::Shared<Vortel::Realm::GBattleReport> TellBattle(int64_t id, int64_t viewer);

}  // namespace sample
