// The handshake, which authenticates the client as soon as a link comes up. The answer to each step starts the next.
#pragma once

#include "core/net/net_message_processor.h"

namespace Client {

class ClientAskMessage final : public NetMessageProcessor {
public:
    ClientAskMessage();
    void Send();  // starts the handshake

private:
    void OnReceive(const Protocol& challenge) override;
    void OnError(const Protocol& error) override;
};

// Proves that the client knows CommonKey, the secret that the server shares with all clients, and exchanges the keys
// that encrypt the link.
class ResponseMessage final : public NetMessageProcessor {
public:
    ResponseMessage();
    void Send(const std::string& nonce);

private:
    void OnReceive(const Protocol& keyExchange) override;
    void OnError(const Protocol& error) override;

    std::string secret_;
};

// Ends the handshake: a new session starts, or the old one is resumed, or the server can't continue the old one.
class KeyExchangeMessage final : public NetMessageProcessor {
public:
    KeyExchangeMessage();
    void Send(const std::string& key);

private:
    void OnReceive(const Protocol& onlineAnnounce) override;
    void OnError(const Protocol& error) override;
};

// Asks the server to repeat what the client missed: the answer to the request with the number `clientSerial` (0 if no
// answer is missing, -1 on a new login), and the server's own messages from the number `serverSerial` on.
class SerialAskMessage final : public NetMessageProcessor {
public:
    SerialAskMessage();
    void Send(int32_t clientSerial, int32_t serverSerial);
};

}  // namespace Client
