#pragma once

#include "net/security/security.h"

namespace Vortel::Common::Security {

// The RC4 cipher. A stream can be encrypted in pieces of any size, with the same result.
class ARC4Security : public Security {
public:
    ARC4Security() : Security(Type::Arc4) {}
    void SetParameter(const Octets& key) override;  // needs at least one byte
    Octets& Update(Octets& data) override;
    std::shared_ptr<Security> Clone() override { return std::make_shared<ARC4Security>(*this); }

private:
    std::array<uint8_t, 256> perm_{};
    uint8_t index1_ = 0;
    uint8_t index2_ = 0;
};

}  // namespace Vortel::Common::Security
