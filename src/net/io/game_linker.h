#pragma once

#include "net/io/linker.h"

namespace Vortel {

// The client's one connection to the game server.
class GameLinker : public Linker {
public:
    static GameLinker& Instance();

    // A link that failed to connect stays Opening: close it before the next attempt.
    void Open(const std::string& hostName, int32_t port) override;
    void Close() override;  // leaves one Close event, and no other
    void Send(IO::Protocol& message) override;
    int32_t GetNextSerial();  // from 1 to 65535, and again

    std::string_view Identification() const override { return "GameLinker"; }
    void OnConnectOpenFail(int32_t generation) override;
    void OnRecvProtocol(IO::Session& session, base::Shared<IO::Protocol> message) override;

private:
    uint16_t nextSerial_ = 1;
};

}  // namespace Vortel
