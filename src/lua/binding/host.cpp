#include "lua/binding/host.h"

#include <pthread.h>

#include "base/log.h"
#include "base/value_list.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "lua/binding/lua_values.h"
#include "lua/binding/prelude.h"

namespace {

constexpr int MAX_DEPTH = 150;       // nested calls between scripts and client
constexpr size_t MAX_WAITING = 200;  // nested coroutines; other Lua runtimes have the same limit

// Scripts that call each other through C functions or the client use the thread's own stack, and if that overflows, the
// client crashes. They get half of it: the rest is for what the client does on top of them.
bool HasRoom() {
    static thread_local const char* const HALF = [] {
        pthread_attr_t attributes;
        void* end = nullptr;
        size_t size = 0;
        if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
            pthread_attr_getstack(&attributes, &end, &size);
            pthread_attr_destroy(&attributes);
        }
        return static_cast<const char*>(end) + size / 2;
    }();
    return static_cast<const char*>(__builtin_frame_address(0)) > HALF;
}

class ScriptFunction final : public base::ForeignFunction {
public:
    ScriptFunction(std::shared_ptr<LuaHost> host, int reference) : host(std::move(host)), reference(reference) {}
    ~ScriptFunction() override { host->Drop(reference); }
    [[gnu::flatten]] void Call(std::initializer_list<base::Argument> arguments, const base::Answer& answer) override {
        if (!host->IsOpen()) return GiveNothing(answer);
        host->Call(reference, arguments, answer);
    }
    const std::shared_ptr<LuaHost> host;
    const int reference;

private:
    // Once the Lua state is closed, a call returns null instead of throwing, so that a listener left over from it
    // doesn't keep the other listeners from being called.
    [[gnu::cold]] static void GiveNothing(const base::Answer& answer) {
        base::ValueList nothing;
        nothing.PushNull();
        answer.Take(nothing, 0);
    }
};

// Turns an error into its text with a stack traceback. An error that has a traceback already keeps it: that was made
// where the error began, so it shows all calls.
int AddTraceback(lua_State* L) {
    if (const char* text = lua_tostring(L, 1); text && strstr(text, "\nstack traceback:")) return 1;
    if (!lua_isstring(L, 1) && !luaL_callmeta(L, 1, "__tostring"))
        lua_pushfstring(L, "an error that is a %s", luaL_typename(L, 1));
    luaL_traceback(L, L, lua_tostring(L, -1), 1);
    return 1;
}

// Accepts source code only, because the runtime doesn't verify bytecode.
int LoadText(lua_State* L, std::string_view text, const std::string& name) {
    return luaL_loadbufferx(L, text.data(), text.size(), name.c_str(), "t");
}

// `require("UI.Common.Tips")` asks the reader for "UI/Common/Tips".
int SearchScript(lua_State* L) {
    auto& host = *static_cast<LuaHost*>(lua_touserdata(L, lua_upvalueindex(1)));
    return LuaHost::Enter(L, host, "require", 0, [&](int) {
        std::string path = luaL_checkstring(L, 1);
        std::replace(path.begin(), path.end(), '.', '/');
        auto text = host.reader(path);
        if (!text)
            lua_pushfstring(L, "\n\tno script '%s'", path.c_str());
        else if (LoadText(L, *text, "@" + path + ".lua") != 0)
            throw LuaException(lua_tostring(L, -1));
        return 1;
    });
}

// Returns the file's full path if scripts may use it, otherwise nil and the reason.
int OwnFile(lua_State* L) {
    auto& host = *static_cast<LuaHost*>(lua_touserdata(L, lua_upvalueindex(1)));
    return LuaHost::Enter(L, host, "file", 0, [&](int) {
        const std::string path = luaL_checkstring(L, 1);
        if (auto own = engine::Files::Below(engine::Current().GetHost().WritableFolder(), path)) {
            lua_pushstring(L, own->c_str());
            return 1;
        }
        lua_pushnil(L);
        lua_pushfstring(L, "%s: scripts use files below the client's own folder only", path.c_str());
        return 2;
    });
}

int WriteLog(lua_State* L) {
    auto& host = *static_cast<LuaHost*>(lua_touserdata(L, lua_upvalueindex(1)));
    return LuaHost::Enter(L, host, "print", 0, [&](int) {
        size_t length;
        const char* text = luaL_checklstring(L, 1, &length);
        base::log::Info({text, length});
        return 0;
    });
}

// Called before a script resumes a coroutine, or calls a C function that may call scripts or needs much of the stack.
// Throws if the calls are nested too deeply.
int CheckRoom(lua_State* L) {
    auto& waiting = static_cast<LuaHost*>(lua_touserdata(L, lua_upvalueindex(1)))->waiting;
    const auto known = std::find(waiting.begin(), waiting.end(), L);
    if (known == waiting.end())
        waiting.push_back(L);
    else
        waiting.erase(known + 1, waiting.end());  // the coroutines behind it have ended or yielded
    return HasRoom() && waiting.size() <= MAX_WAITING ? 0 : luaL_error(L, "stack overflow");
}

int Fill(lua_State* L) {
    auto& host = *static_cast<LuaHost*>(lua_touserdata(L, lua_upvalueindex(1)));
    return LuaHost::Enter(L, host, "class", 0, [&](int) {
        host.FillClass(L, 1);
        return 1;
    });
}

}  // namespace

void PushContainerFunctions(lua_State* L);  // defined in containers.cpp
// Defined in classes.cpp.
bool ReadValue(LuaBox* box, LuaMember* member, void* value);
bool WriteValue(LuaBox* box, LuaMember* member, const void* value);

void LuaHost::Start() {
    lua_State* L = luaL_newstate();
    if (!L) throw LuaException("There is no memory for a Lua state");
    state = current = L;
    luaL_openlibs(L);
    lua_pushcfunction(L, AddTraceback);
    traceback_ = luaL_ref(L, LUA_REGISTRYINDEX);

    if (LoadText(L, LUA_PRELUDE, "=client") != 0) throw LuaException(lua_tostring(L, -1));
    PushContainerFunctions(L);
    for (auto [name, function] : {luaL_Reg{"fill", Fill},
                                  {"ownFile", OwnFile},
                                  {"search", SearchScript},
                                  {"checkRoom", CheckRoom},
                                  {"log", WriteLog}}) {
        lua_pushlightuserdata(L, this);
        lua_pushcclosure(L, function, 1);
        lua_setfield(L, -2, name);
    }
    lua_pushlightuserdata(L, reinterpret_cast<void*>(&ReadValue));
    lua_setfield(L, -2, "read");
    lua_pushlightuserdata(L, reinterpret_cast<void*>(&WriteValue));
    lua_setfield(L, -2, "write");
    if (lua_pcall(L, 1, HELPERS + 4, 0) != 0) throw LuaException(lua_tostring(L, -1));
    FindRuntimeTypes(L);
    for (int i = HELPERS; i-- > 0;) helpers_[i] = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_settop(L, 0);
    ExposeClasses();
    PushHandler(L);  // stays at the bottom of the stack
}

// LuaJIT stores the type number of a cdata value a few bytes before the value. This finds out how many, because that
// depends on how LuaJIT was built. The top four values of the stack are an int64_t, a uint64_t and their type numbers.
void LuaHost::FindRuntimeTypes(lua_State* L) {
    auto at = [L](int slot) { return static_cast<const uint16_t*>(lua_topointer(L, slot)); };
    long_ = uint16_t(lua_tointeger(L, -2));
    unsignedLong_ = uint16_t(lua_tointeger(L, -1));
    for (typePlace_ = -1; at(-4)[typePlace_] != long_ || at(-3)[typePlace_] != unsignedLong_; --typePlace_)
        if (typePlace_ == -4) throw LuaException("This Lua runtime is unknown");
    lua_pop(L, 4);
}

void LuaHost::Close() {
    if (depth == 0) return CloseNow();
    closing_ = shared_from_this();
    reader = [](const std::string&) { return std::nullopt; };
}

// Called when the outermost call has ended, if the state was closed meanwhile.
void LuaHost::CloseAfterAll() {
    const auto self = std::exchange(closing_, nullptr);
    CloseNow();
}

void LuaHost::CloseNow() {
    lua_State* L = std::exchange(state, nullptr);
    if (L) lua_close(L);
    current = nullptr;
    ReleaseDropped();
}

// Calls

void LuaHost::PushError(lua_State* L, const LuaHost& host, std::string_view member, const std::exception& error,
                        int before, int top) {
    lua_checkstack(L, LUA_MINSTACK);
    // The text of a script's error already says in which file and line it occurred.
    if (dynamic_cast<const LuaException*>(&error)) return lua_pushstring(L, error.what());
    auto value = dynamic_cast<const base::ValueError*>(&error);
    bool isArgument = value && value->slot > before && value->slot <= top && before >= 0;
    const bool hasColon = isArgument && value->slot == 1 && host.ClassAt(L, 1);
    luaL_where(L, 1);
    lua_pushlstring(L, member.data(), member.size());
    lua_pushstring(L, ": ");
    if (isArgument && !hasColon)
        lua_pushfstring(L, "argument %d: ", value->slot - before);
    else
        lua_pushstring(L, "");
    lua_pushstring(L, hasColon ? "called with : in place of ." : error.what());
    lua_concat(L, 5);
}

namespace {

// A call from the client into a script. Arguments and results lie on the stack above the slot `handler`, which holds
// the function that adds the traceback to errors.
struct Entry {
    LuaHost& host;
    lua_State* L = host.current;
    // For an outermost call, the handler is at the bottom of the main stack already, with enough room above it.
    const int handler = host.depth == 0 && host.state ? 1 : PushHandler(host);

    [[gnu::always_inline]] explicit Entry(LuaHost& host) : host(host) { ++host.depth; }
    [[gnu::always_inline]] ~Entry() {
        if (--host.depth > 0) {
            lua_settop(L, handler - 1);
        } else {
            lua_settop(L, handler);
            host.Leave();
        }
    }
    // For a nested call, made while another script waits for the client. Throws if no script can be called now.
    [[gnu::noinline]] static int PushHandler(const LuaHost& host) {
        lua_State* L = host.current;
        if (!host.IsOpen() || host.isReading || host.depth >= MAX_DEPTH || !HasRoom() ||
            !lua_checkstack(L, LUA_MINSTACK))
            Refuse(host);
        host.PushHandler(L);
        return lua_gettop(L);
    }
    int First() const { return handler + 1; }
    // Values are pushed and read outside of lua_pcall, where an error of the runtime passes through C++ as an exception
    // of unknown type.
    template <class Work>
    void Do(const Work& work) const {
        try {
            work();
        } catch (const std::exception&) {
            throw;
        } catch (...) {
            Fail(L);
        }
    }
    void Call(int arguments, int results) const {
        if (lua_pcall(L, arguments, results, handler) != 0) Fail(L);
    }
    [[noreturn]] static void Fail(lua_State* L) {
        const char* text = lua_tostring(L, -1);
        throw LuaException(text ? text : "An error in a script");
    }
    [[noreturn]] static void Refuse(const LuaHost& host) {
        throw LuaException(!host.IsOpen()   ? "The script belongs to a Lua state that is closed"
                           : host.isReading ? "No script can run while a value is read"
                                            : "stack overflow: scripts and the client call each other without end");
    }
};

}  // namespace

void LuaHost::Call(int reference, std::initializer_list<base::Argument> arguments, const base::Answer& answer) {
    const Entry entry(*this);
    entry.Do([&] {
        lua_rawgeti(entry.L, LUA_REGISTRYINDEX, reference);
        LuaValues values(entry.L, *this);
        for (const base::Argument& argument : arguments) argument.PushTo(values);
        entry.Call(int(arguments.size()), 1);
        answer.Take(values, entry.First());
    });
}

void LuaHost::Run(std::string_view chunk, const std::string& name, base::FunctionRef<void(base::Values&, int)> read) {
    const Entry entry(*this);
    entry.Do([&] {
        if (LoadText(entry.L, chunk, "@" + name) != 0) Entry::Fail(entry.L);
        entry.Call(0, LUA_MULTRET);
        LuaValues values(entry.L, *this);
        read(values, std::max(lua_gettop(entry.L), entry.First()));
    });
}

// References

int LuaHost::Keep(lua_State* L, int slot) const {
    lua_pushvalue(L, slot);
    return luaL_ref(L, LUA_REGISTRYINDEX);
}

void LuaHost::Drop(int reference) {
    std::lock_guard guard(lock_);
    dropped_.push_back(reference);
}

std::shared_ptr<base::ForeignFunction> LuaHost::FunctionAt(lua_State* L, int slot) {
    Known& known = functions_[lua_topointer(L, slot)];
    if (auto function = known.function.lock()) return function;
    auto function = std::make_shared<ScriptFunction>(shared_from_this(), Keep(L, slot));
    known = {function->reference, function};
    return function;
}

void LuaHost::Push(lua_State* L, const std::shared_ptr<base::ForeignFunction>& function) {
    auto script = dynamic_cast<ScriptFunction*>(function.get());
    if (!script || script->host.get() != this) throw LuaException("The function belongs to another Lua state");
    lua_rawgeti(L, LUA_REGISTRYINDEX, script->reference);
}

void LuaHost::ReleaseDropped() {
    // Destroying these objects may drop further objects and references.
    while (!droppedObjects_.empty()) std::exchange(droppedObjects_, {});
    std::vector<int> references;
    {
        std::lock_guard guard(lock_);
        references.swap(dropped_);
    }
    if (!state) return functions_.clear();
    for (int reference : references) {
        lua_rawgeti(state, LUA_REGISTRYINDEX, reference);
        auto known = functions_.find(lua_topointer(state, -1));
        if (known != functions_.end() && known->second.reference == reference) functions_.erase(known);
        lua_pop(state, 1);
        luaL_unref(state, LUA_REGISTRYINDEX, reference);
    }
}

// Tables

class LuaTable::Reference {
public:
    Reference(std::shared_ptr<LuaHost> host, int reference) : host(std::move(host)), reference(reference) {}
    ~Reference() { host->Drop(reference); }
    void Push(lua_State* L) const { lua_rawgeti(L, LUA_REGISTRYINDEX, reference); }
    const std::shared_ptr<LuaHost> host;
    const int reference;
};

LuaFunction LuaTable::GetFunction(const char* name) const {
    LuaFunction function;
    Read(name, [&](base::Values& v, int slot) {
        if (v.Kind(slot) == base::ValueKind::Function) function = base::Convert<LuaFunction>::Read(v, slot);
    });
    return function;
}

static LuaTable TableAt(base::Values& v, int slot) {
    const bool isTable = base::Convert<LuaTable>::Match(v, slot) == base::EXACT_FIT;
    return isTable ? base::Convert<LuaTable>::Read(v, slot) : LuaTable();
}

LuaTable LuaTable::GetTable(const char* name) const {
    LuaTable table;
    Read(name, [&](base::Values& v, int slot) { table = TableAt(v, slot); });
    return table;
}

LuaTable LuaTable::GetTable(double index) const {
    LuaTable table;
    Host("an element").Call(LuaHost::GET, {*this, index}, [&](base::Values& v, int slot) { table = TableAt(v, slot); });
    return table;
}

void LuaTable::Walk(base::FunctionRef<bool(const LuaText&, const LuaText&)> visit) const {
    LuaHost& host = Host("entries");
    const Entry entry(host);
    lua_State* L = entry.L;
    auto textOf = [&](int slot) {
        LuaText shown{luaL_typename(L, slot), ""};
        host.Call(LuaHost::TEXT, {base::Slot{nullptr, slot}},
                  [&](base::Values& v, int result) { shown.text = base::Convert<std::string>::Read(v, result); });
        return shown;
    };
    entry.Do([&] {
        const int table = entry.First(), key = table + 1, value = table + 2;
        reference_->Push(L);
        lua_pushnil(L);
        while (lua_next(L, table) != 0 && visit(textOf(key), textOf(value))) lua_settop(L, key);
    });
}

LuaHost& LuaTable::Host(const char* wanted) const {
    if (!reference_) throw LuaException(std::string("There is no table to read ") + wanted + " from");
    return *reference_->host;
}

void LuaTable::ReadNeeded(const char* name, base::FunctionRef<void(base::Values&, int)> read) const {
    try {
        Read(name, read);
    } catch (const base::ValueError& error) {
        throw LuaException(std::string(name) + ": " + error.what());
    }
}

void LuaTable::Read(const char* name, base::FunctionRef<void(base::Values&, int)> read) const {
    Host(name).Call(LuaHost::GET, {*this, name}, read);
}

void LuaTable::Write(const char* name, const base::Argument& value) const {
    Host(name).Call(LuaHost::SET, {*this, name, value}, {});
}

bool operator==(const LuaTable& a, const LuaTable& b) {
    if (a.reference_ == b.reference_) return true;
    if (!a || !b || a.reference_->host != b.reference_->host || !a.reference_->host->IsOpen()) return false;
    lua_State* L = a.reference_->host->current;
    a.reference_->Push(L);
    b.reference_->Push(L);
    bool same = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    return same;
}

int base::Convert<LuaTable>::Match(Values& v, int slot) {
    auto& stack = dynamic_cast<LuaValues&>(v);
    return lua_istable(stack.L, slot) ? EXACT_FIT : lua_isnoneornil(stack.L, slot) ? GOOD_FIT : NO_FIT;
}

LuaTable base::Convert<LuaTable>::Read(Values& v, int slot) {
    auto& stack = dynamic_cast<LuaValues&>(v);
    if (v.Kind(slot) == ValueKind::Null) return {};
    if (!lua_istable(stack.L, slot)) v.Refuse(slot, "a table");
    LuaHost& host = stack.Host();
    return LuaTable(std::make_shared<LuaTable::Reference>(host.shared_from_this(), host.Keep(stack.L, slot)));
}

void base::Convert<LuaTable>::Write(Values& v, const LuaTable& table) {
    if (!table) return v.PushNull();
    auto& stack = dynamic_cast<LuaValues&>(v);
    if (table.reference_->host.get() != &stack.Host()) throw LuaException("The table belongs to another Lua state");
    table.reference_->Push(stack.L);
}

// The state

LuaState::LuaState(Reader reader) : host_(std::make_shared<LuaHost>()) {
    host_->reader = std::move(reader);
    try {
        host_->Start();
    } catch (...) {
        host_->Close();
        throw;
    }
}

LuaState::~LuaState() {
    host_->Close();
}

lua_State* LuaState::Raw() const {
    return host_->state;
}

void LuaState::Open(const char* name, int (*open)(lua_State*)) {
    lua_State* L = host_->state;
    host_->Push(L, LuaHost::OPEN);
    lua_pushstring(L, name);
    lua_pushcfunction(L, open);
    lua_call(L, 2, 0);
}

LuaTable LuaState::LoadBufferFenv(std::string_view buffer, const std::string& chunkName) {
    LuaTable environment;
    host_->Run(buffer, chunkName, [&](base::Values& v, int slot) {
        if (base::Convert<LuaTable>::Match(v, slot) == base::EXACT_FIT)
            environment = base::Convert<LuaTable>::Read(v, slot);
    });
    return environment;
}

void LuaState::DoFile(const std::string& path) {
    auto text = host_->reader(path);
    if (!text) throw LuaException("There is no script " + path);
    host_->Run(*text, path, [](base::Values&, int) {});
}

LuaTable LuaState::GetTable(std::string_view path) {
    LuaTable table;
    lua_pushvalue(host_->current, LUA_GLOBALSINDEX);
    LuaValues values(host_->current, *host_);
    table = base::Convert<LuaTable>::Read(values, lua_gettop(host_->current));
    lua_pop(host_->current, 1);
    while (table && !path.empty()) {
        size_t dot = path.find('.');
        table = table.GetTable(std::string(path.substr(0, dot)).c_str());
        path = dot == path.npos ? "" : path.substr(dot + 1);
    }
    return table;
}

void LuaState::ReleaseReferences() {
    host_->ReleaseDropped();
}

void LuaState::CollectGarbage() {
    lua_gc(host_->current, LUA_GCCOLLECT, 0);
}

size_t LuaState::MemoryInUse() const {
    return size_t(lua_gc(host_->current, LUA_GCCOUNT, 0)) * 1024 + lua_gc(host_->current, LUA_GCCOUNTB, 0);
}
