// Messages that client and server may send at any time during a session.
#pragma once

#include "core/net/net_message_processor.h"

namespace Client {

class KeepAliveMessage final : public NetMessageProcessor {
public:
    KeepAliveMessage();
    void Send();
};

// Needs no handler: any message that arrives shows that the connection is alive.
class KeepAliveMessageRe final : public NetMessageProcessor {
public:
    KeepAliveMessageRe();
};

class TimeSyncMessage final : public NetMessageProcessor {
public:
    TimeSyncMessage();
    void Send();

private:
    void OnReceive(const Protocol& time) override;
};

class KickoutMessage final : public NetMessageProcessor {
public:
    KickoutMessage();

private:
    void OnReceive(const Protocol& kickOut) override;
};

class FactionViewMapMessage final : public NetMessageProcessor {
public:
    FactionViewMapMessage();
    void Send(int32_t bigVersion, int32_t smallVersion);

private:
    void OnReceive(const Protocol& map) override;
};

}  // namespace Client
