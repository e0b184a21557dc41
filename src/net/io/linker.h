#pragma once

#include <deque>

#include "net/io/manager.h"

namespace Vortel {

using IO::CloseCode;

// One connection as the rest of the client sees it: a state, and events to fetch.
//
// Only one thread may use a link, apart from the callbacks of Manager, which run on the network thread.
class Linker : public IO::Manager {
public:
    enum class LinkState { Closed, Opening, Connected };
    struct Event {
        enum class Type { Connected, Close, Protocol, RecvData, ConnectFailed };
        Type type;
        base::Shared<IO::Protocol> protocol = {};  // of a Protocol event
        CloseCode closeCode = CloseCode::None;     // of a Close event
        std::string reason = {};                   // why the connection or attempt ended; empty if this side wanted it
    };

    Linker();  // registers the message classes

    // Starts connecting. The result, and all that happens to the connection later, is reported as events. If the host's
    // name can't be resolved, no event comes: callers need a time limit of their own.
    virtual void Open(const std::string& hostName, int32_t port) = 0;
    virtual void Close() = 0;
    virtual void Send(IO::Protocol& message) = 0;

    LinkState Status() const { return status_; }
    int32_t Generation() const;          // tells this connection from earlier ones
    std::optional<Event> FetchEvents();  // removes and returns the oldest event, if any
    // Set how outgoing (O) or incoming (I) data is compressed and encrypted. They return false if the link isn't
    // connected.
    bool SetOSecurity(IO::Security::Type type, const IO::Octets& key);
    bool SetISecurity(IO::Security::Type type, const IO::Octets& key);

    // Called for each event before it is queued, on the thread that queues it and with the lock held. Of this object,
    // the callback may use only Status. Set it while the link is closed.
    std::function<void(const Event&)> OnLinkerEventEnqueuing;

    void OnAddSession(const SessionPtr& session) override;
    void OnDelSession(const SessionPtr& session) override;
    void OnRecvData(IO::Session& session) override;

protected:
    // These are called with the lock held.
    void EnqueueEvent(Event event);
    // Queues an attempt to connect. If it can't be queued, the link is closed again.
    void SwitchOpening(const std::string& hostName, int32_t port, bool robot);
    void SwitchClosed(const std::string& reason = {});
    void CloseByThisSide();  // replaces all queued events by one Close event

    SessionPtr LiveSession() const;

    mutable std::mutex lock_;  // guards what follows; a session's lock may be taken under it, never the reverse
    std::atomic<LinkState> status_ = LinkState::Closed;  // also read without the lock
    int32_t generation_ = 0;
    SessionPtr session_;  // null unless connected
    std::deque<Event> events_;
};

std::string_view Name(Linker::LinkState state);

}  // namespace Vortel
