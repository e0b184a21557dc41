/*
 * Keeps the run-time descriptions of classes, records and enumerations, and reads, writes, calls
 * and copies through them. Registering a class or record only files its Type under its names;
 * Describe fills in bases and members when a lookup first needs them, so code that reads those
 * lists must go through it. Untyped values come in through the slots of Values: Call picks an
 * overload with Choose, ReadFields sets an object's stored members, and Collection fills lists and
 * maps through the functions of a Container. Faults in the data are thrown as ValueError.
 */
#include "base/type.h"

#include "base/convert.h"

namespace base {
namespace {

struct Registry {
    std::unordered_map<std::string, Type*> byName;
    std::unordered_map<std::string, std::vector<Type*>> byShortName;
    std::unordered_map<std::type_index, Type*> byIndex;
    std::vector<const Type*> all;
    std::vector<std::unique_ptr<Type>> enums;  // owns the types of generated enumerations

    void Add(Type& type) {
        if (!byName.emplace(type.Name(), &type).second)
            throw std::logic_error("Two classes are described as " + type.Name());
        byShortName[type.ShortName()].push_back(&type);
        all.push_back(&type);
    }
};

// Created at the first call, so types can be registered while static objects are still being set
// up, in whatever order.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

}  // namespace

// Lists and maps

void Collection::Get(const void* self, size_t position, Values& v) const {
    Write(v, Entry(self, position) + container_.valueOffset);
}

void Collection::Set(void* self, size_t position, Values& v, int value) const {
    Read(v, value, At(self, position));
}

// A fixedSize of 0 means that the length is free. Insert, Remove and Clear ask here before they
// touch the container; Assign compares the lengths itself.
void Collection::CheckGrowing() const {
    if (container_.fixedSize > 0) throw ValueError("The array has a fixed length");
}

void Collection::Insert(void* self, size_t position, Values& v, int value) const {
    CheckGrowing();
    container_.insert(self, position, [&](void* element) { Read(v, value, element); });
}

void Collection::Remove(void* self, size_t position) const {
    CheckGrowing();
    container_.erase(self, position);
}

void Collection::Clear(void* self) const {
    CheckGrowing();
    container_.renew(self, 0);
}

void Collection::GetKey(const void* self, size_t position, Values& v) const {
    WriteKey(v, Entry(self, position));
}

// Only a RangeError counts as not found; any other error in reading the key reaches the caller.
size_t Collection::Find(const void* self, Values& v, int key) const {
    try {
        return container_.find(self, [&](void* wanted) { ReadKey(v, key, wanted); });
    } catch (const RangeError&) {
        return NONE;  // no key is that large
    }
}

void Collection::Add(void* self, Values& v, int key, int value) const {
    container_.add(
        self, [&](void* added) { ReadKey(v, key, added); }, [&](void* element) { Read(v, value, element); });
}

// A list type takes only a list, while a map takes a list or a record and visits either with
// ForEach. The callbacks fill the container that `assign` hands them, not `self`.
void Collection::Assign(void* self, Values& v, int slot, const Type& type) const {
    const ValueKind kind = v.Kind(slot);
    if (kind == ValueKind::Null) return container_.setNull(self);
    if (kind != ValueKind::List && !(IsMap() && kind == ValueKind::Record)) v.Refuse(slot, type.Name());
    if (IsMap())
        return container_.assign(
            self, [&](void* map) { v.ForEach(slot, [&](int key, int element) { Add(map, v, key, element); }); });
    const size_t length = v.Length(slot);
    if (container_.fixedSize > 0 && length != container_.fixedSize)
        v.Refuse(slot, type.Name() + " with " + std::to_string(container_.fixedSize) + " elements");
    container_.assign(self, [&](void* list) {
        // All elements must exist before Set writes to them by position. Each slot is dropped
        // right after its use, so they don't pile up with the length of the list.
        container_.grow(list, length);
        for (size_t i = 0; i < length; ++i) {
            int element = v.Element(slot, i);
            Set(list, i, v, element);
            v.Drop(element);
        }
    });
}

// Linear probing: the search starts at the object's hash and goes on place by place, wrapping
// round through the mask, until it meets the object or a free place, which means that it wasn't
// added. Of two entries for one object, the first is found.
Living* CopyMap::Find(const Living* from) const {
    if (table_.empty()) FillTable();
    for (size_t place = PlaceOf(from);; ++place) {
        const uint32_t number = table_[place & (table_.size() - 1)];
        if (number == 0) return nullptr;
        if (copies_[number - 1].first == from) return copies_[number - 1].second;
    }
}

void CopyMap::FillTable() const {
    // There are more than twice as many places as entries, so a free one always ends a search: 3
    // entries give bit_ceil(7) = 8 places, none give 1. A place holds the index plus 1 because 0
    // means free.
    table_.assign(std::bit_ceil(2 * copies_.size() + 1), 0);
    for (size_t i = 0; i < copies_.size(); ++i) {
        size_t place = PlaceOf(copies_[i].first);
        while (table_[place & (table_.size() - 1)]) ++place;
        table_[place & (table_.size() - 1)] = uint32_t(i + 1);
    }
}

// The names must keep the order of ValueKind, whose value is the index.
std::string_view NameOf(ValueKind kind) {
    static constexpr std::string_view NAMES[] = {"nothing",   "a boolean", "an integer", "a number",  "a text",
                                                 "an object", "a list",    "a record",   "a function"};
    return NAMES[int(kind)];
}

int64_t Values::ReadWhole(int slot) {
    if (Kind(slot) != ValueKind::Number) Refuse(slot, "an integer");
    const double number = ReadNumber(slot);
    // Written as a negation so that NaN is refused too. The limit lies just below 2^63, about
    // 9.223e18, where the cast would be undefined. The cast cuts towards zero: -2.7 gives -2.
    if (!(std::abs(number) < 9.2e18)) Refuse(slot, "an integer in range");
    return int64_t(number);
}

void Values::Refuse(int slot, std::string_view expected) {
    std::string found(NameOf(Kind(slot)));
    if (Kind(slot) == ValueKind::Object) {
        Object object = GetObject(slot);
        found = (object.IsMissing() ? "a destroyed " : "") + (object.type ? object.type->Name() : "object");
    }
    throw ValueError("expected " + std::string(expected) + ", got " + found, slot);
}

// The name must be set before Add, which files the type under it. The description is only stored,
// so a class may be registered before its bases.
void Type::Register(Type& type, std::string name, std::type_index index, void (*describe)(Type&)) {
    type.name_ = std::move(name);
    type.describe_ = describe;
    TheRegistry().Add(type);
    TheRegistry().byIndex.emplace(index, &type);
}

// Each schema has one Type, found by the schema's address. The unique_ptr keeps it in place while
// the map grows, since Type::Of holds on to the reference.
const Type& Type::OfRecord(const Schema& schema) {
    static std::unordered_map<const Schema*, std::unique_ptr<Type>> types;
    auto& type = types[&schema];
    if (!type) {
        type = std::make_unique<Type>(std::string(schema.name));
        type->schema_ = &schema;
        type->isRecord_ = true;
    }
    return *type;
}

void Type::Register(const std::string& space, std::span<const Schema* const> records,
                    std::span<const EnumSchema* const> enums) {
    for (const Schema* record : records) {
        // Type::Of may have handed out this Type already, so the record keeps it and only its name
        // changes.
        Type& type = const_cast<Type&>(OfRecord(*record));
        type.name_ = space + "." + std::string(record->name);
        TheRegistry().Add(type);
    }
    for (const EnumSchema* schema : enums) {
        Type& type = *TheRegistry().enums.emplace_back(std::make_unique<Type>(space + "." + std::string(schema->name)));
        type.MarkEnum();
        for (auto& [name, value] : schema->members) type.AddEnumValue(std::string(name), value);
        TheRegistry().Add(type);
    }
}

size_t Type::NextId() {
    static size_t count = 0;
    return count++;
}

// A last part that several types share finds none of them, just like an unknown name.
const Type* Type::Find(std::string_view name) {
    Registry& registry = TheRegistry();
    auto full = registry.byName.find(std::string(name));
    if (full != registry.byName.end()) return full->second;
    auto shortName = registry.byShortName.find(std::string(name));
    if (shortName != registry.byShortName.end() && shortName->second.size() == 1) return shortName->second[0];
    return nullptr;
}

const Type* Type::Find(std::type_index index) {
    auto found = TheRegistry().byIndex.find(index);
    return found == TheRegistry().byIndex.end() ? nullptr : found->second;
}

std::vector<const Type*> Type::All() {
    return TheRegistry().all;
}

// Each pointer is cleared before its description runs, so a description that asks its own type for
// members or bases doesn't start itself again.
void Type::Describe() const {
    if (schema_) const_cast<Type&>(*this).DescribeRecord(*std::exchange(schema_, nullptr));
    if (!describe_) return;
    auto describe = std::exchange(describe_, nullptr);
    describe(const_cast<Type&>(*this));
}

// Searches depth-first and adds up the offsets on the way: a base at 8 whose own base lies at 16
// gives 24. The first path found wins.
std::optional<ptrdiff_t> Type::OffsetOf(const Type& wanted) const {
    if (this == &wanted) return 0;
    Describe();
    for (const Base& base : bases_) {
        if (auto further = base.type->OffsetOf(wanted)) return base.offset + *further;
    }
    return std::nullopt;
}

void Type::Copy(const void* from, void* to, const CopyMap& copies) const {
    for (const auto& [member, offset] : copied_ ? *copied_ : CopiedMembers())
        member->copy(static_cast<const char*>(from) + offset, static_cast<char*>(to) + offset, copies);
}

// Flattens the class tree so that Copy needs one loop: a base's members come with their offset in
// this object, own members with 0. The list points into members_, so no member may be added once
// it exists.
const std::vector<Type::Copied>& Type::CopiedMembers() const {
    Describe();
    std::vector<Copied> copied;
    for (const Base& base : bases_)
        for (const auto& [member, offset] : base.type->CopiedMembers())
            copied.push_back({member, base.offset + offset});
    for (const Member& member : members_)
        if (member.copy) copied.push_back({&member, 0});
    return copied_.emplace(std::move(copied));
}

std::vector<const Type*> Type::Bases() const {
    Describe();
    std::vector<const Type*> types;
    for (const Base& base : bases_) types.push_back(base.type);
    return types;
}

bool Type::HasStored() const {
    return std::any_of(Members().begin(), Members().end(), [](const Member& member) { return member.stored; }) ||
           (FirstBase() && FirstBase()->HasStored());
}

const Type* Type::FirstBase() const {
    Describe();
    return bases_.empty() ? nullptr : bases_[0].type;
}

// byName_ keeps indexes because the members move when the vector grows; for the same reason the
// returned reference is good only until the next call.
Member& Type::AddMember(Member member) {
    member.owner = this;
    byName_[member.name].push_back(members_.size());
    return members_.emplace_back(std::move(member));
}

const std::vector<Member>& Type::Members() const {
    Describe();
    return members_;
}

const Member* Type::FindMember(std::string_view name) const {
    Describe();
    auto found = byName_.find(std::string(name));
    if (found != byName_.end()) return &members_[found->second[0]];
    for (const Base& base : bases_)
        if (const Member* member = base.type->FindMember(name)) return member;
    return nullptr;
}

// A method here doesn't hide those of the same name in the bases; they just come later in the
// list, and Choose takes the earlier of two equal fits.
std::vector<const Member*> Type::Overloads(std::string_view name) const {
    Describe();
    std::vector<const Member*> overloads;
    if (auto found = byName_.find(std::string(name)); found != byName_.end())
        for (size_t index : found->second)
            if (members_[index].call) overloads.push_back(&members_[index]);
    for (const Base& base : bases_)
        for (const Member* member : base.type->Overloads(name)) overloads.push_back(member);
    return overloads;
}

// If just one overload takes this number of arguments, it is returned without a look at their
// kinds. Otherwise the highest fit wins, and the first among equals: fits of 2, 3 and 3 give the
// second overload. bestFit starts at -1, so a negative fit is never chosen.
const Member& Type::Choose(std::span<const Member* const> overloads, Values& values, int first, int count) {
    const Member* best = nullptr;
    int bestFit = -1;
    auto takes = [count](const Member* member) {
        return count >= int(member->required) && count <= int(member->parameters.size());
    };
    auto only = std::find_if(overloads.begin(), overloads.end(), takes);
    if (only != overloads.end() && std::none_of(only + 1, overloads.end(), takes)) return **only;
    for (const Member* member : overloads) {
        int fit = member->match(values, first, count, int(member->required));
        if (fit > bestFit) {
            best = member;
            bestFit = fit;
        }
    }
    if (best) return *best;
    std::string text = "takes other arguments: ";
    for (const Member* member : overloads) {
        if (member != overloads[0]) text += " or ";
        text += '(';
        for (const ValueInfo& parameter : member->parameters)
            text += (&parameter == &member->parameters[0] ? "" : ", ") + parameter.name;
        text += ')';
    }
    throw ValueError(text);
}

void Type::Call(void* self, std::string_view name, Values& values, int first, int count) const {
    auto overloads = Overloads(name);
    if (overloads.empty()) throw ValueError(name_ + " has no method " + std::string(name));
    const Member& member = Choose(overloads, values, first, count);
    // The member may come from a base, and its function expects the address of that base's part of
    // the object.
    member.call(Cast(self, *member.owner), values, first);
}

const std::vector<std::pair<std::string, int64_t>>& Type::EnumValues() const {
    Describe();
    return enumValues_;
}

std::optional<int64_t> Type::EnumValue(std::string_view name) const {
    for (auto& [known, value] : EnumValues())
        if (known == name) return value;
    return std::nullopt;
}

// If several names share the value, the first one added is returned; an unknown value gives an
// empty text.
std::string_view Type::EnumName(int64_t value) const {
    for (auto& [name, known] : EnumValues())
        if (known == value) return name;
    return {};
}

void ReadFields(Values& v, int slot, const Type& type, void* address) {
    ValueKind kind = v.Kind(slot);
    if ((kind != ValueKind::Record && kind != ValueKind::List) || !type.HasStored()) v.Refuse(slot, type.Name());
    // The base's members are filled from a record only, by name. The elements of a list stand for
    // the type's own stored members, by position.
    if (const Type* base = type.FirstBase(); base && base->HasStored() && kind == ValueKind::Record)
        ReadFields(v, slot, *base, type.Cast(address, *base));
    size_t index = 0;
    for (const Member& member : type.Members()) {
        if (!member.stored || !member.set) continue;
        // A list may be short: two elements for three members set the first two and leave the
        // third as it was. A member missing from a record is left alone too.
        if (kind == ValueKind::List && index >= v.Length(slot)) return;
        int value = kind == ValueKind::List ? v.Element(slot, index++) : v.Member(slot, member.name.c_str());
        if (value < 0) continue;
        try {
            member.set(address, v, value);
        } catch (const ValueError& error) {
            // Each level puts its class and member in front, so a fault in a nested value reads
            // like a path to it. The slot becomes that of the whole value, and a RangeError turns
            // into a plain ValueError.
            throw ValueError(type.Name() + "." + member.name + ": " + error.what(), slot);
        }
        v.Drop(value);
    }
}

}  // namespace base
