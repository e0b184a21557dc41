// Base of modules that are written in Lua. Each runs one script, which returns a table, and calls the table's functions
// by fixed names. A missing function is skipped, and so is a value that is no function.
#pragma once

#include "framework/module.h"
#include "lua/lua_script.h"

class LuaModule : public Framework::IModule {
public:
    // Returns a default-constructed result if the function is missing.
    template <class Result = void, class... Args>
    Result Call(const char* name, const Args&... args) const {
        const LuaFunction* found = functions_.Find(name);
        if (found && *found) return LuaFunction(*found).Call<Result>(args...);  // a copy: the call may end the module
        return Result();
    }

protected:
    // Releases the previous script and runs this one. Returns false if it isn't valid; script_->Error() says why.
    bool LoadScript(const std::string& path, const std::vector<const char*>& functions);
    bool Has(const char* name) const { return functions_.Contains(name) && *functions_.Find(name); }
    // Calls "OnFini" and releases the script, even if the call fails.
    void FinishScript();
    void ReleaseScript();

    std::unique_ptr<LuaScript> script_;

private:
    base::OrderedMap<std::string, LuaFunction> functions_;
};
