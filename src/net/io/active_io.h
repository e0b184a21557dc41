#pragma once

#include "net/io/poll_io.h"

struct addrinfo;

namespace Vortel::IO {

struct IPAddressUtil {
    // An address as it is, and its family: always that of IPv4.
    static std::pair<std::string, int32_t> GetServerIP(std::string address) { return {std::move(address), 2}; }
};

// One attempt to connect a manager with its host and port.
//
// It ends as a live session, or in the manager's OnConnectOpenFail. A name that nobody knows ends it without either:
// the manager's user has a time limit of his own.
class ActiveIO : public PollIO {
public:
    static constexpr int SO_SENDBUF = 65535;
    static constexpr int SO_RECVBUF = 65535;
    static constexpr int TIMEOUT_MS = 5000;

    // From any thread. A robot's host is an address, never a name to look up, and it waits as long as the system does.
    static void Open(std::shared_ptr<Manager> manager, int32_t generation, bool robot = false);

    ActiveIO(Socket channel, std::shared_ptr<Manager> manager, int32_t generation, bool robot);
    void Connect(const addrinfo& address);  // begins; the outcome shows when the socket becomes writable
    EventType UpdateEvent() override;
    void PollOut() override;

private:
    void ConnectFail(int error);
    void ConnectFail(const std::string& line, const std::string& reason);

    const std::shared_ptr<Manager> manager_;
    const int32_t generation_;
    const std::chrono::steady_clock::time_point deadline_;
};

}  // namespace Vortel::IO
