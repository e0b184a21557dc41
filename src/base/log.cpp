/*
 * Passes each log line to the registered listeners while holding one process-wide lock, and lets a
 * capture object record lines by registering its own method as a listener. The lock is taken
 * before a capture's own lock, so nothing may write to the log while holding the latter.
 */
#include "base/log.h"

namespace base {
namespace log {
namespace {

// Guards the listeners. Recursive, because a listener may write log lines, and add or remove listeners.
std::recursive_mutex& Lock() {
    // Created on first use, so logging works during static initialization too.
    static std::recursive_mutex lock;
    return lock;
}

Event<LogLevel, const std::string&>& Listeners() {
    static Event<LogLevel, const std::string&> listeners;
    return listeners;
}

}  // namespace

void Write(LogLevel level, std::string_view text) {
    std::lock_guard guard(Lock());
    Listeners()(level, std::string(text));
}

void Listen(Listener listener) {
    std::lock_guard guard(Lock());
    Listeners().Add(std::move(listener));
}

void StopListening(const Listener& listener) {
    std::lock_guard guard(Lock());
    Listeners().Remove(listener);
}

}  // namespace log

LogCapture::LogCapture() {
    log::Listen({this, &LogCapture::Keep});
}
LogCapture::~LogCapture() {
    // Waits for a line that another thread is writing, so that thread can't call Keep on a
    // destroyed object.
    log::StopListening({this, &LogCapture::Keep});
}

std::vector<LogCapture::Line> LogCapture::Lines() const {
    std::lock_guard guard(lock_);
    return lines_;
}

bool LogCapture::Has(LogLevel level, std::string_view part) const {
    std::lock_guard guard(lock_);
    return std::any_of(lines_.begin(), lines_.end(), [&](const Line& line) {
        return line.level == level && line.text.find(part) != std::string::npos;
    });
}

int LogCapture::Count(std::string_view part) const {
    std::lock_guard guard(lock_);
    return int(std::count_if(lines_.begin(), lines_.end(),
                             [&](const Line& line) { return line.text.find(part) != std::string::npos; }));
}

void LogCapture::Keep(LogLevel level, const std::string& text) {
    // Lines may be read on one thread while another logs.
    std::lock_guard guard(lock_);
    lines_.push_back({level, text});
}

}  // namespace base
