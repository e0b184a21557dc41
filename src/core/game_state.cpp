/*
 * Runs the client's top-level states and lets a Lua script replace their steps. A GameState looks
 * up its script functions once, when it is constructed, and Step then chooses between the script's
 * function and the state's own. GameStateManager::Change asks the current state for permission,
 * hands over to the state machine and queues the state being left. Its script is released in
 * Update, not during the change, because one of its functions may still be running.
 */
#include "core/game_state.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "lua/script_loader.h"

namespace Client {

GameState::GameState(std::string name) : name_(std::move(name)) {
    const std::string path = "Game/State/" + name_ + ".lua";
    script_ = std::make_unique<LuaScript>(path);
    if (!ScriptLoader::Instance().GetScript(path)) return;  // the script is optional
    script_->Load();
    // The names must stand in the order of StepKind, which indexes both luaSteps_ and the table
    // OWN in Step.
    static constexpr const char* FUNCTIONS[STEPS] = {"OnEnter", "OnLeave", "OnTick", "OnUpdate"};
    for (int step = 0; step < STEPS; ++step) luaSteps_[step] = script_->GetFunction(FUNCTIONS[step]);
}

void GameState::Dispose() {
    // Once these are empty, Step falls back to the native steps, so a disposed state can still be
    // called.
    luaSteps_ = {};
    SafeDispose(script_);
}

void GameState::Step(StepKind step) {
    // A script function replaces the native step entirely unless it calls it. shared_from_this
    // needs a state that is owned by a shared_ptr and throws std::bad_weak_ptr otherwise.
    if (LuaFunction function = luaSteps_[step]) return function.Call(shared_from_this());
    static constexpr void (GameState::*OWN[STEPS])() = {&GameState::NativeOnEnter, &GameState::NativeOnLeave,
                                                        &GameState::NativeOnTick, &GameState::NativeOnUpdate};
    (this->*OWN[step])();
}

// Errors are only logged, because the player would be trapped in a state that can't be left. If the script fails, the
// state's own step still releases what it holds.
void GameState::OnLeave() {
    const bool isScripted = bool(luaSteps_[LEAVE]);
    try {
        return Step(LEAVE);
    } catch (const std::exception& error) {
        base::log::Error(base::Format("状态机Leave异常, {0}", error));
    }
    // Without a script it was the native step itself that threw, and it isn't repeated. A script
    // may have called NativeOnLeave before failing, so that step must tolerate running twice.
    if (isScripted) base::LogErrors([&] { NativeOnLeave(); });
}

std::shared_ptr<GameState> GameStateManager::CurrentState() const {
    return std::dynamic_pointer_cast<GameState>(stateMachine_.CurrentState());
}

void GameStateManager::Change(std::shared_ptr<GameState> state) {
    auto current = CurrentState();
    auto name = [](const auto& state) { return state ? state->Name() : "null"; };
    // A refused change returns silently. A null state is asked for under the name "null".
    if (current && !current->LeadsTo(name(state))) return;
    base::log::Info(base::Format("GameState: {0} -> {1}", name(current), name(state)));
    // Set before the state machine runs, so that the leave step of the current state can already
    // read NextState.
    const std::string before = std::exchange(nextState_, name(state));
    // Queued even if the change then throws; Update skips the state if it is still the current
    // one.
    if (current) disposeStates_.push_back(current);
    try {
        stateMachine_.Change(std::move(state));
    } catch (...) {
        nextState_ = before;  // if a leave step called Change, the change that it is part of still leads to `before`
        throw;
    }
}

void GameStateManager::Update() {
    stateMachine_.Update();
    auto current = CurrentState();
    // Taking the list out first lets a Dispose that leads to another Change queue states without
    // disturbing this loop. After changes from A to B and back to A within one update, B is
    // disposed and A keeps its script.
    for (const auto& state : std::exchange(disposeStates_, {}))
        if (state != current) state->Dispose();
}

// Scripts know the steps under two names.
DESCRIBE(GameState, "Client.GameState") {
    type.constructor<std::string>();
    PROPERTIES(Name);
    for (const char* name : {"NativeOnEnter", "CSharpOnEnter"}) type.method(name, &GameState::NativeOnEnter);
    for (const char* name : {"NativeOnLeave", "CSharpOnLeave"}) type.method(name, &GameState::NativeOnLeave);
    for (const char* name : {"NativeOnTick", "CSharpOnTick"}) type.method(name, &GameState::NativeOnTick);
    for (const char* name : {"NativeOnUpdate", "CSharpOnUpdate"}) type.method(name, &GameState::NativeOnUpdate);
}

DESCRIBE(GameStateManager, "Client.GameStateManager") {
    MEMBERS(Tick, Update);
    PROPERTIES(Instance, CurrentState);
    // Change is overloaded, so the lambda picks the version that takes a state.
    type.method("Change",
                [](GameStateManager& self, std::shared_ptr<GameState> state) { self.Change(std::move(state)); });
}

}  // namespace Client
