#include "framework/state_machine.h"

#include "base/format.h"
#include "framework/thread_safe_logger.h"

namespace Framework {

void StateMachine::Change(std::shared_ptr<IState> state) {
    if (currentState_) LeaveCurrent();
    currentState_ = state;
    if (state) state->OnEnter();
}

void StateMachine::LeaveCurrent() {
    if (locked_) throw std::logic_error("不允许在状态机的OnLeave()方法中尝试进入其它状态");
    locked_ = true;
    try {
        currentState_->OnLeave();
    } catch (const std::exception& error) {
        locked_ = false;
        ThreadSafeLogger::Instance().LogError(base::Format("状态机Leave异常, {0}", error));
        throw;
    }
    locked_ = false;
}

// The copied pointer keeps the state alive until its function returns, even if that changes the state.
void StateMachine::Tick() {
    if (auto state = currentState_) state->OnTick();
}

void StateMachine::Update() {
    if (auto state = currentState_) state->OnUpdate();
}

}  // namespace Framework
