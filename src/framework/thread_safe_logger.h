// Log lines from any thread, written to the log by the main thread.
#pragma once

#include "base/log.h"

namespace Framework {

class ThreadSafeLogger {
public:
    static ThreadSafeLogger& Instance();

    void Log(std::string value) { Add(base::LogLevel::Info, std::move(value)); }
    void LogWarning(std::string value) { Add(base::LogLevel::Warning, std::move(value)); }
    void LogError(std::string value) { Add(base::LogLevel::Error, std::move(value)); }

    // Main thread only. Writes the waiting lines in the order in which they came.
    void Update();

private:
    struct Line {
        base::LogLevel level;
        std::string text;
    };
    void Add(base::LogLevel level, std::string text);

    std::mutex lock_;  // guards queue_
    std::vector<Line> queue_;
};

}  // namespace Framework
