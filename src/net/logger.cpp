#include "net/logger.h"

namespace Vortel::Common {
namespace {

std::atomic<std::shared_ptr<ILoggerSpi>>& Current() {
    static std::atomic<std::shared_ptr<ILoggerSpi>> current;
    return current;
}

}  // namespace

void Logger::Init(std::shared_ptr<ILoggerSpi> impl) {
    Current() = std::move(impl);
}

std::shared_ptr<ILoggerSpi> Logger::Installed() {
    return Current();
}

}  // namespace Vortel::Common
