#pragma once

#include "net/security/arc4.h"

namespace Vortel::Common::Security {

constexpr uint32_t MPPC_HIST_LEN = 8192;  // a block never holds more

// Compresses with MPPC (the codes of RFC 2118, without packet headers) and then, once keyed, enciphers.
//
// What one Update gives stands for itself: blocks that refer to nothing before them, each with an end code and zero
// bits up to the next byte.
class CompressARC4Security : public Security {
public:
    CompressARC4Security() : Security(Type::CompressArc4) {}
    void SetParameter(const Octets& key) override { arc4_.emplace().SetParameter(key); }
    Octets& Update(Octets& data) override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<CompressARC4Security>(*this); }

private:
    void CompressBlock(Octets::Bytes block);

    std::optional<ARC4Security> arc4_;
    // Blocks end where the window of the peer's format does; a position is where in the window a byte would stand.
    uint32_t position_ = 0;
    std::array<uint16_t, MPPC_HIST_LEN> latest_{};  // position of the latest three bytes with this hash
    Octets output_;
};

}  // namespace Vortel::Common::Security
