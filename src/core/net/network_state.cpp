#include "core/net/network_state.h"

#include "base/format.h"
#include "base/log.h"
#include "core/net/handshake.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "core/net_data_manager.h"
#include "engine/time.h"
#include "net/io/game_linker.h"

namespace Client {
namespace {

using engine::Time::RealNow;

NetMessageManager& Manager() {
    return NetMessageManager::Instance();
}

void GiveUp(const char* reason) {
    base::log::Warning(std::string("The link to the server is given up: ") + reason);
    Manager().TryReconnect();
}

class NetworkDisconnectedState final : public INetworkState {
    NetworkState State() const override { return NetworkState::Disconnected; }
    void OnEnter() override { Manager().RunDisconnectedCallbacks(); }
};

class NetworkConnectingState final : public INetworkState {
    static constexpr double CONNECTING_TIMEOUT = 10;

    NetworkState State() const override { return NetworkState::Connecting; }
    void OnEnter() override {
        Manager().LockUI();
        const NetMessageData& data = NetDataManager::Instance().NetMessageData;
        Vortel::GameLinker::Instance().Open(data.HostName, data.HostPort);
    }
    void OnLeave() override { Manager().UnlockUI(); }
    void OnConnected() override {
        Manager().Enter(NetworkState::Connected);
        Manager().GetProcessor<ClientAskMessage>()->Send();
    }
    void OnConnectFailed() override { Manager().TryReconnect(); }
    void OnTick() override {
        if (RealNow() - start_ >= CONNECTING_TIMEOUT) GiveUp("nobody answers");
    }

    const double start_ = RealNow();
};

class NetworkConnectedState final : public INetworkState {
    static constexpr double MAXIMUM_MESSAGE_SEND_INTERVAL = 10;
    static constexpr double MAXIMUM_MESSAGE_RECEIVE_INTERVAL = 15;

    NetworkState State() const override { return NetworkState::Connected; }
    void OnDisconnected() override { Manager().TryReconnect(); }
    void OnReceive() override {
        lastReceived_ = RealNow();
        asked_.reset();
    }
    // However long the server has been silent, the link is given up only if a KeepAlive stays unanswered, too: the
    // server may have had nothing to send, or the client may have been in the background.
    void OnTick() override {
        if (asked_ && RealNow() - *asked_ >= MAXIMUM_MESSAGE_RECEIVE_INTERVAL - MAXIMUM_MESSAGE_SEND_INTERVAL)
            return GiveUp("the server is silent");
        if (asked_ || RealNow() - lastReceived_ < MAXIMUM_MESSAGE_SEND_INTERVAL) return;
        asked_ = RealNow();
        Manager().GetProcessor<KeepAliveMessage>()->Send();
    }

    double lastReceived_ = RealNow();
    std::optional<double> asked_;  // when the KeepAlive was sent that is still unanswered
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
