#include "lua/lua_manager.h"

#include "base/describe.h"
#include "lua/lua_manager_lanucher.h"

extern "C" int luaopen_socket_core(lua_State* L);

namespace {

std::shared_ptr<LuaState> MakeState(LuaScriptLoader& loader) {
    auto state = std::make_shared<LuaState>([&loader](const std::string& path) { return loader.ReadFile(path); });
    state->Open("socket.core", luaopen_socket_core);
    state->DoFile(LuaManagerLanucher::ConfigScriptPath);
    return state;
}

}  // namespace

void LuaManager::Init() {
    _scriptLoader = std::make_unique<LuaScriptLoader>();
    _scriptLoader->Load();
}

bool LuaManager::IsInited() {
    if (!_scriptLoader || !_scriptLoader->IsLoaded()) return false;
    if (!_lua) _lua = MakeState(*_scriptLoader);
    return true;
}

void LuaManager::Fini() {
    SafeDispose(_lua);
    if (_scriptLoader) _scriptLoader->Unload();
    _scriptLoader = nullptr;
}

void LuaManager::Tick() {
    if (_lua) _lua->ReleaseReferences();
}

void LuaManager::Collect() {
    if (!_lua) return;
    _lua->ReleaseReferences();
    _lua->CollectGarbage();
    _lua->ReleaseReferences();
}

// Scripts that hand over text to be run. Only development tools do that; an installed client doesn't.
struct LuaScriptUtility {
    static void DoString(const std::string&) {}
};

DESCRIBE(LuaScriptUtility, "LuaScriptUtility") {
    type.function("DoString", &LuaScriptUtility::DoString);
}
