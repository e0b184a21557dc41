#include "lua/lua_manager.h"

#include "base/describe.h"
#include "engine/device.h"

extern "C" int luaopen_socket_core(lua_State* L);

namespace {

std::shared_ptr<LuaState> MakeState(LuaScriptLoader& loader, const std::string& configScript) {
    auto state = std::make_shared<LuaState>([&loader](const std::string& path) { return loader.ReadFile(path); });
    state->Open("socket.core", luaopen_socket_core);
    state->DoFile(configScript);
    return state;
}

}  // namespace

void LuaManager::Init() {
    _scriptLoader = std::make_unique<LuaScriptLoader>();
    _scriptLoader->Load();
}

bool LuaManager::IsInited() {
    if (!_scriptLoader || !_scriptLoader->IsLoaded()) return false;
    if (!_lua) _lua = MakeState(*_scriptLoader, ConfigScriptPath);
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

struct LuaScriptUtility {
    // Only where scenes are made: an installed client runs what its packages hold and nothing else.
    static void DoString(const std::string& script) {
        auto state = LuaManager::Instance().Lua();
        if (engine::Device::Get().isEditor && state) state->LoadBufferFenv(script, "LuaScriptUtility.DoString");
    }
};

DESCRIBE(LuaScriptUtility, "LuaScriptUtility") {
    MEMBERS(DoString);
}
