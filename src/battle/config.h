// Access to the config table with the constants of all battles.
#pragma once

#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"

namespace Client::Battle {

inline const GameConfiguration::BattleConstConfig& Config() {
    return *ConfigDataManager::Instance().BattleConstConfigRef;
}

}  // namespace Client::Battle
