// How described functions are called with untyped values (base/describe.h).
#pragma once

#include "base/color.h"
#include "base/convert.h"

namespace base {

// Vectors, quaternions and colours. Their floats lie in memory in the order in which the fields are described, and
// scripts hold them as native values of the Lua runtime.
template <class T>
concept PlainFloats = std::same_as<T, Vector2> || std::same_as<T, Vector3> || std::same_as<T, Vector4> ||
    std::same_as<T, Quaternion> || std::same_as<T, Color>;
template <class T>
concept Floats = PlainFloats<T> || std::same_as<T, float>;

namespace detail {

// A lambda or other function object takes its signature from its one operator(). An overloaded or
// generic operator() has no single address, so such an object doesn't compile here.
template <class Function>
struct Signature : Signature<decltype(&Function::operator())> {};
template <class R, class... A>
struct Signature<R (*)(A...)> {
    using Result = R;
    using Args = std::tuple<A...>;
};
// The class of a method is dropped, so Args holds only the declared parameters and not the object.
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

// A value that a function takes by non-const reference is returned as a further result. The caller may leave such an
// argument out.
template <class Arg>
inline constexpr bool IS_RETURNED = std::is_lvalue_reference_v<Arg> && !std::is_const_v<std::remove_reference_t<Arg>> &&
                                    !ObjectClass<std::remove_cvref_t<Arg>>;

// Holds one argument during a call. An object is held as a pointer; null is refused if the function takes a reference.
// A list or map that the function takes by reference is used in place if the caller passes one of the same C++ type.
// All else is copied.
template <class Arg, class Plain = std::remove_cvref_t<Arg>>
struct Argument {
    Plain value;
    explicit Argument(Values& v, int slot) : value(Read(v, slot)) {}
    template <class Default>
    explicit Argument(const Default& value) : value(value) {}
    // The cast restores how the parameter was declared: a by-value std::string is moved out of
    // `value`, while an int& binds to `value` itself, so that Return later sees what the function
    // stored there.
    Arg&& Pass() { return static_cast<Arg&&>(value); }
    void Return(Values& v, int) const { Convert<Plain>::Write(v, value); }

private:
    // Null in the slot of a returned argument starts it at Plain{}, which is what lets the caller
    // leave it out.
    static Plain Read(Values& v, int slot) {
        if constexpr (IS_RETURNED<Arg>)
            if (v.Kind(slot) == ValueKind::Null) return Plain{};
        return Convert<Plain>::Read(v, slot);
    }
};
template <class Arg, class Plain>
requires(std::is_lvalue_reference_v<Arg>&& ObjectClass<Plain>) struct Argument<Arg, Plain> {
    Plain* pointer;
    // The conversion gives nullptr both for null and for a destroyed object. Both are refused
    // here, before the function runs, so Pass can dereference without a check.
    explicit Argument(Values& v, int slot) : pointer(Convert<Plain*>::Read(v, slot)) {
        if (!pointer) v.Refuse(slot, Type::Of<Plain>().Name());
    }
    Arg Pass() { return *pointer; }
};
template <class Arg, class Plain>
requires(std::is_lvalue_reference_v<Arg>&& IsContainer<Plain>) struct Argument<Arg, Plain> {
    // Null means that `own` is used. It must not point to `own` instead: the Argument is moved
    // into the tuple in Caller::Call, and the pointer would still refer to the old place.
    Plain* shared;
    Plain own{};
    explicit Argument(Values& v, int slot) : shared(static_cast<Plain*>(v.Address(slot, ContainerType<Plain>()))) {
        if (!shared) own = Convert<Plain>::Read(v, slot);
    }
    Arg Pass() { return shared ? *shared : own; }
    // A container used in place is returned as the caller's own value, not as a copy of it.
    void Return(Values& v, int slot) const { shared ? v.PushSlot(slot) : Convert<Plain>::Write(v, own); }
};

// The type whose Convert matches and describes a parameter: const std::string& becomes
// std::string, but a reference to an object becomes a pointer, because objects are converted only
// as pointers.
template <class Arg>
using Parameter = std::conditional_t<std::is_lvalue_reference_v<Arg> && ObjectClass<std::remove_cvref_t<Arg>>,
                                     std::remove_cvref_t<Arg>*, std::remove_cvref_t<Arg>>;

enum class Origin { Elsewhere, Self };  // whether a returned reference points into the object whose member is used

template <Origin ORIGIN, class Result>
void WriteResult(Values& v, Result&& result) {
    using Plain = std::remove_cvref_t<Result>;
    constexpr bool IS_REFERENCE = std::is_lvalue_reference_v<Result>;
    constexpr bool IS_CONST = std::is_const_v<std::remove_reference_t<Result>>;
    // Containers are tested before tuples because std::array also has a tuple_size; it has to
    // become one list, not one result for each element.
    if constexpr (IsContainer<Plain>) {
        // A const reference from Elsewhere is written by value. One with Origin::Self is pushed as
        // a read-only part, and a non-const reference as a part that can be changed.
        if constexpr (IS_REFERENCE && (ORIGIN == Origin::Self || !IS_CONST)) {
            if constexpr (requires { result.IsNull(); })
                if (result.IsNull() && IS_CONST) return v.PushNull();
            v.PushPart(&result, ContainerType<Plain>(), IS_CONST);
        } else {
            Convert<Plain>::Write(v, result);
        }
    } else if constexpr (requires { std::tuple_size<Plain>::value; }) {
        // Each element becomes a result of its own, from left to right. Nested tuples are
        // flattened: a pair of an int and a tuple of two texts gives three results.
        std::apply([&](auto&&... each) { (WriteResult<ORIGIN>(v, std::forward<decltype(each)>(each)), ...); }, result);
    } else if constexpr (ObjectClass<Plain>) {
        v.PushObject(ObjectOf(&result));
    } else {
        Convert<Plain>::Write(v, result);
    }
}

template <class Args>
struct Caller;
template <class... Args>
struct Caller<std::tuple<Args...>> {
    static constexpr size_t COUNT = sizeof...(Args);

    // Missing arguments at the end take their defaults.
    template <Origin ORIGIN, class Function, class... Defaults>
    static void Call(Values& v, int first, Function&& function, const std::tuple<Defaults...>& defaults = {}) {
        Call<ORIGIN>(std::make_index_sequence<COUNT>(), v, first, function, defaults);
    }
    // Rates the values for choosing among functions: an integer and a text score 3 + 3 = 6 for
    // (int, std::string), but 2 + 3 = 5 for (float, std::string). No parameters and no values give
    // 0, which is a fit.
    static int Match([[maybe_unused]] Values& v, int first, int count, int required) {
        if (count < required || count > int(COUNT)) return NO_FIT;
        [[maybe_unused]] int slot = first;
        int total = 0;
        // Kept apart from the total, so that one misfit rules the function out whatever the others
        // score, and several still return exactly NO_FIT.
        bool fits = true;
        [[maybe_unused]] auto add = [&](auto match) {
            // Parameters beyond the given values add nothing to the score; `required` has already
            // been checked.
            if (slot - first >= count) return;
            int fit = match(v, slot++);
            fits = fits && fit >= 0;
            total += fit;
        };
        (add(&Convert<Parameter<Args>>::Match), ...);
        return fits ? total : int(NO_FIT);
    }
    static std::vector<ValueInfo> Info() {
        std::vector<ValueInfo> parameters{Convert<Parameter<Args>>::Info()...};
        // Convert sees only the plain type, so whether a parameter is returned is filled in
        // afterwards, in the same order.
        size_t index = 0;
        ((parameters[index++].isReturned = IS_RETURNED<Args>), ...);
        return parameters;
    }

private:
    template <Origin ORIGIN, size_t... I, class Function, class... Defaults>
    static void Call(std::index_sequence<I...>, [[maybe_unused]] Values& v, [[maybe_unused]] int first,
                     Function&& function, [[maybe_unused]] const std::tuple<Defaults...>& defaults) {
        // Braces fix the order in which the arguments are read.
        std::tuple<Argument<Args>...> arguments{Read<Args, I>(v, first + int(I), defaults)...};
        // decltype(auto) keeps a returned reference a reference, which WriteResult needs to choose
        // between a part and a copy.
        auto invoke = [&]() -> decltype(auto) { return function(std::get<I>(arguments).Pass()...); };
        // The function's own result is pushed first, then the returned arguments in parameter
        // order: bool F(int, float&) gives the bool, then the float.
        if constexpr (std::is_void_v<decltype(invoke())>)
            invoke();
        else
            WriteResult<ORIGIN>(v, invoke());
        (Return<Args>(std::get<I>(arguments), v, first + int(I)), ...);
    }
    template <class Arg, size_t INDEX, class... Defaults>
    static Argument<Arg> Read(Values& v, int slot, const std::tuple<Defaults...>& defaults) {
        // Defaults belong to the last parameters. With four parameters and two defaults, index 2
        // takes default 2 + 2 - 4 = 0, index 3 takes default 1, and index 1 has none.
        if constexpr (INDEX + sizeof...(Defaults) >= COUNT) {
            // An explicit null also takes the default, so such a parameter can't receive null
            // unless its default is null.
            if (v.Kind(slot) == ValueKind::Null)
                return Argument<Arg>(std::get<INDEX + sizeof...(Defaults) - COUNT>(defaults));
        }
        return Argument<Arg>(v, slot);
    }
    template <class Arg>
    static void Return([[maybe_unused]] Argument<Arg>& argument, [[maybe_unused]] Values& v,
                       [[maybe_unused]] int slot) {
        // Must be decided at compile time: the Argument of an object has no Return.
        if constexpr (IS_RETURNED<Arg>) argument.Return(v, slot);
    }
};

// Declared ahead because TupleInfo and ResultInfo call each other for nested tuples.
template <class Result>
ValueInfo ResultInfo();
template <class... Each>
ValueInfo TupleInfo(std::type_identity<std::tuple<Each...>>) {
    // Only the names are joined, as in "int, string"; the elements' types are not kept.
    std::string names;
    ((names += (names.empty() ? "" : ", ") + ResultInfo<Each>().name), ...);
    return {names};
}
template <class A, class B>
ValueInfo TupleInfo(std::type_identity<std::pair<A, B>>) {
    return TupleInfo(std::type_identity<std::tuple<A, B>>());
}

template <class Result>
ValueInfo ResultInfo() {
    using Plain = std::remove_cvref_t<Result>;
    // The cases follow the order in WriteResult, so that the description agrees with what is
    // pushed.
    if constexpr (std::is_void_v<Result>)
        return {};
    else if constexpr (IsContainer<Plain>)
        return Convert<Plain>::Info();
    else if constexpr (requires { std::tuple_size<Plain>::value; })
        return TupleInfo(std::type_identity<Plain>());
    else if constexpr (ObjectClass<Plain>)
        return Convert<Plain*>::Info();
    else
        return Convert<Plain>::Info();
}

}  // namespace detail

}  // namespace base
