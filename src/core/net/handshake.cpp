#include "core/net/handshake.h"

#include <fmt/ranges.h>

#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "bridges/distribution_manager.h"
#include "bridges/notification_manager.h"
#include "config/local_storage.h"
#include "core/game_state.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "core/net_data_manager.h"
#include "core/purchases.h"
#include "core/xui_logic.h"
#include "engine/device.h"
#include "net/byte_utils.h"
#include "net/io/game_linker.h"
#include "net/messages/Challenge.h"
#include "net/messages/ClientAsk.h"
#include "net/messages/KeyExchange.h"
#include "net/messages/OnlineAnnounce.h"
#include "net/messages/Response.h"
#include "net/messages/SerialAsk.h"
#include "net/security/digest.h"

namespace Client {
namespace {

using namespace Vortel::Realm;
using Vortel::GameLinker;
using Vortel::Common::StringUtils;
using Vortel::Common::Security::MD5Hash;
using Vortel::Common::Security::Security;
namespace PasswordHash = Vortel::Common::Security::PasswordHash;

enum class Logged { Yes, No };

// The server limits the length of texts. A longer one is sent as an empty text, because a truncated one would be wrong.
std::string EmptyIfTooLong(const std::string& text, size_t limit, Logged logged = Logged::Yes) {
    if (base::Length16(text) <= limit) return text;
    std::string shown = logged == Logged::Yes ? text : "***";
    base::log::Error(base::Format("str.Length is out of limit. limit = {0}, str = {1}", limit, shown));
    return "";
}

base::Shared<GDeviceInfo> DescribeDevice() {
    const NetMessageData& data = NetDataManager::Instance().NetMessageData;
    auto device = base::MakeShared<GDeviceInfo>();
    device->os = data.os;
    device->platform = data.platform;
    device->mac = data.mac;
    device->device_model = EmptyIfTooLong(data.device_model, 64);
    device->device_sys = EmptyIfTooLong(data.device_sys, 64);
    device->device_ram = data.device_ram;
    device->idfa = EmptyIfTooLong(data.idfa, 128);
    device->device_id = EmptyIfTooLong(data.device_id, 256);
    device->bundle_id = NotificationManager::GetAppBundleId();
    device->device_token = EmptyIfTooLong(NotificationManager::GetDeviceToken(), 512, Logged::No);
    device->push_channel = NotificationManager::GetNotificationChannelID();
    device->ad_banner = DistributionManager::Instance().AdBanner();
    device->ad_channel = DistributionManager::Instance().Channel();
    return device;
}

void FailHandshake(const Protocol& error) {
    base::log::Error(base::Format("握手失败: {0}", error.ToString()));
    NetMessageManager::Instance().OnceDisconnected(&XUILogic::OpenAlertReconnectFailed);
    NetMessageManager::Instance().Enter(NetworkState::Disconnecting);
}

// The ranges of message numbers that the server remembers: those of the client's requests, and those of its own
// messages. If the client's numbers fit them, the session can be resumed.
struct SerialRanges {
    int32_t clientFrom, clientTo, serverFrom, serverTo;
    bool isReadable = true;

    explicit SerialRanges(const OnlineAnnounce& announce) {
        auto read = [&](const char* name) {
            const base::Text* text = announce.versions.Find(name);
            if (!text || text->empty()) return 0;
            auto value = base::Parse<int32_t>(*text);
            if (!value) isReadable = false;
            return value.value_or(0) & 0x0FFFFFFF;
        };
        clientFrom = read("clientSerialFrom");
        clientTo = read("clientSerialTo");
        serverFrom = read("serverSerialFrom");
        serverTo = read("serverSerialTo");
    }

    bool Fit(int32_t client, int32_t server) const {
        return isReadable && serverFrom <= server && server <= serverTo && clientTo != 0 &&
               (client == clientTo || client == clientTo + 1);
    }
};

void Log(std::string_view outcome, const SerialRanges& ranges, int32_t client, int32_t server) {
    base::log::Info(base::Format("{0}. SCS=[{1},{2}], SSS=[{3},{4}]; CCS={5}, CSS={6}", outcome, ranges.clientFrom,
                                 ranges.clientTo, ranges.serverFrom, ranges.serverTo, client, server));
}

void AskSerials(int32_t clientSerial, int32_t serverSerial) {
    NetMessageManager::Instance().GetProcessor<SerialAskMessage>()->Send(clientSerial, serverSerial);
}

void FillRole(const OnlineAnnounce& announce) {
    auto& role = NetDataManager::Instance().roleInfo;
    if (role.UserID != announce.roleid) role.Name.clear();  // the name was another player's
    role.UserID = announce.roleid;
    role.ZoneId = announce.zoneid;
    role.ServerId = announce.serverid;
}

void StartSession(const OnlineAnnounce& announce, const SerialRanges& ranges) {
    NetMessageManager& manager = NetMessageManager::Instance();
    Log("首次连接", ranges, 0, manager.GetRequests().ServerSerial());
    AskSerials(-1, ranges.serverTo + 1);
    manager.GetProcessor<TimeSyncMessage>()->Send();
    LocalStorageAgent::SetPlayer(announce.zoneid, announce.roleid);
    FillRole(announce);
    PurchaseManagerAgent::Instance().OnLogin();
    auto& distribution = DistributionManager::Instance();
    CrashReporter::Configure(distribution.Distribution(),
                             NetDataManager::Instance().RuntimeEnvironmentData.ServerCheckCode,
                             distribution.ChannelUserId(), 5);
    GameStateManager::Instance().Change("LoginAnimState");
}

void ResumeSession(const SerialRanges& ranges) {
    Requests& requests = NetMessageManager::Instance().GetRequests();
    int32_t client = requests.PendingSerial(), server = requests.ServerSerial();
    if (!ranges.Fit(client, server)) {
        Log("重连失败", ranges, client, server);
        GameStateManager::Instance().Change("ReconnectState");
        return;
    }
    Log("重连成功", ranges, client, server);
    bool isAnswerMissing = requests.IsWaiting() && client == ranges.clientTo;
    AskSerials(isAnswerMissing ? client : 0, server + 1);
    if (!isAnswerMissing) requests.SendAgain();
}

}  // namespace

ClientAskMessage::ClientAskMessage() : NetMessageProcessor({ClientAsk::PROTOCOL_TYPE, Challenge::PROTOCOL_TYPE}) {}

void ClientAskMessage::Send() {
    DistributionManager::Instance().SyncContext();
    NetMessageManager::Instance().GetRequests().BeginHandshake();
    auto ask = base::MakeShared<ClientAsk>();
    ask->version = NetDataManager::Instance().RuntimeEnvironmentData.ServerCheckCode;
    ask->deviceinfo = DescribeDevice();
    DoSend(ask, true);
}

void ClientAskMessage::OnReceive(const Protocol& protocol) {
    const auto& challenge = static_cast<const Challenge&>(protocol);
    NetMessageManager::Instance().GetProcessor<ResponseMessage>()->Send(challenge.nonce);
}

void ClientAskMessage::OnError(const Protocol& error) {
    FailHandshake(error);
}

ResponseMessage::ResponseMessage() : NetMessageProcessor({Response::PROTOCOL_TYPE, KeyExchange::PROTOCOL_TYPE}) {}

void ResponseMessage::Send(const std::string& nonce) {
    auto& distribution = DistributionManager::Instance();
    std::string device = engine::Device::Get().UniqueId();
    bool goesByDevice = distribution.isGuest && !distribution.CustomUserName;
    auto response = base::MakeShared<Response>();
    response->channel = distribution.Distribution();
    response->channelUserId = goesByDevice ? device : distribution.ChannelUserId();
    response->token = distribution.Token();
    response->uuid = device;
    response->isGuest = distribution.isGuest;
    secret_ = NetDataManager::Instance().NetMessageData.CommonKey + device + nonce;
    response->response = PasswordHash::CreateHash(secret_);
    DoSend(response, true);
}

// From here on the link is encrypted. The input transform is replaced before the server gets our key, because the
// server encrypts everything that follows.
void ResponseMessage::OnReceive(const Protocol& protocol) {
    const auto& theirs = static_cast<const KeyExchange&>(protocol);
    std::string ours = StringUtils::ToHexString(Vortel::Common::Security::RandomBytes(24));
    GameLinker& linker = GameLinker::Instance();
    linker.SetOSecurity(Security::Type::CompressArc4, MD5Hash::Digest(secret_ + theirs.key));
    linker.SetISecurity(Security::Type::DecompressArc4, MD5Hash::Digest(secret_ + ours));
    NetMessageManager::Instance().GetProcessor<KeyExchangeMessage>()->Send(ours);
}

void ResponseMessage::OnError(const Protocol& error) {
    FailHandshake(error);
}

KeyExchangeMessage::KeyExchangeMessage()
    : NetMessageProcessor({KeyExchange::PROTOCOL_TYPE, OnlineAnnounce::PROTOCOL_TYPE}) {}

void KeyExchangeMessage::Send(const std::string& key) {
    auto message = base::MakeShared<KeyExchange>();
    message->key = key;
    DoSend(message, true);
}

void KeyExchangeMessage::OnReceive(const Protocol& protocol) {
    const auto& announce = static_cast<const OnlineAnnounce&>(protocol);
    SerialRanges ranges(announce);
    if (NetMessageManager::Instance().CompleteHandshake())
        StartSession(announce, ranges);
    else
        ResumeSession(ranges);
}

void KeyExchangeMessage::OnError(const Protocol& error) {
    FailHandshake(error);
    DistributionManager::Instance().ClearToken();
    XUILogic::OpenAlertConnectFailed();
}

SerialAskMessage::SerialAskMessage() : NetMessageProcessor({.SentMessageId = SerialAsk::PROTOCOL_TYPE}) {}

void SerialAskMessage::Send(int32_t clientSerial, int32_t serverSerial) {
    auto ask = base::MakeShared<SerialAsk>();
    ask->clientSerial = clientSerial;
    ask->serverSerial = serverSerial;
    DoSend(ask);
}

}  // namespace Client
