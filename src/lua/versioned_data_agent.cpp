#include "lua/versioned_data_agent.h"

void LuaVersionedDataAgent::Init() {
    Release();
    _script = std::make_unique<LuaScript>("Game/Versioned/VersionedDataControl.lua");
    _script->Load();
    if (auto init = _script->GetFunction("Init")) init.Call();
}

bool LuaVersionedDataAgent::IsInited() {
    auto isInited = _script ? _script->GetFunction("IsInited") : LuaFunction();
    return isInited && isInited.Call<bool>();
}

void LuaVersionedDataAgent::Release() {
    auto script = std::exchange(_script, nullptr);
    if (!script || !script->Lua()) return;  // a reset may have closed the state before
    if (auto release = script->GetFunction("Release")) release.Call();
}
