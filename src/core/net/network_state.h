// The states of the link to the server, and how each reacts to events of the link.
#pragma once

#include "base/common.h"

namespace Client {

enum class NetworkState { Connecting, Connected, Disconnecting, Disconnected };
std::string_view Name(NetworkState state);

// An event that a state doesn't expect throws and changes nothing.
class INetworkState {
public:
    virtual ~INetworkState() = default;
    virtual NetworkState State() const = 0;
    virtual void OnEnter() {}
    virtual void OnLeave() {}
    virtual void OnConnected() { Refuse("connected"); }
    virtual void OnConnectFailed() { Refuse("connect failed"); }
    virtual void OnDisconnected() { Refuse("disconnected"); }
    virtual void OnReceive() { Refuse("message received"); }
    virtual void OnTick() {}  // called after all received events have been handled

private:
    [[noreturn]] void Refuse(std::string_view event) const;
};

class NetworkStateMachine {
public:
    const std::shared_ptr<INetworkState>& CurrentState() const { return currentState_; }

    // A state may call this from anywhere but its OnLeave.
    void Change(NetworkState state);
    // Drops the current state without calling its OnLeave.
    void Reset() { currentState_ = nullptr; }

    void OnConnected() { Tell(&INetworkState::OnConnected); }
    void OnConnectFailed() { Tell(&INetworkState::OnConnectFailed); }
    void OnDisconnected() { Tell(&INetworkState::OnDisconnected); }
    void OnReceive() { Tell(&INetworkState::OnReceive); }
    void OnTick() { Tell(&INetworkState::OnTick); }

private:
    void Tell(void (INetworkState::*event)()) {
        if (auto state = currentState_) (*state.*event)();
    }

    std::shared_ptr<INetworkState> currentState_;
    bool locked_ = false;  // true while OnLeave runs
};

}  // namespace Client
