// Messages that the client handles itself instead of its scripts, each kind by a processor.
#pragma once

#include "net/protocol.h"

namespace Client {

using Vortel::IO::Protocol;

struct NetProcessorParamAttribute {
    static constexpr int32_t EMPTY_MESSAGE_ID = -1;
    int32_t SentMessageId = EMPTY_MESSAGE_ID;
    int32_t ReceivedMessageId = EMPTY_MESSAGE_ID;
};

// With both types, what it sends is a request that waits for its answer.
class NetMessageProcessor {
public:
    virtual ~NetMessageProcessor() = default;

    int32_t SentMessageId() const { return param_.SentMessageId; }
    int32_t ReceivedMessageId() const { return param_.ReceivedMessageId; }

    // Hands over a message of the received type, or the error that came in place of it.
    void Receive(const Protocol& protocol);

protected:
    explicit NetMessageProcessor(NetProcessorParamAttribute param) : param_(param) {}

    virtual void OnReceive(const Protocol&) {}
    virtual void OnError(const Protocol&) {}  // an ErrorInfo
    // Sends a message of the sent type, and no other.
    void DoSend(base::Shared<Protocol> protocol, bool handshakeMessage = false);

private:
    const NetProcessorParamAttribute param_;
};

// Those that the message layer registers, each time anew.
class ProcessorList {
public:
    static std::vector<std::shared_ptr<NetMessageProcessor>> Processors();

    // A room above adds one of its own: static const ProcessorList::Entry<ItsMessage> ENTRY;
    template <class T>
    struct Entry {
        Entry() {
            Added().push_back([]() -> std::shared_ptr<NetMessageProcessor> { return std::make_shared<T>(); });
        }
    };

private:
    using Maker = std::shared_ptr<NetMessageProcessor> (*)();
    static std::vector<Maker>& Added();
};

}  // namespace Client
