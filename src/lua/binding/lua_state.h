// A Lua state whose scripts can use every class that has a DESCRIBE block (base/describe.h). Main thread only, like all
// that scripts can reach.
//
// Scripts find classes by their full names in the global table: `Framework.SceneManager.Instance`.
#pragma once

#include "lua/binding/lua_references.h"

struct lua_State;
class LuaHost;

class LuaState {
public:
    // The text of a script by its path ("UI/Common/Tips"), with or without ".lua"; none when there is no such script.
    using Reader = std::function<std::optional<std::string_view>(const std::string& path)>;
    explicit LuaState(Reader reader);
    ~LuaState();  // references into it may remain: calling a function does nothing, using a table throws
    LuaState(const LuaState&) = delete;

    // Opens a library written in C; `require(name)` finds it. Only the socket library is supported.
    void Open(const char* name, int (*open)(lua_State*));

    // Runs the chunk in the global environment. Returns its last result if that is a table, otherwise an empty
    // reference. A chunk that doesn't compile or fails throws LuaException.
    LuaTable LoadBufferFenv(std::string_view buffer, const std::string& chunkName);
    void DoFile(const std::string& path);  // reads the script through the reader
    // The global table at a dotted path; empty if there is none.
    LuaTable GetTable(std::string_view path);

    // Releases the references and objects that the client and the scripts have dropped since the last call.
    void ReleaseReferences();
    void CollectGarbage();
    size_t MemoryInUse() const;

    lua_State* Raw() const;  // the caller must leave its stack as it was

private:
    std::shared_ptr<LuaHost> host_;
};
