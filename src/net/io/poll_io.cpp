/*
 * Serves the registered sockets in short passes, run by a task that queues itself again in the
 * thread pool. Each pass takes in new objects, asks each for its wishes, waits for all of them in
 * one ppoll and calls those that are ready. StreamIO moves bytes between a socket and the two
 * buffers of its session, and PassiveIO makes a StreamIO of each accepted connection. Sockets are
 * non-blocking, so no single one can stall the pass.
 */
#include "net/io/poll_io.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "net/io/manager.h"
#include "net/logger.h"

namespace Vortel::IO {
namespace {

using Common::Logger;
using Common::ThreadPool;
using IOPtr = std::shared_ptr<PollIO>;

struct Poller {
    std::mutex lock;  // held for a whole pass; guards ios
    std::vector<IOPtr> ios;

    // Separate from the lock above because objects register others during a pass, as
    // PassiveIO::PollIn does. With a single lock that would deadlock, and adding to ios directly
    // would disturb the loop over it.
    std::mutex newLock;  // guards what follows
    std::vector<IOPtr> fresh;
    bool running = false;
};

// Never destroyed: the network thread may outlast main().
Poller& ThePoller() {
    static auto& poller = *new Poller;
    return poller;
}

class PollTask : public Common::Runnable, public std::enable_shared_from_this<PollTask> {
public:
    void run() override {
        try {
            PollIO::Poll(std::chrono::microseconds(1000));
        } catch (const std::exception& error) {
            Logger::Error("PollIO: {0}", error.what());
        }
        // Queued again instead of looping, so that other tasks, such as connection attempts, get
        // their turn even if the pool has one thread. This also happens after an exception.
        ThreadPool::AddTask(shared_from_this());
    }
};

// Calls `work`. If that throws, the object is closed and released.
template <class Work>
void Serve(IOPtr& io, Work work) {
    try {
        work();
    } catch (const std::exception& error) {
        Logger::Error("PollIO: {0}", error.what());
        io->Close(CloseCode::CLOSE_ONERROR);
        // Leaves a null in the list instead of erasing it, so the positions of the others hold
        // until Poll removes the nulls.
        io.reset();
    }
}

bool NoData(int error) {
    return error == EAGAIN || error == EWOULDBLOCK || error == EINTR;
}
bool Reset(int error) {
    return error == ECONNRESET || error == ENETRESET;
}
std::string Words(int error) {
    return std::generic_category().message(error);
}

}  // namespace

Socket::Socket(int handle) : handle_(handle) {
    // Reads errno, so nothing may come between the failed system call and this constructor.
    if (handle < 0) throw std::system_error(errno, std::generic_category(), "socket");
    fcntl(handle, F_SETFL, fcntl(handle, F_GETFL) | O_NONBLOCK);
}

void Socket::Close() {
    if (handle_ >= 0) close(handle_);
    handle_ = -1;
}

void PollIO::Register(IOPtr io) {
    std::lock_guard guard(ThePoller().newLock);
    ThePoller().fresh.push_back(std::move(io));
}

void PollIO::Init() {
    std::lock_guard guard(ThePoller().newLock);
    if (ThreadPool::ThreadCount() == 0) ThreadPool::AddThread();
    // Both checks are made under the lock; two simultaneous calls can't start two loops.
    if (!std::exchange(ThePoller().running, true)) ThreadPool::AddTask(std::make_shared<PollTask>());
}

void PollIO::ShutDown() {
    // Waits for the current pass to end, so no object is released while it is being called. A call
    // from within a pass would deadlock.
    std::lock_guard guard(ThePoller().lock);
    ThePoller().ios.clear();
}

void PollIO::CloseIO() {
    ThreadPool::ShutDown();
}

void PollIO::Poll(std::chrono::microseconds timeout) {
    if (timeout.count() < 0) timeout = std::chrono::microseconds(1000);
    Poller& poller = ThePoller();
    std::lock_guard guard(poller.lock);
    {
        std::lock_guard newGuard(poller.newLock);
        std::ranges::move(poller.fresh, std::back_inserter(poller.ios));
        poller.fresh.clear();
    }

    std::vector<pollfd> waits;
    for (IOPtr& io : poller.ios) {
        Serve(io, [&] {
            EventType wanted = io->UpdateEvent();
            if (wanted.close) {
                io->Close(CloseCode::CLOSE_ACTIVE);
                io.reset();
                return;
            }
            int events = (wanted.in ? POLLIN : 0) | (wanted.out ? POLLOUT : 0) | (wanted.err ? POLLPRI : 0);
            waits.push_back({io->channel_.Handle(), static_cast<short>(events), 0});
        });
    }
    // Closed and failed objects added no entry to waits, so after this ios[i] belongs to waits[i].
    // If the second of three closes, the third moves to index 1 in both.
    std::erase(poller.ios, nullptr);
    if (waits.empty()) return;

    // Splits microseconds into seconds and nanoseconds: 2,500,000 becomes 2 s and 500,000,000 ns.
    timespec wait{timeout.count() / 1'000'000, timeout.count() % 1'000'000 * 1000};
    // Covers a timeout as well as an error such as an interrupting signal; the next pass asks
    // afresh.
    if (ppoll(waits.data(), waits.size(), &wait, nullptr) <= 0) return;
    for (size_t i = 0; i < waits.size(); ++i) {
        // On a lost connection the object is called as if it were ready: its read or write returns the error.
        int ready = waits[i].revents & (POLLERR | POLLHUP) ? waits[i].events : waits[i].revents;
        Serve(poller.ios[i], [&, io = poller.ios[i].get()] {
            if (ready & POLLIN) io->PollIn();
            if (ready & POLLOUT) io->PollOut();
            if (ready & POLLPRI) io->PollErr();
        });
    }
    std::erase(poller.ios, nullptr);
}

StreamIO::StreamIO(Socket channel, std::shared_ptr<Session> session)
    : PollIO(std::move(channel)), session_(std::move(session)) {
    session_->OnOpen();
}

EventType StreamIO::UpdateEvent() {
    // Comes before the check for closing, so that bytes received before the connection was lost
    // still reach the session.
    if (!session_->ibuffer.empty()) session_->OnRecv();
    if (session_->Closing()) return {.close = true};
    session_->OnSend();
    // A full input buffer stops the reading until the session has used some of it. Room to write
    // is requested only when there is something to send; otherwise an idle socket would end every
    // wait at once.
    return {.in = session_->ibuffer.size() < session_->ibuffer.capacity(), .out = !session_->obuffer.empty()};
}

void StreamIO::PollIn() {
    Octets& buffer = session_->ibuffer;
    int32_t before = buffer.size();
    // Never 0 here, because UpdateEvent asks for input only if there is room. A recv of 0 bytes
    // would return 0 and look like the end of the connection.
    int32_t room = buffer.capacity() - before;
    ssize_t count = recv(channel_.Handle(), buffer.Extend(room), room, 0);
    // Saved at once, since later calls may change errno.
    int error = errno;
    // Cuts off the unused part: with 100 bytes before and 40 received, 140 remain; after an error,
    // 100.
    buffer.resize(before + static_cast<int32_t>(std::max<ssize_t>(count, 0)));
    if (count > 0 || (count < 0 && NoData(error))) return;

    if (count == 0)
        Logger::Log("socket closed: recv count = {0}", count);
    else
        Logger::Log("socket closed: {0}", error);
    session_->Fail(count < 0 && Reset(error) ? CloseCode::CLOSE_ONRESET : CloseCode::CLOSE_ONRECV,
                   count == 0 ? "the server closed it" : Words(error));
}

void StreamIO::PollOut() {
    // Adds what was queued since UpdateEvent, so that it needn't wait for another pass.
    session_->OnSend();
    Octets& buffer = session_->obuffer;
    // With MSG_NOSIGNAL, a broken connection gives an error here instead of a SIGPIPE, which would
    // by default end the process.
    ssize_t count = send(channel_.Handle(), buffer.data(), buffer.size(), MSG_NOSIGNAL);
    int error = errno;
    // The system may take only part: if 600 of 1000 bytes go, the other 400 wait for the next
    // pass.
    if (count > 0) buffer.erase(0, static_cast<int32_t>(count));
    if (count > 0 || buffer.empty() || (count < 0 && NoData(error))) return;

    if (count == 0)
        Logger::Log("socket closed: sentcount = {0}", count);
    else
        Logger::Log("socket closed: {0}", error);
    session_->Fail(count == 0 || Reset(error) ? CloseCode::CLOSE_ONRESET : CloseCode::CLOSE_ONSEND,
                   count == 0 ? "it takes nothing more" : Words(error));
}

void StreamIO::Close(CloseCode code) {
    channel_.Close();
    session_->Close(code);
    session_->OnClose();
}

PassiveIO::PassiveIO(Socket listening, std::shared_ptr<Manager> manager)
    : PollIO(std::move(listening)), manager_(std::move(manager)) {}

EventType PassiveIO::UpdateEvent() {
    // Stop only sets the flag. The next pass sees it and drops the object, whose destructor closes
    // the listening socket.
    return {.in = !stopped_, .close = stopped_};
}

void PassiveIO::PollIn() {
    // Caught here because Serve would close the listening socket, while a failed accept should
    // cost just that one connection.
    try {
        Socket accepted(accept4(channel_.Handle(), nullptr, nullptr, SOCK_CLOEXEC));
        Register(std::make_shared<StreamIO>(std::move(accepted), std::make_shared<Session>(manager_, 0)));
    } catch (const std::exception& error) {
        Logger::Log("PassiveIO.PollIn: {0}", error.what());
    }
}

}  // namespace Vortel::IO
