#pragma once

#include "net/security/security.h"

namespace Vortel::Common::Security {

// MD5 of all data passed to Update since the last Final.
class MD5Hash : public Security {
public:
    MD5Hash() : Security(Type::Md5) {}
    Octets& Update(Octets& o) override;
    Octets& Final(Octets& digest) override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<MD5Hash>(*this); }

    static Octets Digest(Octets::Bytes o);
    static Octets Digest(std::string_view o);

private:
    Octets context_;
};

// HMAC with MD5, of all data passed to Update since the last Final. SetParameter sets the key.
class HMAC_MD5Hash : public Security {
public:
    HMAC_MD5Hash() : Security(Type::HmacMd5) {}
    void SetParameter(const Octets& param) override { key_ = param; }
    Octets& Update(Octets& o) override;
    Octets& Final(Octets& digest) override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<HMAC_MD5Hash>(*this); }

private:
    Octets key_;
    Octets context_;
};

// Salted password hashes as text, ITERATIONS:SALT:KEY, with the salt and the PBKDF2 key in hexadecimal.
namespace PasswordHash {

constexpr int SALT_BYTE_SIZE = 24;
constexpr int HASH_BYTE_SIZE = 24;
constexpr int PBKDF2_ITERATIONS = 1000;

std::string CreateHash(std::string_view password);
// Throws std::invalid_argument if `correctHash` isn't such a text.
bool ValidatePassword(std::string_view password, std::string_view correctHash);

}  // namespace PasswordHash

}  // namespace Vortel::Common::Security
