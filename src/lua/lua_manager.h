// Owns the client's Lua state, from the loading of the scripts to the end of the game.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"
#include "lua/lua_script.h"
#include "lua/script_loader.h"

class LuaManager final : public Framework::IModule {
public:
    static LuaManager& Instance() { return engine::Current().Service<LuaManager>(); }

    std::string ConfigScriptPath = "config.lua";  // runs when the Lua state is made
    std::string BootScriptPath = "main.lua";      // the entry of the game's logic

    void Init() override;  // starts loading the scripts
    // The first call after the scripts have loaded creates the Lua state and runs the configuration script. If that
    // script fails, its error is thrown here, and the next call tries again.
    bool IsInited() override;
    void Fini() override;  // closes the state; after a new Init, IsInited makes another one
    void Tick() override;  // releases what scripts and client no longer refer to

    std::shared_ptr<LuaState> Lua() const { return lua_; }  // nullptr before IsInited and after Fini
    void Collect();                                         // the same as Tick, with a full garbage collection

private:
    std::unique_ptr<LuaScriptLoader> scriptLoader_;
    std::shared_ptr<LuaState> lua_;
};
