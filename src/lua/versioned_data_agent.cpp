#include "lua/versioned_data_agent.h"

void LuaVersionedDataAgent::Init() {
    Release();
    auto script = std::make_unique<LuaScript>("Game/Versioned/VersionedDataControl.lua");
    script->Load();  // may choose another version, which releases this one
    script_ = std::move(script);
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
