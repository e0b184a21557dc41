// The client's top-level states: starting, logging in, showing the world, playing a battle.
#pragma once

#include "engine/engine.h"
#include "framework/state_machine.h"
#include "lua/lua_script.h"

namespace Client {

// The script "Game/State/" + name + ".lua" may replace each of the four steps by a function OnEnter, OnLeave, OnTick or
// OnUpdate, which gets the state and can call the step that it replaces. Some states have no C++ code of their own.
class GameState : public Framework::IState, public std::enable_shared_from_this<GameState> {
public:
    explicit GameState(std::string name);  // derived classes pass their own name
    const std::string& Name() const { return name_; }
    void Dispose();  // releases the script; the state's own steps remain

    void OnEnter() final { Step(ENTER); }
    void OnLeave() final;  // logs errors instead of throwing them
    void OnTick() final { Step(TICK); }
    void OnUpdate() final { Step(UPDATE); }

    virtual void NativeOnEnter() {}
    virtual void NativeOnLeave() {}
    virtual void NativeOnTick() {}
    virtual void NativeOnUpdate() {}
    virtual bool LeadsTo(std::string_view state) const { return (void)state, true; }

private:
    enum StepKind { ENTER, LEAVE, TICK, UPDATE, STEPS };
    void Step(StepKind step);

    std::string name_;
    std::unique_ptr<LuaScript> script_;
    std::array<LuaFunction, STEPS> luaSteps_;
};

class GameStateManager {
public:
    using IsObject = void;
    static GameStateManager& Instance() { return engine::Current().Service<GameStateManager>(); }

    void Change(std::shared_ptr<GameState> state);  // must not be called in a state's leave step
    void Change(const std::string& name) { Change(std::make_shared<GameState>(name)); }
    std::shared_ptr<GameState> CurrentState() const;
    const std::string& NextState() const { return nextState_; }  // for the leave step of the current state

    void Tick() { stateMachine_.Tick(); }
    void Update();  // also releases the scripts of the states that were left

private:
    Framework::StateMachine stateMachine_;
    std::string nextState_;
    std::vector<std::shared_ptr<GameState>> disposeStates_;
};

}  // namespace Client
