// What the modes read of the scripts' tables.
#pragma once

#include "lua/binding/lua_state.h"

namespace DebugConsole {

// The client's Lua state; fails when there is none.
LuaState& Scripts();
LuaTable Require(const std::string& module);

// The commands for game masters that the scripts publish.
struct GmCommandInfo {
    std::string Command;  // what is typed
    std::string Tips;     // what is shown
};
std::vector<GmCommandInfo> ReadCommands();

// Creates a message of the interface with text parameters and sends it.
void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters);

}  // namespace DebugConsole
