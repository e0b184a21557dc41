#include "core/net/net_message_manager.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "core/net/net_message_logger.h"
#include "core/purchases.h"
#include "core/xui_logic.h"
#include "engine/engine.h"
#include "net/io/game_linker.h"

namespace Client {

constexpr int MAXIMUM_CONNECTION_TIMES = 5;

using Vortel::GameLinker;
using Vortel::IO::LuaProtocol;

DESCRIBE(NetworkState, "Client.NetMessageManager.NetworkState") {
    VALUES(Connecting, Connected, Disconnecting, Disconnected);
}

DESCRIBE(NetMessageManager, "Client.NetMessageManager") {
    MEMBERS(ConnectAsync, LuaMessageListener);
    PROPERTIES(Instance, State);
    type.method("DisconnectAsync", &NetMessageManager::DisconnectAsync, NetMessageManager::Action());
}

NetMessageManager& NetMessageManager::Instance() {
    return engine::Current().Service<NetMessageManager>();
}

void NetMessageManager::Init() {
    InitProcessor();
    Vortel::Common::Logger::Init(std::make_shared<NetMessageLogger>());
    network_.Reset();
    Enter(NetworkState::Disconnected);
}

void NetMessageManager::Fini() {
    PurchaseManagerAgent::Instance().Fini();
    ClearMessage();
    network_.Reset();
    GameLinker::Instance().Close();
    disconnectedCallback_.clear();
    firstConnection_ = true;
    connectionTimes_ = 0;
    FiniProcessor();
}

// The link.

NetworkState NetMessageManager::State() const {
    return network_.CurrentState() ? network_.CurrentState()->State() : NetworkState::Disconnected;
}

void NetMessageManager::ConnectAsync() {
    if (State() != NetworkState::Disconnected) throw std::logic_error("当前连接尚未关闭");
    connectionTimes_ = 0;
    DoConnect();
}

void NetMessageManager::DisconnectAsync(Action callback) {
    if (State() != NetworkState::Connected) throw std::logic_error("当前连接尚未开启");
    OnceDisconnected([this] { ClearMessage(); });
    if (callback) OnceDisconnected(std::move(callback));
    Enter(NetworkState::Disconnecting);
    connectionTimes_ = 0;
}

void NetMessageManager::DoConnect() {
    ++connectionTimes_;
    Enter(NetworkState::Connecting);
}

void NetMessageManager::TryReconnect() {
    if (firstConnection_)
        OnceDisconnected(&XUILogic::OpenAlertConnectFailed);
    else if (connectionTimes_ > MAXIMUM_CONNECTION_TIMES)
        OnceDisconnected(&XUILogic::OpenAlertReconnectTimeout);
    else
        OnceDisconnected([this] { DoConnect(); });
    Enter(NetworkState::Disconnecting);
}

void NetMessageManager::RunDisconnectedCallbacks() {
    base::CallEach(std::exchange(disconnectedCallback_, {}));
}

// Handles received messages before it checks for timeouts. Otherwise, after a while in the background, the link would
// be given up although the server has answered.
void NetMessageManager::Tick() {
    FetchEvent();
    network_.OnTick();
}

// An error in handling one event doesn't keep the next one from being handled.
void NetMessageManager::FetchEvent() {
    using Type = GameLinker::Event::Type;
    bool hasReceived = false;  // so that OnReceive is called only once for all messages of a tick
    while (auto event = GameLinker::Instance().FetchEvents()) {
        if (State() == NetworkState::Disconnected) continue;
        base::LogErrors([&] {
            switch (event->type) {
                case Type::Connected:
                    firstConnection_ = false;
                    network_.OnConnected();
                    break;
                case Type::Close:
                    if (!event->reason.empty()) base::log::Warning("The link to the server is lost: " + event->reason);
                    if (event->closeCode == Vortel::CloseCode::CLOSE_ONERROR && IsStuck()) {
                        OnceDisconnected(&XUILogic::OpenAlertReconnectFailed);
                        Enter(NetworkState::Disconnecting);
                    } else {
                        network_.OnDisconnected();
                    }
                    break;
                case Type::Protocol:
                    if (!std::exchange(hasReceived, true)) network_.OnReceive();
                    OnReceiveMessage(event->protocol);
                    break;
                case Type::RecvData:
                    break;
                case Type::ConnectFailed:
                    base::log::Warning("The server can't be reached: " + event->reason);
                    network_.OnConnectFailed();
                    break;
            }
        });
    }
}

// After each new connection, the server repeats the message that can't be read. Only a new session goes on behind it.
bool NetMessageManager::IsStuck() {
    const std::pair place(requests_.PendingSerial(), requests_.ServerSerial());
    return std::exchange(unreadableAt_, place) == place;
}

void NetMessageManager::LockUI() {
    if (++lockerRef_ == 1) XUILogic::OpenWaitMask();
}

void NetMessageManager::UnlockUI() {
    if (--lockerRef_ == 0) XUILogic::CloseWaitMask();
}

// After the link breaks, State() stays Connected until the Close event is handled, so the link itself is checked, too.
bool NetMessageManager::IsOnline() const {
    return State() == NetworkState::Connected && GameLinker::Instance().Status() == GameLinker::LinkState::Connected;
}

// Messages

void NetMessageManager::SendMessage(base::Shared<Protocol> protocol, bool handshakeMessage) {
    requests_.Send(std::move(protocol), handshakeMessage);
}

void NetMessageManager::SendMessageGroup(const Action& sendFunc, Action completedCallback) {
    requests_.BeginGroup();
    try {
        sendFunc();
    } catch (...) {
        requests_.DropGroup();
        throw;
    }
    requests_.EndGroup(std::move(completedCallback));
}

void NetMessageManager::ClearMessage() {
    requests_.Clear();
    unreadableAt_.reset();
    lockerRef_ = 0;
}

void NetMessageManager::OnReceiveMessage(const base::Shared<Protocol>& protocol) {
    NetMessageLogger::LogMessage("Receive", *protocol);
    requests_.Receive(*protocol, [&](int32_t listenerId) { Deliver(listenerId, *protocol); });
}

void NetMessageManager::Deliver(int32_t listenerId, const Protocol& protocol) {
    if (IsLuaMessage(protocol)) {
        LuaListener listener = LuaMessageListener;  // a copy, as the listener may register another one
        static const std::vector<uint8_t> EMPTY;
        const auto& body = static_cast<const LuaProtocol&>(protocol).data;
        if (listener) listener(protocol.GetProtocolType(), body ? *body : EMPTY);
        return;
    }
    auto found = messageListenerDict_.find(listenerId);
    if (found == messageListenerDict_.end())
        return base::log::Error(base::Format("收到无法处理的消息: {0}", protocol.ToString()));
    auto processor = found->second;  // a copy, as the processor may end this module
    processor->Receive(protocol);
}

bool NetMessageManager::CompleteHandshake() {
    connectionTimes_ = 0;
    return requests_.CompleteHandshake();
}

// Processors

std::optional<int32_t> NetMessageManager::GetPairedMessageId(int32_t sentMessageId) const {
    auto found = messagePairDict_.find(sentMessageId);
    return found == messagePairDict_.end() ? std::nullopt : std::optional(found->second);
}

void NetMessageManager::InitProcessor() {
    FiniProcessor();
    for (const auto& processor : ProcessorList::Processors()) {
        RegisterProcessor(processor);
        const NetMessageProcessor& made = *processor;
        processorDict_[typeid(made)] = processor;
    }
}

void NetMessageManager::FiniProcessor() {
    LuaMessageListener = nullptr;
    processorDict_.clear();
    messageListenerDict_.clear();
    messagePairDict_.clear();
}

void NetMessageManager::RegisterProcessor(const std::shared_ptr<NetMessageProcessor>& processor) {
    constexpr int32_t NONE = NetProcessorParamAttribute::EMPTY_MESSAGE_ID;
    int32_t sent = processor->SentMessageId(), received = processor->ReceivedMessageId();
    if (sent != NONE && received != NONE && !messagePairDict_.emplace(sent, received).second)
        throw std::logic_error("Message pair is repeated: " + std::to_string(sent));
    if (received != NONE && !messageListenerDict_.emplace(received, processor).second)
        throw std::logic_error("Message listener is repeated: " + std::to_string(received));
}

}  // namespace Client
