// Prepared Lua commands, which a developer runs by setting `send`.
#pragma once

#include "engine/component.h"

class LuaCmd : public engine::Component {
public:
    struct Cmd {
        std::string name = "Unknown";
        std::vector<std::string> cmdlines;  // lines of one chunk
        bool send = false;                  // runs the command once, in the next frame
    };
    std::vector<Cmd> cmdList;

protected:
    void OnUpdate() override;
};
