// Drives the Lua host from a scene that has no modules, and knows the paths of the first scripts.
#pragma once

#include "engine/component.h"

class LuaManagerLanucher final : public engine::Component {
public:
    static std::string ConfigScriptPath;  // runs when the Lua state is made
    static std::string BootScriptPath;    // the entry of the game's logic

    // Set in the scene; they take effect when the component is created.
    std::string configScriptPath = ConfigScriptPath;
    std::string bootScriptPath = BootScriptPath;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
};
