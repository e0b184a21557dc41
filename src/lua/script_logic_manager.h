// Runs the boot script, the entry of the downloaded game logic.
#pragma once

#include "engine/engine.h"
#include "lua/lua_module.h"

// The script's table may hold OnInit, OnTick, OnUpdate, OnLateUpdate and OnFini. Errors of the frame functions are
// logged; a burst of them opens an alert, so that the player can leave a game whose scripts keep failing.
class ScriptLogicManager final : public LuaModule {
public:
    static ScriptLogicManager& Instance() { return engine::Current().Service<ScriptLogicManager>(); }

    static constexpr int MaxErrorCount = 30;  // errors in a burst, each at most two seconds after the last
    // Set by the application: the game time in seconds, and the function that opens the alert.
    std::function<double()> TotalSecond = [] { return 0.0; };
    std::function<void()> OpenAlertReconnectFailed = [] {};

    void Init() override;
    bool IsInited() override { return _IsInited; }  // false if the boot script can't run: then the client doesn't start
    void Fini() override;
    void Tick() override { CallTrapped("OnTick"); }
    void Update() override { CallTrapped("OnUpdate"); }
    void LateUpdate() override { CallTrapped("OnLateUpdate"); }

    const LuaScript* GetBootScript() const { return script_.get(); }

private:
    void CallTrapped(const char* name);
    void OnCatchError(const std::string& error);

    int errorCount = 0;
    double lastErrorTime = 0;
    bool _IsInited = false;
};
