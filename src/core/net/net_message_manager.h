// Exchanges messages with the game server: keeps the link up, and passes what it receives to the scripts or to the
// client's own processors.
#pragma once

#include <typeindex>

#include "base/callback.h"
#include "core/net/net_message_processor.h"
#include "core/net/network_state.h"
#include "core/net/requests.h"
#include "framework/module.h"

namespace Client {

class NetMessageManager final : public Framework::IModule, public Requests::Link {
public:
    using IsObject = void;  // scripts use this object itself, not a copy
    using Action = base::Callback<void()>;
    using LuaListener = base::Callback<void(int32_t type, const std::vector<uint8_t>& body)>;

    static NetMessageManager& Instance();

    // The link. ConnectAsync throws unless it is disconnected, DisconnectAsync unless it is connected.
    void ConnectAsync();  // to the server in NetMessageData
    void DisconnectAsync(Action callback = nullptr);
    NetworkState State() const;

    // Messages. Before a script's message is sent, its serial must be 1 if an answer is expected, otherwise 0.
    void SendMessage(base::Shared<Protocol> protocol, bool handshakeMessage = false);
    // The callback runs when all requests that the function sends have been answered, or at once if there are none.
    void SendMessageGroup(const Action& sendFunc, Action completedCallback);
    void BeginMessageGroupState() { requests_.BeginGroup(); }
    void EndMessageGroupState(Action completedCallback) { requests_.EndGroup(std::move(completedCallback)); }
    LuaListener LuaMessageListener;  // gets every message that is for the scripts
    void OnReceiveMessage(const base::Shared<Protocol>& protocol);
    void ClearMessage();  // forgets all requests; their serial numbers begin again at 1

    template <class T>
    std::shared_ptr<T> GetProcessor() const {
        return std::static_pointer_cast<T>(processorDict_.at(typeid(T)));
    }

    void Init() override;
    void Fini() override;
    void Tick() override;

    // Changes of the link's state, for network_state.cpp and handshake.cpp.
    void Enter(NetworkState state) { network_.Change(state); }
    void OnceDisconnected(Action action) { disconnectedCallback_.push_back(std::move(action)); }
    void RunDisconnectedCallbacks();
    void TryReconnect();  // closes the link, and then connects again or tells the player why not

    Requests& GetRequests() { return requests_; }
    bool CompleteHandshake();  // true for the first one since ClearMessage
    bool IsOnline() const override;
    void LockUI() override;  // the first lock opens the wait mask, and the last unlock closes it
    void UnlockUI() override;
    std::optional<int32_t> GetPairedMessageId(int32_t sentMessageId) const override;

private:
    void FetchEvent();
    bool IsStuck();
    void DoConnect();

    void Deliver(int32_t listenerId, const Protocol& protocol);

    void InitProcessor();
    void FiniProcessor();
    void RegisterProcessor(const std::shared_ptr<NetMessageProcessor>& processor);

    NetworkStateMachine network_;
    std::vector<Action> disconnectedCallback_;
    bool firstConnection_ = true;  // no link has come up yet
    int connectionTimes_ = 0;      // attempts since ConnectAsync or the last handshake
    // The pending request and the last message of the server, when it last sent what can't be read.
    std::optional<std::pair<int32_t, int32_t>> unreadableAt_;
    int lockerRef_ = 0;

    Requests requests_{*this};
    std::unordered_map<std::type_index, std::shared_ptr<NetMessageProcessor>> processorDict_;
    std::unordered_map<int32_t, std::shared_ptr<NetMessageProcessor>> messageListenerDict_;  // by received type
    std::unordered_map<int32_t, int32_t> messagePairDict_;                                   // sent to received type
};

}  // namespace Client
