#pragma once

#include "net/octets_stream.h"

namespace Vortel::Common {

// Converts between host and network byte order. Each function is its own inverse.
struct ByteOrder {
    static uint16_t byteorder_16(uint16_t x) { return OctetsStream::Swapped(x); }
    static uint32_t byteorder_32(uint32_t x) { return OctetsStream::Swapped(x); }
    static uint64_t byteorder_64(uint64_t x) { return OctetsStream::Swapped(x); }
};

struct StringUtils {
    // Two lower-case digits for each byte.
    static std::string ToHexString(Octets::Bytes bytes) { return Octets(bytes).ToString(); }
};

}  // namespace Vortel::Common
