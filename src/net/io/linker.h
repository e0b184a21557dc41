#pragma once

#include <deque>

#include "net/io/manager.h"

namespace Vortel {

using IO::CloseCode;

// One connection as the rest of the client sees it: a state, and events to fetch.
//
// Everything but the hooks of Manager is for one thread, the one that opens, closes, sends and fetches.
class Linker : public IO::Manager {
public:
    enum class LinkState { Closed, Opening, Connected };
    struct Event {
        enum class Type { Connected, Close, Protocol, RecvData, ConnectFailed };
        Type type;
        base::Shared<IO::Protocol> protocol = {};  // of a Protocol event
        CloseCode closeCode = CloseCode::None;     // of a Close event
        std::string reason = {};                   // of the end of a link or an attempt; none when this side ended it
    };

    Linker();  // makes the message classes known to the network

    // What happens to the attempt and to the connection comes as events.
    virtual void Open(const std::string& hostName, int32_t port) = 0;
    virtual void Close() = 0;
    virtual void Send(IO::Protocol& message) = 0;

    LinkState Status() const { return status_; }
    int32_t Generation() const;          // tells this connection from earlier ones
    std::optional<Event> FetchEvents();  // the oldest one
    // Return false when the link isn't connected.
    bool SetOSecurity(IO::Security::Type type, const IO::Octets& key);
    bool SetISecurity(IO::Security::Type type, const IO::Octets& key);

    // Hears of each event before it is queued, on the thread that queues it and with the lock held: there, Status is
    // all that may be asked. Set it while the link is closed.
    std::function<void(const Event&)> OnLinkerEventEnqueuing;

    void OnAddSession(const SessionPtr& session) override;
    void OnDelSession(const SessionPtr& session) override;
    void OnRecvData(IO::Session& session) override;

protected:
    // These are called with the lock held.
    void EnqueueEvent(Event event);
    // Queues an attempt to connect; when that fails, the link is closed again.
    void SwitchOpening(const std::string& hostName, int32_t port, bool robot);
    void SwitchClosed(const std::string& reason = {});
    void CloseByThisSide();  // leaves nothing but a Close event

    SessionPtr LiveSession() const;

    mutable std::mutex lock_;  // guards what follows; a session's lock may be taken under it, never the reverse
    std::atomic<LinkState> status_ = LinkState::Closed;  // read without it
    int32_t generation_ = 0;
    SessionPtr session_;  // while connected
    std::deque<Event> events_;
};

std::string_view Name(Linker::LinkState state);

}  // namespace Vortel
