#include "console/script_tables.h"

#include "lua/lua_manager.h"

namespace DebugConsole {

LuaState& Scripts() {
    const auto state = LuaManager::Instance().Lua();
    if (!state) throw std::runtime_error("The scripts aren't running");
    return *state;
}

static LuaFunction Global(const char* name) {
    return Scripts().GetTable("").GetFunction(name);
}

LuaTable Require(const std::string& module) {
    return Global("require").Call<LuaTable>(module);
}

void Walk(const LuaTable& table, base::FunctionRef<bool(const ScriptValue&, const ScriptValue&)> visit) {
    const LuaFunction type = Global("type"), toText = Global("tostring");
    auto read = [&](base::Values& v, int slot) {
        const base::Slot value{&v, slot};
        return ScriptValue{type.Call<std::string>(value), toText.Call<std::string>(value)};
    };
    table.Walk([&](base::Values& v, int key, int value) { return visit(read(v, key), read(v, value)); });
}

std::vector<GmCommandInfo> ReadCommands() {
    std::vector<GmCommandInfo> commands;
    Walk(Require("Game.Command.Command"), [&](const ScriptValue& command, const ScriptValue& tips) {
        commands.push_back({command.IsText() ? command.text : "", tips.IsText() ? tips.text : ""});
        return true;
    });
    return commands;
}

void SendMessage(const std::string& type, const std::vector<std::pair<std::string, std::string>>& parameters) {
    const LuaTable messages = Require("UI.Common.XUIMessage");
    const int number = messages.GetTable("Type").Get<int>(type.c_str());
    const auto message = messages.GetFunction("CreateMessage").Call<LuaTable>(number);
    for (auto& [key, value] : parameters) message.GetFunction("SetParameter").Call(message, key, value);
    messages.GetFunction("SendMessage").Call(message);
}

}  // namespace DebugConsole
