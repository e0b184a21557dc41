#include "framework/thread_safe_logger.h"

namespace Framework {

// Never destroyed: the network thread may outlast main().
ThreadSafeLogger& ThreadSafeLogger::Instance() {
    static auto& instance = *new ThreadSafeLogger;
    return instance;
}

void ThreadSafeLogger::Add(base::LogLevel level, std::string text) {
    std::lock_guard guard(lock_);
    queue_.push_back({level, std::move(text)});
}

void ThreadSafeLogger::Update() {
    std::vector<Line> lines;
    {
        std::lock_guard guard(lock_);
        lines.swap(queue_);
    }
    // Written without the lock, because a listener of the log may queue lines itself.
    for (const Line& line : lines) base::log::Write(line.level, line.text);
}

}  // namespace Framework
