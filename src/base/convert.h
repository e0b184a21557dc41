// How each C++ type is read from and written to untyped values.
#pragma once

#include "base/callback.h"
#include "base/ordered_map.h"
#include "base/type.h"

namespace base {

// Classes that are passed by reference; all other described classes are values and are copied.
template <class T>
concept ObjectClass = std::is_class_v<T> &&(
    std::is_base_of_v<Living, T> || !std::is_copy_constructible_v<T> || requires(T & t) { t.weak_from_this(); } ||
    requires { typename T::IsObject; });

template <class T>
Object ObjectOf(T* pointer, std::shared_ptr<void> owner) {
    Object object;
    if (!pointer) return object;
    object.type = &Type::Of<T>();
    object.address = const_cast<std::remove_cv_t<T>*>(pointer);
    if constexpr (std::is_polymorphic_v<T>) {
        const Type* actual = Type::Find(std::type_index(typeid(*pointer)));
        if (actual && actual != object.type) {
            object.type = actual;
            object.address = const_cast<void*>(dynamic_cast<const void*>(pointer));
        }
    }
    if constexpr (std::is_base_of_v<Living, T>) {
        object.living = Ref<const Living>(pointer);
        object.isLiving = true;
    } else if constexpr (requires { pointer->weak_from_this(); }) {
        if (!owner) owner = std::const_pointer_cast<std::remove_cv_t<T>>(pointer->weak_from_this().lock());
    }
    object.owner = std::move(owner);
    return object;
}

template <class T>
struct Convert;

// How well a slot fits a parameter: negative for not at all, more for a closer match.
enum Fit { NO_FIT = -1000, WEAK_FIT = 1, GOOD_FIT = 2, EXACT_FIT = 3 };

template <>
struct Convert<bool> {
    static ValueInfo Info() { return {"bool"}; }
    static int Match(Values& v, int slot) { return v.Kind(slot) == ValueKind::Boolean ? EXACT_FIT : NO_FIT; }
    static bool Read(Values& v, int slot) {
        if (v.Kind(slot) != ValueKind::Boolean) v.Refuse(slot, "a boolean");
        return v.Boolean(slot);
    }
    static void Write(Values& v, bool value) { v.PushBoolean(value); }
};

template <class T>
requires std::is_integral_v<T>
struct Convert<T> {
    static ValueInfo Info() { return {sizeof(T) == 8 ? "long" : sizeof(T) == 1 ? "byte" : "int"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Integer ? EXACT_FIT : kind == ValueKind::Number ? GOOD_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        if (Match(v, slot) < 0) v.Refuse(slot, "an integer");
        return static_cast<T>(v.Integer(slot));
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
    static T Read(Values& v, int slot) {
        if (Match(v, slot) < 0) v.Refuse(slot, "a number");
        return static_cast<T>(v.Number(slot));
    }
    static void Write(Values& v, T value) { v.PushNumber(value); }
};

// An enumeration's value is read from its number or its name.
template <class T>
requires std::is_enum_v<T>
struct Convert<T> {
    static ValueInfo Info() { return {Type::Of<T>().IsDescribed() ? Type::Of<T>().Name() : "int", &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        if (kind == ValueKind::Text) return Type::Of<T>().EnumValue(v.Text(slot)) ? WEAK_FIT : NO_FIT;
        return kind == ValueKind::Integer || kind == ValueKind::Number ? GOOD_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Text) {
            if (auto value = Type::Of<T>().EnumValue(v.Text(slot))) return static_cast<T>(*value);
            v.Refuse(slot, "a value of " + Type::Of<T>().Name());
        }
        return static_cast<T>(Convert<int64_t>::Read(v, slot));
    }
    static void Write(Values& v, T value) { v.PushInteger(static_cast<int64_t>(value)); }
};

template <class T>
requires std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>
struct Convert<T> {
    static ValueInfo Info() { return {"string"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Text ? EXACT_FIT : kind == ValueKind::Null ? WEAK_FIT : NO_FIT;
    }
    // A missing text is an empty one here; where the difference matters the type is std::optional.
    static T Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return {};
        if (v.Kind(slot) != ValueKind::Text) v.Refuse(slot, "a text");
        return T(v.Text(slot));
    }
    static void Write(Values& v, const T& value) { v.PushText(value); }
};

template <>
struct Convert<const char*> {
    static ValueInfo Info() { return {"string"}; }
    static void Write(Values& v, const char* value) { value ? v.PushText(value) : v.PushNull(); }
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

// Objects: null and missing ones read as nullptr.
template <class T>
requires std::is_class_v<T>
struct Convert<T*> {
    static ValueInfo Info() { return {Type::Of<T>().Name(), &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        if (kind == ValueKind::Null) return GOOD_FIT;
        return kind == ValueKind::Object && v.Address(slot, Type::Of<T>()) ? EXACT_FIT : NO_FIT;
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

// Values of described classes: another such value, or a record or list that gives the fields.
template <class T>
requires(std::is_class_v<T> && !ObjectClass<T> && !std::is_same_v<T, std::string> &&
         !std::is_same_v<T, std::string_view>) struct Convert<T> {
    static ValueInfo Info() { return {Type::Of<T>().Name(), &Type::Of<T>()}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        if (kind == ValueKind::Object) return v.Address(slot, Type::Of<T>()) ? EXACT_FIT : NO_FIT;
        return kind == ValueKind::Record || kind == ValueKind::List ? WEAK_FIT : NO_FIT;
    }
    static T Read(Values& v, int slot) {
        if (void* address = v.Address(slot, Type::Of<T>())) return *static_cast<T*>(address);
        T value{};
        ReadFields(v, slot, Type::Of<T>(), &value);
        return value;
    }
    static void Write(Values& v, const T& value) { v.PushValue(&value, Type::Of<T>()); }
};

// Sets the fields that a record names or a list gives in order; those it lacks keep their values.
void ReadFields(Values& v, int slot, const Type& type, void* address);

template <class T>
struct Convert<std::vector<T>> {
    static ValueInfo Info() { return {"list of " + Convert<T>::Info().name, Convert<T>::Info().type}; }
    static int Match(Values& v, int slot) { return v.Kind(slot) == ValueKind::List ? GOOD_FIT : NO_FIT; }
    static std::vector<T> Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return {};
        if (v.Kind(slot) != ValueKind::List) v.Refuse(slot, Info().name);
        std::vector<T> result;
        size_t length = v.Length(slot);
        result.reserve(length);
        for (size_t i = 0; i < length; ++i) {
            int element = v.Element(slot, i);
            result.push_back(Convert<T>::Read(v, element));
            v.Drop(element);
        }
        return result;
    }
    static void Write(Values& v, const std::vector<T>& list) {
        v.BeginList(list.size());
        for (const auto& value : list) Convert<T>::Write(v, value);
        v.EndList();
    }
};

template <class Result, class... Args>
struct Convert<Callback<Result(Args...)>> {
    // Two callbacks made of the same foreign function are equal.
    struct Foreign {
        std::shared_ptr<ForeignFunction> function;
        Result operator()(Args... args) const {
            auto push = [&](Values& v) { (Convert<std::decay_t<Args>>::Write(v, args), ...); };
            if constexpr (std::is_void_v<Result>) {
                function->Call(push, nullptr);
            } else {
                Result result{};
                function->Call(push,
                               [&](Values& v, int slot) { result = Convert<std::decay_t<Result>>::Read(v, slot); });
                return result;
            }
        }
        bool operator==(const Foreign& other) const { return function == other.function; }
    };

    static ValueInfo Info() { return {"function"}; }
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
        v.PushFunction([callback](Values& v, int first) {
            int slot = first;
            // Braces fix the order in which the arguments are read.
            std::tuple<std::decay_t<Args>...> args{Convert<std::decay_t<Args>>::Read(v, slot++)...};
            if constexpr (std::is_void_v<Result>)
                std::apply(callback, std::move(args));
            else
                Convert<std::decay_t<Result>>::Write(v, std::apply(callback, std::move(args)));
        });
    }
};

// Copies a value as part of copying a tree of objects: references inside the tree lead into the copy.
template <class T>
void CopyValue(const T& from, T& to, const CopyMap& copies) {
    to = from;
    if constexpr (std::is_class_v<T> && !std::is_trivially_copyable_v<T> && !ObjectClass<T>)
        if (Type::Of<T>().IsDescribed())
            for (const Member& member : Type::Of<T>().Members())
                if (member.copy) member.copy(&from, &to, copies);
}
template <class T>
void CopyValue(const Ref<T>& from, Ref<T>& to, const CopyMap& copies) {
    Living* copy = from ? copies.Find(from.Get()) : nullptr;
    to = copy ? Ref<T>(dynamic_cast<T*>(copy)) : from;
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
