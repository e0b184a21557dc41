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
    scriptLoader_ = std::make_unique<LuaScriptLoader>();
    scriptLoader_->Load();
}

bool LuaManager::IsInited() {
    if (!scriptLoader_ || !scriptLoader_->IsLoaded()) return false;
    if (!lua_) lua_ = MakeState(*scriptLoader_, ConfigScriptPath);
    return true;
}

void LuaManager::Fini() {
    SafeDispose(lua_);
    if (scriptLoader_) scriptLoader_->Unload();
    scriptLoader_ = nullptr;
}

void LuaManager::Tick() {
    if (lua_) lua_->ReleaseReferences();
}

void LuaManager::Collect() {
    if (!lua_) return;
    lua_->ReleaseReferences();
    lua_->CollectGarbage();
    lua_->ReleaseReferences();
}

struct LuaScriptUtility {
    // Does nothing unless this is a developer's client (Device::isEditor).
    static void DoString(const std::string& script) {
        auto state = LuaManager::Instance().Lua();
        if (engine::Device::Get().isEditor && state) state->LoadBufferFenv(script, "LuaScriptUtility.DoString");
    }
};

DESCRIBE(LuaScriptUtility, "LuaScriptUtility") {
    MEMBERS(DoString);
}
