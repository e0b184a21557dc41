/*
 * Throws for empty callbacks, and logs a std::exception from the given work, letting exceptions of
 * other types through.
 */
#include "base/callback.h"

#include "base/log.h"

namespace base {

void ThrowEmptyCallback() {
    throw std::logic_error("There is no function to call");
}

void LogErrors(FunctionRef<void()> work) {
    try {
        work();
    } catch (const std::exception& error) {
        log::Write(LogLevel::Exception, error.what());
    }
}

}  // namespace base
