#pragma once

#include "net/io/linker.h"

namespace robot {

// A link for scripted test clients, of which many may run. It counts what goes each way, and a failed attempt to
// connect closes it. Made by std::make_shared; close it before letting go of it.
class RobotLinker : public Vortel::Linker {
public:
    using Protocol = Vortel::IO::Protocol;

    struct Statistics {
        std::string name;                                 // the message type
        std::chrono::system_clock::time_point timestamp;  // of the last message either way
        int32_t send = 0, send_size = 0, recv = 0, recv_size = 0;
    };

    void Open(const std::string& address, int32_t port) override;  // no host name
    void Close() override;  // leaves one Close event, none when there was no event
    void Send(Protocol& message) override;

    Statistics Stat(int32_t type) const;
    int32_t TotalSend() const;  // bytes
    int32_t TotalRecv() const;

    std::string_view Identification() const override { return "RobotLinker"; }
    void OnConnectOpenFail(int32_t generation, const std::string& reason) override;
    void OnRecvProtocol(Vortel::IO::Session& session, base::Shared<Protocol> message) override;

private:
    Statistics& Count(const Protocol& message);

    // Under the linker's lock.
    std::unordered_map<int32_t, Statistics> stat_;
    int32_t totalsend_ = 0;
    int32_t totalrecv_ = 0;
};

}  // namespace robot
