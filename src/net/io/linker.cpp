/*
 * Keeps the state of one connection, its generation and a queue of events. The network thread's
 * callbacks change them under the lock, and the user's thread takes the events out with
 * FetchEvents. An attempt carries the generation it was started with, and each change to Closed
 * raises the number, so that late results of an earlier attempt can be told apart.
 */
#include "net/io/linker.h"

#include "net/io/active_io.h"
#include "net/logger.h"
#include "net/registries.h"

namespace Vortel {

using Common::Logger;
using IO::Octets;
using IO::Security;

std::string_view Name(Linker::LinkState state) {
    // Indexed by the enum's value, so the order must be that of LinkState.
    static constexpr std::string_view NAMES[] = {"Closed", "Opening", "Connected"};
    return NAMES[int(state)];
}

Linker::Linker() {
    DataList::RegisterDatas();
    ProtocolList::RegisterProtocols();
}

int32_t Linker::Generation() const {
    std::lock_guard guard(lock_);
    return generation_;
}

Linker::SessionPtr Linker::LiveSession() const {
    std::lock_guard guard(lock_);
    return session_;
}

void Linker::SwitchOpening(const std::string& hostName, int32_t port, bool robot) {
    status_ = LinkState::Opening;
    events_.clear();
    HostName = hostName;
    Port = port;
    try {
        // The link must be owned by a shared_ptr, or shared_from_this throws. The caller's lock
        // makes even a very fast result wait until this method is done.
        IO::ActiveIO::Open(shared_from_this(), generation_, robot);
        IO::PollIO::Init();
    } catch (const std::exception& error) {
        Logger::Error("GameSession.Open Failed, clientside close linker: {0}", error.what());
        // Also raises the generation, so if the attempt was queued before the failure, its result
        // is turned away.
        SwitchClosed(error.what());
    }
}

void Linker::OnAddSession(const SessionPtr& session) {
    std::lock_guard guard(lock_);
    // The user may close the link while the attempt is under way. Its session then comes up with
    // the old number and must not replace the current state.
    if (session->generation != generation_) {
        Logger::Log("close session #{0} of different genteration: linker #{1}", session->generation, generation_);
        session->Close(CloseCode::CLOSE_ACTIVE);
        return;
    }
    // Both directions are set up before the session is published through status_ and session_.
    session->SetOSecurity(Security::Type::CompressArc4, Octets());
    session->SetISecurity(Security::Type::DecompressArc4, Octets());
    status_ = LinkState::Connected;
    session_ = session;
    EnqueueEvent({Event::Type::Connected});
}

void Linker::OnDelSession(const SessionPtr& session) {
    std::lock_guard guard(lock_);
    // After a close by this side session_ is already null, so the end of that session adds no
    // second Close event.
    if (session == session_) SwitchClosed(session->Reason());
}

void Linker::EnqueueEvent(Event event) {
    // Must come before the push, which moves the event's contents away.
    if (OnLinkerEventEnqueuing) OnLinkerEventEnqueuing(event);
    events_.push_back(std::move(event));
}

void Linker::SwitchClosed(const std::string& reason) {
    const SessionPtr live = std::exchange(session_, nullptr);
    // A repeated call queues nothing and leaves the generation alone.
    if (status_ == LinkState::Closed) return;
    ++generation_;
    status_ = LinkState::Closed;
    EnqueueEvent({.type = Event::Type::Close, .closeCode = live ? live->Code() : CloseCode::None, .reason = reason});
}

void Linker::CloseByThisSide() {
    // Kept because SwitchClosed clears session_, while the close code below depends on it.
    const SessionPtr live = session_;
    Manager::Close(live);
    SwitchClosed();
    events_.clear();
    // Pushed directly, since OnLinkerEventEnqueuing has already seen the event that SwitchClosed
    // queued. A link that was closed before gets this event too, with the code None.
    events_.push_back({.type = Event::Type::Close, .closeCode = live ? CloseCode::CLOSE_ACTIVE : CloseCode::None});
}

void Linker::OnRecvData(IO::Session& session) {
    std::lock_guard guard(lock_);
    if (&session != session_.get()) return;
    Logger::Log("recv package");
    EnqueueEvent({Event::Type::RecvData});
}

std::optional<Linker::Event> Linker::FetchEvents() {
    std::optional<Event> event;
    {
        std::lock_guard guard(lock_);
        if (events_.empty()) return std::nullopt;
        event = std::move(events_.front());
        events_.pop_front();
    }
    // Logged after the lock is released, so that the network thread needn't wait for it.
    if (event->type == Event::Type::Close) Logger::Log("Fetched close, Code = {0}", IO::Name(event->closeCode));
    if (event->type == Event::Type::Connected) Logger::Log("Fetched open");
    return event;
}

bool Linker::SetOSecurity(Security::Type type, const Octets& key) {
    return Manager::SetOSecurity(LiveSession(), type, key);
}

bool Linker::SetISecurity(Security::Type type, const Octets& key) {
    return Manager::SetISecurity(LiveSession(), type, key);
}

}  // namespace Vortel
