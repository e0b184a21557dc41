/*
 * Runs a widget's Lua script and passes the widget's events on to it. Load takes the state from
 * None through Loading to Ok. Until then, Call, which runs the script's own callbacks, and Tell,
 * which runs shared hooks with the script's table, do nothing. The widget learns the outcome
 * through GiveUp, OnLoadedPart and OnUnloadedPart.
 */
#include "ui/script.h"

#include "lua/script_loader.h"
#include "lua/support_modules.h"
#include "ui/widget.h"

namespace XUI {

using namespace base;

XUIScript::XUIScript(std::string resName, XUIWidget& widget) : resName_(std::move(resName)), widget_(widget) {}

void XUIScript::Load() {
    state_ = LoadState::Loading;
    // Kept in a local while it runs, so that an Unload from within the script doesn't destroy the
    // object that is still executing.
    auto script = std::make_unique<LuaScript>("UI/" + resName_ + ".lua");
    script->Load();
    if (!script->IsValid()) {
        log::Warning("XUI script load error: " + resName_);
        Clear();
        return widget_.GiveUp();
    }
    if (state_ != LoadState::Loading) return;  // the script has unloaded its own widget while it ran
    script_ = std::move(script);
    // A script's table may refuse names that it lacks.
    LogErrors([&] { script_->Env().Set("Widget", widget_.shared_from_this()); });
    for (const char* name :
         {"OnLoaded", "OnUnload", "OnOpen", "OnClose", "OnUpdate", "OnLateUpdate", "OnTick", "OnRefresh"})
        functions_[name] = script_->GetFunction(name);
    // Set before the widget is notified, because Call and Tell ignore everything in other states.
    state_ = LoadState::Ok;
    widget_.OnLoadedPart();
}

void XUIScript::Unload() {
    // Notified before Clear, while the script's callbacks can still run.
    widget_.OnUnloadedPart();
    Clear();
}

void XUIScript::ReLoad() {
    LuaScriptReloader::ReloadScript("UI." + resName_);
    Load();
}

void XUIScript::Clear() {
    functions_.Clear();
    SafeDispose(script_);
    state_ = LoadState::None;
}

void XUIScript::Call(const char* name) {
    const LuaFunction* found = state_ == LoadState::Ok ? functions_.Find(name) : nullptr;
    if (found && *found) LogErrors([call = *found] { call.Call(); });
}

void XUIScript::Tell(const char* hook) {
    if (state_ != LoadState::Ok) return;
    LogErrors([hook, env = LuaTable(script_->Env())] { LuaWidgetTool::Instance().Call(hook, env); });
}

void XUIScript::OnLoaded() {
    Tell("OnLoaded");
    Call("OnLoaded");
}

void XUIScript::OnUnload() {
    Call("OnUnload");
    Tell("OnUnload");
}

void XUIScript::OnOpen() {
    Tell("OnPrevOpen");
    Call("OnOpen");
    Tell("OnLateOpen");
}

void XUIScript::OnClose() {
    Tell("OnPrevClose");
    Call("OnClose");
}

void XUIScript::OnLateClose() {
    Tell("OnLateClose");
}

}  // namespace XUI
