// The client's log: every line goes to each listener, on the thread that wrote it.
#pragma once

#include "base/callback.h"

namespace base {

enum class LogLevel { Info, Warning, Error, Assert, Exception };

namespace log {

void Write(LogLevel level, std::string_view text);
inline void Info(std::string_view text) {
    Write(LogLevel::Info, text);
}
inline void Warning(std::string_view text) {
    Write(LogLevel::Warning, text);
}
inline void Error(std::string_view text) {
    Write(LogLevel::Error, text);
}

// A listener may add and remove listeners, and write lines itself, while it is called.
using Listener = Callback<void(LogLevel, const std::string&)>;
void Listen(Listener listener);
void StopListening(const Listener& listener);

}  // namespace log

// Keeps the lines that are written during its lifetime, for tests of behaviour that shows only in the log.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;

    struct Line {
        LogLevel level;
        std::string text;
    };
    std::vector<Line> Lines() const;
    bool Has(LogLevel level, std::string_view part) const;
    int Count(std::string_view part) const;

private:
    void Keep(LogLevel level, const std::string& text);
    mutable std::mutex lock_;  // guards lines_
    std::vector<Line> lines_;
};

}  // namespace base
