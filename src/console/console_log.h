// The latest entries of the log, for the console and the mail that it sends.
#pragma once

#include <deque>

#include "console/log_feed.h"

namespace DebugConsole {

// Collects entries while it is in the scene. They are kept after its destruction.
class ConsoleLog : public LogReader {
public:
    struct Entries {
        std::deque<std::string> ConsoleOutput;  // oldest first
        int textStartSerial = 0;
        int textEndSerial = -1;
        int MaxLogAmount = 30;  // each error raises it by 30, up to 300
    };
    static Entries& Get();
    static void AddNewOutput(const std::string& msg);

protected:
    void OnLog(const LogLine& line) override;
};

}  // namespace DebugConsole
