#pragma once

#include "net/io/poll_io.h"

struct addrinfo;

namespace Vortel::IO {

struct IPAddressUtil {
    // Returns the address unchanged, with the number of the IPv4 family.
    static std::pair<std::string, int32_t> GetServerIP(std::string address) { return {std::move(address), 2}; }
};

// One attempt to connect a manager to its host and port. If an address of the host doesn't answer, the next one is
// tried.
//
// It ends with a live session, or with a call of the manager's OnConnectOpenFail. If the host's name can't be resolved,
// neither happens: the manager's user needs a time limit of its own.
class ActiveIO : public PollIO {
public:
    static constexpr int SO_SENDBUF = 65535;
    static constexpr int SO_RECVBUF = 65535;
    static constexpr int TIMEOUT_MS = 5000;  // for each address

    // Any thread may call this. For a robot (an automated test client), the host must be a numeric address, and the
    // system's own time limit applies instead of TIMEOUT_MS.
    static void Open(std::shared_ptr<Manager> manager, int32_t generation, bool robot = false);

    ActiveIO(std::shared_ptr<const addrinfo> addresses, std::shared_ptr<Manager> manager, int32_t generation,
             bool robot);
    void Connect();  // to the next address; the result is known when the socket becomes writable
    EventType UpdateEvent() override;
    void PollOut() override;

private:
    void ConnectFail(int error);
    void ConnectFail(const std::string& line, const std::string& reason);

    const std::shared_ptr<const addrinfo> addresses_;
    const addrinfo* next_;  // null after the last one
    const std::shared_ptr<Manager> manager_;
    const int32_t generation_;
    const bool robot_;
    std::chrono::steady_clock::time_point deadline_;
};

}  // namespace Vortel::IO
