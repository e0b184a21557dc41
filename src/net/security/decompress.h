#pragma once

#include "net/security/arc4.h"

namespace Vortel::Common::Security {

// Deciphers, once keyed, and decompresses what CompressARC4Security made, cut into pieces of any size.
//
// Gives out all that has fully arrived. The last byte is always kept back, so the end of a block is taken in when the
// next one begins. Throws MarshalException on what no compressor makes.
class DecompressARC4Security : public Security {
public:
    static constexpr int32_t MAX_EXPANSION = 32 << 20;  // of one Update; frames are far smaller

    DecompressARC4Security() : Security(Type::DecompressArc4) {}
    void SetParameter(const Octets& key) override { arc4_.emplace().SetParameter(key); }
    Octets& Update(Octets& data) override;
    void Follow(const Security& previous) override { foreign_ = previous.Owed(); }
    int32_t Owed() const override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<DecompressARC4Security>(*this); }

private:
    std::optional<ARC4Security> arc4_;
    Octets input_;         // not yet taken in
    size_t usedBits_ = 0;  // of its first byte
    Octets block_;         // what the unfinished block gave so far
    Octets output_;
    int32_t foreign_ = 0;  // bytes to come that belong to the transform before this one
};

}  // namespace Vortel::Common::Security
