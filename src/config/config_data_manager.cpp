#include "config/config_data_manager.h"

ConfigDataManager& ConfigDataManager::Instance() {
    static ConfigDataManager instance;
    return instance;
}

ConfigDataManager::ConfigDataManager() = default;
