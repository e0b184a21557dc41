/*
 * Walks a record by its schema and writes what it finds into a Protocol Buffers message through
 * reflection, so no code per class is needed. CopyTo starts CopyFields, which sends containers to
 * CopyContainer and single values to CopyValue. A nested record goes through CopyRecord back to
 * CopyTo, so the recursion follows the data down to its leaves.
 */
#include "bench/reference.h"

#include "bench/ratio.h"

namespace bench {
namespace {

using base::Kind;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

// Reads by the kind of our own field, not by the reference's type, and widens to 64 bits. A kind
// that isn't listed is read as four bytes, so a new kind of another size needs its own case.
int64_t Integer(const base::ValueType& type, const void* value) {
    switch (type.kind) {
        case Kind::Bool:
            return As<bool>(value);
        case Kind::Byte:
            return As<uint8_t>(value);
        case Kind::Short:
            return As<int16_t>(value);
        case Kind::Long:
            return As<int64_t>(value);
        default:
            return As<int32_t>(value);
    }
}

// A message named "Any" stands for a field of several classes: the member whose message type has
// the schema's name gets the record. Its fields must all be messages, since message_type() is null
// for others.
void CopyRecord(Message& reference, const base::Record& record) {
    auto descriptor = reference.GetDescriptor();
    if (descriptor->name() != "Any") return CopyTo(reference, record);
    for (int i = 0; i < descriptor->field_count(); ++i)
        if (auto member = descriptor->field(i); member->message_type()->name() == record.GetSchema().name)
            return CopyTo(*reference.GetReflection()->MutableMessage(&reference, member), record);
    throw std::logic_error("no reference for " + std::string(record.GetSchema().name));
}

// Adds to a repeated field, or sets a single one.
void CopyValue(Message& to, const FieldDescriptor* field, const base::ValueType& type, const void* value) {
    auto reflection = to.GetReflection();
    // `add` and `set` are pointers to members of Reflection; the call converts `from` to the type
    // of their parameter.
    auto put = [&](auto add, auto set, auto from) {
        field->is_repeated() ? (reflection->*add)(&to, field, from) : (reflection->*set)(&to, field, from);
    };
    using R = google::protobuf::Reflection;
    switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_BOOL:
            return put(&R::AddBool, &R::SetBool, Integer(type, value));
        case FieldDescriptor::CPPTYPE_INT32:
            return put(&R::AddInt32, &R::SetInt32, Integer(type, value));
        case FieldDescriptor::CPPTYPE_UINT32:
            return put(&R::AddUInt32, &R::SetUInt32, Integer(type, value));
        case FieldDescriptor::CPPTYPE_INT64:
            return put(&R::AddInt64, &R::SetInt64, Integer(type, value));
        case FieldDescriptor::CPPTYPE_FLOAT:
            return put(&R::AddFloat, &R::SetFloat, As<float>(value));
        case FieldDescriptor::CPPTYPE_DOUBLE:
            return put(&R::AddDouble, &R::SetDouble, As<double>(value));
        case FieldDescriptor::CPPTYPE_STRING:
            return put(&R::AddString, &R::SetString, std::string(As<base::Text>(value)));
        case FieldDescriptor::CPPTYPE_MESSAGE: {
            auto record = static_cast<const base::Record*>(As<base::SharedAny>(value).Object());
            // A null reference leaves a single field unset, and adds no element to a repeated one.
            if (!record) return;
            auto held = field->is_repeated() ? reflection->AddMessage(&to, field, nullptr)
                                             : reflection->MutableMessage(&to, field);
            return CopyRecord(*held, *record);
        }
        default:
            throw std::logic_error("no reference for " + field->full_name());
    }
}

void CopyContainer(Message& to, const FieldDescriptor* field, const base::ValueType& type, const void* value) {
    auto elements = type.container->elements(value);
    auto element = static_cast<const char*>(elements.first);
    for (size_t i = 0; i < elements.size; ++i, element += type.container->stride) {
        if (!type.key) {
            CopyValue(to, field, *type.element, element);
            continue;
        }
        // To reflection, a map is a repeated field of entry messages, each with a key and a value.
        Message* entry = to.GetReflection()->AddMessage(&to, field, nullptr);
        CopyValue(*entry, field->message_type()->map_key(), *type.key, element);
        // In our container, the value lies `valueOffset` bytes after its key, within the same
        // stride.
        CopyValue(*entry, field->message_type()->map_value(), *type.element, element + type.container->valueOffset);
    }
}

void CopyFields(Message& to, const base::Schema& schema, const base::Record& record) {
    // A schema lists just the fields of its own class, so the inherited ones are copied from the
    // parent schemas first.
    if (schema.parent) CopyFields(to, *schema.parent, record);
    for (auto& field : schema.fields) {
        auto found = to.GetDescriptor()->FindFieldByName(std::string(field.name));
        if (!found) throw std::logic_error("no reference for " + std::string(field.name));
        if (field.type->container)
            CopyContainer(to, found, *field.type, field.In(record));
        else
            CopyValue(to, found, *field.type, field.In(record));
    }
}

}  // namespace

void CopyTo(Message& reference, const base::Record& record) {
    CopyFields(reference, record.GetSchema(), record);
}

}  // namespace bench
