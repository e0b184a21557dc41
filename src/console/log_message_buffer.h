// The latest lines of the log, for the Lua console.
#pragma once

#include <deque>

#include "console/log_feed.h"

namespace Framework::DeveloperConsole {

class LogMessageBuffer : public DebugConsole::LogReader {
public:
    // On the scene object "Code" or, without it, on one of its own.
    static LogMessageBuffer& Instance();

    const std::deque<std::string>& ConsoleOutput() const { return consoleOutput_; }  // the oldest first
    int MaxLogAmount = 100;
    base::Event<> OnNewLogAdded;
    void AddNewOutput(std::string line);

protected:
    void OnLog(const DebugConsole::LogLine& line) override;

private:
    std::deque<std::string> consoleOutput_;
};

}  // namespace Framework::DeveloperConsole
