#include "net/logger.h"

namespace Vortel::Common {
namespace {

std::atomic<ILoggerSpi*> current = nullptr;

}  // namespace

void Logger::Init(std::shared_ptr<ILoggerSpi> impl) {
    static std::mutex lock;  // guards installed
    // Loggers are never released, because another thread may still be writing to an earlier one.
    static auto& installed = *new std::vector<std::shared_ptr<ILoggerSpi>>;
    std::lock_guard guard(lock);
    installed.push_back(impl);
    current = impl.get();
}

ILoggerSpi* Logger::Installed() {
    return current;
}

}  // namespace Vortel::Common
