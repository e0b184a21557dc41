/*
 * Keeps log lines in a queue numbered from textStartSerial to textEndSerial. Both must move with
 * it: their difference plus 1 is the number of lines, 0 at the start.
 */
#include "console/console_log.h"

#include "base/describe.h"
#include "engine/engine.h"

namespace DebugConsole {

ConsoleLog::Entries& ConsoleLog::Get() {
    return engine::Current().Service<Entries>();
}

void ConsoleLog::AddNewOutput(const std::string& msg) {
    Entries& entries = Get();
    if (int(entries.ConsoleOutput.size()) > entries.MaxLogAmount) {
        entries.ConsoleOutput.pop_front();
        ++entries.textStartSerial;
    }
    entries.ConsoleOutput.push_back(msg);
    ++entries.textEndSerial;
}

void ConsoleLog::OnLog(const LogLine& line) {
    constexpr int MORE = 30, MOST = 300;
    int& limit = Get().MaxLogAmount;
    // Raised before the line is added, so that below 300 an error doesn't push out the lines that
    // led to it.
    if (line.IsError() && limit < MOST) limit += MORE;
    AddNewOutput(line.text);
}

DESCRIBE(ConsoleLog, "DebugConsole.ConsoleLog") {
    type.base<engine::Component>();
}

}  // namespace DebugConsole
