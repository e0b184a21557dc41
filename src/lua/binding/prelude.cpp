#include "lua/binding/prelude.h"

// Where possible, functions of the client are called as tail calls (`return f()`), so that their errors name the
// script's line.
const char* const LUA_PRELUDE = R"lua(
local client, global = ..., _G
local ffi, debug, io, jit, os, package = require "ffi", debug, io, jit, os, package
local assert, error, loadfile, loadstring, next, select, type =
    assert, error, loadfile, loadstring, next, select, type
local concat, format, gmatch, gsub, match =
    table.concat, string.format, string.gmatch, string.gsub, string.match
local registry, metatableOf = debug.getregistry(), debug.getmetatable
setfenv(1, {})  -- scripts may replace any global: nothing below uses one

-- All of the runtime that scripts may use. They are downloaded: they have no business with raw memory, the client's
-- process, other programs and libraries. What isn't named here isn't there.
local ALLOWED = {
    _G = [[_G _VERSION assert bit collectgarbage coroutine debug dofile error gcinfo getfenv getmetatable io ipairs jit
        load loadfile loadstring math module next os package pairs pcall print rawequal rawget rawset require select
        setfenv setmetatable string table tonumber tostring type unpack xpcall]],
    bit = "arshift band bnot bor bswap bxor lshift rol ror rshift tobit tohex",
    coroutine = "create isyieldable resume running status wrap yield",
    debug = "getinfo traceback",
    io = "close lines open stderr stdout type write",
    jit = "arch flush off on os status version version_num",
    math = [[abs acos asin atan atan2 ceil cos cosh deg exp floor fmod frexp huge ldexp log log10 max min modf pi pow rad
        random randomseed sin sinh sqrt tan tanh]],
    os = "clock date difftime remove rename time",
    package = "config cpath loaded loaders path preload seeall",
    string = "byte char find format gmatch gsub len lower match rep reverse sub upper",
    table = "concat foreach foreachi getn insert maxn move remove sort",
    ["socket.core"] = [[_DATAGRAMSIZE _SETSIZE _SOCKETINVALID _VERSION connect dns gettime newtry protect select skip
        sleep tcp tcp4 tcp6 udp udp4 udp6]],
}
-- Methods of files and sockets that scripts may use.
local FILE = "close flush lines read seek setvbuf write"
local SOCKET = [[accept bind class close connect dirty getfamily getfd getoption getpeername getsockname getstats
    gettimeout listen receive receivefrom send sendto setoption setpeername setsockname setstats settimeout shutdown]]

local function only(names, of)
    local kept = {}
    for name in gmatch(names, "%S+") do kept[name] = of[name] end
    return kept
end
local function reduce(library, names)
    local kept = only(names, library)
    for name in next, library do library[name] = kept[name] end
end
-- Hides a metatable from scripts, because it holds the destructor (__gc).
local function hide(meta, methods)
    meta.__index, meta.__metatable = only(methods, meta.__index), false
end

for name, names in next, ALLOWED do
    if package.loaded[name] then reduce(package.loaded[name], names) end
end
for name in next, package.loaded do
    if not ALLOWED[name] then package.loaded[name] = nil end
end
reduce(package.preload, "")
package.cpath, package.path = "", ""
package.loaders = {package.loaders[1], client.search}
hide(registry["FILE*"], FILE)
metatableOf("").__metatable = false

-- Wraps a C function that calls scripts back, or has large buffers, so that it checks the thread's stack first. Others
-- (`require`, `string.format`) use so little of it that the script's own stack overflows before.
local function roomy(call)
    return function(...)
        client.checkRoom()
        return call(...)
    end
end
local coroutine, string, table, load = global.coroutine, global.string, global.table, roomy(global.load)
coroutine.resume, string.gsub, table.sort = roomy(coroutine.resume), roomy(string.gsub), roomy(table.sort)
local wrap = coroutine.wrap
function coroutine.wrap(body) return roomy(wrap(body)) end
global.xpcall = roomy(global.xpcall)  -- its handler runs on top of what failed

-- Opens a library written in C.
local function open(name, load)
    local library = load()
    reduce(library, ALLOWED[name])
    package.loaded[name] = library
    local function guard(functions)  -- because of their buffers
        for name, call in next, functions do
            if type(call) == "function" then functions[name] = roomy(call) end
        end
    end
    guard(library.dns)
    local classes = {}
    for class, meta in next, registry do
        if type(class) == "string" and match(class, "^[tu][cd]p{") then
            hide(meta, SOCKET)
            guard(meta.__index)
            classes[meta] = true
        end
    end
    local protect = library.protect
    function library.protect(body) return roomy(protect(body)) end
    -- With a negative count, the original returns values from beyond its arguments.
    function library.skip(count, ...) return select(count < 0 and 1 or count + 1, ...) end
    -- The original trusts any object that claims to be a socket.
    local function sockets(list)
        local checked = {}
        for i = 1, list and #list or 0 do
            checked[i] = list[i]
            if not classes[metatableOf(checked[i])] then error("select: expected a list of sockets", 3) end
        end
        return checked
    end
    local wait = library.select
    function library.select(receivers, senders, timeout)
        return wait(sockets(receivers), sockets(senders), timeout)
    end
end

-- Wraps a file function: its first argument, and with `isSecondPath` the second one too, must be a path below the
-- folder that the client keeps on the device.
local function onOwnFiles(use, isSecondPath)
    return function(path, other)
        local place, reason = client.ownFile(path)
        if place and isSecondPath then other, reason = client.ownFile(other) end
        if reason then return nil, reason end
        return use(place, other)
    end
end
os.remove, os.rename = onOwnFiles(os.remove), onOwnFiles(os.rename, true)
local openFile = onOwnFiles(io.open)
io.open = openFile
function io.lines(path)
    local file = assert(openFile(path))
    return function()
        local line = file:read()
        if not line then file:close() end
        return line
    end
end

-- Source code only: the runtime doesn't verify compiled code.
function global.load(chunk, name, _, environment) return load(chunk, name, "t", environment) end
global.loadstring = global.load
local loadOwn = onOwnFiles(function(path, environment) return loadfile(path, "t", environment) end)
function global.loadfile(path, _, environment) return loadOwn(path, environment) end
function global.dofile(path) return assert(loadOwn(path))() end

-- Never returns the functions themselves, because they may be the client's own.
local getinfo = debug.getinfo
local function withoutFunction(options) return (gsub(options or "nSlu", "[^nSluL]", "")) end
function debug.getinfo(thread, of, options)
    if type(thread) == "thread" then return getinfo(thread, of, withoutFunction(options)) end
    return getinfo(thread, withoutFunction(of))
end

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
    __index = function(class, name) return client.fill(class).__index(class, name) end,
    __newindex = function(class, name, value) return client.fill(class).__newindex(class, name, value) end,
    __call = function(class, ...) return client.fill(class).__call(class, ...) end,
    __metatable = false,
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
    return List[key] or error(format("A list has no member '%s'", key), 2)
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

-- Iterates over the entries that exist at the start; entries added meanwhile are left out.
local function entries(collection)
    local position, count, keys = 0, #collection, client.keys(collection)
    if not keys then
        return function()
            position = position + 1
            if position <= count then return client.entry(collection, position) end
        end
    end
    return function()  -- of a map, whose entries may be removed during the iteration
        while position < count do
            position = position + 1
            local key, value = client.entry(collection, keys[position])
            if key ~= nil then return key, value end
        end
    end
end

local pairsOfTable, ipairsOfTable = global.pairs, global.ipairs
function global.pairs(of)
    if type(of) == "userdata" then return entries(of) end
    return pairsOfTable(of)
end
function global.ipairs(of)
    if type(of) == "userdata" then return entries(of) end
    return ipairsOfTable(of)
end

-- Whole numbers beyond 2^53

local long, unsignedLong = ffi.typeof("int64_t"), ffi.typeof("uint64_t")

local function makeLong(high, low) return long(high) * 4294967296LL + long(low) end

local textOf = global.tostring
local function tostring(value)
    local kind = type(value)
    if kind == "cdata" then return (gsub(textOf(value), "U?LL$", "")) end
    -- Numbers are exact up to 2^53, but the original shows only 14 digits.
    if kind == "number" and (value >= 1e14 or value <= -1e14) and value % 1 == 0 and value < 9e18 and value > -9e18 then
        return format("%d", value)
    end
    return textOf(value)
end
global.tostring = tostring

-- What scripts print stands in the client's log, which players can mail to the developers.
function global.print(...)
    local words = {...}
    for i = 1, select("#", ...) do words[i] = tostring(words[i]) end
    return client.log(concat(words, " "))
end

local numberOf = global.tonumber
function global.tonumber(value, base)
    local number = numberOf(value, base)
    if type(value) ~= "string" or not number or (number < 2 ^ 53 and number > -2 ^ 53) then return number end
    local sign, digits = match(value, "^%s*(-?)(%d+)%s*$")
    if base or not digits or number > 2 ^ 63 or number < -2 ^ 63 then return number end
    local exact = long(0)
    for digit in gmatch(digits, "%d") do exact = exact * 10 + numberOf(digit) end
    if sign == "-" then exact = -exact end
    return (exact < 0) == (sign == "-") and exact or number  -- too large a number has changed its sign
end

-- Vectors, quaternions and colours are native values (cdata), which compiled scripts keep in registers. `own` holds the
-- class's C++ operators, which are used for all other types of operands.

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
local function single(number)  -- rounded to 32 bits, as the C++ operators do
    box[0] = number
    return box[0]
end

-- Returns the native type, a function that makes its constructor, and the type's number.
local function makeValue(name, own, ...)
    local fields = {...}
    local function each(joiner, pattern)
        local parts = {}
        for i = 1, #fields do parts[i] = gsub(pattern, "%%", fields[i]) end
        return concat(parts, joiner == "&" and " and " or ", ")
    end
    local function text(...)
        local parts = {...}
        for i = 1, #parts do parts[i] = tostring(parts[i]) end
        return name .. "(" .. concat(parts, ", ") .. ")"
    end
    local T = ffi.typeof("struct { float " .. each("", "%") .. "; }")
    local chunk = assert(loadstring((gsub(VALUE, "{(&?)([^{}\n]*%%[^{}\n]*)}", each)), "=client"))
    local meta, constructor = chunk(T, ffi.istype, own, type, single, text)
    ffi.metatype(T, meta)
    return T, constructor, numberOf(T)
end

-- A getter and a setter for a member that holds a native value. Compiled scripts run them without leaving compiled
-- code; where that isn't possible, `get` and `set` take over.
local read = ffi.cast("bool (*)(void*, void*, void*)", client.read)
local write = ffi.cast("bool (*)(void*, void*, const void*)", client.write)
local function valueGetter(T, member, get)
    if not jit.status() then return get end
    member = ffi.cast("void*", member)  -- converted once, to the type that compiled scripts pass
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

return open, index, newIndex, lazy, listIndex, mapIndex, client.set, client.size, makeLong, makeValue, valueGetter,
    valueSetter, get, set, tostring, long(1), unsignedLong(1), numberOf(long), numberOf(unsignedLong)
)lua";
