// The debug console's access to the Lua scripts.
#pragma once

#include "lua/binding/lua_state.h"

namespace DebugConsole {

// Returns the client's Lua state; throws if there is none.
LuaState& Scripts();
LuaTable Require(const std::string& module);

// A command that the scripts offer to game masters.
struct GmCommandInfo {
    std::string Command;  // the text to type
    std::string Tips;     // the description to show
};
std::vector<GmCommandInfo> ReadCommands();

// Sends a message to the scripts of the user interface (XUIMessage). `type` is a name in XUIMessage.Type.
void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters);

}  // namespace DebugConsole
