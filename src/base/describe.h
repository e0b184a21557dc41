// Describes a class, next to its code:
//
//   DESCRIBE(TweenPosition, "TweenPosition") {
//       type.base<Tweener>();
//       type.field("from", &TweenPosition::from).field("to", &TweenPosition::to);
//       type.property("value", &TweenPosition::Value, &TweenPosition::SetValue);
//       type.method("Begin", [](TweenPosition& self, float delay) { self.Begin(delay); });
//   }
//
// A method given twice under one name is an overload. Results of std::tuple or std::pair are several results.
#pragma once

#include "base/convert.h"

namespace base {

namespace detail {

template <class Function>
struct Signature : Signature<decltype(&Function::operator())> {};
template <class R, class... A>
struct Signature<R (*)(A...)> {
    using Result = R;
    using Args = std::tuple<A...>;
};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...)> : Signature<R (*)(A...)> {};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...) const> : Signature<R (*)(A...)> {};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...) noexcept> : Signature<R (*)(A...)> {};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...) const noexcept> : Signature<R (*)(A...)> {};

template <class Tuple>
struct WithoutFirst;
template <class First, class... Rest>
struct WithoutFirst<std::tuple<First, Rest...>> {
    using Type = std::tuple<Rest...>;
};

// Objects are passed as pointers and refused when missing where a reference is wanted.
template <class Arg>
using Held = std::conditional_t<std::is_lvalue_reference_v<Arg> && ObjectClass<std::remove_cvref_t<Arg>>,
                                std::remove_cvref_t<Arg>*, std::remove_cvref_t<Arg>>;

template <class Arg>
Held<Arg> ReadArgument(Values& v, int slot) {
    auto held = Convert<Held<Arg>>::Read(v, slot);
    if constexpr (std::is_pointer_v<Held<Arg>> && std::is_lvalue_reference_v<Arg>)
        if (!held) v.Refuse(slot, Convert<Held<Arg>>::Info().name);
    return held;
}

template <class Arg>
decltype(auto) Pass(Held<Arg>& held) {
    if constexpr (std::is_pointer_v<Held<Arg>> && std::is_lvalue_reference_v<Arg>)
        return static_cast<Arg>(*held);
    else
        return static_cast<Arg&&>(held);
}

template <class Result>
void WriteResult(Values& v, Result&& result) {
    using Plain = std::remove_cvref_t<Result>;
    if constexpr (requires { std::tuple_size<Plain>::value; })
        std::apply([&](auto&&... each) { (WriteResult(v, std::forward<decltype(each)>(each)), ...); }, result);
    else if constexpr (ObjectClass<Plain>)
        v.PushObject(ObjectOf(&result));
    else
        Convert<Plain>::Write(v, result);
}

template <class Args>
struct Caller;
template <class... Args>
struct Caller<std::tuple<Args...>> {
    template <class Function>
    static void Call(Values& v, int first, Function&& function) {
        [[maybe_unused]] int slot = first;
        // Braces fix the order in which the arguments are read.
        std::tuple<Held<Args>...> held{ReadArgument<Args>(v, slot++)...};
        auto invoke = [&](auto&... each) -> decltype(auto) { return function(Pass<Args>(each)...); };
        if constexpr (std::is_void_v<decltype(std::apply(invoke, held))>)
            std::apply(invoke, held);
        else
            WriteResult(v, std::apply(invoke, held));
    }
    static int Match([[maybe_unused]] Values& v, int first, int count) {
        if (count != int(sizeof...(Args))) return NO_FIT;
        [[maybe_unused]] int slot = first;
        int total = 0;
        bool fits = true;
        [[maybe_unused]] auto add = [&](int fit) {
            fits = fits && fit >= 0;
            total += fit;
        };
        (add(Convert<Held<Args>>::Match(v, slot++)), ...);
        return fits ? total : int(NO_FIT);
    }
    static std::vector<ValueInfo> Info() { return {Convert<Held<Args>>::Info()...}; }
};

template <class Result>
ValueInfo ResultInfo() {
    using Plain = std::remove_cvref_t<Result>;
    if constexpr (std::is_void_v<Result>)
        return {};
    else if constexpr (requires { std::tuple_size<Plain>::value; })
        return {"several"};
    else if constexpr (ObjectClass<Plain>)
        return Convert<Plain*>::Info();
    else
        return Convert<Plain>::Info();
}

}  // namespace detail

template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(Type& type) : type_(type) {}

    template <class Base>
    TypeBuilder& base() {
        type_.AddBase({&Type::Of<Base>(), [](void* p) -> void* { return static_cast<Base*>(static_cast<T*>(p)); }});
        return *this;
    }

    template <class Value, class Owner>
    TypeBuilder& field(const char* name, Value Owner::*field) {
        Member& member = Add(name, MemberKind::Field);
        member.value = Convert<Value>::Info();
        member.stored = true;
        member.get = [field](void* self, Values& v) { detail::WriteResult(v, static_cast<T*>(self)->*field); };
        member.set = [field](void* self, Values& v, int slot) {
            static_cast<T*>(self)->*field = Convert<Value>::Read(v, slot);
        };
        member.copy = [field](const void* from, void* to, const CopyMap& copies) {
            CopyValue(static_cast<const T*>(from)->*field, static_cast<T*>(to)->*field, copies);
        };
        return *this;
    }

    // `get` and `set` are member functions or take the object first. Either may be nullptr.
    template <class Get, class Set = std::nullptr_t>
    TypeBuilder& property(const char* name, Get get, Set set = nullptr) {
        Member& member = Add(name, MemberKind::Property);
        if constexpr (!std::is_null_pointer_v<Get>) {
            using Value = decltype(std::invoke(get, std::declval<T&>()));
            member.value = detail::ResultInfo<Value>();
            member.get = [get](void* self, Values& v) {
                detail::WriteResult(v, std::invoke(get, *static_cast<T*>(self)));
            };
        }
        if constexpr (!std::is_null_pointer_v<Set>) {
            using Args = typename OwnArgs<Set>::Type;
            static_assert(std::tuple_size_v<Args> == 1, "A property is set with one value");
            if (member.value.name.empty()) member.value = detail::Caller<Args>::Info()[0];
            member.set = [set](void* self, Values& v, int slot) {
                detail::Caller<Args>::Call(v, slot, [&](auto&& value) {
                    std::invoke(set, *static_cast<T*>(self), std::forward<decltype(value)>(value));
                });
            };
        }
        return *this;
    }

    // A property that is the object's own data: it is copied with the object.
    template <class Get, class Set>
    TypeBuilder& stored(const char* name, Get get, Set set) {
        property(name, get, set);
        Member& member = *last_;
        member.stored = true;
        member.copy = [get, set](const void* from, void* to, const CopyMap& copies) {
            using Value = std::decay_t<decltype(std::invoke(get, std::declval<T&>()))>;
            Value copy{};
            CopyValue<Value>(std::invoke(get, *static_cast<T*>(const_cast<void*>(from))), copy, copies);
            std::invoke(set, *static_cast<T*>(to), std::move(copy));
        };
        return *this;
    }

    template <class Function>
    TypeBuilder& method(const char* name, Function function) {
        using Args = typename OwnArgs<Function>::Type;
        Member& member = AddCallable<Function, Args>(name, MemberKind::Method);
        member.call = [function](void* self, Values& v, int first) {
            detail::Caller<Args>::Call(v, first, [&](auto&&... args) -> decltype(auto) {
                return std::invoke(function, *static_cast<T*>(self), std::forward<decltype(args)>(args)...);
            });
        };
        return *this;
    }

    template <class Function>
    TypeBuilder& function(const char* name, Function function) {
        using Args = typename detail::Signature<Function>::Args;
        Member& member = AddCallable<Function, Args>(name, MemberKind::StaticMethod);
        member.call = [function](void*, Values& v, int first) { detail::Caller<Args>::Call(v, first, function); };
        return *this;
    }

    // Made from a function that returns the new object: a std::shared_ptr, or a value.
    template <class Function>
    TypeBuilder& constructor(Function function) {
        this->function("new", function);
        last_->kind = MemberKind::Constructor;
        return *this;
    }
    template <class... Args>
    TypeBuilder& constructor() {
        if constexpr (ObjectClass<T>)
            return constructor([](Args... args) { return std::make_shared<T>(std::move(args)...); });
        else
            return constructor([](Args... args) { return T(std::move(args)...); });
    }

    template <class Get, class Set = std::nullptr_t>
    TypeBuilder& staticProperty(const char* name, Get get, Set set = nullptr) {
        Member& member = Add(name, MemberKind::StaticProperty);
        member.value = detail::ResultInfo<decltype(get())>();
        member.get = [get](void*, Values& v) { detail::WriteResult(v, get()); };
        if constexpr (!std::is_null_pointer_v<Set>) {
            using Args = typename detail::Signature<Set>::Args;
            member.set = [set](void*, Values& v, int slot) { detail::Caller<Args>::Call(v, slot, set); };
        }
        return *this;
    }
    template <class Value>
    TypeBuilder& staticField(const char* name, Value* variable) {
        return staticProperty(
            name, [variable]() -> const Value& { return *variable; }, [variable](Value value) { *variable = value; });
    }

    template <class Value>
    TypeBuilder& constant(const char* name, Value value) {
        Member& member = Add(name, MemberKind::Constant);
        member.value = Convert<Value>::Info();
        member.get = [value](void*, Values& v) { Convert<Value>::Write(v, value); };
        return *this;
    }

    TypeBuilder& value(const char* name, T value) requires std::is_enum_v<T> {
        type_.AddEnumValue(name, static_cast<int64_t>(value));
        return *this;
    }

    // Marks the member described last ("Obsolete", "NoPlayback").
    TypeBuilder& marker(const char* marker) {
        last_->markers.push_back(marker);
        return *this;
    }

private:
    // Member functions take the object by themselves; other callables take it as their first argument.
    template <class Function>
    struct OwnArgs {
        using Type = typename detail::WithoutFirst<typename detail::Signature<Function>::Args>::Type;
    };
    template <class Function>
    requires std::is_member_function_pointer_v<Function>
    struct OwnArgs<Function> {
        using Type = typename detail::Signature<Function>::Args;
    };

    Member& Add(const char* name, MemberKind kind) {
        Member member;
        member.name = name;
        member.kind = kind;
        last_ = &type_.AddMember(std::move(member));
        return *last_;
    }

    template <class Function, class Args>
    Member& AddCallable(const char* name, MemberKind kind) {
        Member& member = Add(name, kind);
        member.value = detail::ResultInfo<typename detail::Signature<Function>::Result>();
        member.parameters = detail::Caller<Args>::Info();
        member.match = &detail::Caller<Args>::Match;
        return member;
    }

    Type& type_;
    Member* last_ = nullptr;
};

template <class T>
struct Description {
    Description(const char* name, void (*describe)(Type&)) {
        Type& type = const_cast<Type&>(Type::Of<T>());
        Type::Register(type, name, typeid(T), describe);
        type.size = sizeof(T);
        type.alignment = alignof(T);
        if constexpr (std::is_enum_v<T>) type.MarkEnum();
        if constexpr (std::is_class_v<T> && std::is_copy_constructible_v<T> && !ObjectClass<T>) {
            type.copyConstruct = [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); };
            type.destruct = [](void* address) { static_cast<T*>(address)->~T(); };
        }
        if constexpr (std::is_class_v<T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.create = [] {
                auto made = std::make_shared<T>();
                return ObjectOf(made.get(), made);
            };
    }
};

}  // namespace base

#define DESCRIBE_NUMBERED(Class, name, number)                                                  \
    static void Describe##number(base::TypeBuilder<Class>& type);                               \
    static const base::Description<Class> DESCRIPTION##number(name, [](base::Type& described) { \
        base::TypeBuilder<Class> builder(described);                                            \
        Describe##number(builder);                                                              \
    });                                                                                         \
    static void Describe##number([[maybe_unused]] base::TypeBuilder<Class>& type)
#define DESCRIBE_EXPANDED(Class, name, number) DESCRIBE_NUMBERED(Class, name, number)
#define DESCRIBE(Class, name) DESCRIBE_EXPANDED(Class, name, __COUNTER__)
