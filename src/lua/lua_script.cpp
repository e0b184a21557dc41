#include "lua/lua_script.h"

#include "base/format.h"
#include "lua/lua_manager.h"
#include "lua/script_loader.h"

LuaScript::LuaScript(std::string assetPath) : LuaScript(LuaManager::Instance().Lua(), std::move(assetPath)) {}

LuaScript::LuaScript(std::shared_ptr<LuaState> state, std::string assetPath)
    : state_(state), assetPath_(std::move(assetPath)) {}

void LuaScript::Load() {
    Release();
    auto state = Lua();
    auto text = state && LuaScriptLoader::Current() ? LuaScriptLoader::Current()->ReadFile(assetPath_) : std::nullopt;
    isDone_ = text.has_value();
    error_ = !state ? "there is no Lua state" : "there is no such script";
    try {
        if (isDone_) _Envelope = state->LoadBufferFenv(*text, assetPath_);
        if (isDone_ && !_Envelope) throw LuaException(assetPath_ + ": it returns no table");
    } catch (const LuaException& error) {
        error_ = error.what();
        base::log::Error(error_);
    }
    try {
        OnLoaded(*this);
    } catch (const LuaException& error) {
        base::log::Error(error.what());
    }
}

LuaFunction LuaScript::GetFunction(const char* name) const {
    try {
        if (IsValid()) return _Envelope.GetFunction(name);
    } catch (const LuaException& error) {
        base::log::Error(error.what());
    }
    return {};
}

LuaTable LuaScript::GetModule(const std::string& moduleEnvName) const {
    auto state = Lua();
    LuaTable module = state ? state->GetTable(moduleEnvName) : LuaTable();
    if (!module) base::log::Error(base::Format("LuaScript: there is no global table {0}", moduleEnvName));
    return module;
}

void LuaScript::Release() {
    _Envelope = {};
    isDone_ = false;
}
