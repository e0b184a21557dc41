#include "lua/binding/prelude.h"

// Functions of the client are called last (`return f()`), so that their errors name the script's line.
const char* const LUA_PRELUDE = R"lua(
local client = ...
local ffi = require "ffi"
package.loaded.ffi, package.preload.ffi = nil, nil  -- scripts have no business with raw memory

-- Members of objects and classes

local function index(members, getters, other)
    return function(self, name)
        local member = members[name]
        if member ~= nil then return member end
        local get = getters[name]
        if get then return get(self) end
        return other(self, name)
    end
end

local function newIndex(setters, other)
    return function(self, name, value)
        local set = setters[name]
        if set then return set(self, value) end
        return other(self, name)
    end
end

-- A class gets its members when it is first used.
local lazy = {
    __index = function(class, name)
        client.fill(class)
        return getmetatable(class).__index(class, name)
    end,
    __newindex = function(class, name, value)
        client.fill(class)
        return getmetatable(class).__newindex(class, name, value)
    end,
    __call = function(class, ...)
        client.fill(class)
        return class(...)
    end,
}

-- Lists and maps of the client, used like tables

local List = {}
function List:Add(value) return client.insert(self, #self + 1, value) end
function List:Insert(index, value) return client.insert(self, index, value) end
function List:RemoveAt(index) return client.remove(self, index) end
function List:Clear() return client.clear(self) end
function List:IndexOf(value)
    for i = 1, #self do
        if self[i] == value then return i end
    end
end
function List:Contains(value) return self:IndexOf(value) ~= nil end
function List:Remove(value)
    local index = self:IndexOf(value)
    if index then client.remove(self, index) end
    return index ~= nil
end

local function listIndex(self, key)
    if type(key) == "number" then return client.get(self, key) end
    if key == "Count" then return #self end
    return List[key] or error("A list has no member '" .. tostring(key) .. "'", 2)
end

local Map = {}
function Map:Get(key) return client.get(self, key) end
function Map:Set(key, value) return client.set(self, key, value) end
function Map:ContainsKey(key) return client.get(self, key) ~= nil end
function Map:Remove(key) return client.set(self, key, nil) end
function Map:Clear() return client.clear(self) end

local function mapIndex(self, key)
    if key == "Count" then return #self end
    return Map[key] or client.get(self, key)
end

local function entries(collection)
    local position = 0
    return function()
        position = position + 1
        return client.entry(collection, position)
    end
end

local pairsOfTable, ipairsOfTable = pairs, ipairs
function pairs(of)
    if type(of) == "userdata" then return entries(of) end
    return pairsOfTable(of)
end
function ipairs(of)
    if type(of) == "userdata" then return entries(of) end
    return ipairsOfTable(of)
end

-- Whole numbers beyond 2^53

local long, unsignedLong = ffi.typeof("int64_t"), ffi.typeof("uint64_t")

local function makeLong(high, low) return long(high) * 4294967296LL + long(low) end
local function isLong(value) return ffi.istype(long, value) or ffi.istype(unsignedLong, value) end

local textOf, format = tostring, string.format
function tostring(value)
    local kind = type(value)
    if kind == "cdata" then return (textOf(value):gsub("U?LL$", "")) end
    -- Up to 2^53 all digits are true, but by itself Lua shows 14 of them.
    if kind == "number" and (value >= 1e14 or value <= -1e14) and value % 1 == 0 and value < 9e18 and value > -9e18 then
        return format("%d", value)
    end
    return textOf(value)
end

local function get(from, name) return from[name] end
local function set(to, name, value) to[name] = value end

return index, newIndex, lazy, listIndex, mapIndex, client.set, client.size, makeLong, isLong, get, set
)lua";
