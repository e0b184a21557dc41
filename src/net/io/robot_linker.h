#pragma once

#include "net/io/linker.h"

namespace robot {

// A link for automated test clients, many of which may run at once. It counts the traffic in both directions, and is
// closed when an attempt to connect fails. Create it with std::make_shared, and close it before releasing it.
class RobotLinker : public Vortel::Linker {
public:
    using Protocol = Vortel::IO::Protocol;

    struct Statistics {
        std::string name;                                 // the message type
        std::chrono::system_clock::time_point timestamp;  // of the last message either way
        int32_t send = 0, send_size = 0, recv = 0, recv_size = 0;
    };

    void Open(const std::string& address, int32_t port) override;  // a numeric address, no host name
    void Close() override;  // replaces the queued events, if there are any, by one Close event
    void Send(Protocol& message) override;

    Statistics Stat(int32_t type) const;
    int32_t TotalSend() const;  // bytes
    int32_t TotalRecv() const;

    std::string_view Identification() const override { return "RobotLinker"; }
    void OnConnectOpenFail(int32_t generation, const std::string& reason) override;
    void OnRecvProtocol(Vortel::IO::Session& session, base::Shared<Protocol> message) override;

private:
    Statistics& Count(const Protocol& message);

    // Guarded by lock_.
    std::unordered_map<int32_t, Statistics> stat_;
    int32_t totalsend_ = 0;
    int32_t totalrecv_ = 0;
};

}  // namespace robot
