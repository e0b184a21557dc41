// Feeds any bytes, in pieces of any size, to the decompression, which must succeed or throw a MarshalException.
#include "net/octets_stream.h"
#include "net/security/security.h"

using namespace Vortel::Common;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    auto transform = Security::Security::Create(Security::Security::Type::DecompressArc4);
    size_t step = 1 + *data;
    try {
        for (size_t at = 1; at < size; at += step) {
            Octets piece(Octets::Bytes(data + at, std::min(step, size - at)));
            transform->Update(piece);
        }
    } catch (const MarshalException&) {
    }
    return 0;
}
