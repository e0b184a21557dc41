#include "net/security/security.h"

#include <openssl/rand.h>

#include "net/security/arc4.h"
#include "net/security/compress.h"
#include "net/security/decompress.h"
#include "net/security/digest.h"

namespace Vortel::Common::Security {

std::shared_ptr<Security> Security::Create(Type type) {
    // In the order of Type. Never destroyed: the network thread may outlast main().
    static const auto& PROTOTYPES = *new std::vector<std::shared_ptr<Security>>{
        std::make_shared<NullSecurity>(),           std::make_shared<Random>(),
        std::make_shared<ARC4Security>(),           std::make_shared<MD5Hash>(),
        std::make_shared<HMAC_MD5Hash>(),           std::make_shared<CompressARC4Security>(),
        std::make_shared<DecompressARC4Security>(),
    };
    auto index = static_cast<size_t>(type);
    return PROTOTYPES[index < PROTOTYPES.size() ? index : 0]->Clone();
}

Octets& Random::Update(Octets& data) {
    std::span<uint8_t> all = data.array();
    if (RAND_bytes(all.data(), static_cast<int>(all.size())) != 1) throw std::runtime_error("no random bytes");
    return data;
}

Octets RandomBytes(int32_t count) {
    Octets bytes(count);
    Random().Update(bytes);
    bytes.resize(count);
    return bytes;
}

}  // namespace Vortel::Common::Security
