#include "lua/lua_manager_lanucher.h"

void LuaManagerLanucher::OnCreate() {
    auto& manager = LuaManager::Instance();
    manager.ConfigScriptPath = configScriptPath;
    manager.BootScriptPath = bootScriptPath;
    manager.Init();
}

void LuaManagerLanucher::OnUpdate() {
    LuaManager::Instance().Tick();
    LuaManager::Instance().Update();
}

void LuaManagerLanucher::OnLateUpdate() {
    LuaManager::Instance().LateUpdate();
}

void LuaManagerLanucher::OnDestroy() {
    LuaManager::Instance().Fini();
}

DESCRIBE(LuaManagerLanucher, "LuaManagerLanucher") {
    type.base<engine::Component>();
    MEMBERS(configScriptPath, bootScriptPath);
}
