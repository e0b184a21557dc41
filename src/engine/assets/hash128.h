// A hash of 128 bits that identifies a version of a bundle.
#pragma once

#include "base/common.h"

namespace engine {

struct Hash128 {
    std::array<uint8_t, 16> bytes{};

    // The hash of a bundle's file as it is downloaded: the first half of its SHA-256.
    static Hash128 Of(std::string_view bytes);
    // Reads 32 hexadecimal digits; anything else gives the empty hash.
    static Hash128 Parse(std::string_view text);
    bool IsEmpty() const { return *this == Hash128(); }
    bool operator==(const Hash128&) const = default;
};
std::string ToText(const Hash128& hash);

}  // namespace engine
