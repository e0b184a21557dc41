#include "console/lua_cmd.h"

#include "console/script_tables.h"

void LuaCmd::OnUpdate() {
    for (size_t i = 0; i < cmdList.size(); ++i) {
        Cmd& command = cmdList[i];
        if (!command.send || command.cmdlines.empty()) continue;
        command.send = false;
        std::string chunk;
        for (const std::string& line : command.cmdlines) chunk += line + "\n";
        DebugConsole::Scripts().LoadBufferFenv(chunk, command.name);
    }
}

DESCRIBE(LuaCmd::Cmd, "LuaCmd.Cmd") {
    MEMBERS(name, cmdlines, send);
}

DESCRIBE(LuaCmd, "LuaCmd") {
    type.base<engine::Component>();
    MEMBERS(cmdList);
}
