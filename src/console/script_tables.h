// Access to the scripts' tables for the console's modes.
#pragma once

#include "lua/binding/lua_state.h"

namespace DebugConsole {

// Returns the client's Lua state; throws if there is none.
LuaState& Scripts();
LuaTable Require(const std::string& module);

// A command for game masters that the scripts publish.
struct GmCommandInfo {
    std::string Command;  // the text to type
    std::string Tips;     // the description to show
};
std::vector<GmCommandInfo> ReadCommands();

// Creates a message of the scripts' interface (XUIMessage) with text parameters, and sends it.
void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters);

}  // namespace DebugConsole
