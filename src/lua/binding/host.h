// The implementation of LuaState: the classes that scripts see, the client objects that scripts hold, and the Lua
// values that the client holds.
#pragma once

#include <lua.hpp>

#include "lua/binding/lua_state.h"

class LuaHost;
struct LuaClass;

// The userdata through which a script holds a client object or value. For the kinds VALUE and OBJECT, the value itself
// or the Object returned by Hold follows in memory.
struct LuaBox {
    enum Kind : uint8_t {
        VALUE,    // a value that follows in memory
        OBJECT,   // an object held by Hold()
        PART,     // part of the object of `parent`, at a fixed address
        ELEMENT,  // element of the list or map of `parent`, looked up at each use
        GONE,     // destroyed by the garbage collector
    };
    const void* mark = &MARK;  // distinguishes it from the userdata of other libraries
    LuaClass* type;
    void* address;
    const base::Life* life = nullptr;  // set if the class derives from Living
    LuaBox* parent = nullptr;          // kept alive by the userdata's environment
    Kind kind;
    bool isConst = false;
    bool isInElement = false;  // the box itself, or one that it is part of, is an ELEMENT
    int position = 0;          // of an ELEMENT in its list

    static const char MARK;
    base::Object& Hold() { return *reinterpret_cast<base::Object*>(this + 1); }

    // The box in the slot, or nullptr for anything else.
    static LuaBox* In(lua_State* L, int slot) {
        auto box = static_cast<LuaBox*>(lua_touserdata(L, slot));
        if (!box || lua_objlen(L, slot) < sizeof(LuaBox)) return nullptr;
        return box->mark == &MARK ? box : nullptr;
    }
    // The current address of the object; nullptr if it is missing. `slot` is the stack index of this box.
    void* Find(lua_State* L, int slot) const {
        if (life) return life->alive ? address : nullptr;
        return parent ? FindInParent(L, slot) : address;
    }

private:
    void* FindInParent(lua_State* L, int slot) const;
};

// A member of a class, with all its overloads, inherited ones included.
struct LuaMember {
    LuaClass* type;
    std::string name;  // "Class.Member"
    std::vector<const base::Member*> overloads;
    std::vector<ptrdiff_t> offsets;  // for each overload, the offset of its declaring class within an object
    size_t floats = 0;               // number of floats in a plain value, such as a vector; 0 for other members
};

// A class in one Lua state. The int members are references into Lua's registry.
struct LuaClass {
    LuaHost* host;
    const base::Type* type;
    int objectMeta = LUA_NOREF;
    int valueMeta = LUA_NOREF;
    int objects = LUA_NOREF;  // address -> userdata, weak
    int members = LUA_NOREF;  // methods and static functions by name
    // For plain values only: their native Lua type (cdata), and a function that wraps the C++ constructor for it.
    int value = LUA_NOREF;
    int constructor = LUA_NOREF;
    std::vector<std::unique_ptr<LuaMember>> described;
};

class LuaHost : public std::enable_shared_from_this<LuaHost> {
public:
    void Start();
    void Close();

    lua_State* state = nullptr;    // nullptr once it is closed
    lua_State* current = nullptr;  // the coroutine that runs
    int depth = 0;                 // number of nested calls into scripts
    bool isReading = false;        // a script is reading a plain value; no other script may run
    LuaState::Reader reader;
    std::vector<lua_State*> waiting;  // nested coroutines, each waiting for the next one

    // A state that is closed while a script runs exists until the outermost call has ended, but scripts can't be called
    // any more.
    bool IsOpen() const { return state && !closing_; }
    void Leave() {
        if (closing_) [[unlikely]]
            CloseAfterAll();
    }
    void PushHandler(lua_State* L) const { lua_rawgeti(L, LUA_REGISTRYINDEX, traceback_); }  // the error handler

    // Classes are made when they are first used.
    LuaClass& ClassOf(const base::Type& type) {
        size_t id = type.Id();
        if (id >= classes_.size() || !classes_[id]) MakeClass(type);
        return *classes_[id];
    }
    // Runs the C++ code behind a function that a script calls. An exception becomes an error of the script:
    // "Class.Member: what is wrong", with the script's line. `before` is the number of stack slots in front of the
    // first argument.
    template <class Body>
    static int Enter(lua_State* L, LuaHost& host, std::string_view member, int before, const Body& body) {
        int top = lua_gettop(L);
        try {
            Running running{host, std::exchange(host.current, L)};
            return body(top);
        } catch (const std::exception& error) {
            PushError(L, host, member, error, before, top);
        }
        return lua_error(L);
    }

    void ExposeClasses();
    void FillClass(lua_State* L, int table);  // gives the class table in slot `table` its metatable, and pushes that
    // The class that the table in the slot stands for, or nullptr.
    const base::Type* ClassAt(lua_State* L, int slot) const;

    // What the Lua code in prelude.cpp returns, in the same order.
    enum Helper {
        OPEN,
        INDEX,
        NEW_INDEX,
        LAZY,
        LIST_INDEX,
        MAP_INDEX,
        SET_ELEMENT,
        SIZE,
        MAKE_LONG,
        MAKE_VALUE,
        VALUE_GETTER,
        VALUE_SETTER,
        GET,
        SET,
        TEXT,
        HELPERS
    };
    void Push(lua_State* L, Helper helper) const { lua_rawgeti(L, LUA_REGISTRYINDEX, helpers_[helper]); }

    // 64-bit integers and plain values, such as vectors, are native values of the Lua runtime (cdata), not userdata.
    bool IsLong(lua_State* L, int slot) const {
        const uint16_t type = RuntimeType(L, slot);
        return type == long_ || type == unsignedLong_;
    }
    LuaClass* ValueClass(lua_State* L, int slot) const {
        const uint16_t type = RuntimeType(L, slot);
        return type < valueClasses_.size() ? valueClasses_[type] : nullptr;
    }

    // Calls the function that this registry reference stands for.
    void Call(int reference, std::initializer_list<base::Argument> arguments, const base::Answer& answer);
    void Call(Helper helper, std::initializer_list<base::Argument> arguments, const base::Answer& answer) {
        Call(helpers_[helper], arguments, answer);
    }
    // Runs a chunk, then calls `read` with the slot of its last result.
    void Run(std::string_view chunk, const std::string& name, base::FunctionRef<void(base::Values&, int)> read);

    // References to Lua values that the client holds. They may be dropped on any thread.
    int Keep(lua_State* L, int slot) const;
    void Drop(int reference);
    std::shared_ptr<base::ForeignFunction> FunctionAt(lua_State* L, int slot);
    void Push(lua_State* L, const std::shared_ptr<base::ForeignFunction>& function);
    // Client objects that scripts no longer hold; ReleaseDropped releases them.
    void Drop(base::Object&& object) { droppedObjects_.push_back(std::move(object)); }
    void ReleaseDropped();

private:
    struct Running {
        LuaHost& host;
        lua_State* before;
        ~Running() { host.current = before; }
    };
    static void PushError(lua_State* L, const LuaHost& host, std::string_view member, const std::exception& error,
                          int before, int top);

    // The runtime's number for the type of a native value; 0 for all other values.
    uint16_t RuntimeType(lua_State* L, int slot) const {
        constexpr int RUNTIME_VALUE = 10;  // lua_type of native values
        if (lua_type(L, slot) != RUNTIME_VALUE) return 0;
        return static_cast<const uint16_t*>(lua_topointer(L, slot))[typePlace_];
    }
    void FindRuntimeTypes(lua_State* L);

    void MakeClass(const base::Type& type);
    size_t MakeValue(lua_State* L, LuaClass& made, int meta);
    void CloseNow();
    void CloseAfterAll();

    std::vector<std::unique_ptr<LuaClass>> classes_;  // indexed by Type::Id
    int helpers_[HELPERS] = {};
    int traceback_ = LUA_NOREF;
    int classTables_ = LUA_NOREF;       // table -> type
    std::shared_ptr<LuaHost> closing_;  // keeps this host alive until the outermost call has ended

    int typePlace_ = 0;  // offset from a native value to the number of its type
    uint16_t long_ = 0, unsignedLong_ = 0;
    std::vector<LuaClass*> valueClasses_;  // indexed by the number of the type

    struct Known {
        int reference;
        std::weak_ptr<base::ForeignFunction> function;
    };
    std::unordered_map<const void*, Known> functions_;  // by the Lua function's address

    std::vector<base::Object> droppedObjects_;
    std::mutex lock_;  // guards dropped_
    std::vector<int> dropped_;
};
