#include "console/log_feed.h"

namespace DebugConsole {

struct LogReader::Feed {
    void Add(base::LogLevel level, const std::string& text) {
        const std::lock_guard guard(lock);
        lines.push_back({level, text});
    }
    std::mutex lock;  // guards lines
    std::vector<LogLine> lines;
};

void LogReader::OnCreate() {
    feed_ = std::make_shared<Feed>();
    base::log::Listen({feed_, &Feed::Add});
}

void LogReader::OnUpdate() {
    std::vector<LogLine> lines;
    {
        const std::lock_guard guard(feed_->lock);
        lines.swap(feed_->lines);
    }
    for (const LogLine& line : lines) OnLog(line);
}

void LogReader::OnDestroy() {
    base::log::StopListening({feed_, &Feed::Add});
}

}  // namespace DebugConsole
