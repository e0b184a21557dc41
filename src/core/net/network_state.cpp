#include "core/net/network_state.h"

#include "base/format.h"
#include "base/log.h"
#include "core/net/handshake.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "core/net_data_manager.h"
#include "framework/timer.h"
#include "net/io/game_linker.h"

namespace Client {
namespace {

NetMessageManager& Manager() {
    return NetMessageManager::Instance();
}

void GiveUp(const char* reason) {
    base::log::Warning(std::string("The link to the server is given up: ") + reason);
    Manager().TryReconnect();
}

// Fires once for each start, and never once its state is gone.
class StateTimer {
public:
    explicit StateTimer(float seconds) : timer_(Framework::Timer::Create(seconds)) { timer_->AutoRelease = false; }
    void Start(std::weak_ptr<INetworkState> state, void (*action)()) {
        timer_->Callback = [state = std::move(state), action](const std::any&) {
            if (!state.expired()) action();
        };
        Restart();
    }
    void Restart() { timer_->Start(); }
    void Release() { timer_->Dispose(); }

private:
    std::shared_ptr<Framework::Timer> timer_;
};

class NetworkDisconnectedState final : public INetworkState {
    NetworkState State() const override { return NetworkState::Disconnected; }
    void OnEnter() override { Manager().RunDisconnectedCallbacks(); }
};

class NetworkConnectingState final : public INetworkState, public std::enable_shared_from_this<NetworkConnectingState> {
    static constexpr float CONNECTING_TIMEOUT = 10;

    NetworkState State() const override { return NetworkState::Connecting; }
    void OnEnter() override {
        Manager().LockUI();
        timeoutTimer_.Start(weak_from_this(), [] { GiveUp("nobody answers"); });
        const NetMessageData& data = NetDataManager::Instance().NetMessageData;
        Vortel::GameLinker::Instance().Open(data.HostName, data.HostPort);
    }
    void OnLeave() override {
        timeoutTimer_.Release();
        Manager().UnlockUI();
    }
    void OnConnected() override {
        Manager().Enter(NetworkState::Connected);
        Manager().GetProcessor<ClientAskMessage>()->Send();
    }
    void OnConnectFailed() override { Manager().TryReconnect(); }

    StateTimer timeoutTimer_{CONNECTING_TIMEOUT};
};

class NetworkConnectedState final : public INetworkState, public std::enable_shared_from_this<NetworkConnectedState> {
    static constexpr float MAXIMUM_MESSAGE_SEND_INTERVAL = 10;
    static constexpr float MAXIMUM_MESSAGE_RECEIVE_INTERVAL = 15;

    NetworkState State() const override { return NetworkState::Connected; }
    void OnEnter() override {
        sendTimer_.Start(weak_from_this(), [] { Manager().GetProcessor<KeepAliveMessage>()->Send(); });
        receiveTimer_.Start(weak_from_this(), [] { GiveUp("the server is silent"); });
    }
    void OnLeave() override {
        sendTimer_.Release();
        receiveTimer_.Release();
    }
    void OnDisconnected() override { Manager().TryReconnect(); }
    void OnReceive() override {
        sendTimer_.Restart();
        receiveTimer_.Restart();
    }

    StateTimer sendTimer_{MAXIMUM_MESSAGE_SEND_INTERVAL};  // both count from the last message received
    StateTimer receiveTimer_{MAXIMUM_MESSAGE_RECEIVE_INTERVAL};
};

class NetworkDisconnectingState final : public INetworkState {
    NetworkState State() const override { return NetworkState::Disconnecting; }
    void OnEnter() override {
        Manager().LockUI();
        Vortel::GameLinker::Instance().Close();
    }
    void OnLeave() override { Manager().UnlockUI(); }
    void OnDisconnected() override { Manager().Enter(NetworkState::Disconnected); }
};

std::shared_ptr<INetworkState> Make(NetworkState state) {
    switch (state) {
        case NetworkState::Connecting:
            return std::make_shared<NetworkConnectingState>();
        case NetworkState::Connected:
            return std::make_shared<NetworkConnectedState>();
        case NetworkState::Disconnecting:
            return std::make_shared<NetworkDisconnectingState>();
        case NetworkState::Disconnected:
            break;
    }
    return std::make_shared<NetworkDisconnectedState>();
}

}  // namespace

std::string_view Name(NetworkState state) {
    constexpr std::string_view NAMES[] = {"Connecting", "Connected", "Disconnecting", "Disconnected"};
    return NAMES[static_cast<int>(state)];
}

void INetworkState::Refuse(std::string_view event) const {
    throw std::logic_error(base::Format("The link can't be told '{0}' while it is {1}", event, Name(State())));
}

void NetworkStateMachine::Change(NetworkState state) {
    std::string_view current = currentState_ ? Name(currentState_->State()) : "null";
    base::log::Info(base::Format("NetworkState: {0} -> {1}", current, Name(state)));
    if (currentState_) {
        if (locked_) throw std::logic_error("不允许在状态机的OnLeave()方法中尝试进入其它状态");
        locked_ = true;
        try {
            currentState_->OnLeave();
        } catch (...) {
            locked_ = false;
            throw;
        }
        locked_ = false;
    }
    currentState_ = Make(state);
    std::shared_ptr<INetworkState>(currentState_)->OnEnter();
}

}  // namespace Client
