#include "lua/lua_module.h"

bool LuaModule::LoadScript(const std::string& path, const std::vector<const char*>& functions) {
    ReleaseScript();
    script_ = std::make_unique<LuaScript>(path);
    script_->Load();
    if (!script_->IsValid()) return false;
    for (const char* name : functions) functions_[name] = script_->GetFunction(name);
    return true;
}

void LuaModule::FinishScript() {
    try {
        Call("OnFini");
    } catch (...) {
        ReleaseScript();
        throw;
    }
    ReleaseScript();
}

void LuaModule::ReleaseScript() {
    functions_.Clear();
    SafeDispose(script_);
}
