// Gives access to the values on a Lua stack through the interface base::Values, whose slots are the stack indexes.
#pragma once

#include "lua/binding/host.h"

class LuaValues final : public base::Values {
public:
    // `self` is the slot of the object whose member is used; 0 if there is none.
    LuaValues(lua_State* L, LuaHost& host, int self = 0) : L(L), host_(host), self_(self) {}

    base::ValueKind Kind(int slot) override;
    bool ReadBoolean(int slot) override;
    int64_t ReadInteger(int slot) override;
    double ReadNumber(int slot) override {
        const double value = lua_tonumber(L, slot);
        return value != 0 ? value : ReadOther(slot);
    }
    std::optional<std::string_view> GetText(int slot) override;
    void* Address(int slot, const base::Type& type) override;
    base::Object GetObject(int slot) override;
    const base::Type* GetType(int slot) override;
    std::shared_ptr<base::ForeignFunction> Function(int slot) override;
    size_t Length(int slot) override;
    bool HasGaps(int slot) override;
    int Element(int slot, size_t index) override;
    int Member(int slot, const char* name) override;
    void Drop(int slot) override;
    void ForEach(int slot, base::FunctionRef<void(int key, int value)> visit) override;

    void PushNull() override { lua_pushnil(L); }
    void PushBoolean(bool value) override { lua_pushboolean(L, value); }
    void PushInteger(int64_t value) override;
    void PushNumber(double value) override { lua_pushnumber(L, value); }
    void PushText(std::string_view value) override { lua_pushlstring(L, value.data(), value.size()); }
    void PushObject(const base::Object& object) override;
    void PushValue(const void* address, const base::Type& type) override;
    void PushPart(const void* address, const base::Type& type, bool isConst) override;
    void PushFunction(std::function<void(Values&, int first)> function) override;
    void PushFunction(const std::shared_ptr<base::ForeignFunction>& function) override;
    void PushSlot(int slot) override { lua_pushvalue(L, slot); }
    // Pushes the element at `position` of a C++ list or map. `slot` holds the list or map, and `address` points to it.
    void PushElement(int slot, const base::Collection& collection, void* address, size_t position);

    LuaHost& Host() const { return host_; }
    lua_State* const L;

private:
    const base::Collection* CollectionAt(int slot, void*& address);
    LuaBox* NewBox(LuaClass& type, LuaBox::Kind kind, size_t size, void* address);
    void PushNested(int parent, int position, const base::Type& type);  // an element that is a list or map itself
    // Called by ReadNumber if lua_tonumber returns 0: the value is zero, or a 64-bit integer, which lua_tonumber can't
    // read. Throws if it is neither.
    [[gnu::cold]] double ReadOther(int slot);
    void GoDeeper(int slot);
    void KeepAlive(int owner);  // at least as long as the userdata on top of the stack

    LuaHost& host_;
    int self_;
};
