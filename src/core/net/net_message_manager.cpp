#include "core/net/net_message_manager.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "core/net/net_message_logger.h"
#include "core/net_data_manager.h"
#include "engine/engine.h"
#include "framework/xui_logic.h"
#include "net/io/game_linker.h"

namespace Client {
namespace {

using Vortel::GameLinker;
using Vortel::IO::LuaProtocol;

constexpr int MAXIMUM_CONNECTION_TIMES = 5;
constexpr int32_t SERIAL_NUMBER = 0x0FFFFFFF;
constexpr int32_t HANDSHAKE_SERIAL = 1;
constexpr int32_t FIRST_QUIET_TYPE = 10'000'000;  // from here on, the player isn't kept waiting

int32_t GetSerialNumber(int32_t serial) {
    return serial & SERIAL_NUMBER;
}

bool IsImportantMessage(const Protocol& protocol) {
    return GetSerialNumber(protocol.GetSerial()) != 0;
}

bool IsServerMessage(const Protocol& protocol) {
    return protocol.GetSerial() & Protocol::FLAG_SYNC;
}

bool IsLuaMessage(const Protocol& protocol) {
    return protocol.GetSerial() & Protocol::FLAG_LUA;
}

bool NeedLockUnlockUI(const Protocol& protocol) {
    return protocol.GetProtocolType() < FIRST_QUIET_TYPE;
}

void LogMessage(std::string_view direction, const Protocol& protocol) {
    if (!NetDataManager::Instance().RuntimeEnvironmentData.NetMessageLog) return;
    base::log::Info(base::Format("{0} Message: {1}, size={2}.", direction, protocol.ToString(), protocol.size));
}

}  // namespace

DESCRIBE(NetworkState, "Client.NetMessageManager.NetworkState") {
    type.value("Connecting", NetworkState::Connecting).value("Connected", NetworkState::Connected);
    type.value("Disconnecting", NetworkState::Disconnecting).value("Disconnected", NetworkState::Disconnected);
}

DESCRIBE(NetMessageManager, "Client.NetMessageManager") {
    type.staticProperty("Instance", &NetMessageManager::Instance);
    type.method("ConnectAsync", &NetMessageManager::ConnectAsync);
    type.method("DisconnectAsync", &NetMessageManager::DisconnectAsync, NetMessageManager::Action());
    type.property("State", &NetMessageManager::State);
    type.field("LuaMessageListener", &NetMessageManager::LuaMessageListener);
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
    for (const Action& action : std::exchange(disconnectedCallback_, {})) action();
}

void NetMessageManager::FetchEvent() {
    using Type = GameLinker::Event::Type;
    bool hasReceived = false;  // the state needs to know once for all that came since the last tick
    while (auto event = GameLinker::Instance().FetchEvents()) {
        if (State() == NetworkState::Disconnected) continue;
        switch (event->type) {
            case Type::Connected:
                firstConnection_ = false;
                network_.OnConnected();
                break;
            case Type::Close:
                network_.OnDisconnected();
                break;
            case Type::Protocol:
                if (!std::exchange(hasReceived, true)) network_.OnReceive();
                OnReceiveMessage(event->protocol);
                break;
            case Type::RecvData:
                break;
            case Type::ConnectFailed:
                network_.OnConnectFailed();
                break;
        }
    }
}

void NetMessageManager::LockUI() {
    if (++lockerRef_ == 1) XUILogic::OpenWaitMask();
}

void NetMessageManager::UnlockUI() {
    if (--lockerRef_ == 0) XUILogic::CloseWaitMask();
}

// Sending.

void NetMessageManager::SendMessage(base::Shared<Protocol> protocol, bool handshakeMessage) {
    protocol->SetSerial(AssignSerial(*protocol, handshakeMessage));
    if (!IsImportantMessage(*protocol)) {
        if (IsOnline()) SendNow(*protocol);
        return;
    }
    if (NeedLockUnlockUI(*protocol)) LockUI();
    (handshakeMessage ? handshakeMessageQueue_ : messageQueue_).waiting.push_back(std::move(protocol));
    if (messageGroupCounter_ != NO_GROUP) ++messageGroupCounter_;
    TrySendNext();
}

int32_t NetMessageManager::AssignSerial(const Protocol& protocol, bool handshakeMessage) {
    if (handshakeMessage) return HANDSHAKE_SERIAL;
    if (&protocol.GetSchema() == &LuaProtocol::SCHEMA)
        return Protocol::FLAG_LUA | (IsImportantMessage(protocol) ? AssignUniqueClientMessageSerial() : 0);
    return messagePairDict_.contains(protocol.GetProtocolType()) ? AssignUniqueClientMessageSerial() : 0;
}

int32_t NetMessageManager::AssignUniqueClientMessageSerial() {
    currentClientMessageSerial_ = currentClientMessageSerial_ == SERIAL_NUMBER ? 1 : currentClientMessageSerial_ + 1;
    return currentClientMessageSerial_;
}

// The link may be up before this layer has taken notice.
bool NetMessageManager::IsOnline() const {
    return State() == NetworkState::Connected && GameLinker::Instance().Status() == GameLinker::LinkState::Connected;
}

void NetMessageManager::TrySendNext() {
    RequestQueue& queue = handshaked_ ? messageQueue_ : handshakeMessageQueue_;
    if (!IsOnline() || queue.waiting.empty() || queue.isFirstSent) return;
    queue.isFirstSent = true;
    SendNow(*queue.waiting.front());
}

void NetMessageManager::SendNow(Protocol& protocol) {
    LogMessage("Send", protocol);
    GameLinker::Instance().Send(protocol);
}

void NetMessageManager::SendMessageGroup(const Action& sendFunc, Action completedCallback) {
    BeginMessageGroupState();
    try {
        sendFunc();
    } catch (...) {
        messageGroupCounter_ = NO_GROUP;
        throw;
    }
    EndMessageGroupState(std::move(completedCallback));
}

void NetMessageManager::BeginMessageGroupState() {
    if (messageGroupCounter_ != NO_GROUP) throw std::logic_error("正处于消息组状态中");
    messageGroupCounter_ = 0;
}

void NetMessageManager::EndMessageGroupState(Action completedCallback) {
    if (messageGroupCounter_ == NO_GROUP) throw std::logic_error("未处于消息组状态中");
    bool isAnswered = std::exchange(messageGroupCounter_, NO_GROUP) == 0;
    if (!isAnswered)
        messageGroupQueue_.push_back({currentClientMessageSerial_, std::move(completedCallback)});
    else if (completedCallback)
        completedCallback();
}

void NetMessageManager::ClearMessage() {
    handshakeMessageQueue_ = messageQueue_ = {};
    messageGroupQueue_.clear();
    currentClientMessageSerial_ = currentServerMessageSerial_ = prevClientMessageSerial_ = 0;
    handshaked_ = wasOnline_ = false;
    messageGroupCounter_ = NO_GROUP;
    lockerRef_ = 0;
}

// Receiving.

void NetMessageManager::OnReceiveMessage(const base::Shared<Protocol>& protocol) {
    LogMessage("Receive", *protocol);
    if (!IsImportantMessage(*protocol)) return Deliver(protocol->GetProtocolType(), *protocol);
    if (IsServerMessage(*protocol)) {
        CheckServerSerial(*protocol);
        return Deliver(protocol->GetProtocolType(), *protocol);
    }
    bool isHandshake = handshakeMessageQueue_.isFirstSent;
    int32_t listenerId = PairReply(*protocol);
    int32_t completes = isHandshake ? 0 : GetSerialNumber(protocol->GetSerial());
    try {
        Deliver(listenerId, *protocol);
    } catch (...) {
        CompleteGroup(completes);
        throw;
    }
    CompleteGroup(completes);
}

void NetMessageManager::CheckServerSerial(const Protocol& protocol) {
    int32_t number = GetSerialNumber(protocol.GetSerial());
    int32_t last = std::exchange(currentServerMessageSerial_, number);
    if (last == 0 || number == last + 1) return;
    base::log::Error(base::Format("服务器重要消息序列号不连续: {0} -> {1}. {2}", last, number, protocol.ToString()));
}

// Returns whose processor gets the reply: an error comes in place of the reply that the request's processor expects.
int32_t NetMessageManager::PairReply(const Protocol& reply) {
    RequestQueue& queue = handshakeMessageQueue_.isFirstSent ? handshakeMessageQueue_ : messageQueue_;
    if (queue.isFirstSent && queue.waiting.front()->GetSerial() == reply.GetSerial()) {
        base::Shared<Protocol> request = std::move(queue.waiting.front());
        queue.waiting.pop_front();
        queue.isFirstSent = false;
        prevClientMessageSerial_ = reply.GetSerial();
        if (NeedLockUnlockUI(*request)) UnlockUI();
        TrySendNext();
        return IsLuaMessage(*request) ? reply.GetProtocolType() : messagePairDict_.at(request->GetProtocolType());
    }
    if (reply.GetSerial() == prevClientMessageSerial_) return reply.GetProtocolType();  // the last one once more
    if (!queue.isFirstSent) throw std::runtime_error(base::Format("收到未成对儿消息: {0}", reply.ToString()));
    throw std::runtime_error(
        base::Format("消息对儿不匹配. 发送: {0}, 收到: {1}", queue.waiting.front()->ToString(), reply.ToString()));
}

void NetMessageManager::Deliver(int32_t listenerId, const Protocol& protocol) {
    if (IsLuaMessage(protocol)) {
        LuaListener listener = LuaMessageListener;  // it may register another one
        static const std::vector<uint8_t> EMPTY;
        const auto& body = static_cast<const LuaProtocol&>(protocol).data;
        if (listener) listener(protocol.GetProtocolType(), body ? *body : EMPTY);
        return;
    }
    auto found = messageListenerDict_.find(listenerId);
    if (found == messageListenerDict_.end())
        return base::log::Error(base::Format("收到无法处理的消息: {0}", protocol.ToString()));
    auto processor = found->second;  // what it does may end this module
    processor->Receive(protocol);
}

void NetMessageManager::CompleteGroup(int32_t serial) {
    if (messageGroupQueue_.empty() || messageGroupQueue_.front().lastSerial != serial) return;
    Action completed = std::move(messageGroupQueue_.front().completed);
    messageGroupQueue_.pop_front();
    if (completed) completed();
}

// The handshake.

void NetMessageManager::BeginHandshake() {
    handshaked_ = false;
    for (const auto& request : std::exchange(handshakeMessageQueue_, {}).waiting)
        if (NeedLockUnlockUI(*request)) UnlockUI();
}

bool NetMessageManager::CompleteHandshake() {
    handshaked_ = true;
    connectionTimes_ = 0;
    return !std::exchange(wasOnline_, true);
}

int32_t NetMessageManager::PendingClientSerial() const {
    if (messageQueue_.waiting.empty()) return currentClientMessageSerial_;
    return GetSerialNumber(messageQueue_.waiting.front()->GetSerial());
}

void NetMessageManager::SendRequestAgain() {
    messageQueue_.isFirstSent = false;
    TrySendNext();
}

// Processors.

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
