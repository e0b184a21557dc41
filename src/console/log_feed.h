// A base class for components that read the client's log. They get the lines of all threads in the next frame, on the
// main thread.
#pragma once

#include "base/log.h"
#include "engine/component.h"

namespace DebugConsole {

struct LogLine {
    base::LogLevel level;
    std::string text;  // for errors, a stack trace may follow the first line
    bool IsError() const { return level == base::LogLevel::Error || level == base::LogLevel::Exception; }
};

class LogReader : public engine::Component {
protected:
    virtual void OnLog(const LogLine& line) = 0;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    struct Feed;
    std::shared_ptr<Feed> feed_;
};

}  // namespace DebugConsole
