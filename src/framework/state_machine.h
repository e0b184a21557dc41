// A state machine that changes its state on request.
#pragma once

#include "base/common.h"

namespace Framework {

class IState {
public:
    virtual ~IState() = default;
    virtual void OnEnter() = 0;
    virtual void OnLeave() = 0;
    virtual void OnTick() = 0;
    virtual void OnUpdate() = 0;
};

class StateMachine {
public:
    const std::shared_ptr<IState>& CurrentState() const { return currentState_; }

    // A state may call this from any of its functions but OnLeave, where it throws. If OnLeave throws, the current
    // state stays.
    void Change(std::shared_ptr<IState> state);
    void Tick();
    void Update();

private:
    void LeaveCurrent();

    std::shared_ptr<IState> currentState_;
    bool locked_ = false;  // true during OnLeave
};

}  // namespace Framework
