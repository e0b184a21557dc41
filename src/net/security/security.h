// Stream transforms: what every byte of a connection passes through, one for each direction.
#pragma once

#include "net/octets.h"

namespace Vortel::Common::Security {

// A transform keeps its state from call to call and is replaced, never reset. Not thread-safe.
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
    // Takes the place of `previous` in a stream, of whose last data some bytes may still be on their way.
    virtual void Follow(const Security& /*previous*/) {}
    virtual int32_t Owed() const { return 0; }  // how many those are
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

// Overwrites the data, spare bytes included.
class Random : public Security, public std::enable_shared_from_this<Random> {
public:
    Random() : Security(Type::Random) {}
    Octets& Update(Octets& data) override;
    std::shared_ptr<Security> Clone() override { return shared_from_this(); }
};

// Fit for keys.
Octets RandomBytes(int32_t count);

}  // namespace Vortel::Common::Security
