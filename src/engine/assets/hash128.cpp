/*
 * Makes the hashes that tell bundle versions apart, either from a file's bytes or from hexadecimal
 * text, and writes them as 32 lowercase digits, which Parse turns back into the same hash.
 */
#include "engine/assets/hash128.h"

#include <openssl/evp.h>

#include <charconv>

#include "base/describe.h"

namespace engine {

Hash128 Hash128::Of(std::string_view bytes) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_sha256(), nullptr))
        throw std::runtime_error("SHA-256 isn't there");
    Hash128 hash;
    // The digest has 32 bytes, of which the first 16 are kept.
    std::copy_n(digest.begin(), hash.bytes.size(), hash.bytes.begin());
    return hash;
}

Hash128 Hash128::Parse(std::string_view text) {
    Hash128 hash;
    if (text.size() != 2 * hash.bytes.size()) return {};
    for (size_t i = 0; i < hash.bytes.size(); ++i) {
        const char* digits = text.data() + 2 * i;
        // For "4g", from_chars stops after the 4, so the whole text is refused.
        if (std::from_chars(digits, digits + 2, hash.bytes[i], 16).ptr != digits + 2) return {};
    }
    return hash;
}

std::string ToText(const Hash128& hash) {
    std::string text;
    for (uint8_t byte : hash.bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

DESCRIBE(Hash128, "Hash128") {
    MEMBERS(Parse);
    type.method("ToString", [](const Hash128& hash) { return ToText(hash); });
}

}  // namespace engine
