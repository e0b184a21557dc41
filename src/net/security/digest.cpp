#include "net/security/digest.h"

#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <charconv>

namespace Vortel::Common::Security {
namespace {

constexpr int MD5_SIZE = 16;

void Check(bool done) {
    if (!done) throw std::runtime_error("the cryptography library failed");
}

}  // namespace

Octets& MD5Hash::Update(Octets& o) {
    context_.insert(context_.size(), o);
    return o;
}

Octets& MD5Hash::Final(Octets& digest) {
    digest = Digest(context_);
    context_.clear();
    return digest;
}

Octets MD5Hash::Digest(Octets::Bytes o) {
    Octets digest(MD5_SIZE);
    Check(EVP_Digest(o.data(), o.size(), digest.Extend(MD5_SIZE), nullptr, EVP_md5(), nullptr));
    return digest;
}

Octets MD5Hash::Digest(std::string_view o) {
    return Digest(Octets::Bytes(reinterpret_cast<const uint8_t*>(o.data()), o.size()));
}

Octets& HMAC_MD5Hash::Update(Octets& o) {
    context_.insert(context_.size(), o);
    return o;
}

Octets& HMAC_MD5Hash::Final(Octets& digest) {
    digest.resize(MD5_SIZE);
    const void* key = key_.empty() ? "" : static_cast<const void*>(key_.data());
    Check(HMAC(EVP_md5(), key, key_.size(), context_.data(), context_.size(), digest.data(), nullptr));
    context_.clear();
    return digest;
}

namespace PasswordHash {
namespace {

Octets Derive(std::string_view password, const Octets& salt, int iterations, int size) {
    Octets key;
    Check(PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), salt.data(), salt.size(), iterations,
                            EVP_sha1(), size, key.Extend(size)));
    return key;
}

template <class T>
T Number(std::string_view text, int base) {
    T value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    if (error != std::errc() || end != text.data() + text.size()) throw std::invalid_argument("not a password hash");
    return value;
}

Octets FromHex(std::string_view hex) {
    Octets bytes;
    for (size_t i = 0; i + 1 < hex.size(); i += 2) bytes.push_back(Number<uint8_t>(hex.substr(i, 2), 16));
    return bytes;
}

}  // namespace

std::string CreateHash(std::string_view password) {
    Octets salt = RandomBytes(SALT_BYTE_SIZE);
    Octets key = Derive(password, salt, PBKDF2_ITERATIONS, HASH_BYTE_SIZE);
    return fmt::format("{}:{}:{}", PBKDF2_ITERATIONS, salt.ToString(), key.ToString());
}

bool ValidatePassword(std::string_view password, std::string_view correctHash) {
    size_t first = correctHash.find(':');
    size_t second = first == correctHash.npos ? first : correctHash.find(':', first + 1);
    if (second == correctHash.npos) throw std::invalid_argument("not a password hash");
    int iterations = Number<int>(correctHash.substr(0, first), 10);
    Octets salt = FromHex(correctHash.substr(first + 1, second - first - 1));
    Octets stored = FromHex(correctHash.substr(second + 1));
    if (iterations < 1 || stored.empty()) throw std::invalid_argument("not a password hash");

    Octets key = Derive(password, salt, iterations, stored.size());
    return CRYPTO_memcmp(stored.data(), key.data(), stored.size()) == 0;
}

}  // namespace PasswordHash
}  // namespace Vortel::Common::Security
