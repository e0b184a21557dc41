// References through which the client holds functions and tables of scripts. The last copy may be destroyed on any
// thread, and after the Lua state has been closed.
#pragma once

#include "base/describe.h"
#include "lua/binding/lua_exception.h"

class LuaHost;
class LuaState;

class LuaFunction {
public:
    LuaFunction() = default;
    explicit LuaFunction(std::shared_ptr<base::ForeignFunction> function) : function_(std::move(function)) {}

    explicit operator bool() const { return function_ != nullptr; }
    // References to the same script function are equal, even if the client received it several times.
    friend bool operator==(const LuaFunction&, const LuaFunction&) = default;

    // Throws LuaException if the script fails. A function whose state is closed does nothing and returns null.
    template <class Result = void, class... Args>
    Result Call(const Args&... args) const {
        if (!function_) throw LuaException("There is no such function");
        return base::CallForeign<Result>(*function_, args...);
    }

    const std::shared_ptr<base::ForeignFunction>& Foreign() const { return function_; }

private:
    std::shared_ptr<base::ForeignFunction> function_;
};

// A Lua value as text for developers.
struct LuaText {
    std::string type;  // as Lua names it
    std::string text;
    bool IsTable() const { return type == "table"; }
    bool IsText() const { return type == "string"; }
};

class LuaTable {
public:
    LuaTable() = default;

    explicit operator bool() const { return reference_ != nullptr; }
    friend bool operator==(const LuaTable&, const LuaTable&);  // the same table

    // These return an empty reference if the value is missing or of another type.
    LuaFunction GetFunction(const char* name) const;
    LuaTable GetTable(const char* name) const;
    LuaTable GetTable(double index) const;
    // Visits one entry after the other, in the order of Lua's `next`, until `visit` returns false.
    void Walk(base::FunctionRef<bool(const LuaText& key, const LuaText& value)> visit) const;
    // Throws an error with the name if the value can't be read as a T. A function or table must not be nil.
    template <class T>
    T Get(const char* name) const {
        std::optional<T> value;
        ReadNeeded(name, [&](base::Values& v, int slot) {
            value = base::Convert<T>::Read(v, slot);
            if constexpr (std::is_same_v<T, LuaFunction> || std::is_same_v<T, LuaTable>)
                if (!*value) v.Refuse(slot, "a " + base::Convert<T>::Info().name);
        });
        return std::move(*value);
    }
    template <class T>
    void Set(const char* name, const T& value) const {
        Write(name, value);
    }

private:
    friend class LuaState;
    friend struct base::Convert<LuaTable>;
    class Reference;
    explicit LuaTable(std::shared_ptr<Reference> reference) : reference_(std::move(reference)) {}
    void Read(const char* name, base::FunctionRef<void(base::Values&, int)> read) const;
    void ReadNeeded(const char* name, base::FunctionRef<void(base::Values&, int)> read) const;
    void Write(const char* name, const base::Argument& value) const;

    LuaHost& Host(const char* wanted) const;

    std::shared_ptr<Reference> reference_;
};

template <>
struct base::Convert<LuaFunction> {
    static ValueInfo Info() { return {"function"}; }
    static int Match(Values& v, int slot) { return Convert<Callback<void()>>::Match(v, slot); }
    static LuaFunction Read(Values& v, int slot) {
        if (v.Kind(slot) == ValueKind::Null) return {};
        if (v.Kind(slot) != ValueKind::Function) v.Refuse(slot, "a function");
        return LuaFunction(v.Function(slot));
    }
    static void Write(Values& v, const LuaFunction& function) {
        function ? v.PushFunction(function.Foreign()) : v.PushNull();
    }
};

template <>
struct base::Convert<LuaTable> {
    static ValueInfo Info() { return {"table"}; }
    static int Match(Values& v, int slot);
    static LuaTable Read(Values& v, int slot);
    static void Write(Values& v, const LuaTable& table);
};
