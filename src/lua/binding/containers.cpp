// Lua functions that read and change the client's lists and maps. Scripts don't call them directly, but through the
// members that the prelude (prelude.cpp) defines.
#include "lua/binding/lua_values.h"

namespace {

// The client's list or map that a script passes as the first argument.
struct Container {
    LuaBox* box;
    const base::Collection* access;
    void* address;
    size_t size;

    explicit Container(lua_State* L, LuaBox* box) : box(box) {
        access = box ? box->type->type->collection : nullptr;
        if (!access) throw base::ValueError("expected a list or map");
        address = box->Find(L, 1);
        if (!address) throw base::ValueError("the object that it belongs to is missing or destroyed");
        size = access->Size(address);
    }
    void CheckChangeable() const {
        if (box->isConst) throw base::ValueError("it can only be read");
    }
    // Code that reads a list doesn't expect null elements.
    static void CheckElement(base::Values& v, int slot) {
        if (v.Kind(slot) == base::ValueKind::Null) throw base::ValueError("a list can't hold nil", slot);
    }
    // Converts a script's index, which counts from 1, to a position. If `more` is 1, the place behind the last element
    // is allowed as well.
    size_t At(base::Values& v, int slot, size_t more = 0) const {
        int64_t index = base::Convert<int64_t>::Read(v, slot);
        if (index < 1 || size_t(index) > size + more)
            throw base::ValueError("index " + std::to_string(index) + " of " + std::to_string(size), slot);
        return size_t(index) - 1;
    }
    void PushElement(LuaValues& v, size_t position) const { v.PushElement(1, *access, address, position); }
};

template <int (*OPERATION)(Container&, LuaValues&)>
int Run(lua_State* L) {
    LuaBox* box = LuaBox::In(L, 1);
    if (!box) return luaL_error(L, "expected a list or map of the client, got a %s", luaL_typename(L, 1));
    return LuaHost::Enter(L, *box->type->host, box->type->type->Name(), 1, [&](int) {
        Container container(L, box);
        LuaValues values(L, *box->type->host);
        return OPERATION(container, values);
    });
}

int Size(Container& c, LuaValues& v) {
    v.PushInteger(int64_t(c.size));
    return 1;
}

// Returns nothing for an index or key that doesn't exist.
int Get(Container& c, LuaValues& v) {
    size_t position = base::Collection::NONE;
    if (c.access->IsMap())
        position = c.access->Find(c.address, v, 2);
    else if (int64_t index = base::Convert<int64_t>::Read(v, 2); index > 0)
        position = size_t(index) - 1;
    if (position >= c.size) return 0;
    c.PushElement(v, position);
    return 1;
}

int Set(Container& c, LuaValues& v) {
    c.CheckChangeable();
    if (!c.access->IsMap()) {
        size_t position = c.At(v, 2, 1);
        c.CheckElement(v, 3);
        if (position == c.size)
            c.access->Insert(c.address, position, v, 3);
        else
            c.access->Set(c.address, position, v, 3);
        return 0;
    }
    if (v.Kind(3) != base::ValueKind::Null) {
        c.access->Add(c.address, v, 2, 3);
    } else if (size_t position = c.access->Find(c.address, v, 2); position < c.size) {
        c.access->Remove(c.address, position);
    }
    return 0;
}

int Insert(Container& c, LuaValues& v) {
    c.CheckChangeable();
    c.CheckElement(v, 3);
    c.access->Insert(c.address, c.At(v, 2, 1), v, 3);
    return 0;
}

int Remove(Container& c, LuaValues& v) {
    c.CheckChangeable();
    c.access->Remove(c.address, c.At(v, 2));
    return 0;
}

int Clear(Container& c, LuaValues&) {
    c.CheckChangeable();
    c.access->Clear(c.address);
    return 0;
}

// Returns the index or key and its value, or nothing if it doesn't exist.
int Entry(Container& c, LuaValues& v) {
    v.PushSlot(2);
    return Get(c, v) ? 2 : 0;
}

// Returns all keys of a map, in its order; nothing for a list.
int Keys(Container& c, LuaValues& v) {
    if (!c.access->IsMap()) return 0;
    lua_createtable(v.L, int(c.size), 0);
    for (size_t i = 0; i < c.size; ++i) {
        c.access->GetKey(c.address, i, v);
        lua_rawseti(v.L, -2, int(i) + 1);
    }
    return 1;
}

constexpr luaL_Reg FUNCTIONS[] = {
    {"size", Run<Size>},     {"get", Run<Get>},     {"set", Run<Set>},     {"insert", Run<Insert>},
    {"remove", Run<Remove>}, {"clear", Run<Clear>}, {"entry", Run<Entry>}, {"keys", Run<Keys>},
};

}  // namespace

void PushContainerFunctions(lua_State* L) {
    lua_newtable(L);
    for (auto& [name, function] : FUNCTIONS) {
        lua_pushcfunction(L, function);
        lua_setfield(L, -2, name);
    }
}
