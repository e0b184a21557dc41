// 100,000 small messages to a peer that sends every byte back.
#include <malloc.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <time.h>
#include <unistd.h>

#include <thread>

#include "bench/ratio.h"
#include "net/io/game_linker.h"
#include "net/messages/SerialAsk.h"

namespace {

using Vortel::GameLinker;
using Vortel::Realm::SerialAsk;
using Type = GameLinker::Event::Type;

constexpr int MESSAGES = 100'000;
constexpr int BATCH = 1000;

class Echo {
public:
    // Port 0 lets the system choose a free port, which getsockname then reports. The socket
    // listens before the thread starts, so a client can connect even if accept hasn't been called
    // yet.
    Echo() {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        auto* generic = reinterpret_cast<sockaddr*>(&address);
        if (bind(listening_, generic, size) || listen(listening_, 1) || getsockname(listening_, generic, &size))
            abort();
        port = ntohs(address.sin_port);
        thread_ = std::thread([this] {
            int socket = accept(listening_, nullptr, nullptr);
            std::vector<uint8_t> bytes(65536);
            // Ends when recv returns 0, after the peer has closed the connection, or a negative
            // number on an error. The inner loop is needed because send may take fewer bytes than
            // it is given.
            for (ssize_t got; (got = recv(socket, bytes.data(), bytes.size(), 0)) > 0;)
                for (ssize_t sent = 0; sent < got;) sent += send(socket, bytes.data() + sent, got - sent, MSG_NOSIGNAL);
            close(socket);
        });
    }
    ~Echo() {
        // Waits until the thread has seen the end of the connection, so the client has to close
        // its side before the Echo is destroyed.
        thread_.join();
        close(listening_);
    }
    uint16_t port;

private:
    int listening_ = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread_;
};

// Processor time of the calling thread. Time asleep and the work of other threads don't count.
double ThreadSeconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

struct Costs {
    double marshal = 0, send = 0, fetch = 0;  // seconds of the main thread
    double growth = 0;                        // bytes by which the heap grows after the first tenth of the messages
};

// Encodes, sends and fetches the messages in batches of 1,000. A batch has to come back completely
// before the next one starts, so no more than 1,000 messages are under way at a time.
Costs Run() {
    Echo echo;
    GameLinker& linker = GameLinker::Instance();
    linker.Open("127.0.0.1", echo.port);
    while (linker.Status() != GameLinker::LinkState::Connected) std::this_thread::yield();

    Costs costs;
    size_t held = 0;
    int next = 0;
    for (int first = 0; first < MESSAGES; first += BATCH) {
        // True once, before the eleventh batch. The first 10,000 messages let buffers reach their
        // usual size, and the growth is that of the other 90,000.
        if (first == MESSAGES / 10) held = mallinfo2().uordblks;
        SerialAsk ask;
        double start = ThreadSeconds();
        for (int i = 0; i < BATCH; ++i) {
            ask.clientSerial = first + i;
            bench::Keep(ask.Encode().size());
        }
        double marshalled = ThreadSeconds();
        for (int i = 0; i < BATCH; ++i) {
            ask.clientSerial = first + i;
            linker.Send(ask);
        }
        costs.marshal += marshalled - start;
        costs.send += ThreadSeconds() - marshalled;

        while (next < first + BATCH) {
            // Gives the echo time to arrive. The sleep is outside the measured span.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            double before = ThreadSeconds();
            while (auto event = linker.FetchEvents()) {
                if (event->type == Type::Close) abort();
                if (event->type != Type::Protocol) continue;
                if (static_cast<SerialAsk&>(*event->protocol).clientSerial != next++) abort();  // lost or out of order
            }
            costs.fetch += ThreadSeconds() - before;
        }
    }
    costs.growth = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(held);
    // Has to come before the end of the function, where the destructor of echo waits for the
    // connection to close. The loop below empties the queue of the linker, which outlives this
    // run.
    linker.Close();
    while (linker.FetchEvents()) {
    }
    return costs;
}

// The link runs once, at the first call. The three figures read different parts of the same
// totals.
const Costs& Measured() {
    static const Costs costs = Run();
    return costs;
}

bench::Figure send("link, main thread sends a message, to marshalling it", 2.0,
                   [] { return Measured().send / Measured().marshal; });
bench::Figure fetch("link, main thread fetches a message, to marshalling it", 2.0,
                    [] { return Measured().fetch / Measured().marshal; });
bench::Figure memory("link, bytes held more for each of 90,000 messages", 1.0,
                     [] { return Measured().growth / (MESSAGES * 0.9); });

}  // namespace
