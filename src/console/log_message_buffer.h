// The latest lines of the log, for the Lua console.
#pragma once

#include <deque>

#include "console/log_feed.h"

namespace Framework::DeveloperConsole {

class LogMessageBuffer : public DebugConsole::LogReader {
public:
    // The component on the scene object "Code" or, if that is missing, on an object of its own. Created at the first
    // call.
    static LogMessageBuffer& Instance();

    const std::deque<std::string>& ConsoleOutput() const { return consoleOutput_; }  // oldest first
    int MaxLogAmount = 100;
    base::Event<> OnNewLogAdded;
    void AddNewOutput(std::string line);

protected:
    void OnLog(const DebugConsole::LogLine& line) override;

private:
    std::deque<std::string> consoleOutput_;
};

}  // namespace Framework::DeveloperConsole
