#include "net/marshal_data.h"

#include "net/protocol.h"
#include "net/wire_form.h"

namespace Vortel::Common {
namespace {

using IO::Protocol;

// Needs no lock: it is filled before the network starts, and only read afterwards. Never destroyed: the network thread
// may outlast main().
base::OrderedMap<int32_t, base::Shared<MarshalData>>& Prototypes() {
    static auto& prototypes = *new base::OrderedMap<int32_t, base::Shared<MarshalData>>;
    return prototypes;
}

}  // namespace

const base::Schema MarshalData::SCHEMA{.name = "MarshalData"};

OctetsStream& MarshalData::marshal(OctetsStream& os) const {
    WriteFields(os, *this);
    return os;
}

OctetsStream& MarshalData::unmarshal(OctetsStream& os) {
    ReadFields(os, *this);
    return os;
}

static const base::Field* FindField(const base::Schema& schema, std::string_view name) {
    auto found = std::ranges::find(schema.fields, name, &base::Field::name);
    return found == schema.fields.end() ? nullptr : &*found;
}

bool MarshalData::MarshalField(std::string_view fieldName, OctetsStream& os) const {
    const base::Field* field = FindField(GetSchema(), fieldName);
    if (field) WriteField(os, *this, *field);
    return field;
}

bool MarshalData::UnmarshalField(std::string_view fieldName, OctetsStream& os) {
    const base::Field* field = FindField(GetSchema(), fieldName);
    if (field) ReadField(os, *this, *field);
    return field;
}

base::Shared<MarshalData> MarshalData::Clone() const {
    base::Shared<MarshalData> clone(static_cast<MarshalData*>(GetSchema().create()));
    clone->CopyFrom(*this);
    return clone;
}

void MarshalData::Register(base::Shared<MarshalData> prototype) {
    int32_t number = prototype->GetDataType();
    if (!Prototypes().Add(number, std::move(prototype)))
        throw std::invalid_argument("the record number " + std::to_string(number) + " is taken");
}

// Constructs a new record instead of copying the prototype. The result is the same, because prototypes never change.
base::Shared<MarshalData> MarshalData::Create(int32_t number) {
    auto prototype = Prototypes().Find(number);
    if (!prototype) return nullptr;
    return base::Shared<MarshalData>(static_cast<MarshalData*>((*prototype)->GetSchema().create()));
}

// Whole records in a stream: a presence byte, the class number, the serial (only in messages), and the fields.

OctetsStream& OctetsStream::marshal(const MarshalData* data) {
    if (!data) return marshal(std::nullopt);
    marshal(true).compact_uint32(static_cast<uint32_t>(data->GetDataType()));
    if (IsMessage(data->GetSchema())) compact_sint32(static_cast<const Protocol*>(data)->GetSerial());
    return data->marshal(*this);
}

base::Shared<MarshalData> OctetsStream::unmarshal(base::Shared<MarshalData> data) {
    if (!unmarshal_presence()) return nullptr;
    auto number = static_cast<int32_t>(uncompact_uint32());
    if (!data) data = MarshalData::Create(number);
    if (!data) throw UnknownNumber(number);
    data->unmarshal(*this);
    return data;
}

base::Shared<Protocol> OctetsStream::unmarshal(base::Shared<Protocol> protocol) {
    if (!unmarshal_presence()) return nullptr;
    auto type = static_cast<int32_t>(uncompact_uint32());
    if (!protocol) protocol = Protocol::Create(type, 0);
    if (!protocol) throw UnknownNumber(type);
    protocol->SetSerial(uncompact_sint32());
    protocol->unmarshal(*this);
    return protocol;
}

base::Shared<MarshalData> OctetsStream::unmarshal_MarshalData() {
    return unmarshal(base::Shared<MarshalData>());
}

base::Shared<Protocol> OctetsStream::unmarshal_Protocol() {
    return unmarshal(base::Shared<Protocol>());
}

}  // namespace Vortel::Common
