// Leaves one state and enters another on request.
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

    // Any state may ask for the next one from its other functions, but not from OnLeave: that fails. When OnLeave
    // fails, the machine stays where it is.
    void Change(std::shared_ptr<IState> state);
    void Tick();
    void Update();

private:
    void LeaveCurrent();

    std::shared_ptr<IState> currentState_;
    bool locked_ = false;  // while a state is being left
};

}  // namespace Framework
