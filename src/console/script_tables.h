// What the modes read of the scripts' tables.
#pragma once

#include "lua/binding/lua_state.h"

namespace DebugConsole {

// The client's Lua state; fails when there is none.
LuaState& Scripts();
LuaTable Require(const std::string& module);

// A key or a value: what kind it is, and its text.
struct ScriptValue {
    std::string type;  // as Lua names it
    std::string text;
    bool IsTable() const { return type == "table"; }
    bool IsText() const { return type == "string"; }
};
// One entry after the other, in the order in which Lua walks them, until the answer is false.
void Walk(const LuaTable& table, base::FunctionRef<bool(const ScriptValue& key, const ScriptValue& value)> visit);

// The commands for game masters that the scripts publish.
struct GmCommandInfo {
    std::string Command;  // what is typed
    std::string Tips;     // what is shown
};
std::vector<GmCommandInfo> ReadCommands();

// Creates a message of the interface with text parameters and sends it.
void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters);

}  // namespace DebugConsole
