// For developers: runs a script and calls its functions when somebody asks for it in the scene.
#pragma once

#include "engine/component.h"
#include "lua/lua_script.h"

class MapNetworkTest final : public engine::Component {
public:
    struct Node {
        std::string eventName;
        bool call = false;  // in the next frame
    };
    std::string luaScript;
    std::vector<Node> nodes;  // a script that has loaded fills them in: one for each name in its table

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDestroy() override { script_ = nullptr; }

private:
    std::unique_ptr<LuaScript> script_;
};
