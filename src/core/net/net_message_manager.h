// The client's conversation with the game server: keeps the link up, numbers and queues what is sent, and hands what
// comes to the scripts or to the client's own processors.
#pragma once

#include <deque>
#include <typeindex>

#include "base/callback.h"
#include "core/net/net_message_processor.h"
#include "core/net/network_state.h"
#include "framework/module.h"

namespace Client {

// Messages are numbered by their serial. A request with a number waits in a queue, is sent when the one before it has
// been answered, and survives a lost link; whatever has the number 0 is sent at once or not at all.
class NetMessageManager final : public Framework::IModule {
public:
    using IsObject = void;  // client and scripts use the same one
    using Action = base::Callback<void()>;
    using LuaListener = base::Callback<void(int32_t type, const std::vector<uint8_t>& body)>;

    static NetMessageManager& Instance();

    // The link. Each is an error in the wrong state.
    void ConnectAsync();  // to the server in NetMessageData
    void DisconnectAsync(Action callback = nullptr);
    NetworkState State() const;

    // Messages. A message of the scripts says by its serial, 1 or 0, whether it is to have a number.
    void SendMessage(base::Shared<Protocol> protocol, bool handshakeMessage = false);
    // The callback runs when all that the function sends has been answered.
    void SendMessageGroup(const Action& sendFunc, Action completedCallback);
    void BeginMessageGroupState();
    void EndMessageGroupState(Action completedCallback);
    LuaListener LuaMessageListener;  // gets every message that is for the scripts
    void OnReceiveMessage(const base::Shared<Protocol>& protocol);
    void ClearMessage();  // forgets all requests and starts the numbers afresh

    template <class T>
    std::shared_ptr<T> GetProcessor() const {
        return std::static_pointer_cast<T>(processorDict_.at(typeid(T)));
    }

    void Init() override;
    void Fini() override;
    void Tick() override { FetchEvent(); }

    // For the states of the link.
    void Enter(NetworkState state) { network_.Change(state); }
    void OnceDisconnected(Action action) { disconnectedCallback_.push_back(std::move(action)); }
    void RunDisconnectedCallbacks();
    void TryReconnect();  // drops the link or the attempt, and tries again unless that is hopeless
    void LockUI();        // the wait mask shows while there are more locks than unlocks
    void UnlockUI();

    // For the handshake.
    void BeginHandshake();
    bool CompleteHandshake();             // true for the first one since the numbers started afresh
    int32_t PendingClientSerial() const;  // the number of the oldest unanswered request, or the last one given out
    int32_t CurrentServerSerial() const { return currentServerMessageSerial_; }
    bool HasRequests() const { return !messageQueue_.waiting.empty(); }
    void SendRequestAgain();

private:
    struct RequestQueue {
        std::deque<base::Shared<Protocol>> waiting;
        bool isFirstSent = false;
    };
    struct Group {
        int32_t lastSerial;
        Action completed;
    };

    void FetchEvent();
    void DoConnect();

    int32_t AssignSerial(const Protocol& protocol, bool handshakeMessage);
    int32_t AssignUniqueClientMessageSerial();
    bool IsOnline() const;
    void TrySendNext();
    void SendNow(Protocol& protocol);

    void CheckServerSerial(const Protocol& protocol);
    int32_t PairReply(const Protocol& protocol);
    void Deliver(int32_t listenerId, const Protocol& protocol);
    void CompleteGroup(int32_t serial);

    void InitProcessor();
    void FiniProcessor();
    void RegisterProcessor(const std::shared_ptr<NetMessageProcessor>& processor);

    NetworkStateMachine network_;
    std::vector<Action> disconnectedCallback_;
    bool firstConnection_ = true;  // no link has come up yet
    int connectionTimes_ = 0;      // attempts since the last handshake
    int lockerRef_ = 0;

    RequestQueue handshakeMessageQueue_, messageQueue_;
    bool handshaked_ = false;
    bool wasOnline_ = false;  // since the numbers started afresh
    int32_t currentClientMessageSerial_ = 0;
    int32_t currentServerMessageSerial_ = 0;
    int32_t prevClientMessageSerial_ = 0;  // the whole serial of the last reply

    static constexpr int NO_GROUP = -1;
    int messageGroupCounter_ = NO_GROUP;  // requests in the open group
    std::deque<Group> messageGroupQueue_;

    std::unordered_map<std::type_index, std::shared_ptr<NetMessageProcessor>> processorDict_;
    std::unordered_map<int32_t, std::shared_ptr<NetMessageProcessor>> messageListenerDict_;  // by received type
    std::unordered_map<int32_t, int32_t> messagePairDict_;                                   // sent to received type
};

}  // namespace Client
