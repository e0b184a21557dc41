/*
 * Connects a manager to its host without holding up the caller. Open queues a ConnectTask, which
 * resolves the name, starts connecting to the first address and registers the ActiveIO with the
 * poll loop. From then on the loop drives it: UpdateEvent watches the deadline, PollOut reads the
 * result, and ConnectFail moves on to the next address or tells the manager. On success the socket
 * moves into a StreamIO. Without a socket, this object asks the loop to drop it.
 */
#include "net/io/active_io.h"

#include <fmt/format.h>
#include <netdb.h>
#include <sys/socket.h>

#include "net/io/manager.h"
#include "net/logger.h"

namespace Vortel::IO {
namespace {

using Common::Logger;

std::shared_ptr<const addrinfo> Resolve(const std::string& host, int32_t port, bool literal) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_NUMERICSERV | (literal ? AI_NUMERICHOST : 0);
    addrinfo* found = nullptr;
    int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found);
    if (error) throw std::runtime_error(fmt::format("no address for the host '{}': {}", host, gai_strerror(error)));
    // The deleter frees the whole list, so whoever walks it through a plain pointer, as next_
    // does, must also hold this one.
    return {found, freeaddrinfo};
}

Socket MakeSocket(int family) {
    Socket socket(::socket(family, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP));
    auto set = [&](int option, int value) { setsockopt(socket.Handle(), SOL_SOCKET, option, &value, sizeof value); };
    set(SO_KEEPALIVE, 1);
    set(SO_SNDBUF, ActiveIO::SO_SENDBUF);
    set(SO_RCVBUF, ActiveIO::SO_RECVBUF);
    return socket;
}

struct ConnectTask : Common::Runnable {
    std::shared_ptr<Manager> manager;
    std::string host;
    int32_t port;
    int32_t generation;
    bool robot;

    void run() override {
        if (host == "0.0.0.0") Logger::Log("Error! Client 0.0.0.0 @服务器同学");
        auto addresses = Resolve(host, port, robot);
        Logger::Log("begin connect #{0}: {1} : {2}, timeout {3}", generation, host, port, ActiveIO::TIMEOUT_MS);
        auto io = std::make_shared<ActiveIO>(std::move(addresses), std::move(manager), generation, robot);
        io->Connect();
        // Registered last, so that no other thread touches the object during the first Connect. If
        // every address failed at once, the manager already knows, and the first pass drops the
        // object.
        PollIO::Register(std::move(io));
    }
};

}  // namespace

void ActiveIO::Open(std::shared_ptr<Manager> manager, int32_t generation, bool robot) {
    auto task = std::make_shared<ConnectTask>();
    // Copied now, because a later Open of the manager may change both fields before the task runs.
    task->host = manager->HostName;
    task->port = manager->Port;
    task->manager = std::move(manager);
    task->generation = generation;
    task->robot = robot;
    Common::ThreadPool::AddTask(std::move(task));
}

ActiveIO::ActiveIO(std::shared_ptr<const addrinfo> addresses, std::shared_ptr<Manager> manager, int32_t generation,
                   bool robot)
    : PollIO(Socket()),
      addresses_(std::move(addresses)),
      next_(addresses_.get()),
      manager_(std::move(manager)),
      generation_(generation),
      robot_(robot) {}

void ActiveIO::Connect() {
    // Steps on before the attempt, so that ConnectFail finds only the addresses still untried.
    // next_ must not be null here.
    const addrinfo& address = *std::exchange(next_, next_->ai_next);
    deadline_ = std::chrono::steady_clock::now() + std::chrono::milliseconds(TIMEOUT_MS);
    try {
        channel_ = MakeSocket(address.ai_family);
    } catch (const std::system_error& error) {  // the system may not know the address's family
        return ConnectFail(error.code().value());
    }
    if (connect(channel_.Handle(), address.ai_addr, address.ai_addrlen) < 0 && errno != EINPROGRESS) ConnectFail(errno);
}

EventType ActiveIO::UpdateEvent() {
    // With two silent addresses, the first is given up after 5000 ms and the second gets a
    // deadline of its own, so the manager hears of the failure after about 10000 ms.
    if (channel_ && !robot_ && std::chrono::steady_clock::now() >= deadline_)
        ConnectFail(fmt::format("connect #{} time out", generation_), "nobody answers");
    // Evaluated after ConnectFail, which may have opened a socket for the next address; then the
    // object stays.
    return {.out = true, .close = !channel_};
}

void ActiveIO::PollOut() {
    int error = 0;
    socklen_t size = sizeof error;
    // A socket becomes writable when connecting fails as well as when it succeeds; only SO_ERROR
    // tells which.
    getsockopt(channel_.Handle(), SOL_SOCKET, SO_ERROR, &error, &size);
    if (error) return ConnectFail(error);

    Logger::Log("connected #{0}", generation_);
    Register(std::make_shared<StreamIO>(std::move(channel_), std::make_shared<Session>(manager_, generation_)));
}

void ActiveIO::ConnectFail(int error) {
    ConnectFail(fmt::format("connect #{} failed, socket error code {}", generation_, error),
                std::generic_category().message(error));
}

void ActiveIO::ConnectFail(const std::string& line, const std::string& reason) {
    Logger::Log("{0}", line);
    channel_.Close();
    // The reason is passed on for the last address only; earlier ones are just logged.
    if (next_) return Connect();
    manager_->OnConnectOpenFail(generation_, reason);
}

}  // namespace Vortel::IO
