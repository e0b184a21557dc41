#include "net/security/arc4.h"

namespace Vortel::Common::Security {

void ARC4Security::SetParameter(const Octets& key) {
    if (key.empty()) throw std::invalid_argument("RC4 needs a key");
    for (int i = 0; i < 256; ++i) perm_[i] = static_cast<uint8_t>(i);
    uint8_t j = 0;
    for (int i = 0; i < 256; ++i) {
        j += perm_[i] + key.data()[i % key.size()];
        std::swap(perm_[i], perm_[j]);
    }
    index1_ = index2_ = 0;
}

Octets& ARC4Security::Update(Octets& data) {
    uint8_t* perm = perm_.data();
    uint8_t i = index1_, j = index2_;
    for (uint8_t& byte : data) {
        uint8_t a = perm[++i];
        j += a;
        uint8_t b = perm[j];
        perm[i] = b;
        perm[j] = a;
        byte ^= perm[static_cast<uint8_t>(a + b)];
    }
    index1_ = i;
    index2_ = j;
    return data;
}

}  // namespace Vortel::Common::Security
