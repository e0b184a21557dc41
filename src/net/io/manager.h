#pragma once

#include "net/io/session.h"

namespace Vortel::IO {

// Receives the events of its sessions, on the network thread. Callers use it to send over a session and to close it.
//
// Each session keeps its manager alive: close the sessions before releasing the manager.
class Manager : public FramePolicy, public std::enable_shared_from_this<Manager> {
public:
    using SessionPtr = std::shared_ptr<Session>;

    std::string HostName;
    int32_t Port = 0;

    virtual std::string_view Identification() const = 0;
    virtual void OnAddSession(const SessionPtr& session) = 0;
    virtual void OnDelSession(const SessionPtr& session) = 0;
    // `generation` identifies the attempt that failed.
    virtual void OnConnectOpenFail(int32_t generation, const std::string& reason) = 0;
    virtual void OnRecvData(Session& /*session*/) {}  // called before the data is decoded
    virtual void OnRecvProtocol(Session& /*session*/, base::Shared<Protocol> /*message*/) {}

    void AddSession(const SessionPtr& session);
    void DelSession(const SessionPtr& session);

    // True if the session is live and belongs to this manager.
    bool IsValidSession(const SessionPtr& session) const {
        return session && session->live && session->BelongsTo(*this);
    }
    // These do nothing and return false if the session isn't valid.
    bool Send(const SessionPtr& session, Protocol& message);
    bool Close(const SessionPtr& session);
    bool SetISecurity(const SessionPtr& session, Security::Type type, const Octets& key);
    bool SetOSecurity(const SessionPtr& session, Security::Type type, const Octets& key);
    bool ChangeState(const SessionPtr& session, std::string_view name);

    // Accepts messages that scripts read, and those whose type is registered.
    bool InputPolicy(int32_t type, int32_t serial, int32_t size) const override;
};

}  // namespace Vortel::IO
