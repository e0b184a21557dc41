// Run-time descriptions of records. Network messages and configuration records are plain structs; whatever is done to
// all of them alike (reading, writing, copying, text, scripts) uses these descriptions.
#pragma once

#include "base/callback.h"
#include "base/list.h"
#include "base/nullable.h"
#include "base/shared.h"

namespace base {

struct Schema;
class Record;

enum class Kind : uint8_t {
    Bool,
    Byte,
    Short,
    Int,
    Long,
    Float,
    Double,
    Enum,
    String,  // a string that can be null
    Octets,  // the byte buffer of network messages, which can be null
    Record,  // a Shared reference to a record
    List,
    Map,
    Box,  // a Shared value, compared by identity; used for lists that are keys of a map
};

struct EnumMember {
    std::string_view name;
    int32_t value;
};

struct EnumSchema {
    std::string_view name;
    std::span<const EnumMember> members;  // in order of their declaration
    int32_t lowest, highest;
    bool gaps;  // some value between lowest and highest has no name

    bool Has(int32_t value) const { return value >= lowest && value <= highest && (!gaps || Find(value)); }
    const EnumMember* Find(int32_t value) const;
    const EnumMember* Find(std::string_view name) const;
};

// The description of an enumeration: EnumOf<Constant::RaceType>::SCHEMA.
template <class Enum>
struct EnumOf {
    static const EnumSchema SCHEMA;
};

// Operations on a list or map whose C++ type is unknown. `Fill` writes a new key, value or container; it is called
// before the container changes.
struct Container {
    using Fill = FunctionRef<void(void* value)>;
    struct Elements {
        void* first;  // element or map entry
        size_t size;
    };
    static constexpr size_t NONE = ~size_t(0);

    bool (*isNull)(const void* container);
    void (*setNull)(void* container);
    Elements (*elements)(const void* container);
    void* (*renew)(void* container, size_t size);  // replaces all elements by `size` new ones; returns the first
    void* (*grow)(void* container, size_t size);   // grows to `size` elements, keeping the old ones; returns the first
    void (*assign)(void* container, Fill value);   // replaces it by a new one
    void (*erase)(void* container, size_t position);
    // Lists only
    void (*insert)(void* list, size_t position, Fill value) = nullptr;
    // Maps only
    bool (*index)(void* map) = nullptr;  // call it after filling entries in place; false if a key occurs twice
    size_t (*find)(const void* map, Fill key) = nullptr;     // the entry's position, or NONE
    void (*add)(void* map, Fill key, Fill value) = nullptr;  // replaces the value of an equal key

    uint32_t stride = 0;       // bytes from one element to the next
    uint32_t valueOffset = 0;  // of the value in a map's entry
    uint32_t fixedSize = 0;    // length of an array, which never changes; 0 for other containers
};

// Describes the values of one C++ type; there is one for every type that a field can have.
struct ValueType {
    Kind kind;
    uint32_t size = 0;
    const EnumSchema* enumeration = nullptr;
    const Schema* record = nullptr;      // the declared class; the value may be of a derived one
    const ValueType* element = nullptr;  // type of a list's elements, of a map's values or of what is in a box
    const ValueType* key = nullptr;
    const Container* container = nullptr;
    void* (*unbox)(void* box) = nullptr;                         // the value in a box, created if there is none
    void (*copy)(const void* from, void* to) = nullptr;          // for strings and octets only
    Nullable<std::string> (*text)(const void* value) = nullptr;  // localized texts only: returns the translation
    std::optional<std::string_view> (*bytes)(const void* octets) = nullptr;
    void (*setBytes)(void* octets, std::optional<std::string_view> bytes) = nullptr;
};

struct Field {
    std::string_view name;
    const ValueType* type;
    uint32_t offset;
    uint16_t tag = 0;         // written before the value in configuration files; after an array, tag + 1 is written
    uint16_t elementTag = 0;  // of an array
    uint16_t run = 1;         // number of adjacent fields from here on that can be written at once
    bool secret = false;      // its value stays out of logs

    void* In(Record& record) const;
    const void* In(const Record& record) const { return In(const_cast<Record&>(record)); }
};

// A record's reference to another one by id. `find` returns the other one.
struct Lookup {
    std::string_view name;
    const Schema* record;
    Record* (*find)(const Record& record);
};

// A field's coordinates as a vector, for scripts.
struct VectorView {
    std::string_view name;
    bool isFlat;  // a Vector2 instead of a Vector3
    const void* (*find)(const Record& record);
};

struct Schema {
    std::string_view name;
    const Schema* parent = nullptr;  // the base class; its fields are not repeated here
    int32_t number = 0;              // identifies the class in network messages
    std::span<const Field> fields = {};
    std::span<const uint16_t> oldTags = {};  // of removed fields, which files may still contain
    std::span<const Lookup> lookups = {};
    std::span<const VectorView> vectors = {};
    Record* (*create)() = nullptr;  // nullptr for an abstract class

    const Field* Find(std::string_view name) const;  // searches the base classes as well
    bool Is(const Schema& other) const;              // this class, or derived from it
};

// Records live in Shared references or on the stack, and are compared by identity.
class Record : public Counted {
public:
    virtual const Schema& GetSchema() const = 0;
    // Takes a deep copy of all fields, from a record of the same class or one derived from it.
    virtual void CopyFrom(const Record& other);
};

// Copies a field's value. `nested` says whether the records in it are copied as well, or shared with the original.
enum class NestedRecords { Copied, Shared };
void CopyValue(const ValueType& type, const void* from, void* to, NestedRecords nested);

// Access to a value of which only the address is known; the caller must know its type.
template <class T>
T& As(void* value) {
    return *static_cast<T*>(value);
}

template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

inline void* Field::In(Record& record) const {
    return reinterpret_cast<char*>(&record) + offset;
}

// ValueOf<T>::TYPE describes the values of type T.
template <class T>
struct ValueOf;

template <Kind KIND, class T>
struct PlainValue {
    static constexpr ValueType TYPE{.kind = KIND, .size = sizeof(T)};
};
template <>
struct ValueOf<bool> : PlainValue<Kind::Bool, bool> {};
template <>
struct ValueOf<uint8_t> : PlainValue<Kind::Byte, uint8_t> {};
template <>
struct ValueOf<int16_t> : PlainValue<Kind::Short, int16_t> {};
template <>
struct ValueOf<int32_t> : PlainValue<Kind::Int, int32_t> {};
template <>
struct ValueOf<int64_t> : PlainValue<Kind::Long, int64_t> {};
template <>
struct ValueOf<float> : PlainValue<Kind::Float, float> {};
template <>
struct ValueOf<double> : PlainValue<Kind::Double, double> {};

template <Kind KIND, class T>
struct CopiedValue {
    static void Copy(const void* from, void* to) { *static_cast<T*>(to) = *static_cast<const T*>(from); }
    static constexpr ValueType TYPE{.kind = KIND, .size = sizeof(T), .copy = Copy};
};
template <>
struct ValueOf<Text> : CopiedValue<Kind::String, Text> {};

template <class Enum>
requires std::is_enum_v<Enum>
struct ValueOf<Enum> {
    static constexpr ValueType TYPE{.kind = Kind::Enum, .size = sizeof(Enum), .enumeration = &EnumOf<Enum>::SCHEMA};
};

template <class T>
struct ValueOf<Shared<T>> {
    static constexpr ValueType TYPE{.kind = Kind::Record, .size = sizeof(Shared<T>), .record = &T::SCHEMA};
};

template <class C>
struct ContainerOf {
    using Entry = typename C::value_type;
    static constexpr bool IS_MAP = requires(C & map) { map.Index(); };
    static constexpr bool IS_FIXED = !requires(C & container) { container.resize(1); };

    static C& Of(const void* container) { return *static_cast<C*>(const_cast<void*>(container)); }
    template <class T>
    static T Filled(const Container::Fill& fill) {
        T value{};
        fill(&value);
        return value;
    }

    static bool IsNull(const void* container) {
        if constexpr (requires(C & c) { c.IsNull(); })
            return Of(container).IsNull();
        else
            return false;
    }
    static void SetNull(void* container) {
        if constexpr (requires(C & c) { c.IsNull(); })
            Of(container) = nullptr;
        else
            Of(container) = C();
    }
    static Container::Elements Elements(const void* container) {
        return {std::to_address(Of(container).begin()), Of(container).size()};
    }
    static void* Renew(void* container, size_t size) {
        Of(container) = C();
        return size ? Grow(container, size) : nullptr;
    }
    static void* Grow(void* container, size_t size) {
        if constexpr (!IS_FIXED) Of(container).resize(size);
        return std::to_address(Of(container).begin());
    }
    static void Assign(void* container, Container::Fill value) { Of(container) = Filled<C>(value); }
    static void Erase(void* container, size_t position) {
        if constexpr (IS_MAP)
            Of(container).RemoveAt(position);
        else if constexpr (!IS_FIXED)
            Of(container).erase(Of(container).begin() + position);
    }
    static void Insert(void* list, size_t position, Container::Fill value) {
        if constexpr (!IS_FIXED) Of(list).insert(Of(list).begin() + position, Filled<Entry>(value));
    }

    static constexpr Container Operations() {
        Container operations{.isNull = IsNull,
                             .setNull = SetNull,
                             .elements = Elements,
                             .renew = Renew,
                             .grow = Grow,
                             .assign = Assign,
                             .erase = Erase,
                             .stride = sizeof(Entry)};
        if constexpr (IS_MAP) {
            using Key = decltype(Entry::first);
            using Value = decltype(Entry::second);
            operations.index = [](void* map) { return Of(map).Index(); };
            operations.find = [](const void* map, Container::Fill key) { return Of(map).Position(Filled<Key>(key)); };
            operations.add = [](void* map, Container::Fill key, Container::Fill value) {
                auto added = Filled<Value>(value);
                Of(map)[Filled<Key>(key)] = std::move(added);
            };
            operations.valueOffset = offsetof(Entry, second);
        } else {
            operations.insert = Insert;
            if constexpr (IS_FIXED) operations.fixedSize = std::tuple_size_v<C>;
        }
        return operations;
    }
    static constexpr Container OPERATIONS = Operations();
};

template <class T>
struct ValueOf<List<T>> {
    static constexpr ValueType TYPE{.kind = Kind::List,
                                    .size = sizeof(List<T>),
                                    .element = &ValueOf<T>::TYPE,
                                    .container = &ContainerOf<List<T>>::OPERATIONS};
};

template <class K, class V>
struct ValueOf<Nullable<OrderedMap<K, V>>> {
    using Map = Nullable<OrderedMap<K, V>>;
    static constexpr ValueType TYPE{.kind = Kind::Map,
                                    .size = sizeof(Map),
                                    .element = &ValueOf<V>::TYPE,
                                    .key = &ValueOf<K>::TYPE,
                                    .container = &ContainerOf<Map>::OPERATIONS};
};

// A reference-counted value that is compared by identity.
template <class T>
struct Box : Counted {
    T value;
};

template <class T>
struct ValueOf<Shared<Box<T>>> {
    static void* Unbox(void* box) {
        auto& shared = *static_cast<Shared<Box<T>>*>(box);
        if (!shared) shared = MakeShared<Box<T>>();
        return &shared->value;
    }
    static constexpr ValueType TYPE{
        .kind = Kind::Box, .size = sizeof(Shared<Box<T>>), .element = &ValueOf<T>::TYPE, .unbox = Unbox};
};

}  // namespace base
