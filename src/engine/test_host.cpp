/*
 * Moves the test clocks by hand and makes a temporary folder at the first request, which the
 * destructor deletes with its contents.
 */
#include "engine/test_host.h"

#include <filesystem>

namespace engine {

void TestHost::Advance(double seconds) {
    steadySeconds += seconds;
    // A tick is 100 nanoseconds, so 0.1 seconds add 1000000.
    utcTicks += std::llround(seconds * 1e7);
}

std::string TestHost::WritableFolder() {
    if (writableFolder_.empty()) {
        writableFolder_ = (std::filesystem::temp_directory_path() / "client-test-XXXXXX").string();
        // mkdtemp writes the chosen name over the X's in place.
        if (!mkdtemp(writableFolder_.data())) throw std::runtime_error("Can't make a folder like " + writableFolder_);
    }
    return writableFolder_;
}

TestHost::~TestHost() {
    std::error_code ignored;
    if (!writableFolder_.empty()) std::filesystem::remove_all(writableFolder_, ignored);
}

}  // namespace engine
