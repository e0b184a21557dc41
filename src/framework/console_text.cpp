/*
 * Builds log lines, prefixed with frame and time unless the current engine's flag is off.
 */
#include "framework/console_text.h"

#include "engine/engine.h"
#include "engine/time.h"

namespace Framework::ConsoleText {

bool& IsDetailedMessage() {
    struct Kind {
        bool isDetailed = true;
    };
    return engine::Current().Service<Kind>().isDetailed;
}

std::string FormatMessage(std::string_view message) {
    // An empty text such as "" has a data pointer, so it stays empty.
    if (!message.data()) message = "null text (-__-)";
    if (!IsDetailedMessage()) return std::string(message);
    return base::Format("[frame={0}, time={1:F3}] {2}", engine::Time::FrameCount(), engine::Time::RealNow(), message);
}

}  // namespace Framework::ConsoleText
