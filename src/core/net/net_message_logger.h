// Errors of the network library, from whatever thread, reach the client's log.
#pragma once

#include "net/logger.h"
#include "net/protocol.h"

namespace Client {

class NetMessageLogger final : public Vortel::Common::ILoggerSpi {
public:
    // Every message that the client sends and receives, if the runtime data say so.
    static void LogMessage(std::string_view direction, const Vortel::IO::Protocol& message);

    void Log(std::string_view, fmt::format_args) override {}
    void Error(std::string_view msg, fmt::format_args args) override;
};

}  // namespace Client
