// Describes the members of a class for scripts, data files and cloning, next to the class's code:
//
//   DESCRIBE(TweenPosition, "TweenPosition") {
//       type.base<Tweener>();
//       type.constructor<>();
//       MEMBERS(from, to, onFinished, Stop, Find);  // fields, events, methods, static ones: under their own names
//       PROPERTIES(IsPlaying);                      // functions that read like a field
//       type.property("value", &TweenPosition::Value, &TweenPosition::SetValue);
//       type.method("Play", &TweenPosition::Play, 1.0f);  // the last argument may be left out and is 1 then
//       type.method("Begin", [](TweenPosition& self, float delay) { self.Begin(delay); });
//   }
//
// A setter that is noexcept promises to run no scripts, so JIT-compiled scripts call it directly if it takes a vector,
// quaternion or colour.
// Describing a method twice under one name adds an overload. A std::tuple or std::pair is returned as several results,
// and a value that a function takes by non-const reference is returned as a further one.
//
// Values (classes that can be copied) are passed as copies; their operators +, -, *, /, ==, < are described
// automatically. Objects are passed by reference: classes that can't be copied, that derive from Living or
// std::enable_shared_from_this, or that contain a type `IsObject`. Lists and maps in fields, and those that properties
// return by reference, are used in place.
#pragma once

#include "base/call.h"

namespace base {

template <class T>
inline constexpr bool IS_EVENT = false;
template <class... Args>
inline constexpr bool IS_EVENT<Event<Args...>> = true;

template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(Type& type) : type_(type) {}

    template <class Base>
    TypeBuilder& base() {
        alignas(T) static char place[sizeof(T)];  // any address will do to compute the base's offset
        T* derived = reinterpret_cast<T*>(place);
        type_.AddBase(Type::Of<Base>(), reinterpret_cast<char*>(static_cast<Base*>(derived)) - place);
        return *this;
    }

    template <class Value, class Owner>
    TypeBuilder& field(const char* name, Value Owner::*field) {
        if constexpr (IS_EVENT<Value>) {
            return event(name, field);
        } else {
            Member& member = Add(name, MemberKind::Field);
            member.value = detail::ResultInfo<Value&>();
            member.get = [field](void* self, Values& v) {
                detail::WriteResult<detail::Origin::Self>(v, static_cast<T*>(self)->*field);
            };
            AddRead<Value>(member, field);
            if constexpr (!ObjectClass<Value> && !std::is_const_v<Value>) {
                member.stored = true;
                member.set = [field](void* self, Values& v, int slot) {
                    static_cast<T*>(self)->*field = Convert<Value>::Read(v, slot);
                };
                AddWrite<Value>(member, [field](T& self, const Value& value) noexcept { self.*field = value; });
                member.copy = [field](const void* from, void* to, const CopyMap& copies) {
                    CopyValue(static_cast<const T*>(from)->*field, static_cast<T*>(to)->*field, copies);
                };
            }
            return *this;
        }
    }

    // `get` and `set` are member functions or take the object first. Either may be nullptr.
    template <class Get, class Set = std::nullptr_t>
    TypeBuilder& property(const char* name, Get get, Set set = nullptr) {
        Member& member = Add(name, MemberKind::Property);
        if constexpr (!std::is_null_pointer_v<Get>) {
            using Value = decltype(std::invoke(get, std::declval<T&>()));
            member.value = detail::ResultInfo<Value>();
            member.get = [get](void* self, Values& v) {
                detail::WriteResult<detail::Origin::Self>(v, std::invoke(get, *static_cast<T*>(self)));
            };
            AddRead<std::remove_cvref_t<Value>>(member, get);
        }
        if constexpr (!std::is_null_pointer_v<Set>) {
            using Args = typename OwnArgs<Set>::Type;
            static_assert(std::tuple_size_v<Args> == 1, "A property is set with one value");
            if (member.value.name.empty()) member.value = detail::Caller<Args>::Info()[0];
            member.set = [set](void* self, Values& v, int slot) {
                detail::Argument<std::tuple_element_t<0, Args>> value(v, slot);
                std::invoke(set, *static_cast<T*>(self), value.Pass());
            };
            AddWrite<std::remove_cvref_t<std::tuple_element_t<0, Args>>>(member, set);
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
            const Value& own = std::invoke(get, *static_cast<T*>(const_cast<void*>(from)));
            CopyValue(own, copy, copies);
            std::invoke(set, *static_cast<T*>(to), std::move(copy));
        };
        return *this;
    }

    // The last arguments may have defaults.
    template <class Function, class... Defaults>
    TypeBuilder& method(const char* name, Function function, Defaults... defaults) {
        using Args = typename OwnArgs<Function>::Type;
        Member& member = AddCallable<Function, Args>(name, MemberKind::Method, sizeof...(Defaults));
        member.call = [function, defaults = std::tuple(std::move(defaults)...)](void* self, Values& v, int first) {
            auto call = [&](auto&&... args) -> decltype(auto) {
                return std::invoke(function, *static_cast<T*>(self), std::forward<decltype(args)>(args)...);
            };
            detail::Caller<Args>::template Call<detail::Origin::Elsewhere>(v, first, call, defaults);
        };
        return *this;
    }

    template <class Function, class... Defaults>
    TypeBuilder& function(const char* name, Function function, Defaults... defaults) {
        using Args = typename detail::Signature<Function>::Args;
        Member& member = AddCallable<Function, Args>(name, MemberKind::StaticMethod, sizeof...(Defaults));
        member.call = [function, defaults = std::tuple(std::move(defaults)...)](void*, Values& v, int first) {
            detail::Caller<Args>::template Call<detail::Origin::Elsewhere>(v, first, function, defaults);
        };
        return *this;
    }

    // `function` returns the new object: a std::shared_ptr, or a value.
    template <class Function, class... Defaults>
    requires(!std::is_same_v<Function, void>) TypeBuilder& constructor(Function function, Defaults... defaults) {
        this->function("new", function, std::move(defaults)...);
        last_->kind = MemberKind::Constructor;
        return *this;
    }
    template <class... Args>
    TypeBuilder& constructor() {
        if constexpr (ObjectClass<T>)
            return constructor([](Args... args) { return std::make_shared<T>(std::forward<Args>(args)...); });
        else if constexpr (std::is_constructible_v<T, Args...>)
            return constructor([](Args... args) { return T(std::forward<Args>(args)...); });
        else
            return constructor([](Args... args) { return T{std::forward<Args>(args)...}; });
    }

    template <class Get, class Set = std::nullptr_t>
    TypeBuilder& staticProperty(const char* name, Get get, Set set = nullptr) {
        Member& member = Add(name, MemberKind::StaticProperty);
        member.value = detail::ResultInfo<decltype(get())>();
        member.get = [get](void*, Values& v) { detail::WriteResult<detail::Origin::Self>(v, get()); };
        if constexpr (!std::is_null_pointer_v<Set>) {
            using Args = typename detail::Signature<Set>::Args;
            member.set = [set](void*, Values& v, int slot) {
                detail::Argument<std::tuple_element_t<0, Args>> value(v, slot);
                set(value.Pass());
            };
        }
        return *this;
    }
    template <class Value>
    TypeBuilder& staticField(const char* name, Value* variable) {
        return staticProperty(
            name, [variable]() -> Value& { return *variable; }, [variable](Value value) { *variable = value; });
    }

    template <class Value>
    TypeBuilder& constant(const char* name, Value value) {
        Member& member = Add(name, MemberKind::Constant);
        member.value = Convert<Value>::Info();
        member.get = [value](void*, Values& v) { Convert<Value>::Write(v, value); };
        return *this;
    }

    // An event, to which scripts can add their functions.
    template <class... Args, class Owner>
    TypeBuilder& event(const char* name, Event<Args...> Owner::*event) {
        Member& member = Add(name, MemberKind::Event);
        member.parameters = {Convert<std::decay_t<Args>>::Info()...};
        member.get = [event](void* self, Values& v) {
            v.PushPart(&(static_cast<T*>(self)->*event), EventType<Args...>(), false);
        };
        return *this;
    }

    TypeBuilder& value(const char* name, T value) requires std::is_enum_v<T> {
        type_.AddEnumValue(name, static_cast<int64_t>(value));
        return *this;
    }

    // Adds a marker to the member described last. Cutscenes don't use members that are marked "Obsolete", and scripts
    // can't set those that are marked "ReadOnly".
    TypeBuilder& marker(const char* marker) {
        last_->markers.push_back(marker);
        return *this;
    }

    // Used by the macros below. The kind of member follows from the type of `pointer`, unless a function
    // DescribeMember(type, name, pointer) exists for that type, which then describes the member in its own way.
    using Class = T;

    template <class Pointer>
    TypeBuilder& member(const char* name, Pointer pointer) {
        if constexpr (requires { DescribeMember(*this, name, pointer); })
            return DescribeMember(*this, name, pointer), *this;
        else if constexpr (std::is_member_object_pointer_v<Pointer>)
            return field(name, pointer);
        else if constexpr (std::is_member_function_pointer_v<Pointer>)
            return method(name, pointer);
        else if constexpr (std::is_function_v<std::remove_pointer_t<Pointer>>)
            return function(name, pointer);
        else
            return staticField(name, pointer);
    }

    template <class Get>
    TypeBuilder& getter(const char* name, Get get) {
        if constexpr (std::is_member_function_pointer_v<Get>)
            return property(name, get);
        else
            return staticProperty(name, get);
    }

    // Describes the operators that a value class has. DESCRIBE calls this.
    void operators() requires(std::is_enum_v<T> || ObjectClass<T>) {}
    void operators() {
        using V = const T&;
        if constexpr (requires(V a, V b) { T(a + b); }) function("__add", [](V a, V b) -> T { return a + b; });
        if constexpr (requires(V a, V b) { T(a - b); }) function("__sub", [](V a, V b) -> T { return a - b; });
        if constexpr (requires(V a, V b) { T(a * b); }) function("__mul", [](V a, V b) -> T { return a * b; });
        if constexpr (requires(V a) { T(a * 1.0f); }) function("__mul", [](V a, float b) -> T { return a * b; });
        if constexpr (requires(V a) { T(1.0f * a); }) function("__mul", [](float a, V b) -> T { return a * b; });
        if constexpr (requires(V a) { T(a / 1.0f); }) function("__div", [](V a, float b) -> T { return a / b; });
        if constexpr (requires(V a) { T(-a); }) function("__unm", [](V a) -> T { return -a; });
        if constexpr (std::equality_comparable<T>) function("__eq", [](V a, V b) { return a == b; });
        if constexpr (requires(V a, V b) { bool(a < b); }) {
            function("__lt", [](V a, V b) { return a < b; });
            function("__le", [](V a, V b) { return !(b < a); });
        }
        if constexpr (requires(V a) { std::string(ToText(a)); })
            function("__tostring", [](V a) { return std::string(ToText(a)); });
    }

private:
    // The parameters of a method besides the object. Callables that aren't member functions take the object first.
    template <class Function>
    struct OwnArgs {
        using Type = typename detail::WithoutFirst<typename detail::Signature<Function>::Args>::Type;
    };
    template <class Function>
    requires std::is_member_function_pointer_v<Function>
    struct OwnArgs<Function> {
        using Type = typename detail::Signature<Function>::Args;
    };

    template <class... Args>
    static const Type& EventType() {
        using Handlers = Event<Args...>;
        static const Type type("event", [](Type& described) {
            TypeBuilder<Handlers> builder(described);
            builder.method("Add", &Handlers::Add).method("Remove", &Handlers::Remove);
        });
        return type;
    }

    Member& Add(const char* name, MemberKind kind) {
        Member member;
        member.name = name;
        member.kind = kind;
        last_ = &type_.AddMember(std::move(member));
        return *last_;
    }

    template <class Value, class Get>
    static void AddRead(Member& member, Get get) {
        if constexpr (Floats<Value>) {
            member.floats = &typeid(Value);
            member.read = [get](const void* self, void* value) {
                *static_cast<Value*>(value) = std::invoke(get, *static_cast<T*>(const_cast<void*>(self)));
            };
        }
    }
    template <class Value, class Set>
    static void AddWrite(Member& member, Set set) {
        if constexpr (Floats<Value>) {
            if (member.floats && *member.floats != typeid(Value)) return;  // getter and setter have different types
            member.floats = &typeid(Value);
            member.writesAlone = std::is_nothrow_invocable_v<Set, T&, const Value&>;
            member.write = [set](void* self, const void* value) {
                std::invoke(set, *static_cast<T*>(self), *static_cast<const Value*>(value));
            };
        }
    }

    template <class Function, class Args>
    Member& AddCallable(const char* name, MemberKind kind, size_t defaults) {
        Member& member = Add(name, kind);
        member.value = detail::ResultInfo<typename detail::Signature<Function>::Result>();
        member.parameters = detail::Caller<Args>::Info();
        member.required = member.parameters.size() - defaults;
        while (member.required > 0 && member.parameters[member.required - 1].isReturned) --member.required;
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
        type.isPlain = PlainFloats<T>;
        if constexpr (std::is_enum_v<T>) type.MarkEnum();
        if constexpr (std::is_class_v<T> && std::is_copy_constructible_v<T> && !ObjectClass<T>) {
            type.copyConstruct = [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); };
            if constexpr (!std::is_trivially_destructible_v<T>)
                type.destruct = [](void* address) { static_cast<T*>(address)->~T(); };
        }
        if constexpr (std::is_class_v<T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.create = [] {
                auto made = std::make_shared<T>();
                return ObjectOf(made.get(), made);
            };
        if constexpr (std::is_base_of_v<Living, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.make = []() -> Living* { return new T; };
    }
};

}  // namespace base

#define DESCRIBE_NUMBERED(Class, name, number)                                                  \
    static void Describe##number(base::TypeBuilder<Class>& type);                               \
    static const base::Description<Class> DESCRIPTION##number(name, [](base::Type& described) { \
        base::TypeBuilder<Class> builder(described);                                            \
        Describe##number(builder);                                                              \
        builder.operators();                                                                    \
    });                                                                                         \
    static void Describe##number([[maybe_unused]] base::TypeBuilder<Class>& type)
#define DESCRIBE_EXPANDED(Class, name, number) DESCRIBE_NUMBERED(Class, name, number)
#define DESCRIBE(Class, name) DESCRIBE_EXPANDED(Class, name, __COUNTER__)

// Members that scripts and data know by the names that they have in the code.
#define MEMBERS(...) type DESCRIBE_EACH(DESCRIBE_MEMBER, __VA_ARGS__)
#define PROPERTIES(...) type DESCRIBE_EACH(DESCRIBE_PROPERTY, __VA_ARGS__)
#define VALUES(...) type DESCRIBE_EACH(DESCRIBE_VALUE, __VA_ARGS__)  // of an enumeration

#define DESCRIBE_NAMED(name) std::remove_reference_t<decltype(type)>::Class::name
#define DESCRIBE_MEMBER(name) .member(#name, &DESCRIBE_NAMED(name))
#define DESCRIBE_PROPERTY(name) .getter(#name, &DESCRIBE_NAMED(name))
#define DESCRIBE_VALUE(name) .value(#name, DESCRIBE_NAMED(name))

// Applies `macro` to each name. A macro can't expand itself, so the text is scanned again for each further name.
#define DESCRIBE_EACH(macro, ...) __VA_OPT__(DESCRIBE_64(DESCRIBE_NEXT(macro, __VA_ARGS__)))
#define DESCRIBE_NEXT(macro, name, ...) macro(name) __VA_OPT__(DESCRIBE_AGAIN DESCRIBE_CALL(macro, __VA_ARGS__))
#define DESCRIBE_AGAIN() DESCRIBE_NEXT
#define DESCRIBE_CALL ()
#define DESCRIBE_64(...) DESCRIBE_16(DESCRIBE_16(DESCRIBE_16(DESCRIBE_16(__VA_ARGS__))))
#define DESCRIBE_16(...) DESCRIBE_4(DESCRIBE_4(DESCRIBE_4(DESCRIBE_4(__VA_ARGS__))))
#define DESCRIBE_4(...) DESCRIBE_1(DESCRIBE_1(DESCRIBE_1(DESCRIBE_1(__VA_ARGS__))))
#define DESCRIBE_1(...) __VA_ARGS__
