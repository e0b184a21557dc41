// A component that starts, updates and ends the LuaManager with a scene. Somebody else has to call
// LuaManager::IsInited, which makes the Lua state.
#pragma once

#include "engine/component.h"
#include "lua/lua_manager.h"

class LuaManagerLanucher final : public engine::Component {
public:
    // Set in the scene; they take effect when the component is created.
    std::string configScriptPath = LuaManager::Instance().ConfigScriptPath;
    std::string bootScriptPath = LuaManager::Instance().BootScriptPath;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
};
