#include "lua/lua_manager_lanucher.h"

#include "lua/lua_manager.h"

std::string LuaManagerLanucher::ConfigScriptPath = "config.lua";
std::string LuaManagerLanucher::BootScriptPath = "main.lua";

void LuaManagerLanucher::OnCreate() {
    ConfigScriptPath = configScriptPath;
    BootScriptPath = bootScriptPath;
    LuaManager::Instance().Init();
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
    type.field("configScriptPath", &LuaManagerLanucher::configScriptPath);
    type.field("bootScriptPath", &LuaManagerLanucher::bootScriptPath);
}
