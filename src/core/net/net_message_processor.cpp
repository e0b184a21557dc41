#include "core/net/net_message_processor.h"

#include "core/net/handshake.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "core/purchases.h"
#include "net/messages/ErrorInfo.h"

namespace Client {

void NetMessageProcessor::Receive(const Protocol& protocol) {
    if (protocol.GetProtocolType() == ReceivedMessageId())
        OnReceive(protocol);
    else if (protocol.GetProtocolType() == Vortel::Realm::ErrorInfo::PROTOCOL_TYPE)
        OnError(protocol);
}

void NetMessageProcessor::DoSend(base::Shared<Protocol> protocol, bool handshakeMessage) {
    if (protocol->GetProtocolType() != SentMessageId()) return;
    NetMessageManager::Instance().SendMessage(std::move(protocol), handshakeMessage);
}

std::vector<std::shared_ptr<NetMessageProcessor>> ProcessorList::Processors() {
    std::vector<std::shared_ptr<NetMessageProcessor>> all{
        std::make_shared<ClientAskMessage>(),      std::make_shared<FactionViewMapMessage>(),
        std::make_shared<KeepAliveMessage>(),      std::make_shared<KeepAliveMessageRe>(),
        std::make_shared<KeyExchangeMessage>(),    std::make_shared<KickoutMessage>(),
        std::make_shared<ResponseMessage>(),       std::make_shared<SerialAskMessage>(),
        std::make_shared<TimeSyncMessage>(),       std::make_shared<PurchaseRequestMessage>(),
        std::make_shared<PurchaseResultMessage>(),
    };
    for (Maker make : Added()) all.push_back(make());
    return all;
}

std::vector<ProcessorList::Maker>& ProcessorList::Added() {
    static std::vector<Maker> added;
    return added;
}

}  // namespace Client
