#pragma once

#include "net/io/linker.h"

namespace Vortel {

// The client's one connection to the game server.
class GameLinker : public Linker {
public:
    static GameLinker& Instance();

    // A link that failed to connect stays Opening: close it before the next attempt.
    void Open(const std::string& hostName, int32_t port) override;
    void Close() override;  // replaces all queued events by one Close event
    void Send(IO::Protocol& message) override;
    int32_t GetNextSerial();  // counts from 1 to 65535, then starts again at 1

    // Filters for the log of sent and received messages: the first selects the types that are left out, the second
    // those that are logged with all their fields, not just by name. Set them while the link is closed.
    using Filter = std::function<bool(int32_t type)>;
    void SetLogOnlyUnderVerboseFilter(Filter filter) { isLogOnlyUnderVerbose_ = std::move(filter); }
    void SetLogAlwayDetailFilter(Filter filter) { isLogAlwayDetail_ = std::move(filter); }

    std::string_view Identification() const override { return "GameLinker"; }
    void OnConnectOpenFail(int32_t generation, const std::string& reason) override;
    void OnRecvProtocol(IO::Session& session, base::Shared<IO::Protocol> message) override;

private:
    bool IsHidden(const IO::Protocol& message) const;
    std::string Shown(const IO::Protocol& message) const;

    Filter isLogOnlyUnderVerbose_, isLogAlwayDetail_;
    uint16_t nextSerial_ = 1;
};

}  // namespace Vortel
