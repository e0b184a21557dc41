// Processors for the messages that the client handles itself, not in scripts.
#pragma once

#include "net/protocol.h"

namespace Client {

using Vortel::IO::Protocol;

struct NetProcessorParamAttribute {
    static constexpr int32_t EMPTY_MESSAGE_ID = -1;
    int32_t SentMessageId = EMPTY_MESSAGE_ID;
    int32_t ReceivedMessageId = EMPTY_MESSAGE_ID;
};

// If both ids are set, messages of the type ReceivedMessageId are the answers to those of the type SentMessageId.
class NetMessageProcessor {
public:
    virtual ~NetMessageProcessor() = default;

    int32_t SentMessageId() const { return param_.SentMessageId; }
    int32_t ReceivedMessageId() const { return param_.ReceivedMessageId; }

    // Calls OnReceive for a message of the type ReceivedMessageId, and OnError for an error that came in its place.
    void Receive(const Protocol& protocol);

protected:
    explicit NetMessageProcessor(NetProcessorParamAttribute param) : param_(param) {}

    virtual void OnReceive(const Protocol&) {}
    virtual void OnError(const Protocol&) {}  // gets an ErrorInfo
    // Sends the message if it is of the type SentMessageId, and otherwise ignores it.
    void DoSend(base::Shared<Protocol> protocol, bool handshakeMessage = false);

private:
    const NetProcessorParamAttribute param_;
};

// Creates the processors that the message layer registers.
class ProcessorList {
public:
    static std::vector<std::shared_ptr<NetMessageProcessor>> Processors();

    // Adds a processor from a library that uses this one: static const ProcessorList::Entry<ItsMessage> ENTRY;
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
