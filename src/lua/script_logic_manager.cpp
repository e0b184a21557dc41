#include "lua/script_logic_manager.h"

#include "base/format.h"
#include "lua/lua_manager.h"

using base::Format;

void ScriptLogicManager::Init() {
    errorCount = 0;
    lastErrorTime = 0;
    _IsInited = false;
    const std::string& path = LuaManager::Instance().BootScriptPath;
    if (path.empty()) return base::log::Error("LuaManager init field! bootScriptPath is empty!");
    try {
        if (!LoadScript(path, {"OnInit", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"}))
            return base::log::Error(
                Format("The boot script {0} doesn't run, so the client doesn't start: {1}", path, script_->Error()));
        Call("OnInit");
    } catch (const std::exception& error) {
        base::log::Error(
            Format("LuaManager::Init(), Startup failed! bootScriptPath == {0}, message == {1}", path, error));
    }
    _IsInited = true;
}

void ScriptLogicManager::Fini() {
    errorCount = 0;
    lastErrorTime = 0;
    FinishScript();
}

void ScriptLogicManager::CallTrapped(const char* name) {
    std::string text;
    try {
        return Call(name);
    } catch (const std::exception& error) {
        text = error.what();
    }
    // Called outside of the catch block, because it may open an alert, which runs scripts. The C++ runtime aborts when
    // it catches an error of the Lua runtime while another exception is being handled.
    OnCatchError(text);
}

void ScriptLogicManager::OnCatchError(const std::string& error) {
    base::log::Error(error);
    double now = TotalSecond();
    errorCount = now - lastErrorTime > 2 ? 1 : errorCount + 1;
    lastErrorTime = now;
    if (errorCount >= MaxErrorCount) OpenAlertReconnectFailed();
}
