#include "lua/lua_module.h"

bool LuaModule::LoadScript(const std::string& path, const std::vector<const char*>& functions) {
    ReleaseScript();
    _script = std::make_unique<LuaScript>(path);
    _script->Load();
    if (!_script->IsValid()) return false;
    for (const char* name : functions) functions_[name] = _script->GetFunction(name);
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
    SafeDispose(_script);
}
