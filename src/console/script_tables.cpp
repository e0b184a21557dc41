/*
 * Gives the debug console its way into the Lua scripts. Every access goes through Scripts, which
 * throws if no Lua state is running, so callers needn't test for one. Require loads a script
 * module through Lua's own function, and ReadCommands and SendMessage build on it.
 */
#include "console/script_tables.h"

#include "lua/lua_manager.h"

namespace DebugConsole {

LuaState& Scripts() {
    const auto state = LuaManager::Instance().Lua();
    if (!state) throw std::runtime_error("The scripts aren't running");
    return *state;
}

LuaTable Require(const std::string& module) {
    return Scripts().GetTable("").Get<LuaFunction>("require").Call<LuaTable>(module);
}

std::vector<GmCommandInfo> ReadCommands() {
    std::vector<GmCommandInfo> commands;
    Require("Game.Command.Command").Walk([&](const LuaText& command, const LuaText& tips) {
        // An entry whose key or value isn't text is kept, with an empty string in its place.
        commands.push_back({command.IsText() ? command.text : "", tips.IsText() ? tips.text : ""});
        return true;
    });
    std::ranges::sort(commands, {}, &GmCommandInfo::Command);  // Lua's own order differs at each start
    return commands;
}

void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters) {
    const LuaTable messages = Require("UI.Common.XUIMessage");
    const int number = messages.Get<LuaTable>("Type").Get<int>(type.c_str());
    const auto message = messages.Get<LuaFunction>("CreateMessage").Call<LuaTable>(number);
    // The message is passed as the first argument, as message:SetParameter(key, value) would do in
    // Lua.
    for (auto& [key, value] : parameters) message.Get<LuaFunction>("SetParameter").Call(message, key, value);
    messages.Get<LuaFunction>("SendMessage").Call(message);
}

}  // namespace DebugConsole
