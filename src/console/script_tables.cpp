#include "console/script_tables.h"

#include "lua/lua_manager.h"

namespace DebugConsole {

LuaState& Scripts() {
    const auto state = LuaManager::Instance().Lua();
    if (!state) throw std::runtime_error("The scripts aren't running");
    return *state;
}

LuaTable Require(const std::string& module) {
    const LuaTable loader = Scripts().LoadBufferFenv("return {Require = require}", "console");
    return loader.GetFunction("Require").Call<LuaTable>(module);
}

std::vector<ScriptEntry> EntriesOf(const LuaTable& table) {
    const LuaTable helper = Scripts().LoadBufferFenv(R"(return {Entries = function(table)
        local entries = {}
        for key, value in pairs(table) do
            entries[#entries + 1] = {type(key), tostring(key), type(value), tostring(value)}
        end
        return entries
    end})",
                                                     "console");
    std::vector<ScriptEntry> entries;
    for (auto& each : helper.GetFunction("Entries").Call<std::vector<std::array<std::string, 4>>>(table))
        entries.push_back({{each[0], each[1]}, {each[2], each[3]}});
    return entries;
}

void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters) {
    const LuaTable helper = Scripts().LoadBufferFenv(R"(local messages = require("UI.Common.XUIMessage")
    return {
        Create = function(type) return messages.CreateMessage(tonumber(messages.Type[type])) end,
        Set = function(message, key, value) message:SetParameter(key, value) end,
        Send = function(message) messages.SendMessage(message) end,
    })",
                                                     "console");
    const auto message = helper.GetFunction("Create").Call<LuaTable>(type);
    for (auto& [key, value] : parameters) helper.GetFunction("Set").Call(message, key, value);
    helper.GetFunction("Send").Call(message);
}

}  // namespace DebugConsole
