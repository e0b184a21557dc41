/*
 * Keeps variant values in numbered slots, read by position and extended at the end. Reads look at
 * which alternative a slot holds and either convert it, return an empty result or refuse. Lists
 * and maps are objects whose type has a Collection, and their elements are pushed as new slots,
 * whose numbers are returned or passed to a visitor. PushValue makes copies that own their memory,
 * and the Convert functions at the end use it to let objects outlive their slot.
 */
#include "base/value_list.h"

namespace base {

// Collections are told apart first, because in the variant they are plain objects and would
// otherwise be reported as Object.
ValueKind ValueList::Kind(int slot) {
    if (const Collection* collection = CollectionAt(slot))
        return collection->IsMap() ? ValueKind::Record : ValueKind::List;
    // Indexed by the variant's alternative, so the order must follow that of Value. The assertion
    // below compares only the number of entries, not their order.
    static constexpr ValueKind KINDS[] = {ValueKind::Null, ValueKind::Boolean, ValueKind::Integer, ValueKind::Number,
                                          ValueKind::Text, ValueKind::Object,  ValueKind::Function};
    static_assert(std::size(KINDS) == std::variant_size_v<Value>);
    return KINDS[values_[slot].index()];
}

bool ValueList::ReadBoolean(int slot) {
    if (auto held = std::get_if<bool>(&values_[slot])) return *held;
    // Nothing is returned after this call, so Refuse must not come back.
    Refuse(slot, "a boolean");
}
int64_t ValueList::ReadInteger(int slot) {
    auto held = std::get_if<int64_t>(&values_[slot]);
    return held ? *held : ReadWhole(slot);
}
double ValueList::ReadNumber(int slot) {
    if (auto held = std::get_if<double>(&values_[slot])) return *held;
    // Integers are accepted as numbers, but beyond 2^53 a double can't hold each of them exactly
    // and the result is rounded.
    if (auto held = std::get_if<int64_t>(&values_[slot])) return double(*held);
    Refuse(slot, "a number");
}
// The view points into the string in the slot and ends with it. Other kinds give none; numbers
// aren't turned into text.
std::optional<std::string_view> ValueList::GetText(int slot) {
    auto held = std::get_if<std::string>(&values_[slot]);
    return held ? std::optional<std::string_view>(*held) : std::nullopt;
}

Object ValueList::GetObject(int slot) {
    auto held = std::get_if<Object>(&values_[slot]);
    return held ? *held : Object();
}
void* ValueList::Address(int slot, const Type& type) {
    auto held = std::get_if<Object>(&values_[slot]);
    return held && !held->IsMissing() ? held->type->Cast(held->address, type) : nullptr;
}
const Type* ValueList::GetType(int slot) {
    const auto name = GetText(slot);
    return name ? Type::Find(*name) : nullptr;
}
std::shared_ptr<ForeignFunction> ValueList::Function(int slot) {
    auto held = std::get_if<std::shared_ptr<ForeignFunction>>(&values_[slot]);
    return held ? *held : nullptr;
}

// Gives null for values that aren't objects, for missing objects and for types without a
// collection. Length, Member and ForEach rely on this as their check.
const Collection* ValueList::CollectionAt(int slot) const {
    auto held = std::get_if<Object>(&values_[slot]);
    return held && !held->IsMissing() ? held->type->collection : nullptr;
}
size_t ValueList::Length(int slot) {
    const Collection* collection = CollectionAt(slot);
    return collection ? collection->Size(GetObject(slot).address) : 0;
}
// The slot must hold a collection. Length is 0 for anything else, so a loop up to Length never
// gets here with another value. The returned slot assumes that Get pushes exactly one value.
int ValueList::Element(int slot, size_t index) {
    CollectionAt(slot)->Get(GetObject(slot).address, index, *this);
    return Count() - 1;
}
int ValueList::Member(int slot, const char* name) {
    const Collection* collection = CollectionAt(slot);
    if (!collection || !collection->IsMap()) return -1;
    Object map = GetObject(slot);
    // Find takes its key from a slot, so the name is pushed for the search and dropped before the
    // value arrives. In a list of 3 the key is slot 3, and then the value is slot 3. If nothing is
    // found, the list is as long as before.
    PushText(name);
    size_t position = collection->Find(map.address, *this, Count() - 1);
    Drop(Count() - 1);
    if (position == Collection::NONE) return -1;
    collection->Get(map.address, position, *this);
    return Count() - 1;
}
void ValueList::ForEach(int slot, FunctionRef<void(int key, int value)> visit) {
    const Collection* collection = CollectionAt(slot);
    if (!collection || !collection->IsMap()) return;
    Object map = GetObject(slot);
    for (size_t i = 0; i < collection->Size(map.address); ++i) {
        int first = Count();
        collection->GetKey(map.address, i, *this);
        collection->Get(map.address, i, *this);
        visit(first, first + 1);
        // Removes the key, the value and whatever the visitor pushed after them, so each round
        // starts at the same slot and the list doesn't grow with the map.
        Drop(first);
    }
}

void ValueList::PushValue(const void* address, const Type& type) {
    if (!type.copyConstruct) throw ValueError(type.Name() + " can't be copied");
    Object copy;
    copy.type = &type;
    copy.address = ::operator new(type.size, std::align_val_t(type.alignment));
    type.copyConstruct(copy.address, address);
    // The deleter refers to the type instead of copying it, so the type must outlive every copy.
    // Freeing the raw memory runs no destructor, hence the separate call before it, with the same
    // alignment as in the allocation.
    copy.owner = std::shared_ptr<void>(copy.address, [&type](void* value) {
        if (type.destruct) type.destruct(value);
        ::operator delete(value, std::align_val_t(type.alignment));
    });
    Push(std::move(copy));
}

void ValueList::PushFunction(std::function<void(Values&, int first)> function) {
    struct Held final : ForeignFunction {
        std::function<void(Values&, int)> function;
        void Call(std::initializer_list<Argument> arguments, const Answer& answer) override {
            ValueList values;
            for (const Argument& argument : arguments) argument.PushTo(values);
            // Results begin behind the arguments: with two arguments they start at slot 2, while
            // the function is told that its arguments start at 0. Each call has its own list, so
            // nested calls don't mix their slots.
            int first = values.Count();
            function(values, 0);
            // A function that pushes nothing answers null, so the answer finds a value at the
            // first result slot.
            if (values.Count() == first) values.PushNull();
            answer.Take(values, first);
        }
    };
    auto held = std::make_shared<Held>();
    held->function = std::move(function);
    Push(std::move(held));
}

Object Convert<Object>::Read(Values& v, int slot) {
    if (v.Kind(slot) == ValueKind::Null) return {};
    Object object = v.GetObject(slot);
    if (object.IsMissing() || object.IsHeld()) return object;
    // An object that can't be copied and isn't a collection is passed on without a copy. A
    // collection that can't be copied goes on to PushValue, which throws.
    if (!object.type->copyConstruct && !object.type->collection) return object;
    ValueList copy;
    copy.PushValue(object.address, *object.type);
    // The temporary list ends here, but the returned object shares ownership of the copy and keeps
    // it alive.
    return copy.GetObject(0);
}

Value Convert<Value>::Read(Values& v, int slot) {
    switch (v.Kind(slot)) {
        case ValueKind::Boolean:
            return Convert<bool>::Read(v, slot);
        case ValueKind::Integer:
            return Convert<int64_t>::Read(v, slot);
        case ValueKind::Number:
            return Convert<double>::Read(v, slot);
        case ValueKind::Text:
            return Convert<std::string>::Read(v, slot);
        case ValueKind::Object:
            return Convert<Object>::Read(v, slot);
        case ValueKind::Function:
            return v.Function(slot);
        case ValueKind::Null:
            return {};
        // Lists and maps end up here, because Kind reports them as List and Record even though the
        // variant stores them as objects.
        default:
            v.Refuse(slot, "a single value");
    }
}

void Convert<Value>::Write(Values& v, const Value& value) {
    std::visit(
        [&](const auto& held) {
            using Held = std::decay_t<decltype(held)>;
            // Null and functions are pushed directly. As the branches are chosen at compile time,
            // Convert is not needed for monostate.
            if constexpr (std::is_same_v<Held, std::monostate>)
                v.PushNull();
            else if constexpr (std::is_same_v<Held, std::shared_ptr<ForeignFunction>>)
                v.PushFunction(held);
            else
                Convert<Held>::Write(v, held);
        },
        value);
}

}  // namespace base
