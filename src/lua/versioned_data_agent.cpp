#include "lua/versioned_data_agent.h"

void LuaVersionedDataAgent::Init() {
    Release();
    script_ = std::make_unique<LuaScript>("Game/Versioned/VersionedDataControl.lua");
    script_->Load();
    if (auto init = script_->GetFunction("Init")) init.Call();
}

bool LuaVersionedDataAgent::IsInited() {
    auto isInited = script_ ? script_->GetFunction("IsInited") : LuaFunction();
    return isInited && isInited.Call<bool>();
}

void LuaVersionedDataAgent::Release() {
    auto script = std::exchange(script_, nullptr);
    if (!script || !script->Lua()) return;  // the Lua state may have been closed already
    if (auto release = script->GetFunction("Release")) release.Call();
}
