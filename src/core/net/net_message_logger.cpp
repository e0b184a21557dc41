#include "core/net/net_message_logger.h"

#include "framework/thread_safe_logger.h"

namespace Client {

void NetMessageLogger::Error(std::string_view msg, fmt::format_args args) {
    std::string text;
    try {
        text = fmt::vformat(msg, args);
    } catch (const fmt::format_error&) {
        text = msg;
    }
    Framework::ThreadSafeLogger::Instance().LogError(std::move(text));
}

}  // namespace Client
