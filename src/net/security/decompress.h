#pragma once

#include "net/security/arc4.h"

namespace Vortel::Common::Security {

// Decrypts, once a key is set, and decompresses the output of CompressARC4Security, in pieces of any size.
//
// Update returns all that can be decoded so far. The last received byte is always held back, so the end of a block is
// processed only when the next one begins. Throws MarshalException for codes that no compressor writes, and for more
// output than MAX_EXPANSION.
class DecompressARC4Security : public Security {
public:
    static constexpr int32_t MAX_EXPANSION = 32 << 20;  // bytes of output of one Update; twice the largest body

    DecompressARC4Security() : Security(Type::DecompressArc4) {}
    void SetParameter(const Octets& key) override { arc4_.emplace().SetParameter(key); }
    Octets& Update(Octets& data) override;
    void Follow(const Security& previous) override { foreign_ = previous.Owed(); }
    int32_t Owed() const override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<DecompressARC4Security>(*this); }

private:
    std::optional<ARC4Security> arc4_;
    Octets input_;         // not yet decoded
    size_t usedBits_ = 0;  // bits of input_'s first byte that are decoded
    Octets block_;         // the decoded part of the unfinished block
    Octets output_;
    int32_t foreign_ = 0;  // bytes still to come that are meant for the transform that this one replaced
};

}  // namespace Vortel::Common::Security
