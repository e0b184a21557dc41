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
    bool operator==(const ScriptValue&) const = default;
};
struct ScriptEntry {
    ScriptValue key, value;
};
std::vector<ScriptEntry> EntriesOf(const LuaTable& table);  // in the order in which Lua walks it

// Creates a message of the interface with text parameters and sends it.
void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters);

}  // namespace DebugConsole
