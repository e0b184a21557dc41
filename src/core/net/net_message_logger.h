// Errors of the network library, from whatever thread, reach the client's log.
#pragma once

#include "net/logger.h"

namespace Client {

class NetMessageLogger final : public Vortel::Common::ILoggerSpi {
public:
    void Log(std::string_view, fmt::format_args) override {}
    void Error(std::string_view msg, fmt::format_args args) override;
};

}  // namespace Client
