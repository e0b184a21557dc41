// Stream transforms: compression, encryption and digests. All bytes of a connection pass through one in each direction.
#pragma once

#include "net/octets.h"

namespace Vortel::Common::Security {

// A transform keeps its state between calls, and is replaced rather than reset. Not thread-safe.
class Security {
public:
    enum class Type : int32_t { Null, Random, Arc4, Md5, HmacMd5, CompressArc4, DecompressArc4 };

    // A fresh transform of that type; an unknown type passes everything through.
    static std::shared_ptr<Security> Create(Type type);
    static std::shared_ptr<Security> Create(int32_t type) { return Create(static_cast<Type>(type)); }

    virtual ~Security() = default;
    virtual void SetParameter(const Octets& /*key*/) {}
    virtual void GetParameter(Octets& /*out*/) const {}
    virtual Octets& Update(Octets& data) { return data; }  // transforms in place
    virtual Octets& Final(Octets& data) { return data; }   // ends a digest
    // Called when this transform replaces `previous`, whose last bytes may not have arrived yet.
    virtual void Follow(const Security& /*previous*/) {}
    virtual int32_t Owed() const { return 0; }  // number of bytes still to come that belong to this transform
    virtual std::shared_ptr<Security> Clone() = 0;

    const Type type;

protected:
    explicit Security(Type type) : type(type) {}
    Security(const Security&) = default;
};

// Passes everything through.
class NullSecurity : public Security, public std::enable_shared_from_this<NullSecurity> {
public:
    NullSecurity() : Security(Type::Null) {}
    std::shared_ptr<Security> Clone() override { return shared_from_this(); }
};

// Overwrites the whole buffer with random bytes, up to its capacity.
class Random : public Security, public std::enable_shared_from_this<Random> {
public:
    Random() : Security(Type::Random) {}
    Octets& Update(Octets& data) override;
    std::shared_ptr<Security> Clone() override { return shared_from_this(); }
};

// Cryptographically secure random bytes.
Octets RandomBytes(int32_t count);

}  // namespace Vortel::Common::Security
