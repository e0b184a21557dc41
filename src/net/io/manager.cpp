/*
 * Marks sessions as live between AddSession and DelSession, and passes calls on only to live
 * sessions of this manager. Standard exceptions from the derived class's callbacks end in the log
 * instead of reaching the caller. A result of true means that the session was valid and got the
 * call, not that data has left.
 */
#include "net/io/manager.h"

#include "net/logger.h"

namespace Vortel::IO {

using Common::Logger;

void Manager::AddSession(const SessionPtr& session) {
    // Set before the callback, which may already want to send or set the security through this
    // manager.
    session->live = true;
    try {
        OnAddSession(session);
    } catch (const std::exception&) {
        Logger::Log("add session fail");
    }
}

void Manager::DelSession(const SessionPtr& session) {
    try {
        OnDelSession(session);
    } catch (const std::exception&) {
        Logger::Log("del session fail");
    }
    // Cleared last, so that the session still counts as valid during OnDelSession, and outside the
    // try block, so that an exception can't leave it live.
    session->live = false;
}

bool Manager::Send(const SessionPtr& session, Protocol& message) {
    if (!IsValidSession(session)) return false;
    session->Send(message);
    return true;
}

bool Manager::Close(const SessionPtr& session) {
    if (!IsValidSession(session)) return false;
    session->Close(CloseCode::CLOSE_ACTIVE);
    return true;
}

bool Manager::SetISecurity(const SessionPtr& session, Security::Type type, const Octets& key) {
    if (!IsValidSession(session)) return false;
    session->SetISecurity(type, key);
    return true;
}

bool Manager::SetOSecurity(const SessionPtr& session, Security::Type type, const Octets& key) {
    if (!IsValidSession(session)) return false;
    session->SetOSecurity(type, key);
    return true;
}

bool Manager::ChangeState(const SessionPtr& session, std::string_view name) {
    if (!IsValidSession(session)) return false;
    session->ChangeState(name);
    return true;
}

bool Manager::InputPolicy(int32_t type, int32_t serial, int32_t) const {
    // The flag alone admits a script's message, as its type may have no stub. With the flag clear,
    // the type must be registered.
    return (serial & Protocol::FLAG_LUA) || Protocol::GetStub(type);
}

}  // namespace Vortel::IO
