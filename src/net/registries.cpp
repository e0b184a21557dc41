#include "net/registries.h"

#include "base/type.h"
#include "net/messages/catalogue.h"
#include "net/protocol.h"

namespace Vortel {
namespace {

using Common::MarshalData;
using IO::Protocol;

template <class Prototype, class Register>
bool RegisterAll(Register add) {
    for (auto* schema : Realm::Schemas())
        if (schema->parent == &Prototype::SCHEMA) add(base::Shared(static_cast<Prototype*>(schema->create())));
    return true;
}

const bool KNOWN_TO_SCRIPTS = (base::Type::Register("Vortel.Realm", Realm::Schemas(), {}), true);

}  // namespace

void DataList::RegisterDatas() {
    [[maybe_unused]] static bool done = RegisterAll<MarshalData>(MarshalData::Register);
}

void ProtocolList::RegisterProtocols() {
    [[maybe_unused]] static bool done = RegisterAll<Protocol>(
        [](base::Shared<Protocol> prototype) { Protocol::Register(prototype->GetProtocolType(), prototype); });
}

}  // namespace Vortel
