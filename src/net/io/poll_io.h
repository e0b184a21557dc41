// Sockets and the loop that serves them.
#pragma once

#include "net/io/session.h"
#include "net/io/thread_pool.h"

namespace Vortel::IO {

// Owns a non-blocking socket.
class Socket {
public:
    Socket() = default;
    explicit Socket(int handle);
    Socket(Socket&& other) noexcept : handle_(std::exchange(other.handle_, -1)) {}
    Socket& operator=(Socket&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Socket() { Close(); }

    int Handle() const { return handle_; }
    explicit operator bool() const { return handle_ >= 0; }
    void Close();

private:
    int handle_ = -1;
};

// What the loop waits for on behalf of an IO object.
struct EventType {
    bool in = false;     // bytes to read
    bool out = false;    // room to write
    bool err = false;    // urgent (out-of-band) data, or the loss of the connection
    bool close = false;  // nothing more: drop the object
};

// A socket that the network thread serves. Each pass asks every object what it waits for, waits briefly for all of them
// together, and calls those whose wait has ended. An object that throws is closed; the others go on.
class PollIO {
public:
    explicit PollIO(Socket channel) : channel_(std::move(channel)) {}
    virtual ~PollIO() = default;

    virtual EventType UpdateEvent() = 0;
    virtual void PollIn() {}
    virtual void PollOut() {}
    virtual void PollErr() {}
    virtual void Close(CloseCode /*code*/) {}

    // Any thread may call these.
    static void Register(std::shared_ptr<PollIO> io);  // served from the next pass on
    static void Init();                                // starts the loop and its thread, unless they run
    static void ShutDown();                            // releases all served objects without notifying their sessions
    static void CloseIO();                             // asks the network's threads to end

    static void Poll(std::chrono::microseconds timeout);  // one pass

protected:
    Socket channel_;
};

// Sends and receives the bytes of a session.
class StreamIO : public PollIO {
public:
    StreamIO(Socket channel, std::shared_ptr<Session> session);  // adds the session to its manager

    EventType UpdateEvent() override;
    void PollIn() override;
    void PollOut() override;
    void Close(CloseCode code) override;

private:
    std::shared_ptr<Session> session_;
};

// Accepts connections, each with a session of its own.
class PassiveIO : public PollIO {
public:
    PassiveIO(Socket listening, std::shared_ptr<Manager> manager);
    void Stop() { stopped_ = true; }  // from any thread

    EventType UpdateEvent() override;
    void PollIn() override;

private:
    std::shared_ptr<Manager> manager_;
    std::atomic<bool> stopped_ = false;
};

}  // namespace Vortel::IO
