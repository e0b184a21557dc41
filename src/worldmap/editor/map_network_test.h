// For developers: loads a script and calls those of its functions that are marked in the scene.
#pragma once

#include "engine/component.h"
#include "lua/lua_script.h"

class MapNetworkTest final : public engine::Component {
public:
    struct Node {
        std::string eventName;
        bool call = false;  // set to call the function in the next frame
    };
    std::string luaScript;
    std::vector<Node> nodes;  // filled in after the script has loaded: one for each name in its table

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDestroy() override { script_ = nullptr; }

private:
    std::unique_ptr<LuaScript> script_;
};
