// One Lua state with every described class in it. Main thread only, like all that scripts can reach.
//
// Scripts find classes by their full names in the global table: `Framework.SceneManager.Instance`.
#pragma once

#include "lua/binding/lua_references.h"

struct lua_State;
class LuaHost;

class LuaState {
public:
    // The text of a script by its path ("UI/Common/Tips.lua"); none when there is no such script.
    using Reader = std::function<std::optional<std::string_view>(const std::string& path)>;
    explicit LuaState(Reader reader);
    ~LuaState();  // references into it that are still held read as missing from now on
    LuaState(const LuaState&) = delete;

    // Opens a library written in C; `require(name)` finds it.
    void Open(const char* name, int (*open)(lua_State*));

    // Runs the chunk in the global environment. The last value that it returns, when that is a table.
    // A chunk that doesn't compile or fails throws LuaException.
    LuaTable LoadBufferFenv(std::string_view buffer, const std::string& chunkName);
    void DoFile(const std::string& path);  // through the reader
    // The global table at a dotted path; none when there is none.
    LuaTable GetTable(std::string_view path);

    // Gives back what the client and the scripts have let go of since the last call.
    void ReleaseReferences();
    void CollectGarbage();
    size_t MemoryInUse() const;

    lua_State* Raw() const;  // whoever uses it leaves its stack as it was

private:
    std::shared_ptr<LuaHost> host_;
};
