#include "net/marshal_data.h"

#include "net/protocol.h"

namespace Vortel::Common {
namespace {

using base::Kind;
using base::SharedAny;
using base::Text;
using base::ValueType;
using IO::Protocol;

using Registry = base::OrderedMap<int32_t, base::Shared<MarshalData>>;
Registry& Prototypes() {
    static Registry prototypes;
    return prototypes;
}

// Messages travel with their type and serial, other records with their number.
bool IsMessage(const base::Schema& schema) {
    return &schema == &Protocol::SCHEMA || schema.parent == &Protocol::SCHEMA;
}

// Writing.

void Write(OctetsStream& os, const ValueType& type, const void* value);

template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

template <class T>
void WriteNumbers(OctetsStream& os, base::Container::Elements list) {
    uint8_t* to = os.Extend(static_cast<int32_t>(list.size * sizeof(T)));
    auto from = static_cast<const T*>(list.first);
    for (size_t i = 0; i < list.size; ++i, to += sizeof(T)) {
        T swapped = OctetsStream::Swapped(from[i]);
        memcpy(to, &swapped, sizeof(T));
    }
}

void WriteContainer(OctetsStream& os, const ValueType& type, const void* container) {
    auto elements = type.container->elements(container);
    os.compact_uint32(static_cast<uint32_t>(elements.size));
    if (!type.key && type.element->kind == Kind::Int) return WriteNumbers<int32_t>(os, elements);
    if (!type.key && type.element->kind == Kind::Long) return WriteNumbers<int64_t>(os, elements);
    auto element = static_cast<const char*>(elements.first);
    for (size_t i = 0; i < elements.size; ++i, element += type.container->stride) {
        if (type.key) Write(os, *type.key, element);
        Write(os, *type.element, element + type.container->valueOffset);
    }
}

void Write(OctetsStream& os, const ValueType& type, const void* value) {
    switch (type.kind) {
        case Kind::Bool:
            os.marshal(As<bool>(value));
            break;
        case Kind::Byte:
            os.marshal(As<uint8_t>(value));
            break;
        case Kind::Short:
            os.marshal(As<int16_t>(value));
            break;
        case Kind::Int:
            os.marshal(As<int32_t>(value));
            break;
        case Kind::Long:
            os.marshal(As<int64_t>(value));
            break;
        case Kind::Double:
            os.marshal(As<double>(value));
            break;
        case Kind::String: {
            auto& text = As<Text>(value);
            if (text.IsNull())
                os.marshal(std::nullopt);
            else
                os.marshal(std::string_view(text));
            break;
        }
        case Kind::Octets: {
            auto& octets = As<base::Nullable<Octets>>(value);
            if (octets.IsNull())
                os.marshal(std::nullopt);
            else
                os.marshal(static_cast<const Octets&>(octets));
            break;
        }
        case Kind::Record:
            os.marshal(static_cast<const MarshalData*>(As<SharedAny>(value).Object()));
            break;
        case Kind::List:
        case Kind::Map:
            WriteContainer(os, type, value);
            break;
        case Kind::Box:
            Write(os, *type.element, type.unbox(const_cast<void*>(value)));
            break;
        default:
            throw std::logic_error("a value that has no wire form");
    }
}

// Reading.

// Records may hold records; a body that nests deeper than any real one would exhaust the stack.
class Nesting {
public:
    Nesting() {
        if (++depth == MAXIMUM) {
            --depth;
            throw MarshalException("records nested too deeply");
        }
    }
    ~Nesting() { --depth; }
    Nesting(const Nesting&) = delete;

private:
    static constexpr int MAXIMUM = 1000;
    static thread_local int depth;
};
thread_local int Nesting::depth = 0;

void Read(OctetsStream& os, const ValueType& type, void* value);

template <class T>
T& To(void* value) {
    return *static_cast<T*>(value);
}

// An object that is given is read into, whatever class the number names.
void ReadRecord(OctetsStream& os, bool isMessage, SharedAny& record) {
    if (!os.unmarshal_presence()) {
        record = SharedAny();
        return;
    }
    auto number = static_cast<int32_t>(os.uncompact_uint32());
    if (!record) {
        record = isMessage ? SharedAny(Protocol::Create(number, 0)) : SharedAny(MarshalData::Create(number));
        if (!record) throw std::runtime_error("no class has the number " + std::to_string(number));
    }
    if (isMessage) static_cast<Protocol*>(record.Object())->SetSerial(os.uncompact_sint32());
    static_cast<MarshalData*>(record.Object())->unmarshal(os);
}

void ReadRecordField(OctetsStream& os, const base::Schema& declared, SharedAny& record) {
    if (!declared.create) record = SharedAny();
    bool given = bool(record);
    ReadRecord(os, IsMessage(declared), record);
    if (given || !record) return;
    auto& found = static_cast<MarshalData*>(record.Object())->GetSchema();
    if (!found.Is(declared))
        throw MarshalException(std::string(found.name) + " in place of " + std::string(declared.name));
}

uint32_t LeastSize(const ValueType& type) {
    switch (type.kind) {
        case Kind::Short:
            return 2;
        case Kind::Int:
            return 4;
        case Kind::Long:
        case Kind::Double:
            return 8;
        default:
            return 1;
    }
}

void ReadElement(OctetsStream& os, const ValueType& type, void* element) {
    if (type.kind == Kind::Record && type.record->create) To<SharedAny>(element) = SharedAny(type.record->create());
    Read(os, type, element);
}

void ReadKey(OctetsStream& os, const ValueType& type, void* key) {
    ReadElement(os, type, key);
    bool missing =
        type.kind == Kind::String ? To<Text>(key).IsNull() : type.kind == Kind::Record && !To<SharedAny>(key);
    if (missing) throw MarshalException("a map's key is missing");
}

template <class T>
void ReadNumbers(OctetsStream& os, void* list, size_t size) {
    const uint8_t* from = os.Take(static_cast<uint32_t>(size * sizeof(T)));
    auto to = static_cast<T*>(list);
    for (size_t i = 0; i < size; ++i, from += sizeof(T)) {
        T number;
        memcpy(&number, from, sizeof(T));
        to[i] = OctetsStream::Swapped(number);
    }
}

// Room grows with what was really read: a count alone takes no memory.
void ReadContainer(OctetsStream& os, const ValueType& type, void* value) {
    const base::Container& container = *type.container;
    size_t size = os.uncompact_uint32();
    size_t least = LeastSize(*type.element) + (type.key ? LeastSize(*type.key) : 0);
    if (size > os.remain() / least) throw MarshalException();
    if (!type.key && type.element->kind == Kind::Int)
        return ReadNumbers<int32_t>(os, container.renew(value, size), size);
    if (!type.key && type.element->kind == Kind::Long)
        return ReadNumbers<int64_t>(os, container.renew(value, size), size);

    constexpr size_t FIRST_STEP = 64;
    size_t room = std::min(size, FIRST_STEP);
    auto first = static_cast<char*>(container.renew(value, room));
    for (size_t i = 0; i < size; ++i) {
        if (i == room) first = static_cast<char*>(container.grow(value, room = std::min(size, room * 2)));
        char* element = first + i * container.stride;
        if (type.key) ReadKey(os, *type.key, element);
        ReadElement(os, *type.element, element + container.valueOffset);
    }
    if (type.key && !container.index(value)) throw MarshalException("a map holds a key twice");
}

void Read(OctetsStream& os, const ValueType& type, void* value) {
    switch (type.kind) {
        case Kind::Bool:
            To<bool>(value) = os.unmarshal_bool();
            break;
        case Kind::Byte:
            To<uint8_t>(value) = os.unmarshal_byte();
            break;
        case Kind::Short:
            To<int16_t>(value) = os.unmarshal_short();
            break;
        case Kind::Int:
            To<int32_t>(value) = os.unmarshal_int();
            break;
        case Kind::Long:
            To<int64_t>(value) = os.unmarshal_long();
            break;
        case Kind::Double:
            To<double>(value) = os.unmarshal_double();
            break;
        case Kind::String:
            if (os.unmarshal_presence()) {
                auto bytes = os.PopBytes();
                To<Text>(value) = std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
            } else {
                To<Text>(value) = nullptr;
            }
            break;
        case Kind::Octets:
            if (os.unmarshal_presence())
                To<base::Nullable<Octets>>(value) = Octets(os.PopBytes());
            else
                To<base::Nullable<Octets>>(value) = nullptr;
            break;
        case Kind::Record:
            ReadRecordField(os, *type.record, To<SharedAny>(value));
            break;
        case Kind::List:
        case Kind::Map:
            ReadContainer(os, type, value);
            break;
        case Kind::Box:
            Read(os, *type.element, type.unbox(value));
            break;
        default:
            throw std::logic_error("a value that has no wire form");
    }
}

}  // namespace

const base::Schema MarshalData::SCHEMA{.name = "MarshalData"};

OctetsStream& MarshalData::marshal(OctetsStream& os) const {
    for (auto& field : GetSchema().fields) Write(os, *field.type, field.In(*this));
    return os;
}

OctetsStream& MarshalData::unmarshal(OctetsStream& os) {
    Nesting nesting;
    for (auto& field : GetSchema().fields) Read(os, *field.type, field.In(*this));
    return os;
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

// A prototype is as its constructor left it, and so is what it gives rise to.
base::Shared<MarshalData> MarshalData::Create(int32_t number) {
    auto prototype = Prototypes().Find(number);
    if (!prototype) return nullptr;
    return base::Shared<MarshalData>(static_cast<MarshalData*>((*prototype)->GetSchema().create()));
}

OctetsStream& OctetsStream::marshal(const MarshalData* data) {
    if (!data) return marshal(std::nullopt);
    marshal(true).compact_uint32(static_cast<uint32_t>(data->GetDataType()));
    if (IsMessage(data->GetSchema())) compact_sint32(static_cast<const Protocol*>(data)->GetSerial());
    return data->marshal(*this);
}

base::Shared<MarshalData> OctetsStream::unmarshal(base::Shared<MarshalData> data) {
    ReadRecord(*this, false, data);
    return data;
}

base::Shared<Protocol> OctetsStream::unmarshal(base::Shared<Protocol> protocol) {
    ReadRecord(*this, true, protocol);
    return protocol;
}

base::Shared<MarshalData> OctetsStream::unmarshal_MarshalData() {
    return unmarshal(base::Shared<MarshalData>());
}

base::Shared<Protocol> OctetsStream::unmarshal_Protocol() {
    return unmarshal(base::Shared<Protocol>());
}

}  // namespace Vortel::Common
