#include "lua/binding/prelude.h"

// Functions of the client are called last (`return f()`), so that their errors name the script's line.
const char* const LUA_PRELUDE = R"lua(
local client = ...
local ffi = require "ffi"

-- Scripts are downloaded. They have no business with raw memory, the client's process, other programs and libraries,
-- and use only files below the folder that the client keeps on the device.

for _, name in ipairs {"ffi", "jit.util", "jit.profile", "jit.opt"} do
    package.loaded[name], package.preload[name] = nil, nil
end
jit.util, jit.opt, jit.attach = nil, nil, nil
package.loadlib, package.cpath, package.path = nil, "", ""

-- The same function with a path that the client allows as its first argument, and perhaps a second one.
local function onOwnFiles(use, isSecondPath)
    return function(path, other)
        local place, reason = client.ownFile(path)
        if place and isSecondPath then other, reason = client.ownFile(other) end
        if reason then return nil, reason end
        return use(place, other)
    end
end

local function reduce(library, ...)
    local kept = {...}
    for i = 1, #kept do kept[kept[i]] = true end
    for name in pairs(library) do
        if not kept[name] then library[name] = nil end
    end
end
reduce(os, "clock", "date", "difftime", "time", "remove", "rename")
os.remove, os.rename = onOwnFiles(os.remove), onOwnFiles(os.rename, true)
reduce(debug, "traceback", "getinfo")
reduce(io, "open", "close", "read", "write", "type", "stdin", "stdout", "stderr")
io.open = onOwnFiles(io.open)
function io.lines(path)
    local file = assert(io.open(path))
    return function()
        local line = file:read()
        if not line then file:close() end
        return line
    end
end
loadfile = onOwnFiles(loadfile)
function dofile(path) return assert(loadfile(path))() end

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

local numberOf = tonumber
function tonumber(value, base)
    local number = numberOf(value, base)
    if type(value) ~= "string" or not number or (number < 2 ^ 53 and number > -2 ^ 53) then return number end
    local sign, digits = value:match("^%s*(-?)(%d+)%s*$")
    if base or not digits or number >= 2 ^ 63 or number <= -2 ^ 63 then return number end
    local exact = long(0)
    for digit in digits:gmatch("%d") do exact = exact * 10 + numberOf(digit) end
    return sign == "-" and -exact or exact
end

-- Vectors, quaternions and colours are data of the runtime itself, which compiled scripts keep in registers. `own` are
-- the class's operators in the client; they take over where the operands are others.

local VALUE = [[
local T, isT, own, type, single, text = ...
return {
    __add = own.__add and function(a, b)
        if isT(T, a) and isT(T, b) then return T({a.% + b.%}) end
        return own.__add(a, b)
    end,
    __sub = own.__sub and function(a, b)
        if isT(T, a) and isT(T, b) then return T({a.% - b.%}) end
        return own.__sub(a, b)
    end,
    __mul = own.__mul and function(a, b)
        if isT(T, a) and type(b) == "number" then
            b = single(b)
            return T({a.% * b})
        end
        if type(a) == "number" and isT(T, b) then
            a = single(a)
            return T({a * b.%})
        end
        return own.__mul(a, b)
    end,
    __div = own.__div and function(a, b)
        if isT(T, a) and type(b) == "number" then
            b = single(b)
            return T({a.% / b})
        end
        return own.__div(a, b)
    end,
    __unm = own.__unm and function(a) return T({-a.%}) end,
    __eq = function(a, b) return isT(T, a) and isT(T, b) and {& a.% == b.%} end,
    __tostring = function(a) return text({a.%}) end,
    __index = own.__index,
    __newindex = own.__newindex,
}, function(construct)
    return function(class, ...)
        local {%} = ...
        if {& type(%) == "number"} then return T({%}) end
        return construct(class, ...)
    end
end
]]

local box = ffi.new("float[1]")
local function single(number)  -- as the client's operators take it
    box[0] = number
    return box[0]
end

-- The type and what makes its constructor.
local function makeValue(name, own, ...)
    local fields = {...}
    local function each(joiner, pattern)
        local parts = {}
        for i = 1, #fields do parts[i] = pattern:gsub("%%", fields[i]) end
        return table.concat(parts, joiner == "&" and " and " or ", ")
    end
    local function text(...)
        local parts = {...}
        for i = 1, #parts do parts[i] = tostring(parts[i]) end
        return name .. "(" .. table.concat(parts, ", ") .. ")"
    end
    local T = ffi.typeof("struct { float " .. each("", "%") .. "; }")
    local chunk = assert(loadstring((VALUE:gsub("{(&?)([^{}\n]*%%[^{}\n]*)}", each)), "=client"))
    local meta, constructor = chunk(T, ffi.istype, own, type, single, text)
    ffi.metatype(T, meta)
    return T, constructor, tonumber(T)
end

-- Read and write such a member without leaving the compiled script. What can't be done that way is left to `get` and
-- `set`.
local read = ffi.cast("bool (*)(void*, void*, void*)", client.read)
local write = ffi.cast("bool (*)(void*, void*, const void*)", client.write)
local function valueGetter(T, member, get)
    if not jit.status() then return get end
    member = ffi.cast("void*", member)  -- as compiled scripts hand it over
    return function(self)
        local value = T()
        if read(self, member, value) then return value end
        return get(self)
    end
end
local function valueSetter(T, member, set)
    if not jit.status() then return set end
    member = ffi.cast("void*", member)
    local isT = ffi.istype
    return function(self, value)
        if isT(T, value) and write(self, member, value) then return end
        return set(self, value)
    end
end

local function get(from, name) return from[name] end
local function set(to, name, value) to[name] = value end

return index, newIndex, lazy, listIndex, mapIndex, client.set, client.size, makeLong, makeValue, valueGetter,
    valueSetter, get, set, long(1), unsignedLong(1), tonumber(long), tonumber(unsignedLong)
)lua";
