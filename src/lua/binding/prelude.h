// The part of the binding that is written in Lua.
#pragma once

// A chunk that takes a table of C functions and returns the helpers in the order of LuaHost::Helper.
extern const char* const LUA_PRELUDE;
