/*
 * Looks up enumeration members and fields by linear search, and copies records by following their
 * schemas. CopyFrom walks the fields from the topmost base class down and hands each one to
 * CopyValue, which chooses by kind; containers, records and boxes lead back into CopyValue or
 * CopyFrom until plain values are left.
 */
#include "base/schema.h"

namespace base {

const EnumMember* EnumSchema::Find(int32_t value) const {
    for (auto& member : members)
        if (member.value == value) return &member;
    return nullptr;
}

const EnumMember* EnumSchema::Find(std::string_view name) const {
    for (auto& member : members)
        if (member.name == name) return &member;
    return nullptr;
}

const Field* Schema::Find(std::string_view name) const {
    for (auto& field : fields)
        if (field.name == name) return &field;
    // Own fields are searched first, so they hide inherited ones of the same name.
    return parent ? parent->Find(name) : nullptr;
}

bool Schema::Is(const Schema& other) const {
    return this == &other || (parent && parent->Is(other));
}

namespace {

void CopyRecord(const void* from, void* to) {
    auto source = static_cast<Record*>(static_cast<const SharedAny*>(from)->Object());
    SharedAny copy;
    if (source) {
        // Asks the source for its schema instead of using the declared class, so a derived record
        // stays derived. A null source leaves the copy null.
        Record* record = source->GetSchema().create();
        copy = SharedAny(record);
        record->CopyFrom(*source);
    }
    *static_cast<SharedAny*>(to) = std::move(copy);
}

void Share(const void* from, void* to) {
    *static_cast<SharedAny*>(to) = *static_cast<const SharedAny*>(from);
}

void CopyContainer(const ValueType& type, const void* from, void* to, NestedRecords nested) {
    const Container& container = *type.container;
    if (container.isNull(from)) return container.setNull(to);
    auto [first, size] = container.elements(from);
    auto source = static_cast<const char*>(first);
    // renew drops the old elements of the target, so from and to must be different containers.
    auto target = static_cast<char*>(container.renew(to, size));
    for (size_t i = 0; i < size; ++i, source += container.stride, target += container.stride) {
        if (type.key) CopyValue(*type.key, source, target, nested);
        CopyValue(*type.element, source + container.valueOffset, target + container.valueOffset, nested);
    }
    // Keys were filled in place, so the index can be built only after the loop.
    if (type.key) container.index(to);
}

void CopyFields(const Schema& schema, const Record& from, Record& to) {
    if (schema.parent) CopyFields(*schema.parent, from, to);
    for (auto& field : schema.fields) CopyValue(*field.type, field.In(from), field.In(to), NestedRecords::Copied);
}

}  // namespace

void CopyValue(const ValueType& type, const void* from, void* to, NestedRecords nested) {
    switch (type.kind) {
        case Kind::Record:
            return nested == NestedRecords::Shared ? Share(from, to) : CopyRecord(from, to);
        case Kind::List:
        case Kind::Map:
            return CopyContainer(type, from, to, nested);
        case Kind::Box:
            if (nested == NestedRecords::Shared) return Share(from, to);
            // Copies into the target's own box, which unbox creates if needed, so the two boxes
            // stay separate.
            return CopyValue(*type.element, type.unbox(const_cast<void*>(from)), type.unbox(to), nested);
        case Kind::String:
        case Kind::Octets:
            return type.copy(from, to);
        default:
            memcpy(to, from, type.size);
    }
}

void Record::CopyFrom(const Record& other) {
    // Copying a record to itself would empty its containers before they are read.
    if (&other != this) CopyFields(GetSchema(), other, *this);
}

}  // namespace base
