// Makes the described classes (base/describe.h) available to scripts.
//
// Each class has a metatable for its objects, which finds their methods and getters by name in two Lua tables. The
// class itself is a global table. Its own metatable finds the static members, and also the methods, so that scripts can
// call `Base.Method(object)`.
#include "lua/binding/lua_values.h"

using base::MemberKind;
using base::Type;

namespace {

// Calls

[[noreturn]] void RefuseSelf(const LuaClass* type, const Type& wanted) {
    if (!type) throw base::ValueError("called with . in place of : or without its " + wanted.Name());
    if (type->type->Is(wanted)) throw base::ValueError("the object is missing or destroyed");
    throw base::ValueError("called on a " + type->type->Name());
}

// The address of the first argument, as an object of the member's class.
char* FindSelf(lua_State* L, const LuaMember& member) {
    LuaBox* box = LuaBox::In(L, 1);
    LuaClass* type = box ? box->type : member.type->host->ValueClass(L, 1);
    void* self = box ? box->Find(L, 1) : const_cast<void*>(lua_topointer(L, 1));
    if (self && type && type != member.type) self = type->type->Cast(self, *member.type->type);
    if (!self || !type) RefuseSelf(type, *member.type->type);
    return static_cast<char*>(self);
}

LuaMember& MemberOf(lua_State* L) {
    return *static_cast<LuaMember*>(lua_touserdata(L, lua_upvalueindex(1)));
}

// Turns an operation on a member, USE, into a C function for Lua.
template <auto USE>
int OnObject(lua_State* L) {
    LuaMember& member = MemberOf(L);
    return LuaHost::Enter(L, *member.type->host, member.name, 1, [&](int top) {
        char* self = FindSelf(L, member);
        LuaValues values(L, *member.type->host, 1);
        return USE(member, self, values, top);
    });
}

template <auto USE, int BEFORE>
int OnClass(lua_State* L) {
    LuaMember& member = MemberOf(L);
    return LuaHost::Enter(L, *member.type->host, member.name, BEFORE, [&](int top) {
        LuaValues values(L, *member.type->host);
        return USE(member, nullptr, values, top);
    });
}

template <int FIRST>
int Call(LuaMember& member, char* self, LuaValues& values, int top) {
    size_t at = 0;
    if (member.overloads.size() > 1) {
        const base::Member& best = Type::Choose(member.overloads, values, FIRST, top - FIRST + 1);
        at = std::find(member.overloads.begin(), member.overloads.end(), &best) - member.overloads.begin();
    }
    // Missing arguments become nil, surplus ones are ignored.
    int needed = int(member.overloads[at]->parameters.size()) + FIRST - 1;
    if (top != needed) lua_settop(values.L, needed);
    member.overloads[at]->call(self + member.offsets[at], values, FIRST);
    return lua_gettop(values.L) - needed;
}

int Get(LuaMember& member, char* self, LuaValues& values, int) {
    member.overloads[0]->get(self + member.offsets[0], values);
    return 1;
}

int Set(LuaMember& member, char* self, LuaValues& values, int) {
    member.overloads[0]->set(self + member.offsets[0], values, 2);
    return 0;
}

// Reports a member that doesn't exist or can't be read or written, a static one that is used on an object, or a
// non-static one that is used on the class.
template <bool IS_SET>
int NoMember(lua_State* L) {
    auto& type = *static_cast<LuaClass*>(lua_touserdata(L, lua_upvalueindex(1)));
    const char* name = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : luaL_typename(L, 2);
    const base::Member* member = type.type->FindMember(name);
    const char* what = !member                                    ? "there is no such member"
                       : member->IsStatic() && !lua_istable(L, 1) ? "it belongs to the class, not to its objects"
                       : !member->IsStatic() && lua_istable(L, 1) ? "it belongs to the objects, not to their class"
                       : IS_SET                                   ? "it can only be read"
                                                                  : "it can only be written";
    return luaL_error(L, "%s.%s: %s", type.type->Name().c_str(), name, what);
}

int NoConstructor(lua_State* L) {
    return luaL_error(L, "%s: scripts can't make one", lua_tostring(L, lua_upvalueindex(1)));
}

// Userdata

int CollectObject(lua_State* L) {
    LuaBox* box = LuaBox::In(L, 1);
    if (!box || box->kind != LuaBox::OBJECT) return 0;
    // Destroying an object may run any code, scripts included, so it waits until ReleaseDropped.
    if (box->Hold().owner || box->Hold().counted) box->type->host->Drop(std::move(box->Hold()));
    box->Hold().~Object();
    box->kind = LuaBox::GONE;
    box->address = nullptr;
    box->life = nullptr;
    return 0;
}

int CollectValue(lua_State* L) {
    LuaBox* box = LuaBox::In(L, 1);
    if (!box || box->kind != LuaBox::VALUE) return 0;
    box->type->type->destruct(box->address);
    box->kind = LuaBox::GONE;
    box->address = nullptr;
    return 0;
}

// The text of a value or an object: "Rect(1, 2, 3, 4)", "SceneObject".
int ToText(lua_State* L) {
    LuaBox* box = LuaBox::In(L, 1);
    if (!box) return luaL_error(L, "expected an object of the client");
    return LuaHost::Enter(L, *box->type->host, "tostring", 0, [&](int) {
        const Type& type = *box->type->type;
        void* self = box->Find(L, 1);
        std::string text = type.Name();
        if (!self) text = "missing " + text;
        if (self && box->kind == LuaBox::VALUE && !type.collection) {
            LuaValues values(L, *box->type->host, 1);
            text += '(';
            for (auto& member : type.Members()) {
                if (!member.stored) continue;
                member.get(self, values);
                box->type->host->Push(L, LuaHost::TEXT);
                lua_insert(L, -2);
                lua_call(L, 1, 1);
                text += (text.back() == '(' ? "" : ", ") + std::string(lua_tostring(L, -1));
            }
            text += ')';
        }
        lua_pushlstring(L, text.data(), text.size());
        return 1;
    });
}

// Making a class

// The members of a class and its bases by name, those of the class itself first.
using Members = base::OrderedMap<std::string, std::vector<const base::Member*>>;
void Gather(const Type& type, Members& members) {
    for (auto& member : type.Members()) members[member.name].push_back(&member);
    for (const Type* base : type.Bases()) Gather(*base, members);
}

using Test = bool (*)(const base::Member&);

// Adds a function for the members that pass the test, if there are any, to the table on top of the stack.
void AddFunction(lua_State* L, LuaClass& made, const std::string& name, const std::vector<const base::Member*>& members,
                 Test test, lua_CFunction function) {
    auto described = std::make_unique<LuaMember>();
    for (const base::Member* member : members) {
        if (!test(*member)) continue;
        described->overloads.push_back(member);
        described->offsets.push_back(made.type->OffsetOf(*member->owner).value_or(0));
    }
    if (described->overloads.empty()) return;
    described->type = &made;
    if (const Type* value = described->overloads[0]->value.type; value && value->isPlain)
        described->floats = value->size / sizeof(float);
    described->name = made.type->Name() + "." + name;
    lua_pushlightuserdata(L, described.get());
    lua_pushcclosure(L, function, 1);
    lua_setfield(L, -2, name.c_str());
    made.described.push_back(std::move(described));
}

bool IsOperator(const std::string& name) {
    return name.starts_with("__");
}

struct Role {
    Test test;
    lua_CFunction function;
};
constexpr Role METHODS{[](const base::Member& m) { return m.kind == MemberKind::Method; }, OnObject<Call<2>>};
constexpr Role FUNCTIONS{[](const base::Member& m) { return m.kind == MemberKind::StaticMethod; }, OnClass<Call<1>, 0>};
constexpr Role GETTERS{[](const base::Member& m) { return !m.IsStatic() && m.get; }, OnObject<Get>};
constexpr Role SETTERS{[](const base::Member& m) { return !m.IsStatic() && m.set && !m.Has("ReadOnly"); },
                       OnObject<Set>};
constexpr Role STATIC_GETTERS{[](const base::Member& m) { return m.IsStatic() && m.get; }, OnClass<Get, 1>};
constexpr Role STATIC_SETTERS{[](const base::Member& m) { return m.IsStatic() && m.set; }, OnClass<Set, 1>};
constexpr Role CONSTRUCTORS{[](const base::Member& m) { return m.kind == MemberKind::Constructor; },
                            OnClass<Call<2>, 1>};

void PushMembers(lua_State* L, LuaClass& made, const Members& members, std::initializer_list<Role> roles) {
    lua_newtable(L);
    for (auto& [name, overloads] : members)
        for (auto& role : roles)
            if (!IsOperator(name)) AddFunction(L, made, name, overloads, role.test, role.function);
}

// Replaces the getters or setters of plain values, in the table on top of the stack, by ones that JIT-compiled scripts
// can call without leaving their compiled code.
void Shorten(lua_State* L, LuaHost& host, const Members& members, Test test, LuaHost::Helper makeShort) {
    const int functions = lua_gettop(L);
    for (auto& [name, overloads] : members) {
        const base::Member& member = *overloads[0];
        if (member.IsStatic() || !member.value.type || !test(member)) continue;
        host.Push(L, makeShort);
        lua_rawgeti(L, LUA_REGISTRYINDEX, host.ClassOf(*member.value.type).value);
        lua_getfield(L, functions, name.c_str());
        lua_getupvalue(L, -1, 1);
        lua_insert(L, -2);
        lua_call(L, 3, 1);
        lua_setfield(L, functions, name.c_str());
    }
}

template <bool IS_SET>
void PushNoMember(lua_State* L, LuaClass& made) {
    lua_pushlightuserdata(L, &made);
    lua_pushcclosure(L, NoMember<IS_SET>, 1);
}

}  // namespace

void LuaHost::MakeClass(const Type& type) {
    auto own = std::make_unique<LuaClass>();
    LuaClass& made = *own;
    made.host = this;
    made.type = &type;
    lua_State* L = current;
    luaL_checkstack(L, LUA_MINSTACK, "making a class");
    int top = lua_gettop(L);

    lua_newtable(L);
    lua_createtable(L, 0, 1);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    made.objects = luaL_ref(L, LUA_REGISTRYINDEX);

    // The metatables of values and of objects differ only in how their userdata is destroyed (`__gc`).
    lua_newtable(L);
    int meta = lua_gettop(L);
    if (type.collection) {
        Push(L, type.collection->IsMap() ? MAP_INDEX : LIST_INDEX);
        lua_setfield(L, meta, "__index");
        Push(L, SET_ELEMENT);
        lua_setfield(L, meta, "__newindex");
        Push(L, SIZE);
        lua_setfield(L, meta, "__len");
    } else {
        Members members;
        Gather(type, members);
        Push(L, INDEX);
        PushMembers(L, made, members, {METHODS, FUNCTIONS});
        made.members = Keep(L, -1);
        PushMembers(L, made, members, {GETTERS});
        Shorten(
            L, *this, members, [](const base::Member& m) { return bool(m.read); }, VALUE_GETTER);
        PushNoMember<false>(L, made);
        lua_call(L, 3, 1);
        lua_setfield(L, meta, "__index");
        Push(L, NEW_INDEX);
        PushMembers(L, made, members, {SETTERS});
        Shorten(
            L, *this, members, [](const base::Member& m) { return m.writesAlone; }, VALUE_SETTER);
        PushNoMember<true>(L, made);
        lua_call(L, 2, 1);
        lua_setfield(L, meta, "__newindex");
        for (auto& [name, overloads] : members)
            if (IsOperator(name)) AddFunction(L, made, name, overloads, FUNCTIONS.test, FUNCTIONS.function);
    }
    lua_getfield(L, meta, "__tostring");
    if (lua_isnil(L, -1)) {
        lua_pushcfunction(L, ToText);
        lua_setfield(L, meta, "__tostring");
    }
    lua_pushstring(L, type.Name().c_str());
    lua_setfield(L, meta, "__metatable");  // hides the metatable from scripts

    lua_newtable(L);
    int objectMeta = lua_gettop(L);
    lua_pushnil(L);
    while (lua_next(L, meta)) {
        lua_pushvalue(L, -2);
        lua_insert(L, -2);
        lua_rawset(L, objectMeta);
    }
    lua_pushcfunction(L, CollectObject);
    lua_setfield(L, objectMeta, "__gc");
    if (type.destruct) {
        lua_pushcfunction(L, CollectValue);
        lua_setfield(L, meta, "__gc");
    }
    made.objectMeta = Keep(L, objectMeta);
    made.valueMeta = Keep(L, meta);
    const size_t number = type.isPlain ? MakeValue(L, made, meta) : 0;
    lua_settop(L, top);

    // The class is registered only when it is complete: after an error, the next use makes it anew.
    classes_.resize(std::max(classes_.size(), type.Id() + 1));
    valueClasses_.resize(std::max(valueClasses_.size(), number + 1));
    if (number) valueClasses_[number] = &made;
    classes_[type.Id()] = std::move(own);
}

// Makes a class of plain values a native type of the Lua runtime, and returns the runtime's number for that type.
size_t LuaHost::MakeValue(lua_State* L, LuaClass& made, int meta) {
    const int top = lua_gettop(L);
    Push(L, MAKE_VALUE);
    lua_pushstring(L, made.type->Name().c_str());
    lua_pushvalue(L, meta);
    for (auto& member : made.type->Members())
        if (member.stored) lua_pushstring(L, member.name.c_str());
    lua_call(L, lua_gettop(L) - top - 1, 3);
    const size_t number = size_t(lua_tointeger(L, -1));
    made.constructor = Keep(L, -2);
    made.value = Keep(L, -3);
    return number;
}

// ReadValue and WriteValue are called by JIT-compiled scripts, where nothing may throw and no script may run. They
// return false if the member has to be used through its ordinary getter or setter.
static char* SelfOf(const LuaBox* box, const LuaMember& member) {
    if (!box || box->mark != &LuaBox::MARK || box->isInElement) return nullptr;
    void* self = box->Find(nullptr, 0);
    if (self && box->type != member.type) self = box->type->type->Cast(self, *member.type->type);
    return self ? static_cast<char*>(self) + member.offsets[0] : nullptr;
}

bool ReadValue(LuaBox* box, LuaMember* member, void* value) {
    const char* self = SelfOf(box, *member);
    if (!self) return false;
    LuaHost& host = *member->type->host;
    const bool wasReading = std::exchange(host.isReading, true);
    bool isRead = true;
    try {
        member->overloads[0]->read(self, value);
        // The runtime uses some bit patterns of NaN for references, so every NaN becomes the ordinary one.
        auto floats = static_cast<float*>(value);
        for (size_t i = 0; i < member->floats; ++i)
            if (std::isnan(floats[i])) [[unlikely]]
                floats[i] = std::numeric_limits<float>::quiet_NaN();
    } catch (...) {
        isRead = false;
    }
    host.isReading = wasReading;
    return isRead;
}

bool WriteValue(LuaBox* box, LuaMember* member, const void* value) {
    char* self = SelfOf(box, *member);
    if (self) member->overloads[0]->write(self, value);
    return self;
}

// Gives the global table of a class a metatable with its static members, and leaves the metatable on the stack.
void LuaHost::FillClass(lua_State* L, int table) {
    const Type* type = ClassAt(L, table);
    if (!type) throw base::ValueError("expected a class");
    LuaClass& made = ClassOf(*type);
    Members members;
    Gather(*type, members);

    lua_newtable(L);
    int meta = lua_gettop(L);
    Push(L, INDEX);
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.members);
    PushMembers(L, made, members, {STATIC_GETTERS});
    PushNoMember<false>(L, made);
    lua_call(L, 3, 1);
    lua_setfield(L, meta, "__index");
    Push(L, NEW_INDEX);
    PushMembers(L, made, members, {STATIC_SETTERS});
    PushNoMember<true>(L, made);
    lua_call(L, 2, 1);
    lua_setfield(L, meta, "__newindex");

    Members own;  // constructors aren't inherited
    for (auto& member : type->Members()) own[member.name].push_back(&member);
    if (auto constructors = own.Find("new")) {
        AddFunction(L, made, "new", *constructors, CONSTRUCTORS.test, CONSTRUCTORS.function);
        if (type->isPlain) lua_rawgeti(L, LUA_REGISTRYINDEX, made.constructor);
        lua_getfield(L, meta, "new");
        if (type->isPlain) lua_call(L, 1, 1);
    } else {
        lua_pushstring(L, type->Name().c_str());
        lua_pushcclosure(L, NoConstructor, 1);
    }
    lua_setfield(L, meta, "__call");
    lua_pushstring(L, type->Name().c_str());
    lua_setfield(L, meta, "__metatable");
    lua_pushvalue(L, meta);
    lua_setmetatable(L, table);
}

const Type* LuaHost::ClassAt(lua_State* L, int slot) const {
    lua_rawgeti(L, LUA_REGISTRYINDEX, classTables_);
    lua_pushvalue(L, slot);
    lua_rawget(L, -2);
    auto type = static_cast<const Type*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return type;
}

// Puts all classes into the global table, under their full names.
void LuaHost::ExposeClasses() {
    lua_State* L = state;
    lua_newtable(L);
    classTables_ = luaL_ref(L, LUA_REGISTRYINDEX);
    for (const Type* type : Type::All()) {
        lua_settop(L, 0);
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        std::string_view path = type->Name();
        while (!path.empty()) {
            size_t length = std::min(path.find('.'), path.size());
            lua_pushlstring(L, path.data(), length);
            lua_rawget(L, -2);
            if (!lua_istable(L, -1)) {
                lua_pop(L, 1);
                lua_newtable(L);
                lua_pushlstring(L, path.data(), length);
                lua_pushvalue(L, -2);
                lua_rawset(L, -4);
            }
            path.remove_prefix(std::min(length + 1, path.size()));
        }
        if (type->IsEnum()) {
            for (auto& [name, value] : type->EnumValues()) {
                lua_pushlstring(L, name.data(), name.size());
                lua_pushnumber(L, double(value));
                lua_rawset(L, -3);
            }
            continue;
        }
        lua_rawgeti(L, LUA_REGISTRYINDEX, classTables_);
        lua_pushvalue(L, -2);
        lua_pushlightuserdata(L, const_cast<Type*>(type));
        lua_rawset(L, -3);
        lua_pop(L, 1);
        Push(L, LAZY);
        lua_setmetatable(L, -2);
    }
    lua_settop(L, 0);
}
