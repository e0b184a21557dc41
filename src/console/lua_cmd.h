// Prepared commands for the scripts, each run once when a developer says so.
#pragma once

#include "engine/component.h"

class LuaCmd : public engine::Component {
public:
    struct Cmd {
        std::string name = "Unknown";
        std::vector<std::string> cmdlines;  // of one chunk
        bool send = false;                  // in the next frame
    };
    std::vector<Cmd> cmdList;

protected:
    void OnUpdate() override;
};
