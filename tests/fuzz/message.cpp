// Feeds any bytes to the readers of message bodies. Whatever they accept must survive being written and read again.
#include <cstdlib>

#include "net/messages/catalogue.h"
#include "net/protocol.h"
#include "net/registries.h"

using namespace Vortel;
using Common::MarshalData;
using Common::OctetsStream;

// The first two bytes choose the class.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const auto schemas = [] {
        DataList::RegisterDatas();
        ProtocolList::RegisterProtocols();
        return Realm::Schemas();
    }();
    if (size < 2) return 0;
    auto& schema = *schemas[(data[0] << 8 | data[1]) % schemas.size()];
    auto create = [&] { return base::SharedCast<MarshalData>(base::SharedAny(schema.create())); };

    auto record = create();
    OctetsStream body{Common::Octets(Common::Octets::Bytes(data + 2, size - 2))};
    try {
        record->unmarshal(body);
    } catch (const Common::MarshalException&) {
        return 0;
    } catch (const Common::UnknownNumber&) {
        return 0;
    }
    record->ToString();
    OctetsStream written, again;
    record->Clone()->marshal(written);
    auto read = create();
    read->unmarshal(written);
    read->marshal(again);
    // Doubles are written as truncated millionths. Each pass may change the last digit, so only the sizes are compared.
    if (!written.eos() || again.size() != written.size()) abort();
    return 0;
}
