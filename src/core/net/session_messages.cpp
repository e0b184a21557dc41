/*
 * Connects single message types with the parts of the client that use them. Each constructor tells
 * the base class which type is sent and which is received; Send fills a request and passes it to
 * DoSend, and OnReceive casts the message to its real type and hands the content on.
 */
#include "core/net/session_messages.h"

#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "core/xui_logic.h"
#include "net/messages/FactionViewMap.h"
#include "net/messages/FactionViewMap_Re.h"
#include "net/messages/KeepAlive.h"
#include "net/messages/KickOut.h"
#include "net/messages/ServerTickSync.h"
#include "net/messages/ServerTickSync_Re.h"
#include "utils/date_time_util.h"

namespace Client {

using namespace Vortel::Realm;

// The same type travels in both directions, but it isn't declared as a pair here:
// KeepAliveMessageRe registers the receiving side.
KeepAliveMessage::KeepAliveMessage() : NetMessageProcessor({.SentMessageId = KeepAlive::PROTOCOL_TYPE}) {}

void KeepAliveMessage::Send() {
    DoSend(base::MakeShared<KeepAlive>());
}

KeepAliveMessageRe::KeepAliveMessageRe() : NetMessageProcessor({.ReceivedMessageId = KeepAlive::PROTOCOL_TYPE}) {}

TimeSyncMessage::TimeSyncMessage()
    : NetMessageProcessor({ServerTickSync::PROTOCOL_TYPE, ServerTickSync_Re::PROTOCOL_TYPE}) {}

void TimeSyncMessage::Send() {
    DoSend(base::MakeShared<ServerTickSync>());
}

void TimeSyncMessage::OnReceive(const Protocol& protocol) {
    // The cast relies on the received type given to the constructor; a change there needs the same
    // change here.
    const auto& time = static_cast<const ServerTickSync_Re&>(protocol);
    DateTimeUtil::Sync(time.servertick, time.timezone, time.timescale);
}

KickoutMessage::KickoutMessage() : NetMessageProcessor({.ReceivedMessageId = KickOut::PROTOCOL_TYPE}) {}

void KickoutMessage::OnReceive(const Protocol& protocol) {
    constexpr int32_t LOGIN_ON_OTHER_DEVICE = 2;
    bool elsewhere = static_cast<const KickOut&>(protocol).reason == LOGIN_ON_OTHER_DEVICE;
    // Reason 2 opens the alert about a login by others, any other reason the one about a failed
    // reconnect.
    NetMessageManager::Instance().DisconnectAsync(elsewhere ? &XUILogic::OpenAlertLoginByOthers
                                                            : &XUILogic::OpenAlertReconnectFailed);
}

FactionViewMapMessage::FactionViewMapMessage()
    : NetMessageProcessor({FactionViewMap::PROTOCOL_TYPE, FactionViewMap_Re::PROTOCOL_TYPE}) {}

void FactionViewMapMessage::Send(int32_t bigVersion, int32_t smallVersion) {
    auto request = base::MakeShared<FactionViewMap>();
    request->bigVersion = bigVersion;
    request->smallVersion = smallVersion;
    DoSend(request);
}

void FactionViewMapMessage::OnReceive(const Protocol& protocol) {
    // The map data is null before NetDataManager::Init and after its Fini; an answer that arrives
    // then is dropped.
    if (auto& map = NetDataManager::Instance().factionViewMapData)
        map->OnMsg(static_cast<const FactionViewMap_Re&>(protocol));
}

}  // namespace Client
