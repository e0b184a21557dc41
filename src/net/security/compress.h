#pragma once

#include "net/security/arc4.h"

namespace Vortel::Common::Security {

constexpr uint32_t MPPC_HIST_LEN = 8192;  // most bytes that a block holds, uncompressed

// Compresses with MPPC (the codes of RFC 2118, without packet headers) and then, once a key is set, encrypts.
//
// Each Update produces whole blocks. A block copies nothing from earlier ones, and ends with an end code and zero bits
// up to the next byte.
class CompressARC4Security : public Security {
public:
    CompressARC4Security() : Security(Type::CompressArc4) {}
    void SetParameter(const Octets& key) override { arc4_.emplace().SetParameter(key); }
    Octets& Update(Octets& data) override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<CompressARC4Security>(*this); }

private:
    void CompressBlock(Octets::Bytes block);

    std::optional<ARC4Security> arc4_;
    // Position of the next byte in a window of MPPC_HIST_LEN bytes. A block also ends where the window does.
    uint32_t position_ = 0;
    std::array<uint16_t, MPPC_HIST_LEN> latest_{};  // by hash of three bytes: where it last occurred
    Octets output_;
};

}  // namespace Vortel::Common::Security
