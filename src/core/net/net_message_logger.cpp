#include "core/net/net_message_logger.h"

#include "base/format.h"
#include "base/log.h"
#include "core/net_data_manager.h"
#include "framework/thread_safe_logger.h"

namespace Client {

void NetMessageLogger::LogMessage(std::string_view direction, const Vortel::IO::Protocol& message) {
    if (!NetDataManager::Instance().RuntimeEnvironmentData.NetMessageLog) return;
    base::log::Info(base::Format("{0} Message: {1}, size={2}.", direction, message.ToString(), message.size));
}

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
