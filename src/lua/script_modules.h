// Modules that are written in Lua. Each runs one script and calls the functions that the script's table holds under
// fixed names; a missing one, or a value that is no function, is skipped. Errors in them reach the caller unless said
// otherwise. Fini gives everything back, and the next Init loads the script again.
#pragma once

#include "framework/module.h"
#include "lua/lua_script.h"

class LuaModule : public Framework::IModule {
public:
    LuaScript* GetScript() const { return _script.get(); }

protected:
    struct Entry {
        const char* name;
        LuaFunction LuaModule::*function;
    };
};
