// Makes the run-time descriptions (base/type.h) of record classes from their schemas (base/schema.h). All other classes
// are described with DESCRIBE.
#include "base/convert.h"
#include "base/maths.h"

namespace base {
namespace {

const Type& TypeOf(const ValueType& type);
std::string NameOf(const ValueType& type);
void Write(Values& v, const ValueType& type, const void* value);
void Read(Values& v, int slot, const ValueType& type, void* value);

// A list or map of which only the ValueType is known, not the C++ type.
class DescribedCollection final : public Collection {
public:
    // Keeps a reference to the ValueType, which therefore has to outlive this object.
    explicit DescribedCollection(const ValueType& type) : Collection(*type.container), type_(type) {}
    const Type* Nested() const override {
        // A list of lists has a nested type, a list of records has none: for elements other than
        // lists and maps the answer is nullptr.
        return type_.element->kind == Kind::List || type_.element->kind == Kind::Map ? &TypeOf(*type_.element)
                                                                                     : nullptr;
    }

private:
    void Write(Values& v, const void* value) const override { base::Write(v, *type_.element, value); }
    void Read(Values& v, int slot, void* value) const override { base::Read(v, slot, *type_.element, value); }
    void WriteKey(Values& v, const void* key) const override { base::Write(v, *type_.key, key); }
    void ReadKey(Values& v, int slot, void* key) const override {
        // Kinds from String on in the order of the enum are read like ordinary values; the plain
        // kinds before it go through a 64-bit number.
        if (type_.key->kind >= Kind::String) return base::Read(v, slot, *type_.key, key);
        int64_t number = base::ReadKey<int64_t>(v, slot);
        // This check has to come before the copy, which keeps only the low bytes: in a two-byte
        // key, 65541 would silently become 5.
        if (!Fits(number, type_.key->size))
            throw RangeError("expected " + NameOf(*type_.key) + ", got " + std::to_string(number), slot);
        memcpy(key, &number, type_.key->size);  // the low bytes come first, since all phones are little-endian
    }

    const ValueType& type_;
};

// The type of a list or map, made at first use.
const Type& TypeOf(const ValueType& type) {
    // Both parts live and die together, because the type points to the collection.
    struct Made {
        DescribedCollection collection;
        Type type;
    };
    // Keyed by the address of the ValueType, not by its content. Callers keep the references they
    // get, so each entry has its own allocation, which stays in place when the table grows.
    static std::unordered_map<const ValueType*, std::unique_ptr<Made>> types;
    auto& made = types[&type];
    if (made) return made->type;
    made.reset(new Made{DescribedCollection(type), Type(NameOf(type))});
    // Set only now that the collection has its final address on the heap.
    made->type.collection = &made->collection;
    return made->type;
}

std::string NameOf(const ValueType& type) {
    // Indexed by Kind, so the order has to follow the enum up to Octets. The entry for Enum is not
    // reached, but it keeps "string" at index 8.
    static constexpr const char* NAMES[] = {"bool",  "byte",   "int", "int",    "long",
                                            "float", "double", "int", "string", "bytes"};
    switch (type.kind) {
        case Kind::Record:
            return std::string(type.record->name);
        case Kind::List:
            return "list of " + NameOf(*type.element);
        case Kind::Map:
            // NOLINTNEXTLINE(clang-analyzer-core.NonNullParamChecker): a map always has both types.
            return "map of " + NameOf(*type.key) + " to " + NameOf(*type.element);
        // A box is invisible in names: a map whose keys are boxed lists of int, with string
        // values, is a "map of list of int to string".
        case Kind::Box:
            return NameOf(*type.element);
        case Kind::Enum:
            return std::string(type.enumeration->name);
        default:
            return NAMES[int(type.kind)];
    }
}

void Write(Values& v, const ValueType& type, const void* value) {
    switch (type.kind) {
        case Kind::Bool:
            return v.PushBoolean(As<bool>(value));
        case Kind::Byte:
            return v.PushInteger(As<uint8_t>(value));
        case Kind::Short:
            return v.PushInteger(As<int16_t>(value));
        case Kind::Int:
        // Enumerations leave as numbers, although Read accepts the names of their members too.
        case Kind::Enum:
            return v.PushInteger(As<int32_t>(value));
        case Kind::Long:
            return v.PushInteger(As<int64_t>(value));
        case Kind::Float:
            return v.PushNumber(As<float>(value));
        case Kind::Double:
            return v.PushNumber(As<double>(value));
        case Kind::String:
            // For a localized text this yields the translation; other texts are taken from the
            // field itself.
            return Convert<Text>::Write(v, type.text ? type.text(value) : As<Text>(value));
        case Kind::Octets: {
            auto bytes = type.bytes(value);
            return bytes ? v.PushBytes(*bytes) : v.PushNull();
        }
        case Kind::Record:
            return v.PushObject(ObjectOf(static_cast<Record*>(As<SharedAny>(value).Object())));
        case Kind::List:
        case Kind::Map:
            // Passes the address of the container along with the type from TypeOf. ReadContainer
            // asks for that same type, and so recognizes a container that came from here.
            return type.container->isNull(value) ? v.PushNull() : v.PushPart(value, TypeOf(type), false);
        case Kind::Box:
            // unbox creates a missing value, so even writing can fill an empty box; hence the
            // const_cast.
            return Write(v, *type.element, type.unbox(const_cast<void*>(value)));
    }
}

// Tries the cases in order: an existing record of this type is referred to, not copied; null
// empties the reference; a record or list of values fills a new record. An abstract class has no
// create, so only the first two can succeed for it.
void ReadRecord(Values& v, int slot, const Schema& schema, SharedAny& value) {
    ValueKind kind = v.Kind(slot);
    const Type& type = Type::OfRecord(schema);
    if (auto record = static_cast<Record*>(v.Address(slot, type))) {
        // A record on the stack is gone at the end of its scope, whatever references there are to
        // it, so it can't be kept in a field.
        if (!record->IsShared()) v.Refuse(slot, "a record that can be held");
        value = SharedAny(record);
    } else if (kind == ValueKind::Null) {
        value = SharedAny();
    } else if ((kind == ValueKind::Record || kind == ValueKind::List) && schema.create) {
        Record* made = schema.create();
        // Owns the new record while its fields are read. If that throws, the record is freed and
        // value still has its old content.
        SharedAny holder(made);
        ReadFields(v, slot, type, made);
        value = std::move(holder);
    } else {
        v.Refuse(slot, schema.name);
    }
}

void ReadContainer(Values& v, int slot, const ValueType& type, void* value) {
    const Type& container = TypeOf(type);
    const void* same = v.Address(slot, container);
    // Not a container of this very type, so the collection builds the content from whatever is in
    // the slot.
    if (!same) return container.collection->Assign(value, v, slot, container);
    // Assigning a container to itself has to be skipped: CopyValue empties the target before it
    // reads the elements. Records in the container are shared with the original, as in an
    // assignment of references.
    if (same != value) CopyValue(type, same, value, NestedRecords::Shared);
}

void Read(Values& v, int slot, const ValueType& type, void* value) {
    switch (type.kind) {
        case Kind::Bool:
            As<bool>(value) = Convert<bool>::Read(v, slot);
            break;
        case Kind::Byte:
            As<uint8_t>(value) = Convert<uint8_t>::Read(v, slot);
            break;
        case Kind::Short:
            As<int16_t>(value) = Convert<int16_t>::Read(v, slot);
            break;
        case Kind::Int:
            As<int32_t>(value) = Convert<int32_t>::Read(v, slot);
            break;
        case Kind::Enum: {
            // A text that names a member gives the value of that member. Everything else, unknown
            // names included, is left to the conversion to int.
            const auto name = v.Kind(slot) == ValueKind::Text ? v.GetText(slot) : std::nullopt;
            const EnumMember* member = name ? type.enumeration->Find(*name) : nullptr;
            As<int32_t>(value) = member ? member->value : Convert<int32_t>::Read(v, slot);
            break;
        }
        case Kind::Long:
            As<int64_t>(value) = Convert<int64_t>::Read(v, slot);
            break;
        case Kind::Float:
            As<float>(value) = Convert<float>::Read(v, slot);
            break;
        case Kind::Double:
            As<double>(value) = Convert<double>::Read(v, slot);
            break;
        case Kind::String:
            As<Text>(value) = Convert<Text>::Read(v, slot);
            break;
        case Kind::Octets: {
            // Null has to be handled first, because a vector can't express it; an empty vector
            // becomes empty bytes, not null.
            if (v.Kind(slot) == ValueKind::Null) return type.setBytes(value, std::nullopt);
            auto bytes = Convert<std::vector<uint8_t>>::Read(v, slot);
            type.setBytes(value, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
            break;
        }
        case Kind::Record:
            ReadRecord(v, slot, *type.record, As<SharedAny>(value));
            break;
        case Kind::List:
        case Kind::Map:
            ReadContainer(v, slot, type, value);
            break;
        case Kind::Box:
            // Reads into the existing box, so others that share it see the new value as well.
            Read(v, slot, *type.element, type.unbox(value));
            break;
    }
}

// The accessors hold a reference to the field, so the schema has to live as long as the type.
void AddField(Type& type, const Field& field) {
    Member member;
    member.name = field.name;
    member.kind = MemberKind::Field;
    // Only records carry a type here; lists, maps and plain values are described by name alone.
    member.value = {NameOf(*field.type),
                    field.type->kind == Kind::Record ? &Type::OfRecord(*field.type->record) : nullptr};
    member.stored = true;
    member.get = [&field](void* self, Values& v) { Write(v, *field.type, field.In(*static_cast<Record*>(self))); };
    member.set = [&field](void* self, Values& v, int slot) {
        Read(v, slot, *field.type, field.In(*static_cast<Record*>(self)));
    };
    type.AddMember(std::move(member));
}

}  // namespace

void Type::DescribeRecord(const Schema& schema) {
    // The schema lists only the fields the class adds, so inherited ones are reached through the
    // base type.
    if (schema.parent) AddBase(OfRecord(*schema.parent), 0);
    for (const Field& field : schema.fields) AddField(*this, field);
    // Lookups have no setter, and the other record is searched anew at each access.
    for (const Lookup& lookup : schema.lookups) {
        Member member;
        member.name = lookup.name;
        member.kind = MemberKind::Property;
        member.value = {std::string(lookup.record->name), &Type::OfRecord(*lookup.record)};
        member.get = [&lookup](void* self, Values& v) {
            v.PushObject(ObjectOf(lookup.find(*static_cast<Record*>(self))));
        };
        AddMember(std::move(member));
    }
    // Vectors are read-only members too; isFlat decides which type the address from find is pushed
    // with.
    for (const VectorView& vector : schema.vectors) {
        const Type& type = vector.isFlat ? Type::Of<Vector2>() : Type::Of<Vector3>();
        Member member;
        member.name = vector.name;
        member.kind = MemberKind::Property;
        member.value = {type.Name(), &type};
        member.get = [&vector, &type](void* self, Values& v) {
            v.PushValue(vector.find(*static_cast<Record*>(self)), type);
        };
        AddMember(std::move(member));
    }
    // Abstract classes end here, with neither create nor a constructor.
    if (!schema.create) return;
    create = [&schema] {
        Record* made = schema.create();
        // Keeps a reference to the record until the result of ObjectOf has been built.
        SharedAny holder(made);
        return ObjectOf(made);
    };
    Member constructor;
    constructor.name = "new";
    constructor.kind = MemberKind::Constructor;
    constructor.value = {name_, this};
    // Captures this type by address, so the type must not move once it is described.
    constructor.call = [this](void*, Values& v, int) { v.PushObject(create()); };
    // Only a call without arguments fits: a count of 0 gives 0, a count of 1 gives NO_FIT.
    constructor.match = [](Values&, int, int count, int) { return count == 0 ? 0 : int(NO_FIT); };
    AddMember(std::move(constructor));
}

}  // namespace base
