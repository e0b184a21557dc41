/*
 * Queues numbered requests and keeps at most one per queue on its way, with one queue for the
 * handshake and one for the rest. Send assigns the serial and queues the request. Receive lets
 * PairAnswer match an answer to the front of the queue, which also sends the next request, then
 * delivers the answer and completes the group that ends with it. After a lost link the caller runs
 * BeginHandshake, CompleteHandshake and SendAgain in this order, and the ordinary queue goes on
 * with its unanswered front.
 */
#include "core/net/requests.h"

#include "base/format.h"
#include "base/log.h"
#include "core/net/net_message_logger.h"
#include "net/io/game_linker.h"

namespace Client {
namespace {

using Vortel::IO::LuaProtocol;

constexpr int32_t HANDSHAKE_SERIAL = 1;

int32_t NumberOf(const Protocol& message) {
    return GetSerialNumber(message.GetSerial());
}

void SendNow(Protocol& message) {
    NetMessageLogger::LogMessage("Send", message);
    Vortel::GameLinker::Instance().Send(message);
}

}  // namespace

// Sending

void Requests::Send(base::Shared<Protocol> message, bool isHandshake) {
    message->SetSerial(AssignSerial(*message, isHandshake));
    if (!IsImportantMessage(*message)) {
        if (isHandshaked_ && link_->IsOnline()) SendNow(*message);
        return;
    }
    // Read now, because the next statement moves the message away.
    const bool locks = NeedLockUnlockUI(*message);
    (isHandshake ? handshake_ : requests_).waiting.push_back(std::move(message));
    if (groupSize_ != NO_GROUP) ++groupSize_;
    if (locks) link_->LockUI();  // scripts that hear of it may send, too
    SendNext();
}

int32_t Requests::AssignSerial(const Protocol& message, bool isHandshake) {
    if (isHandshake) return HANDSHAKE_SERIAL;
    // A script's 1 becomes the next number and its 0 stays 0, both with the Lua flag: after number
    // 7, a 1 turns into 8 | FLAG_LUA.
    if (&message.GetSchema() == &LuaProtocol::SCHEMA)
        return AddLuaMessageSerialFlag(IsImportantMessage(message) ? NextSerial() : 0);
    return link_->GetPairedMessageId(message.GetProtocolType()) ? NextSerial() : 0;
}

int32_t Requests::NextSerial() {
    // The number wraps within its 28 bits: 0x0FFFFFFF + 1 is masked to 0, which max raises to 1,
    // since 0 would mark the message as unimportant.
    return clientSerial_ = std::max(GetSerialNumber(clientSerial_ + 1), 1);
}

void Requests::SendNext() {
    Queue& queue = isHandshaked_ ? requests_ : handshake_;
    if (!link_->IsOnline() || queue.waiting.empty() || queue.isFirstSent) return;
    // The request stays at the front until it is answered, so that SendAgain can repeat it with
    // the same serial.
    queue.isFirstSent = true;
    SendNow(*queue.waiting.front());
}

void Requests::BeginGroup() {
    if (groupSize_ != NO_GROUP) throw std::logic_error("正处于消息组状态中");
    groupSize_ = 0;
}

void Requests::EndGroup(Action completed) {
    if (groupSize_ == NO_GROUP) throw std::logic_error("未处于消息组状态中");
    // Closes the group before the callback runs, so that the callback may begin another.
    const bool isAnswered = std::exchange(groupSize_, NO_GROUP) == 0;
    if (!isAnswered)
        groups_.push_back({clientSerial_, std::move(completed)});
    else if (completed)
        completed();
}

void Requests::Clear() {
    *this = Requests(*link_);
}

// Receiving

void Requests::Receive(const Protocol& message, const std::function<void(int32_t)>& deliver) {
    if (!IsImportantMessage(message)) return deliver(message.GetProtocolType());
    if (IsServerMessage(message)) {
        CheckServerSerial(message);
        return deliver(message.GetProtocolType());
    }
    // Must be read before PairAnswer clears isFirstSent. Handshake answers have the number 1, too,
    // and must not complete a group that ends with request 1.
    const int32_t completes = handshake_.isFirstSent ? 0 : NumberOf(message);
    const int32_t listenerId = PairAnswer(message);
    try {
        deliver(listenerId);
    } catch (...) {
        // The group ends even if the processor throws, or its callback would never run.
        CompleteGroup(completes);
        throw;
    }
    CompleteGroup(completes);
}

void Requests::CheckServerSerial(const Protocol& message) {
    const int32_t number = NumberOf(message);
    // A gap, such as 5 followed by 7, is only logged; Receive still delivers the message.
    const int32_t last = std::exchange(serverSerial_, number);
    if (last == 0 || number == last + 1) return;
    base::log::Error(base::Format("服务器重要消息序列号不连续: {0} -> {1}. {2}", last, number, message.ToString()));
}

// Returns the message type whose processor gets the answer. An error goes to the processor of the expected answer.
int32_t Requests::PairAnswer(const Protocol& answer) {
    Queue& queue = handshake_.isFirstSent ? handshake_ : requests_;
    // Compares whole serials, so the flags have to match as well as the number.
    if (queue.isFirstSent && queue.waiting.front()->GetSerial() == answer.GetSerial()) {
        base::Shared<Protocol> request = std::move(queue.waiting.front());
        queue.waiting.pop_front();
        queue.isFirstSent = false;
        lastAnswer_ = answer.GetSerial();
        if (NeedLockUnlockUI(*request)) link_->UnlockUI();
        SendNext();
        return IsLuaMessage(*request) ? answer.GetProtocolType()
                                      : *link_->GetPairedMessageId(request->GetProtocolType());
    }
    if (answer.GetSerial() == lastAnswer_) return answer.GetProtocolType();  // the last answer, sent again
    if (!queue.isFirstSent) throw std::runtime_error(base::Format("收到未成对儿消息: {0}", answer.ToString()));
    throw std::runtime_error(
        base::Format("消息对儿不匹配. 发送: {0}, 收到: {1}", queue.waiting.front()->ToString(), answer.ToString()));
}

void Requests::CompleteGroup(int32_t serial) {
    if (groups_.empty() || groups_.front().lastSerial != serial) return;
    // Taken out of the list first, because the callback may change groups_ itself.
    Action completed = std::move(groups_.front().completed);
    groups_.pop_front();
    if (completed) completed();
}

// The handshake

void Requests::BeginHandshake() {
    isHandshaked_ = false;
    // Unanswered handshake requests are dropped, so the locks they hold on the interface are
    // released here.
    for (const auto& request : std::exchange(handshake_, {}).waiting)
        if (NeedLockUnlockUI(*request)) link_->UnlockUI();
}

bool Requests::CompleteHandshake() {
    isHandshaked_ = true;
    return !std::exchange(wasOnline_, true);
}

int32_t Requests::PendingSerial() const {
    // With 5 answered and 6 and 7 waiting this is 6; once 7 is answered, too, it is 7.
    return requests_.waiting.empty() ? clientSerial_ : NumberOf(*requests_.waiting.front());
}

void Requests::SendAgain() {
    requests_.isFirstSent = false;
    SendNext();
}

}  // namespace Client
