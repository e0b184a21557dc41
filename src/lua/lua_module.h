// The base of modules that are written in Lua. Each runs one script and calls functions that the script's table holds
// under fixed names. A missing one, or a value that is no function, is skipped.
#pragma once

#include "framework/module.h"
#include "lua/lua_script.h"

class LuaModule : public Framework::IModule {
public:
    // The result of a function that isn't there is a default one.
    template <class Result = void, class... Args>
    Result Call(const char* name, const Args&... args) const {
        const LuaFunction* found = functions_.Find(name);
        if (found && *found) return LuaFunction(*found).Call<Result>(args...);  // a copy: the call may end the module
        return Result();
    }

protected:
    // Lets go of the script before, and runs this one. False when it isn't valid; the reason is in the log.
    bool LoadScript(const std::string& path, const std::vector<const char*>& functions);
    bool Has(const char* name) const { return functions_.Contains(name) && *functions_.Find(name); }
    // Calls "OnFini" and lets go of everything, also when that fails.
    void FinishScript();
    void ReleaseScript();

    std::unique_ptr<LuaScript> script_;

private:
    base::OrderedMap<std::string, LuaFunction> functions_;
};
