// Feeds any bytes to the reader of cinema files. Whatever it accepts must survive being written and read again.
#include <cstdlib>

#include "base/log.h"
#include "cinema/file/block_file.h"
#include "cinema/file/cinema_data.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Cinema::CinemaData cinema, again;
    try {
        Cinema::ReadBlock({reinterpret_cast<const char*>(data), size}, cinema);
    } catch (const std::exception&) {
        return 0;
    }
    const std::string written = Cinema::WriteBlock(cinema);
    Cinema::ReadBlock(written, again);
    if (Cinema::WriteBlock(again) != written) abort();
    return 0;
}
