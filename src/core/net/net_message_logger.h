// Writes the network library's errors, which may come from any thread, to the client's log.
#pragma once

#include "net/logger.h"
#include "net/protocol.h"

namespace Client {

class NetMessageLogger final : public Vortel::Common::ILoggerSpi {
public:
    // Logs a message that was sent or received, if RuntimeEnvironmentData.NetMessageLog is set.
    static void LogMessage(std::string_view direction, const Vortel::IO::Protocol& message);

    void Log(std::string_view, fmt::format_args) override {}
    void Error(std::string_view msg, fmt::format_args args) override;
};

}  // namespace Client
