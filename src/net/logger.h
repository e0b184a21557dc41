// The network library's log. Its lines are dropped until the application installs a logger with Init.
#pragma once

#include <fmt/format.h>

#include "base/common.h"

namespace Vortel::Common {

// Receives the lines of the log. Called from any thread.
class ILoggerSpi {
public:
    virtual ~ILoggerSpi() = default;
    virtual void Log(std::string_view msg, fmt::format_args args) = 0;
    virtual void Error(std::string_view msg, fmt::format_args args) = 0;
};

class Logger {
public:
    static void Init(std::shared_ptr<ILoggerSpi> impl);

    template <class... Args>
    static void Log(fmt::format_string<const Args&...> msg, const Args&... args) {
        if (auto impl = Installed()) impl->Log(View(msg), fmt::make_format_args(args...));
    }
    template <class... Args>
    static void Error(fmt::format_string<const Args&...> msg, const Args&... args) {
        if (auto impl = Installed()) impl->Error(View(msg), fmt::make_format_args(args...));
    }

private:
    static std::string_view View(fmt::string_view text) { return {text.data(), text.size()}; }
    static ILoggerSpi* Installed();
};

}  // namespace Vortel::Common
