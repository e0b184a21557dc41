// Who we are is proven to the server step by step as soon as a link comes up. Each step's answer starts the next.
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

// Proves that we have the common key, and agrees on the keys that encipher the link.
class ResponseMessage final : public NetMessageProcessor {
public:
    ResponseMessage();
    void Send(const std::string& nonce);

private:
    void OnReceive(const Protocol& keyExchange) override;
    void OnError(const Protocol& error) override;

    std::string secret_;
};

// Ends the handshake: with a new login, with the old one resumed, or with a server that can't go on where we were.
class KeyExchangeMessage final : public NetMessageProcessor {
public:
    KeyExchangeMessage();
    void Send(const std::string& key);

private:
    void OnReceive(const Protocol& onlineAnnounce) override;
    void OnError(const Protocol& error) override;
};

// Asks the server to send again what we missed: the answer to one request (0 for none, -1 on a new login), and its own
// messages from a number on.
class SerialAskMessage final : public NetMessageProcessor {
public:
    SerialAskMessage();
    void Send(int32_t clientSerial, int32_t serverSerial);
};

}  // namespace Client
