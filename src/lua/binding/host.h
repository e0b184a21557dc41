// The inside of a Lua state: its classes, the objects it knows and the references into it.
#pragma once

#include <lua.hpp>

#include "lua/binding/lua_state.h"

class LuaHost;
struct LuaClass;

// A client object or value as a script holds it: the start of the userdata, followed by the value or by a Hold.
struct LuaBox {
    enum Kind : uint8_t {
        VALUE,    // the value itself stands behind the box
        OBJECT,   // held on its own
        PART,     // inside the object of `parent`, at a fixed place
        ELEMENT,  // inside the list or map of `parent`, looked up at each use
        GONE,     // collected
    };
    const void* mark = &MARK;  // tells it from the userdata of others
    LuaClass* type;
    void* address;
    const base::Life* life = nullptr;  // of a living object
    LuaBox* parent = nullptr;          // kept alive by the userdata's environment
    Kind kind;
    bool isConst = false;
    bool isInElement = false;  // itself or something that it is part of is an ELEMENT
    int position = 0;          // in a list

    static const char MARK;
    base::Object& Hold() { return *reinterpret_cast<base::Object*>(this + 1); }

    // The box in the slot, or nullptr for anything else.
    static LuaBox* In(lua_State* L, int slot) {
        auto box = static_cast<LuaBox*>(lua_touserdata(L, slot));
        if (!box || lua_objlen(L, slot) < sizeof(LuaBox)) return nullptr;
        return box->mark == &MARK ? box : nullptr;
    }
    // Where the object is now; nullptr when it is missing. The slot is the box's own.
    void* Find(lua_State* L, int slot) const {
        if (life) return life->alive ? address : nullptr;
        return parent ? FindInParent(L, slot) : address;
    }

private:
    void* FindInParent(lua_State* L, int slot) const;
};

// A member as one class has it, with the overloads of its bases.
struct LuaMember {
    LuaClass* type;
    std::string name;  // "Class.Member"
    std::vector<const base::Member*> overloads;
    std::vector<ptrdiff_t> offsets;  // of their owners in an object of the class
    size_t floats = 0;               // that a plain value consists of
};

// A class in one state. The numbers are references in the registry.
struct LuaClass {
    LuaHost* host;
    const base::Type* type;
    int objectMeta = LUA_NOREF;
    int valueMeta = LUA_NOREF;
    int objects = LUA_NOREF;  // address -> userdata, weak
    int members = LUA_NOREF;  // methods and static functions by name
    int value = LUA_NOREF;    // of plain values: the runtime's own type, and what makes its constructor
    int constructor = LUA_NOREF;
    std::vector<std::unique_ptr<LuaMember>> described;
};

class LuaHost : public std::enable_shared_from_this<LuaHost> {
public:
    void Start();
    void Close();

    lua_State* state = nullptr;    // none once it is closed
    lua_State* current = nullptr;  // the coroutine that runs
    int depth = 0;                 // of calls into scripts inside each other
    bool isReading = false;        // no script may run meanwhile
    LuaState::Reader reader;
    std::vector<lua_State*> waiting;  // coroutines, each for the next one

    // While a script runs, its state stays until the outermost call has ended, but nobody else enters it any more.
    bool IsOpen() const { return state && !closing_; }
    void Leave() {
        if (closing_) [[unlikely]]
            CloseAfterAll();
    }
    void PushHandler(lua_State* L) const { lua_rawgeti(L, LUA_REGISTRYINDEX, traceback_); }  // of errors

    // Classes are made when they are first used.
    LuaClass& ClassOf(const base::Type& type) {
        size_t id = type.Id();
        if (id >= classes_.size() || !classes_[id]) MakeClass(type);
        return *classes_[id];
    }
    // Runs what a script calls. Errors go back to the script as "Class.Member: what is wrong" with its line; `before`
    // slots stand before the first argument.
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
    void FillClass(lua_State* L, int table);  // pushes what the runtime asks for the members
    // The class that the table in the slot stands for, or nullptr.
    const base::Type* ClassAt(lua_State* L, int slot) const;

    // What the prelude returns, in its order.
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

    // What the runtime itself holds: 64-bit integers and plain values.
    bool IsLong(lua_State* L, int slot) const {
        const uint16_t type = RuntimeType(L, slot);
        return type == long_ || type == unsignedLong_;
    }
    LuaClass* ValueClass(lua_State* L, int slot) const {
        const uint16_t type = RuntimeType(L, slot);
        return type < valueClasses_.size() ? valueClasses_[type] : nullptr;
    }

    // Calls the kept function.
    void Call(int reference, std::initializer_list<base::Argument> arguments, const base::Answer& answer);
    void Call(Helper helper, std::initializer_list<base::Argument> arguments, const base::Answer& answer) {
        Call(helpers_[helper], arguments, answer);
    }
    // Runs a chunk; then `read` with the slot of its last result.
    void Run(std::string_view chunk, const std::string& name, base::FunctionRef<void(base::Values&, int)> read);

    // Lua values that the client holds. They may be dropped on any thread.
    int Keep(lua_State* L, int slot) const;
    void Drop(int reference);
    std::shared_ptr<base::ForeignFunction> FunctionAt(lua_State* L, int slot);
    void Push(lua_State* L, const std::shared_ptr<base::ForeignFunction>& function);
    // Client objects that scripts held.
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

    // The number of such a value's type; 0 for all others.
    uint16_t RuntimeType(lua_State* L, int slot) const {
        constexpr int RUNTIME_VALUE = 10;  // what lua_type says
        if (lua_type(L, slot) != RUNTIME_VALUE) return 0;
        return static_cast<const uint16_t*>(lua_topointer(L, slot))[typePlace_];
    }
    void FindRuntimeTypes(lua_State* L);

    void MakeClass(const base::Type& type);
    size_t MakeValue(lua_State* L, LuaClass& made, int meta);
    void CloseNow();
    void CloseAfterAll();

    std::vector<std::unique_ptr<LuaClass>> classes_;  // by the types' ids
    int helpers_[HELPERS] = {};
    int traceback_ = LUA_NOREF;
    int classTables_ = LUA_NOREF;       // table -> type
    std::shared_ptr<LuaHost> closing_;  // itself, until the outermost call has ended

    int typePlace_ = 0;  // where the number of its type stands before a value
    uint16_t long_ = 0, unsignedLong_ = 0;
    std::vector<LuaClass*> valueClasses_;  // by that number

    struct Known {
        int reference;
        std::weak_ptr<base::ForeignFunction> function;
    };
    std::unordered_map<const void*, Known> functions_;  // by the Lua function's address

    std::vector<base::Object> droppedObjects_;
    std::mutex lock_;  // guards dropped_
    std::vector<int> dropped_;
};
