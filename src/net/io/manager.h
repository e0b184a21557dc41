#pragma once

#include "net/io/session.h"

namespace Vortel::IO {

// Hears what happens to its sessions, on the network thread, and reaches those that are live.
//
// Lives as long as a session of its own does: close the sessions before letting go of it.
class Manager : public FramePolicy, public std::enable_shared_from_this<Manager> {
public:
    using SessionPtr = std::shared_ptr<Session>;

    std::string HostName;
    int32_t Port = 0;

    virtual std::string_view Identification() const = 0;
    virtual void OnAddSession(const SessionPtr& session) = 0;
    virtual void OnDelSession(const SessionPtr& session) = 0;
    virtual void OnConnectOpenFail(int32_t generation, const std::string& reason) = 0;  // of the attempt that failed
    virtual void OnRecvData(Session& /*session*/) {}  // before the messages that the data completes
    virtual void OnRecvProtocol(Session& /*session*/, base::Shared<Protocol> /*message*/) {}

    void AddSession(const SessionPtr& session);
    void DelSession(const SessionPtr& session);

    // Whether it is live, and this manager's own.
    bool IsValidSession(const SessionPtr& session) const {
        return session && session->live && session->BelongsTo(*this);
    }
    // These do nothing and return false when the session is no longer live.
    bool Send(const SessionPtr& session, Protocol& message);
    bool Close(const SessionPtr& session);
    bool SetISecurity(const SessionPtr& session, Security::Type type, const Octets& key);
    bool SetOSecurity(const SessionPtr& session, Security::Type type, const Octets& key);
    bool ChangeState(const SessionPtr& session, std::string_view name);

    // Lets in what scripts read themselves, and messages with a class of their own.
    bool InputPolicy(int32_t type, int32_t serial, int32_t size) const override;
};

}  // namespace Vortel::IO
