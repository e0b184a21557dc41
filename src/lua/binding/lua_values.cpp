/*
 * Translates between the slots of a Lua stack and C++ values. The reading half checks what a slot
 * holds and converts it, or walks a Lua table or a client collection through the same calls. The
 * pushing half turns plain values into native Lua values and wraps others in a LuaBox, a userdata
 * that holds a copy, a held object, a part of another object, or the place of a nested collection.
 * Boxes for parts and nested collections depend on their parent, so addresses are looked up again
 * at each use instead of being kept. Slots pushed by Element and Member stay on the stack until
 * Drop, which must come in reverse order.
 */
#include "lua/binding/lua_values.h"

#include <charconv>

using base::Object;
using base::Type;
using base::ValueKind;

namespace {

constexpr double EXACT_LIMIT = 9007199254740992;  // 2^53: a double represents every integer up to here

// The bound lies just below 2^63 (about 9.223e18), so a number that passes can be cast to int64_t.
// Infinity fails the bound, and NaN fails the comparison with its own floor.
bool IsWhole(double number) {
    return number == std::floor(number) && std::abs(number) < 9.2e18;
}

}  // namespace

const char LuaBox::MARK = 0;

// Returns the current address of a part or nested collection, or null when its parent is gone. The
// parent comes from entry 1 of the userdata's environment table, which KeepAlive has filled.
void* LuaBox::FindInParent(lua_State* L, int slot) const {
    // Outside a collection's element, the address was settled when the box was made, so it is
    // enough that the parent still exists. This path needs no stack slot.
    if (!isInElement) return parent->Find(L, 0) ? address : nullptr;
    lua_getfenv(L, slot);
    lua_rawgeti(L, -1, 1);
    void* container = parent->Find(L, lua_gettop(L));
    void* found = address;
    if (!container) {
        found = nullptr;
    } else if (kind == ELEMENT) {
        const base::Collection& collection = *parent->type->type->collection;
        size_t at = size_t(position);
        // Adding or removing entries can change a map's positions, so the entry is found by the
        // key that PushNested stored as entry 2 of the environment. That table is at -2 here,
        // below the parent.
        if (collection.IsMap()) {
            lua_rawgeti(L, -2, 2);
            LuaValues values(L, *type->host);
            at = collection.Find(container, values, lua_gettop(L));
            lua_pop(L, 1);
        }
        // Find reports an absent key as a position not below the size, so a removed map entry and
        // a list that has become too short both end as null.
        found = at < collection.Size(container) ? collection.At(container, at) : nullptr;
    }
    lua_pop(L, 2);
    return found;
}

ValueKind LuaValues::Kind(int slot) {
    switch (lua_type(L, slot)) {
        case LUA_TNONE:
        case LUA_TNIL:
            return ValueKind::Null;
        case LUA_TBOOLEAN:
            return ValueKind::Boolean;
        case LUA_TNUMBER:
            // 3.0 counts as Integer, 3.5 as Number, and so does 1e19, which doesn't fit into 64
            // bits.
            return IsWhole(lua_tonumber(L, slot)) ? ValueKind::Integer : ValueKind::Number;
        case LUA_TSTRING:
            return ValueKind::Text;
        case LUA_TFUNCTION:
            return ValueKind::Function;
        case LUA_TTABLE: {
            // A table with a list part is a List even if it has named fields too, like `{1, x =
            // 2}`. An empty table is also a List; only one with entries but no length becomes a
            // Record.
            if (lua_objlen(L, slot) > 0) return ValueKind::List;
            lua_pushnil(L);
            if (!lua_next(L, slot)) return ValueKind::List;
            lua_pop(L, 2);
            return ValueKind::Record;
        }
        default: {
            if (host_.IsLong(L, slot)) return ValueKind::Integer;
            LuaBox* box = LuaBox::In(L, slot);
            if (!box || !box->type->type->collection) return ValueKind::Object;
            return box->type->type->collection->IsMap() ? ValueKind::Record : ValueKind::List;
        }
    }
}

// Lua's rule that everything but nil and false is true doesn't apply here: 0 or nil in place of a
// boolean is refused.
bool LuaValues::ReadBoolean(int slot) {
    if (lua_type(L, slot) != LUA_TBOOLEAN) Refuse(slot, "a boolean");
    return lua_toboolean(L, slot);
}

double LuaValues::ReadOther(int slot) {
    // A genuine zero, as a number or as text such as "0". Text that is no number, for which
    // lua_tonumber returns 0 as well, goes on to be refused.
    if (lua_isnumber(L, slot)) return 0;
    if (!host_.IsLong(L, slot)) Refuse(slot, "a number");
    return double(ReadInteger(slot));
}

// Text is converted to a number, as everywhere in Lua. An integer in text keeps all its digits, even beyond 2^53.
int64_t LuaValues::ReadInteger(int slot) {
    const int type = lua_type(L, slot);
    int64_t value;
    if (type == LUA_TSTRING) {
        size_t length;
        const char* text = lua_tolstring(L, slot, &length);
        // Only text that is an integer from end to end is taken here, so "9007199254740993" keeps
        // its last digit. Text like "12.5", or one too large for 64 bits, falls through to Lua's
        // own conversion below.
        if (auto [end, error] = std::from_chars(text, text + length, value);
            error == std::errc() && end == text + length)
            return value;
    }
    if (type == LUA_TNUMBER || lua_isnumber(L, slot)) {
        const double number = lua_tonumber(L, slot);
        // The cast cuts off the fraction: 2.7 gives 2 and -2.7 gives -2. NaN and numbers beyond
        // the bound fail the comparison and are refused, because casting them would be undefined.
        if (std::abs(number) < 9.2e18) return int64_t(number);
    } else if (host_.IsLong(L, slot)) {
        memcpy(&value, lua_topointer(L, slot), sizeof value);
        return value;
    }
    Refuse(slot, "an integer");
}

// A number is replaced by its text on the stack, which keeps the returned view valid.
std::optional<std::string_view> LuaValues::GetText(int slot) {
    const int type = lua_type(L, slot);
    // Whole numbers are written out here because Lua's own conversion keeps 14 digits: it would
    // turn 1e15 into "1e+15", while this gives "1000000000000000". `slot` must be a positive
    // index, since the push shifts negative ones.
    if (type != LUA_TSTRING && Kind(slot) == ValueKind::Integer) {
        lua_pushstring(L, std::to_string(ReadInteger(slot)).c_str());
        lua_replace(L, slot);
    } else if (type != LUA_TSTRING && type != LUA_TNUMBER) {
        return std::nullopt;
    }
    size_t length;
    const char* text = lua_tolstring(L, slot, &length);
    return std::string_view(text, length);
}

// Returns null if the value doesn't fit `type`. A native plain value must have exactly that type,
// whereas a boxed object may also be cast from its actual type to the one asked for.
void* LuaValues::Address(int slot, const Type& type) {
    LuaBox* box = LuaBox::In(L, slot);
    if (!box) {
        const LuaClass* value = type.isPlain ? host_.ValueClass(L, slot) : nullptr;
        return value && value->type == &type ? const_cast<void*>(lua_topointer(L, slot)) : nullptr;
    }
    const Type* actual = box->type->type;
    void* address = box->Find(L, slot);
    return actual == &type ? address : actual->Cast(address, type);
}

// Only a box of kind OBJECT hands out the Object it holds. For the others, the result is a bare
// type and address, which stays usable only while the value or its parent does. Anything else
// gives an empty Object.
Object LuaValues::GetObject(int slot) {
    LuaBox* box = LuaBox::In(L, slot);
    if (box && box->kind == LuaBox::OBJECT) return box->Hold();
    Object object;
    if (box) {
        object.type = box->type->type;
        object.address = box->Find(L, slot);
    } else if (const LuaClass* value = host_.ValueClass(L, slot)) {
        object.type = value->type;
        object.address = const_cast<void*>(lua_topointer(L, slot));
    }
    return object;
}

const Type* LuaValues::GetType(int slot) {
    return lua_type(L, slot) == LUA_TSTRING ? Type::Find(lua_tostring(L, slot)) : host_.ClassAt(L, slot);
}

std::shared_ptr<base::ForeignFunction> LuaValues::Function(int slot) {
    return host_.FunctionAt(L, slot);
}

// Values of kind List and Record: Lua tables, or lists and maps of the client

const base::Collection* LuaValues::CollectionAt(int slot, void*& address) {
    // Returns null for anything but a client collection and leaves `address` unset then, so
    // callers must test the result before using it.
    LuaBox* box = LuaBox::In(L, slot);
    if (!box || !box->type->type->collection) return nullptr;
    address = box->Find(L, slot);
    if (!address) throw base::ValueError("The object that the list belongs to is missing or destroyed", slot);
    return box->type->type->collection;
}

// Limits how deeply values are nested: a table may contain itself, and each level takes room on Lua's stack and on the
// thread's.
void LuaValues::GoDeeper(int slot) {
    constexpr int MOST_SLOTS = 500;
    // Element and Member leave their value on the stack while it is being read, so the height of
    // the stack measures the depth. A table with `t[1] = t` therefore ends in an error after some
    // 500 levels.
    if (lua_gettop(L) > MOST_SLOTS || !lua_checkstack(L, LUA_MINSTACK))
        throw base::ValueError("the value is nested too deeply", slot);
}

size_t LuaValues::Length(int slot) {
    void* address;
    if (auto collection = CollectionAt(slot, address)) return collection->Size(address);
    const size_t length = lua_objlen(L, slot);
    if (length == 0) return 0;
    // Continues the table's traversal behind the last counted element, which exists because Lua's
    // length is an index that holds a value. If `{1, 2, nil, 4}` has length 2, the next key is 4,
    // so the list has a hole at 3.
    lua_pushinteger(L, lua_Integer(length));
    if (!lua_next(L, slot)) return length;
    // Lua may end a list at any nil in it. The elements behind it would be lost silently.
    const bool goesOn = lua_type(L, -2) == LUA_TNUMBER && lua_tonumber(L, -2) > double(length);
    lua_pop(L, 2);
    if (goesOn) throw base::ValueError("the list holds nil at " + std::to_string(length + 1), slot);
    return length;
}

// Lua's own length may be anything for a table whose keys are ids.
bool LuaValues::HasGaps(int slot) {
    if (lua_type(L, slot) != LUA_TTABLE) return false;
    const auto length = double(lua_objlen(L, slot));
    double numbers = 0;
    for (lua_pushnil(L); lua_next(L, slot); lua_pop(L, 1)) {
        if (lua_type(L, -2) != LUA_TNUMBER) continue;
        // A key that is fractional or outside 1 to the length adds more than the whole length, so
        // the sum can't match any more. `{[5] = 1}` has length 0 and a sum of 1: it has gaps. A
        // table without number keys has none.
        const double key = lua_tonumber(L, -2);
        // Of the whole numbers up to the length, there are as many as the length says only if all are there.
        numbers += key >= 1 && key <= length && IsWhole(key) ? 1 : length + 1;
    }
    return numbers != length;
}

// `index` counts from 0, while Lua's lists start at 1. The returned slot is the new top of the
// stack, and the caller gives it back with Drop.
int LuaValues::Element(int slot, size_t index) {
    void* address;
    GoDeeper(slot);
    if (auto collection = CollectionAt(slot, address)) {
        PushElement(slot, *collection, address, index);
    } else {
        lua_rawgeti(L, slot, int(index) + 1);
        if (lua_isnil(L, -1)) throw base::ValueError("the list holds nil at " + std::to_string(index + 1), slot);
    }
    return lua_gettop(L);
}

// Returns the slot of the member, or -1 with the stack as it was if there is none, if it is nil,
// or if the value is neither a table nor a map.
int LuaValues::Member(int slot, const char* name) {
    GoDeeper(slot);
    void* address;
    const auto map = CollectionAt(slot, address);
    if (map ? !map->IsMap() : lua_type(L, slot) != LUA_TTABLE) return -1;
    const int member = lua_gettop(L) + 1;
    lua_pushstring(L, name);
    if (!map) {
        lua_rawget(L, slot);
    } else if (const size_t position = map->Find(address, *this, member); position < map->Size(address)) {
        PushElement(slot, *map, address, position);
        lua_replace(L, member);
    } else {
        lua_pushnil(L);
    }
    if (!lua_isnil(L, -1)) return member;
    lua_settop(L, member - 1);
    return -1;
}

// Frees the slot and everything above it, so a slot taken earlier must not be dropped while a
// later one is in use.
void LuaValues::Drop(int slot) {
    lua_settop(L, slot - 1);
}

void LuaValues::ForEach(int slot, base::FunctionRef<void(int key, int value)> visit) {
    GoDeeper(slot);
    void* address;
    int top = lua_gettop(L);
    if (auto collection = CollectionAt(slot, address)) {
        // The callback may add elements to the collection, shorten it, move it, or destroy it.
        const size_t count = collection->Size(address);
        // After each visit, CollectionAt refreshes the address before the condition asks for the
        // size, and throws if the owner is gone. The smaller of both counts leaves out added
        // elements and stops early when the collection has shrunk.
        for (size_t i = 0; i < std::min(count, collection->Size(address)); ++i, CollectionAt(slot, address)) {
            if (collection->IsMap())
                collection->GetKey(address, i, *this);
            else
                PushInteger(int64_t(i) + 1);
            PushElement(slot, *collection, address, i);
            visit(top + 1, top + 2);
            lua_settop(L, top);
        }
        return;
    }
    // The key stays at top + 1 for lua_next, with the value above it and the copy of the key above
    // that. The callback must not add new keys to the table, because lua_next allows only changing
    // or clearing existing ones during a traversal.
    lua_pushnil(L);
    while (lua_next(L, slot)) {
        lua_pushvalue(L, top + 1);  // a copy of the key: reading a number as a text changes it
        visit(top + 3, top + 2);
        lua_settop(L, top + 1);
    }
}

void LuaValues::PushInteger(int64_t value) {
    // The second test matters just above the limit: 2^53 + 1 rounds to 2^53 as a double, passes
    // the first test, and is caught only by converting it back.
    if (std::abs(double(value)) <= EXACT_LIMIT && int64_t(double(value)) == value)
        return lua_pushnumber(L, double(value));
    host_.Push(L, LuaHost::MAKE_LONG);
    // A double holds each 32-bit half exactly. 2^53 + 1 is passed as 2097152 and 1, and makeLong
    // computes 2097152 * 2^32 + 1. The high half carries the sign, the low half is unsigned.
    lua_pushnumber(L, double(value >> 32));
    lua_pushnumber(L, double(uint32_t(value)));
    lua_call(L, 2, 1);
}

namespace {

struct NativeFunction {
    LuaHost& host;
    std::function<void(base::Values&, int)> call;
};

// The script's arguments start at slot 1, and whatever the function leaves above `top` becomes its
// results.
int CallNative(lua_State* L) {
    auto& function = *static_cast<NativeFunction*>(lua_touserdata(L, lua_upvalueindex(1)));
    return LuaHost::Enter(L, function.host, "function", 0, [&](int top) {
        LuaValues values(L, function.host);
        function.call(values, 1);
        return lua_gettop(L) - top;
    });
}

// Destroying what the function holds may run any code, so it waits until ReleaseDropped.
int CollectNative(lua_State* L) {
    auto& function = *static_cast<NativeFunction*>(lua_touserdata(L, 1));
    function.host.Drop({.owner = std::make_shared<decltype(function.call)>(std::move(function.call))});
    // Lua frees the memory of the userdata itself, so only the destructor may run here.
    function.~NativeFunction();
    return 0;
}

}  // namespace

void LuaValues::PushFunction(std::function<void(base::Values&, int)> function) {
    new (lua_newuserdata(L, sizeof(NativeFunction))) NativeFunction{host_, std::move(function)};
    // Creates the metatable once per Lua state. Later calls find it under its name and push it, so
    // it is on the stack in both cases. It is attached only after the function has been
    // constructed, so __gc can't meet raw memory.
    if (luaL_newmetatable(L, "native function")) {
        lua_pushcfunction(L, CollectNative);
        lua_setfield(L, -2, "__gc");
    }
    lua_setmetatable(L, -2);
    // The closure's upvalue is what keeps the userdata alive, so CollectNative runs only when the
    // closure can no longer be reached.
    lua_pushcclosure(L, CallNative, 1);
}

void LuaValues::PushFunction(const std::shared_ptr<base::ForeignFunction>& function) {
    host_.Push(L, function);
}

// Objects

LuaBox* LuaValues::NewBox(LuaClass& type, LuaBox::Kind kind, size_t size, void* address) {
    auto box = static_cast<LuaBox*>(lua_newuserdata(L, sizeof(LuaBox) + size));
    new (box) LuaBox{.type = &type, .address = address ? address : box + 1, .kind = kind};
    return box;
}

// Gives the userdata on top an environment table with the owner as entry 1, where FindInParent
// looks for it. `owner` must be a positive index, because the new table is pushed before it is
// read.
void LuaValues::KeepAlive(int owner) {
    lua_createtable(L, 2, 0);
    lua_pushvalue(L, owner);
    lua_rawseti(L, -2, 1);
    lua_setfenv(L, -2);
}

void LuaValues::PushValue(const void* address, const Type& type) {
    if (!type.copyConstruct) throw base::ValueError(type.Name() + " can't be handed to scripts");
    LuaClass& made = host_.ClassOf(type);
    // Plain types are treated as a row of floats: a size of 12 bytes makes three arguments for the
    // native constructor.
    if (type.isPlain) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, made.value);
        const int count = int(type.size / sizeof(float));
        for (int i = 0; i < count; ++i) lua_pushnumber(L, static_cast<const float*>(address)[i]);
        return lua_call(L, count, 1);
    }
    LuaBox* box = NewBox(made, LuaBox::VALUE, type.size, nullptr);
    // The copy is made before the metatable is set. If the constructor throws, Lua is left with a
    // mere block of bytes and no metamethod that would treat it as a value.
    type.copyConstruct(box + 1, address);
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.valueMeta);
    lua_setmetatable(L, -2);
}

// An object keeps the same userdata as long as a script holds it.
void LuaValues::PushObject(const Object& object) {
    if (object.IsMissing()) return lua_pushnil(L);
    if (!object.IsHeld()) return PushPart(object.address, *object.type, false);

    LuaClass& made = host_.ClassOf(*object.type);
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.objects);
    lua_pushlightuserdata(L, object.address);
    lua_rawget(L, -2);
    const base::Life* life = object.isLiving ? object.living.GetLife() : nullptr;
    // The table is keyed by address, and an address can be used again after an object's death. The
    // entry counts only if it has the same life; otherwise a script would get the box of the
    // former object. The new box then replaces that entry.
    if (LuaBox* known = LuaBox::In(L, -1); known && known->kind == LuaBox::OBJECT && known->life == life)
        return lua_remove(L, -2);
    lua_pop(L, 1);

    LuaBox* box = NewBox(made, LuaBox::OBJECT, sizeof(Object), object.address);
    new (&box->Hold()) Object(object);
    box->life = life;
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.objectMeta);
    lua_setmetatable(L, -2);
    lua_pushlightuserdata(L, object.address);
    lua_pushvalue(L, -2);
    lua_rawset(L, -4);
    lua_remove(L, -2);
}

void LuaValues::PushPart(const void* address, const Type& type, bool isConst) {
    LuaClass& made = host_.ClassOf(type);
    LuaBox* parent = self_ ? LuaBox::In(L, self_) : nullptr;
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.objects);
    lua_pushlightuserdata(L, const_cast<void*>(address));
    lua_rawget(L, -2);
    // An entry at the same address may belong to another parent or differ in constness, and
    // reusing it would tie the part to the wrong owner or allow the wrong access.
    if (LuaBox* known = LuaBox::In(L, -1);
        known && known->kind == LuaBox::PART && known->parent == parent && known->isConst == isConst)
        return lua_remove(L, -2);
    lua_pop(L, 1);

    LuaBox* box = NewBox(made, LuaBox::PART, 0, const_cast<void*>(address));
    box->parent = parent;
    box->isConst = isConst;
    box->isInElement = parent && parent->isInElement;
    // `box->parent` is a raw pointer into the parent's userdata, so the part must keep that
    // userdata from being collected.
    if (parent) KeepAlive(self_);
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.objectMeta);
    lua_setmetatable(L, -2);
    lua_pushlightuserdata(L, const_cast<void*>(address));
    lua_pushvalue(L, -2);
    lua_rawset(L, -4);
    lua_remove(L, -2);
}

void LuaValues::PushElement(int slot, const base::Collection& collection, void* address, size_t position) {
    if (const Type* nested = collection.Nested())
        PushNested(slot, int(position), *nested);
    else
        collection.Get(address, position, *this);
}

// The box stores a position rather than an address, because the outer collection may move its
// elements when it changes. FindInParent works out the address at each use. In a list, the box
// thus follows the position, not the element that was there.
void LuaValues::PushNested(int parent, int position, const Type& type) {
    LuaClass& made = host_.ClassOf(type);
    LuaBox* owner = LuaBox::In(L, parent);
    LuaBox* box = NewBox(made, LuaBox::ELEMENT, 0, nullptr);
    box->parent = owner;
    box->isConst = owner->isConst;
    box->isInElement = true;
    box->position = position;
    KeepAlive(parent);
    // Map entries are identified by their key, so it is stored beside the owner as entry 2 of the
    // environment that KeepAlive has just made.
    if (owner->type->type->collection->IsMap()) {
        lua_getfenv(L, -1);
        owner->type->type->collection->GetKey(owner->Find(L, parent), size_t(position), *this);
        lua_rawseti(L, -2, 2);
        lua_pop(L, 1);
    }
    lua_rawgeti(L, LUA_REGISTRYINDEX, made.objectMeta);
    lua_setmetatable(L, -2);
}
