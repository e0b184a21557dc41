#include "console/log_message_buffer.h"

#include "engine/engine.h"
#include "engine/scene.h"

namespace Framework::DeveloperConsole {

LogMessageBuffer& LogMessageBuffer::Instance() {
    auto& known = engine::Current().Service<base::Ref<LogMessageBuffer>>();
    if (!known) {
        engine::SceneObject* code = engine::Scene::Find("Code");
        known = &(code ? *code : engine::SceneObject::Create("LogMessageBuffer")).GetOrAdd<LogMessageBuffer>();
    }
    return *known;
}

void LogMessageBuffer::AddNewOutput(std::string line) {
    consoleOutput_.push_back(std::move(line));
    if (int(consoleOutput_.size()) > MaxLogAmount) consoleOutput_.pop_front();
}

void LogMessageBuffer::OnLog(const DebugConsole::LogLine& line) {
    bool isFirst = true;
    for (size_t start = 0; start < line.text.size();) {
        const size_t end = std::min(line.text.find_first_of("\r\n", start), line.text.size());
        // The stack trace of an error is indented.
        if (end > start)
            AddNewOutput((line.IsError() && !isFirst ? "        " : "") + line.text.substr(start, end - start));
        isFirst = isFirst && end == start;
        start = end + 1;
    }
    OnNewLogAdded();
}

DESCRIBE(LogMessageBuffer, "Framework.DeveloperConsole.LogMessageBuffer") {
    type.base<engine::Component>();
}

}  // namespace Framework::DeveloperConsole
