// How each C++ type is read from and written to untyped values.
#pragma once

#include <charconv>

#include "base/callback.h"
#include "base/ordered_map.h"
#include "base/type.h"

namespace base {

// Classes whose objects are passed by reference. Objects of all other classes are passed as copies.
template <class T>
concept ObjectClass = std::is_class_v<T> &&(
    std::is_base_of_v<Living, T> || !std::is_copy_constructible_v<T> || requires(T & t) { t.weak_from_this(); } ||
    requires { typename T::IsObject; });

template <class T>
Object ObjectOf(T* pointer, std::shared_ptr<void> owner) {
    Object object;
    if (!pointer) return object;
    object.address = const_cast<std::remove_cv_t<T>*>(pointer);
    if constexpr (std::is_base_of_v<Record, T>) {
        object.type = &Type::OfRecord(pointer->GetSchema());
        object.address = static_cast<Record*>(const_cast<std::remove_cv_t<T>*>(pointer));
        if (pointer->IsShared()) object.counted = SharedAny(const_cast<std::remove_cv_t<T>*>(pointer));
        return object;
    } else {
        object.type = &Type::Of<T>();
    }
    if constexpr (std::is_polymorphic_v<T>) {
        const Type* actual = typeid(*pointer) == typeid(T) ? nullptr : Type::Find(std::type_index(typeid(*pointer)));
        if (actual) {
            object.type = actual;
            object.address = const_cast<void*>(dynamic_cast<const void*>(pointer));
        }
    }
    if constexpr (std::is_base_of_v<Living, T>) {
        object.living = Ref<const Living>(pointer);
        object.isLiving = true;
    } else if constexpr (requires { pointer->weak_from_this(); }) {
        if (!owner) {
            auto held = pointer->weak_from_this().lock();  // may point to a base class of T
            owner = std::const_pointer_cast<std::remove_const_t<typename decltype(held)::element_type>>(held);
        }
    }
    object.owner = std::move(owner);
    return object;
}

template <class T>
struct Convert;

// How well the value in a slot fits a parameter: negative if not at all, higher for a closer match.
enum Fit { NO_FIT = -1000, WEAK_FIT = 1, GOOD_FIT = 2, EXACT_FIT = 3 };

template <>
struct Convert<bool> {
    static ValueInfo Info() { return {"bool"}; }
    static int Match(Values& v, int slot) { return v.Kind(slot) == ValueKind::Boolean ? EXACT_FIT : NO_FIT; }
    static bool Read(Values& v, int slot) { return v.ReadBoolean(slot); }
    static void Write(Values& v, bool value) { v.PushBoolean(value); }
};

// Whether an integer of so many bytes takes the value. Signed and unsigned types accept each other's range: the number
// is converted to the one with the same bits.
constexpr bool Fits(int64_t value, size_t bytes) {
    return bytes == 8 || (value >= -(int64_t(1) << (8 * bytes - 1)) && value < int64_t(1) << 8 * bytes);
}

template <class T>
requires std::is_integral_v<T>
struct Convert<T> {
    static ValueInfo Info() { return {sizeof(T) == 8 ? "long" : sizeof(T) == 1 ? "byte" : "int"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Integer ? EXACT_FIT : kind == ValueKind::Number ? GOOD_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        const int64_t value = v.ReadInteger(slot);
        if (!Fits(value, sizeof(T)))
            throw RangeError("expected " + Info().name + ", got " + std::to_string(value), slot);
        return static_cast<T>(value);
    }
    static void Write(Values& v, T value) { v.PushInteger(static_cast<int64_t>(value)); }
};

template <class T>
requires std::is_floating_point_v<T>
struct Convert<T> {
    static ValueInfo Info() { return {sizeof(T) == 4 ? "float" : "double"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Number ? EXACT_FIT : kind == ValueKind::Integer ? GOOD_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) { return static_cast<T>(v.ReadNumber(slot)); }
    static void Write(Values& v, T value) { v.PushNumber(value); }
};

// An enumeration's value is read from its number or its name.
template <class T>
requires std::is_enum_v<T>
struct Convert<T> {
    static ValueInfo Info() { return {Type::Of<T>().IsDescribed() ? Type::Of<T>().Name() : "int", &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        if (kind == ValueKind::Text) return Named(v, slot) ? WEAK_FIT : NO_FIT;
        return kind == ValueKind::Integer || kind == ValueKind::Number ? GOOD_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Text) {
            if (auto value = Named(v, slot)) return static_cast<T>(*value);
            v.Refuse(slot, "a value of " + Info().name);
        }
        return static_cast<T>(Convert<int64_t>::Read(v, slot));
    }
    static void Write(Values& v, T value) { v.PushInteger(static_cast<int64_t>(value)); }

private:
    static std::optional<int64_t> Named(Values& v, int slot) {
        return Type::Of<T>().EnumValue(v.GetText(slot).value_or(""));
    }
};

template <class T>
requires std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>
struct Convert<T> {
    static ValueInfo Info() { return {"string"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        if (kind == ValueKind::Text) return EXACT_FIT;
        return kind == ValueKind::Null || kind == ValueKind::Integer || kind == ValueKind::Number ? WEAK_FIT : NO_FIT;
    }
    // Null is read as an empty text. Types that distinguish the two are Text and std::optional.
    static T Read(Values& v, int slot) {
        const auto text = v.GetText(slot);
        if (!text && v.Kind(slot) != ValueKind::Null) v.Refuse(slot, "a text");
        return T(text.value_or(""));
    }
    static void Write(Values& v, const T& value) { v.PushText(value); }
};

template <>
struct Convert<Text> {
    static ValueInfo Info() { return {"string"}; }
    static int Match(Values& v, int slot) { return Convert<std::string>::Match(v, slot); }
    static Text Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return nullptr;
        return Convert<std::string>::Read(v, slot);
    }
    static void Write(Values& v, const Text& value) { value.IsNull() ? v.PushNull() : v.PushText(value); }
};

template <>
struct Convert<const char*> {
    static ValueInfo Info() { return {"string"}; }
    static void Write(Values& v, const char* value) { value ? v.PushText(value) : v.PushNull(); }
};

// Bytes are read from a text with any content, or from a list of numbers.
template <>
struct Convert<std::vector<uint8_t>> {
    static ValueInfo Info() { return {"bytes"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Text ? EXACT_FIT : kind == ValueKind::List ? WEAK_FIT : NO_FIT;
    }
    static std::vector<uint8_t> Read(Values& v, int slot) {
        if (auto text = v.GetText(slot)) return {text->begin(), text->end()};
        if (v.Kind(slot) == ValueKind::Null) return {};
        if (v.Kind(slot) != ValueKind::List) v.Refuse(slot, "bytes");
        std::vector<uint8_t> bytes(v.Length(slot));
        for (size_t i = 0; i < bytes.size(); ++i) {
            int element = v.Element(slot, i);
            bytes[i] = Convert<uint8_t>::Read(v, element);
            v.Drop(element);
        }
        return bytes;
    }
    static void Write(Values& v, const std::vector<uint8_t>& value) {
        v.PushBytes({reinterpret_cast<const char*>(value.data()), value.size()});
    }
};

template <class T>
struct Convert<std::optional<T>> {
    static ValueInfo Info() { return Convert<T>::Info(); }
    static int Match(Values& v, int slot) {
        return v.Kind(slot) == ValueKind::Null ? GOOD_FIT : Convert<T>::Match(v, slot);
    }
    static std::optional<T> Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return std::nullopt;
        return Convert<T>::Read(v, slot);
    }
    static void Write(Values& v, const std::optional<T>& value) { value ? Convert<T>::Write(v, *value) : v.PushNull(); }
};

// An argument of any kind, which the function reads itself through `values`. It is valid during the call only.
struct Slot {
    Values* values;
    int at;
    ValueKind Kind() const { return values->Kind(at); }
    [[noreturn]] void Refuse(std::string_view expected) const { values->Refuse(at, expected); }
};

template <>
struct Convert<Slot> {
    static ValueInfo Info() { return {"any"}; }
    static int Match(Values&, int) { return WEAK_FIT; }
    static Slot Read(Values& v, int slot) { return {&v, slot}; }
    static void Write(Values& v, const Slot& slot) { v.PushSlot(slot.at); }
};

// Return type of functions that push their results themselves.
struct Pushed {};

template <>
struct Convert<Pushed> {
    static ValueInfo Info() { return {"any"}; }
    static void Write(Values&, Pushed) {}
};

// A class as an argument: the class itself or its name.
template <>
struct Convert<const Type*> {
    static ValueInfo Info() { return {"class"}; }
    static int Match(Values& v, int slot) { return v.GetType(slot) ? EXACT_FIT : NO_FIT; }
    static const Type* Read(Values& v, int slot) {
        const Type* type = v.GetType(slot);
        if (!type && v.Kind(slot) != ValueKind::Null) v.Refuse(slot, "a class");
        return type;
    }
    static void Write(Values& v, const Type* type) { type ? v.PushText(type->Name()) : v.PushNull(); }
};

// Objects: null and destroyed objects read as nullptr.
template <class T>
requires std::is_class_v<T>
struct Convert<T*> {
    static ValueInfo Info() { return {Type::Of<T>().Name(), &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        if (v.Address(slot, Type::Of<T>())) return EXACT_FIT;
        ValueKind kind = v.Kind(slot);
        if (kind != ValueKind::Object) return kind == ValueKind::Null ? GOOD_FIT : NO_FIT;
        Object object = v.GetObject(slot);
        return object.IsMissing() && object.type && object.type->Is(Type::Of<T>()) ? GOOD_FIT : NO_FIT;
    }
    static T* Read(Values& v, int slot) {
        if (void* address = v.Address(slot, Type::Of<T>())) return static_cast<T*>(address);
        if (v.Kind(slot) == ValueKind::Null) return nullptr;
        if (v.Kind(slot) == ValueKind::Object && v.GetObject(slot).IsMissing()) return nullptr;
        v.Refuse(slot, Type::Of<T>().Name());
    }
    static void Write(Values& v, T* value) { v.PushObject(ObjectOf(value)); }
};

template <class T>
struct Convert<Ref<T>> : Convert<T*> {
    static Ref<T> Read(Values& v, int slot) { return Ref<T>(Convert<T*>::Read(v, slot)); }
    static void Write(Values& v, const Ref<T>& value) { v.PushObject(ObjectOf(value.Get())); }
};

template <class T>
struct Convert<std::shared_ptr<T>> : Convert<T*> {
    static std::shared_ptr<T> Read(Values& v, int slot) {
        T* pointer = Convert<T*>::Read(v, slot);
        if (!pointer) return nullptr;
        return std::shared_ptr<T>(v.GetObject(slot).owner, pointer);
    }
    static void Write(Values& v, const std::shared_ptr<T>& value) {
        v.PushObject(ObjectOf(value.get(), std::const_pointer_cast<std::remove_const_t<T>>(value)));
    }
};

template <class T>
struct Convert<Shared<T>> : Convert<T*> {
    static Shared<T> Read(Values& v, int slot) {
        T* pointer = Convert<T*>::Read(v, slot);
        if (pointer && !pointer->IsShared()) v.Refuse(slot, "a record that can be held");
        return Shared<T>(pointer);
    }
    static void Write(Values& v, const Shared<T>& value) { v.PushObject(ObjectOf(value.get())); }
};

// Lists and maps

template <class T>
struct ContainerKind;  // defines Element and Name() for each container type, and Key for maps
template <class T>
struct ContainerKind<std::vector<T>> {
    using Element = T;
    static std::string Name() { return "list of " + Convert<T>::Info().name; }
};
template <class T>
struct ContainerKind<List<T>> : ContainerKind<std::vector<T>> {};
template <class T, size_t N>
struct ContainerKind<std::array<T, N>> : ContainerKind<std::vector<T>> {};
template <class K, class T, class Hash>
struct ContainerKind<OrderedMap<K, T, Hash>> {
    using Element = T;
    using Key = K;
    static std::string Name() { return "map of " + Convert<K>::Info().name + " to " + Convert<T>::Info().name; }
};
template <class C>
requires requires {
    typename ContainerKind<C>::Element;
}
struct ContainerKind<Nullable<C>> : ContainerKind<C> {};

template <class C>
concept IsContainer = requires {
    typename ContainerKind<C>::Element;
}
&&!std::is_same_v<C, std::vector<uint8_t>>;
template <class C>
concept IsMap = IsContainer<C> && requires {
    typename ContainerKind<C>::Key;
};

// The run-time description of a list or map type, through which scripts use such containers in place.
template <IsContainer C>
const Type& ContainerType();

template <class K>
K ReadKey(Values& v, int slot) {
    // Keys in JSON documents are always texts.
    if constexpr (std::is_arithmetic_v<K>)
        if (auto text = v.Kind(slot) == ValueKind::Text ? v.GetText(slot) : std::nullopt) {
            K key{};
            auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), key);
            if (error != std::errc() || end != text->data() + text->size()) v.Refuse(slot, "a number");
            return key;
        }
    return Convert<K>::Read(v, slot);
}

template <class C>
class TypedCollection final : public Collection {
    using Element = typename ContainerKind<C>::Element;

public:
    TypedCollection() : Collection(ContainerOf<C>::OPERATIONS) {}
    const Type* Nested() const override {
        if constexpr (IsContainer<Element>)
            return &ContainerType<Element>();
        else
            return nullptr;
    }

private:
    void Write(Values& v, const void* value) const override {
        Convert<Element>::Write(v, *static_cast<const Element*>(value));
    }
    void Read(Values& v, int slot, void* value) const override {
        *static_cast<Element*>(value) = Convert<Element>::Read(v, slot);
    }
    void WriteKey(Values& v, const void* key) const override {
        if constexpr (base::IsMap<C>)
            Convert<typename ContainerKind<C>::Key>::Write(v, *static_cast<const typename ContainerKind<C>::Key*>(key));
    }
    void ReadKey(Values& v, int slot, void* key) const override {
        if constexpr (base::IsMap<C>)
            *static_cast<typename ContainerKind<C>::Key*>(key) = base::ReadKey<typename ContainerKind<C>::Key>(v, slot);
    }
};

template <IsContainer C>
const Type& ContainerType() {
    static const TypedCollection<C> COLLECTION;
    static const Type TYPE = [] {
        Type type(ContainerKind<C>::Name());
        type.collection = &COLLECTION;
        type.size = sizeof(C);
        type.alignment = alignof(C);
        type.copyConstruct = [](void* to, const void* from) { new (to) C(*static_cast<const C*>(from)); };
        type.destruct = [](void* address) { static_cast<C*>(address)->~C(); };
        return type;
    }();
    return TYPE;
}

template <IsContainer C>
struct Convert<C> {
    static ValueInfo Info() {
        return {ContainerKind<C>::Name(), Convert<typename ContainerKind<C>::Element>::Info().type};
    }
    static int Match(Values& v, int slot) {
        if (v.Address(slot, ContainerType<C>())) return EXACT_FIT;
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::List || (IsMap<C> && kind == ValueKind::Record) ? GOOD_FIT : NO_FIT;
    }
    static C Read(Values& v, int slot) {
        if (void* same = v.Address(slot, ContainerType<C>())) return *static_cast<C*>(same);
        C result{};
        ContainerType<C>().collection->Assign(&result, v, slot, ContainerType<C>());
        return result;
    }
    static void Write(Values& v, const C& value) {
        if constexpr (requires { value.IsNull(); })
            if (value.IsNull()) return v.PushNull();
        v.PushValue(&value, ContainerType<C>());
    }
};

// Sets the fields of the object at `address` from the slot's value: a record gives them by name, a list gives the
// class's own ones in order. Fields that it lacks keep their values.
void ReadFields(Values& v, int slot, const Type& type, void* address);

// Classes whose objects are passed as copies. An object is read from another one of its class, or from a record or list
// that holds the values of its fields.
template <class T>
requires(std::is_class_v<T> && !ObjectClass<T> && !IsContainer<T> && !std::is_same_v<T, std::string> &&
         !std::is_same_v<T, std::string_view>) struct Convert<T> {
    static ValueInfo Info() { return {Type::Of<T>().Name(), &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        if (v.Address(slot, Type::Of<T>())) return EXACT_FIT;
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Record || kind == ValueKind::List ? WEAK_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        if (void* address = v.Address(slot, Type::Of<T>())) return *static_cast<T*>(address);
        if constexpr (std::is_default_constructible_v<T>) {
            T value{};
            ReadFields(v, slot, Type::Of<T>(), &value);
            return value;
        } else {
            v.Refuse(slot, Info().name);
        }
    }
    static void Write(Values& v, const T& value) { v.PushValue(&value, Type::Of<T>()); }
};

// An argument for a ForeignFunction, such as a script's. It refers to the caller's value, so it is valid during the
// call only. Floating-point numbers are stored directly, here and in Answer, because calling a conversion function
// through a pointer for each of them would be most of the call's cost.
class Argument {
public:
    template <class T>
    Argument(const T& value) {
        if constexpr (std::is_floating_point_v<T>) {
            number_ = value;
        } else {
            push_ = [](Values& v, const void* value) { Convert<T>::Write(v, *static_cast<const T*>(value)); };
            value_ = &value;
        }
    }
    template <std::derived_from<Values> V>
    void PushTo(V& v) const {
        push_ ? push_(v, value_) : v.PushNumber(number_);
    }

private:
    void (*push_)(Values&, const void* value) = nullptr;  // nullptr for a number
    union {
        const void* value_;
        double number_;
    };
};

// Receives the first result of a foreign function.
class Answer {
public:
    Answer() = default;  // ignores the result
    Answer(double& number) : number_(&number) {}
    template <std::invocable<Values&, int> Read>
    Answer(const Read& read) : read_(read) {}
    template <std::derived_from<Values> V>
    void Take(V& v, int slot) const {
        if (number_) {
            *number_ = v.ReadNumber(slot);
        } else if (read_) {
            (*read_)(v, slot);
        }
    }

private:
    double* number_ = nullptr;
    std::optional<FunctionRef<void(Values&, int)>> read_;
};

// Reads the result of a foreign function. Null counts as false where a bool is expected.
template <class Result>
Result ReadResult(Values& v, int slot) {
    if constexpr (std::is_same_v<Result, bool>)
        if (v.Kind(slot) == ValueKind::Null) return false;
    return Convert<Result>::Read(v, slot);
}

template <class Result, class... Args>
Result CallForeign(ForeignFunction& function, const Args&... args) {
    if constexpr (std::is_void_v<Result>) {
        function.Call({args...}, {});
    } else if constexpr (std::is_floating_point_v<Result>) {
        double number = 0;
        function.Call({args...}, number);
        return Result(number);
    } else {
        std::optional<Result> result;
        function.Call({args...}, [&](Values& v, int slot) { result = ReadResult<Result>(v, slot); });
        return std::move(*result);
    }
}

template <class Result, class... Args>
struct Convert<Callback<Result(Args...)>> {
    // Two callbacks made from the same foreign function are equal.
    struct Foreign {
        std::shared_ptr<ForeignFunction> function;
        Result operator()(Args... args) const { return CallForeign<std::decay_t<Result>>(*function, args...); }
        bool operator==(const Foreign& other) const { return function == other.function; }
    };

    static ValueInfo Info() {
        std::string arguments, result;
        ((arguments += (arguments.empty() ? "" : ", ") + Convert<std::decay_t<Args>>::Info().name), ...);
        if constexpr (!std::is_void_v<Result>) result = " -> " + Convert<std::decay_t<Result>>::Info().name;
        return {"function(" + arguments + ")" + result};
    }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Function ? EXACT_FIT : kind == ValueKind::Null ? GOOD_FIT : NO_FIT;
    }
    static Callback<Result(Args...)> Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return nullptr;
        if (v.Kind(slot) != ValueKind::Function) v.Refuse(slot, "a function");
        return Foreign{v.Function(slot)};
    }
    static void Write(Values& v, const Callback<Result(Args...)>& callback) {
        if (!callback) return v.PushNull();
        if (auto foreign = callback.template Holds<Foreign>()) return v.PushFunction(foreign->function);
        v.PushFunction([callback](Values& v, int first) {
            auto args = ReadAll(v, first, std::index_sequence_for<Args...>());
            if constexpr (std::is_void_v<Result>)
                std::apply(callback, std::move(args));
            else
                Convert<std::decay_t<Result>>::Write(v, std::apply(callback, std::move(args)));
        });
    }

private:
    template <size_t... I>
    static std::tuple<std::decay_t<Args>...> ReadAll([[maybe_unused]] Values& v, [[maybe_unused]] int first,
                                                     std::index_sequence<I...>) {
        return {Convert<std::decay_t<Args>>::Read(v, first + int(I))...};  // braces fix the order of evaluation
    }
};

// Copies a value as part of copying a tree of objects: references to objects inside the tree refer to their copies
// afterwards.
template <class T>
void CopyValue(const T& from, T& to, const CopyMap& copies) {
    to = from;
    // A type without a destructor holds no references.
    if constexpr (std::is_class_v<T> && !std::is_trivially_destructible_v<T> && !ObjectClass<T>)
        if (Type::Of<T>().IsDescribed()) Type::Of<T>().Copy(&from, &to, copies);
}
template <class T>
void CopyValue(const Ref<T>& from, Ref<T>& to, const CopyMap& copies) {
    Living* copy = from ? copies.Find(from.Get()) : nullptr;
    to = copy ? Ref<T>(static_cast<T*>(copy)) : from;  // a copy is of the same class
}
template <class T>
void CopyValue(const std::vector<T>& from, std::vector<T>& to, const CopyMap& copies) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i) {
        if constexpr (std::is_same_v<T, bool>)
            to[i] = from[i];
        else
            CopyValue(from[i], to[i], copies);
    }
}

}  // namespace base
