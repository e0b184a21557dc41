// What client and server tell each other at any time.
#pragma once

#include "core/net/net_message_processor.h"

namespace Client {

class KeepAliveMessage final : public NetMessageProcessor {
public:
    KeepAliveMessage();
    void Send();
};

// That it came is all that counts.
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
