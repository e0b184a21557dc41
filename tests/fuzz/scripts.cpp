// Scripts that call everything they can reach, with arguments that fit, that don't fit, and that are malicious.
#include "base/type.h"
#include "engine/engine.h"
#include "lua/lua_manager.h"
#include "tests/fuzz/seeds.h"

namespace {

using base::Member, base::MemberKind, base::Type;
using fuzz::Dice;

// The number of rounds in a play, not of scripts: a round for which Call returns an empty text
// runs nothing but still counts.
constexpr int CALLS = 400;

// Lua code that keeps the results of calls, by type, for use in later calls. If it has none of the type that a call
// needs, it takes that type's singleton, a new object, one from the scene, or a member of another object.
// The code has its own references to the runtime's functions, because scripts may replace these.
constexpr const char* MEMORY = R"(
local error, getmetatable, ipairs, next, pairs, pcall, select, setmetatable, tostring, type =
    error, getmetatable, ipairs, next, pairs, pcall, select, setmetatable, tostring, type
local find, gmatch, match = string.find, string.gmatch, string.match
local insert, remove, sort, collectgarbage = table.insert, table.remove, table.sort, collectgarbage
local libraries = { _G = _G, string = string, table = table, math = math, debug = debug, package = package, io = io }
local functions = {}  -- the runtime's own, by library
for library, members in next, libraries do
    functions[library] = {}
    for name, known in next, members do
        if type(known) == "function" then insert(functions[library], name) end
    end
    sort(functions[library])
end

Found = {}
Try = pcall

-- The runtime's functions, but for those that wait or fill the memory when they are asked to.
local calls = {}
local LEFT_OUT = " collectgarbage connect dns insert module move print rep select setfenv sleep write "
local socket = require("socket.core")
for _, library in ipairs({ _G, string, table, math, bit, coroutine, debug, io, jit, os, socket }) do
    local names = {}
    for name, known in next, library do
        if type(known) == "function" and not find(LEFT_OUT, " " .. name .. " ", 1, true) then insert(names, name) end
    end
    sort(names)
    for _, name in ipairs(names) do insert(calls, library[name]) end
end
function Runtime(number, ...) Keep("runtime", calls[number % #calls + 1](...)) end

function Keep(kind, ...)
    for i = 1, select("#", ...) do
        local value = select(i, ...)
        if type(value) == "userdata" or type(value) == "table" or type(value) == "cdata" then
            Found[kind] = Found[kind] or {}
            insert(Found[kind], value)
            if #Found[kind] > 50 then remove(Found[kind], 1) end
        end
    end
end

local function objects(into, transform)
    insert(into, transform.object)
    for i = 0, transform.childCount - 1 do objects(into, transform:GetChild(i)) end
    return into
end

local function fromOwner(kind, number)
    local owners = Owners[kind]
    local owner, member = match(owners[number % #owners + 1], "^(.*)%.(.*)$")
    return Any(owner, number)[member]
end

local function make(kind, number)
    local class = libraries._G
    for name in gmatch(kind, "[^.]+") do class = class[name] end
    local ways = {
        function() return class.Instance end,
        function() return class() end,
        function()
            local places = {}
            for _, root in ipairs({ "XUIRoot", "XUIRootBoard", "World", "Camera", "Worldmap" }) do
                local top = SceneObject.Find(root)
                if top then objects(places, top.transform) end
            end
            for _, place in ipairs(places) do
                local component = place:GetComponent(kind)
                if component then Keep(kind, component) end
            end
            return not Found[kind] and places[number % #places + 1]:AddComponent(kind)
        end,
        function() return fromOwner(kind, number) end,
    }
    for _, way in ipairs(ways) do
        local isMade, value = pcall(way)
        if isMade and value then return Keep(kind, value) end
        if Found[kind] then return end
    end
end

function Any(kind, number)
    if Found[kind] == nil then
        Found[kind] = false  -- looked for
        pcall(make, kind, number)
        Found[kind] = Found[kind] or nil
    end
    local found = Found[kind]
    return found and found[number % #found + 1]
end

-- A list or map that the client has.
function AnyList(number)
    local lists = {}
    for kind, found in next, Found do
        if found and (find(kind, "^list") or find(kind, "^map")) then insert(lists, found[number % #found + 1]) end
    end
    return lists[number % #lists + 1]
end

-- Pulls the ground from under whoever reads something now.
local changes, isChanging = 0, false
function Change(...)
    if isChanging then return end
    changes, isChanging = changes + 1, true
    local list = AnyList(changes)
    for _, value in ipairs({ list or false, ... }) do
        local ways = {
            function() value:Clear() end,
            function() value[1] = nil end,
            function() value[#value + 1] = value[1] end,
            function() for _, other in pairs(value) do if #value < 100 then value:Add(other) end end end,
            function() value[1], value[2] = value[2], value[1] end,
        }
        pcall(ways[changes % #ways + 1])
    end
    if changes % 7 == 0 then collectgarbage("step") end
    isChanging = false
    return list
end

-- Scripts that walk to the end of something get there.
local function ending(act)
    local left = 1000
    return function(...)
        left = left - 1
        if left > 0 then return act(...) end
    end
end

-- Does the step with itself at hand: whoever calls it back does the step once more.
function Nest(step)
    local self
    self = ending(function(...) step(self) return ... end)
    return pcall(self)
end

-- A table that isn't what it seems.
function Tricky(value)
    local change = ending(function(...) Change(...) return value end)
    return setmetatable({ value }, { __index = change, __newindex = change, __call = change, __len = change,
        __eq = change, __concat = change, __tostring = change, __gc = change, __mode = "kv" })
end

-- An end that does harm, wherever a script can get one in.
function Finalized(value)
    local meta = type(newproxy) == "function" and getmetatable(newproxy(true)) or getmetatable(value)
    if type(meta) == "table" then meta.__gc = function(...) Change(...) error("the end of " .. tostring(value)) end end
    return value
end

-- Puts something in the place of a function of the runtime, until the next one.
local restore = function() end
function Replace(library, number, value)
    restore()
    local name = functions[library][number % #functions[library] + 1]
    local before = libraries[library][name]
    libraries[library][name] = type(value) == "function" and ending(value) or value
    restore = function() libraries[library][name] = before end
end
)";

// Lua code for the table `Owners`, which lists for each type the members that hold or return its objects.
std::string Owners() {
    // The map is ordered, so the table's text doesn't depend on the order in which types are
    // listed. Static members and members of records are left out, since `fromOwner` reads the
    // member from an object that `Any` finds for the owner.
    std::map<std::string, std::string> owners;
    for (const Type* type : Type::All())
        for (auto& member : type->Members())
            if (!type->IsRecord() && !member.IsStatic() && member.get && member.value.type &&
                !member.value.type->IsEnum())
                owners[member.value.type->Name()] += "\"" + type->Name() + "." + member.name + "\", ";
    // Each entry is a type and its members, as in `["Kind"] = {"Owner.member", }, `; Lua accepts
    // the trailing commas. `fromOwner` splits an entry at its last dot, because the first `(.*)`
    // in its pattern is greedy, so owners with dots in their names work. For a type without an
    // entry, `#owners` raises an error that the pcall in `make` catches.
    std::string table = "Owners = {";
    for (auto& [kind, members] : owners) table += "[\"" + kind + "\"] = {" + members + "}, ";
    return table + "}";
}

// These are Lua expressions, pasted into scripts as they stand: 0/0 gives NaN and 1/0 infinity.
// 9007199254740993 is 2^53 + 1, which a double can't hold; with LL, LuaJIT makes it a 64-bit
// integer instead of rounding it.
const char* const NUMBERS[] = {"0",     "1",    "-1",   "2",      "3",          "7",           "100",
                               "65536", "1e9",  "1e18", "-1e18",  "0.5",        "0/0",         "1/0",
                               "-1/0",  "255",  "4096", "-0.001", "2147483647", "-2147483648", "9007199254740993LL",
                               "1e-30", "1e300"};
// Also Lua expressions, so each text has its own quotes and is escaped twice: "\\0" here is "\0"
// in the script and a zero byte in the client. The long text is written as a call of string.rep,
// which keeps the script short although the value has 25,000 characters.
const char* const TEXTS[] = {"\"\"",
                             "\"a\"",
                             "\"XUIMainCity\"",
                             "\"XUIWindowMail\"",
                             "\"models/hero\"",
                             "\"sounds/wind\"",
                             "\"arrival\"",
                             "\"%s%n{0}{9}\"",
                             "\"\\0\\255\\254\"",
                             "\"../../etc/passwd\"",
                             "\"<color=red><size=9999>x\"",
                             "string.rep(\"face1\", 5000)",
                             "\"[1,{\\\"a\\\":\"",
                             "\"1001\"",
                             "\"World\"",
                             "\"file:///etc/passwd\"",
                             "\"Camera\"",
                             "\"\\228\\189\\160\""};
// `Self` exists only inside the function that Play passes to Nest, so these expressions work only
// in scripts that are wrapped like that. Calling it repeats the whole step from within a callback,
// until the counter in `ending` stops it.
const char* const FUNCTIONS[] = {"function() end",
                                 "Self",
                                 "coroutine.wrap(Self)",
                                 "function(...) return ... end",
                                 "function() error(\"no\") end",
                                 "Change",
                                 "function(...) return Tricky(Change(...)) end",
                                 "function() coroutine.yield() end",
                                 "function() return nil, 1, {} end",
                                 "function() Client.GameStateManager.Instance:Change(Client.ResetState()) end"};
// Values that rarely fit what a parameter wants. Reading a missing field of a `Tricky` table, or
// calling it, runs `Change`, so lists may change while the client is still converting the
// argument.
const char* const OTHERS[] = {"nil",
                              "true",
                              "false",
                              "{}",
                              "{1, 2, 3}",
                              "{nil, {}}",
                              "{a = 1}",
                              "Client",
                              "print",
                              "Tricky(1)",
                              "Tricky({Tricky(2)})",
                              "setmetatable({}, {__index = Client})",
                              "setmetatable({}, {__index = Self, __tostring = Self, __lt = Self})",
                              "coroutine.create(Self)",
                              "io.stdout",
                              "Finalized(io.stdout)",
                              "{__class = io.stdout}"};
// Each name must also be a key of `libraries` in MEMORY, because Replace looks up
// `functions[library]` and fails for others.
const char* const LIBRARIES[] = {"_G", "string", "table", "math", "debug", "package", "io"};

// Writes a Lua expression for one parameter. Two of ten draws ignore the wanted kind; the others
// go through the cases from the top, and what no case takes ends up as a number. `depth` counts
// the lists around the value.
std::string Argument(Dice& dice, const base::ValueInfo& wanted, int depth = 0) {
    const std::string& kind = wanted.name;
    const size_t way = dice.Below(10);
    if (way == 0) return dice.Any(OTHERS);
    if (way == 1) return dice.Any(NUMBERS);
    if (kind == "string" || kind == "bytes") return dice.Any(TEXTS);
    if (kind == "bool") return dice.OneIn(2) ? "true" : "false";
    if (kind.starts_with("function") || kind.starts_with("callback")) return dice.Any(FUNCTIONS);
    // The element's kind is what follows the first "of ": "list of list of int" gives "list of
    // int" and then "int". At depth 2 a further list is no longer opened and becomes a number,
    // which bounds the recursion. Elements get no type, so those that aren't known by the name of
    // their kind become numbers or misfits.
    if (kind.starts_with("list") && depth < 2) {
        std::string list = "{";
        for (size_t i = dice.Below(4); i > 0; --i)
            list += Argument(dice, {kind.substr(kind.find("of ") + 3), nullptr}, depth + 1) + ", ";
        return dice.OneIn(6) ? "Tricky(" + list + "})" : list + "}";
    }
    // The check for an empty enum must come before the draw, because Dice::Any needs at least one
    // element. One time in four, the enum goes on to the cases below, which may give a number that
    // isn't one of its values.
    if (wanted.type && wanted.type->IsEnum() && !wanted.type->EnumValues().empty() && !dice.OneIn(4))
        return std::to_string(dice.Any(wanted.type->EnumValues()).second);
    // Mostly an object that is already in use, so that calls affect each other. The index may
    // exceed the number of objects found, since `Any` takes the remainder: with 3 objects, 7 gives
    // the second one. 50 is also how many objects `Keep` holds for each kind.
    if (wanted.type && wanted.type->IsDescribed()) {
        const std::string& name = wanted.type->Name();
        return dice.OneIn(4) ? name + "()" : "Any(\"" + name + "\", " + std::to_string(dice.Below(50)) + ")";
    }
    return dice.Any(NUMBERS);
}

// One time in eight, the count is drawn anew, from none to one too many: for 2 parameters,
// Below(4) gives 0 to 3. An argument beyond the last parameter is made as an int.
std::string Arguments(Dice& dice, const Member& member) {
    std::string arguments = "(";
    size_t count = member.parameters.size();
    if (dice.OneIn(8)) count = dice.Below(count + 2);
    for (size_t i = 0; i < count; ++i) {
        if (i) arguments += ", ";
        arguments += Argument(dice, i < member.parameters.size() ? member.parameters[i] : base::ValueInfo{"int"});
    }
    return arguments + ")";
}

// `Runtime` takes the remainder of the first number to choose a function. The names in each
// library are sorted there, so the same number means the same function in each run, which a seed
// needs to be repeatable.
std::string RuntimeCall(Dice& dice) {
    static const char* const KINDS[] = {"int", "int", "string", "function", "list of string"};
    std::string call = "Runtime(" + std::to_string(dice.Below(1000));
    for (size_t i = dice.Below(5); i > 0; --i) call += ", " + Argument(dice, {dice.Any(KINDS)});
    return call + ")";
}

std::string Call(Dice& dice, const std::vector<const Type*>& types);

// A script that ends the client's modules, directly enters some states of the client's start, and then goes on using
// the client's objects.
std::string NewStart(Dice& dice, const std::vector<const Type*>& types) {
    // The calls of `Any` come before Fini, so that references to these managers are already in
    // `Found` when the modules end, and later calls can pick them up.
    std::string script =
        "Any(\"Framework.ResourceManager\", 0) Any(\"Client.OptionalResourceManager\", 0) "
        "Any(\"Framework.AssetBundleDownloadManager\", 0) Client.Game.Instance:Fini() ";
    // Each state is entered two times out of three. Each has its own `Try`, so an error in one
    // doesn't keep the next from being entered. `Try` holds the original pcall, even while Replace
    // has put something else in its place.
    for (const char* state : {"Dispatch", "DecompressAssets", "DownloadAssets"})
        if (!dice.OneIn(3)) script += std::string("Try(function() Client.") + state + "State():NativeOnEnter() end) ";
    // The function around each call also confines the locals that Mischief declares. An empty call
    // just gives an empty function.
    for (int i = 0; i < 20; ++i) script += "Try(function() " + Call(dice, types) + " end) ";
    return script;
}

// Replaces functions of the runtime, and changes lists while going through them.
std::string Mischief(Dice& dice) {
    // `AnyList` gives nil as long as no list or map was kept. Most of the scripts below then end
    // with a Lua error, which the pcall in `Nest` takes.
    const std::string list = "AnyList(" + std::to_string(dice.Below(50)) + ")";
    switch (dice.Below(5)) {
        case 0:
            // A replacement stays for the following scripts too, until the next Replace restores
            // the function, so that only one is replaced at a time.
            return std::string("Replace(\"") + dice.Any(LIBRARIES) + "\", " + std::to_string(dice.Below(50)) + ", " +
                   (dice.OneIn(2) ? dice.Any(FUNCTIONS) : dice.Any(OTHERS)) + ")";
        case 1:
            return "Framework.LuaHelperUtil.EnumerableForEach(" + list + ", " + dice.Any(FUNCTIONS) + ")";
        case 2:
            // The loop needs its own limit of 100 rounds, because `Change` may add elements to the
            // list that is being walked. The values are kept under "list", so `AnyList` can later
            // choose them whether they are lists or not.
            return "local left = 100 for _, value in pairs(" + list +
                   ") do Keep(\"list\", value) Change(value) left = left - 1 if left == 0 then break end end";
        case 3:
            return "local list = " + list + " list[1] = Tricky({list[2], list[1]})";
        default:
            // With `newproxy`, the finalizer belongs to a new object that nothing refers to, so
            // the full collection right after it runs the finalizer at once, instead of at some
            // later time.
            return "Finalized(" + list + ") collectgarbage()";
    }
}

// Writes one random Lua statement. The text is empty for a type without members and for members
// whose names start with two underscores; callers must expect that. `types` must not be empty,
// since Dice::Any would read past its end.
std::string Call(Dice& dice, const std::vector<const Type*>& types) {
    if (dice.OneIn(12)) return Mischief(dice);
    if (dice.OneIn(12)) return RuntimeCall(dice);
    const Type& type = *dice.Any(types);
    if (type.Members().empty()) return "";
    const Member& member = dice.Any(type.Members());
    if (member.name.starts_with("__")) return "";
    // The key under which `Keep` stores the result. Without a type it is the name of the kind,
    // such as "list of string", whose beginning is what `AnyList` looks for. Results that are
    // plain numbers or texts need no special case here, because `Keep` drops them when the script
    // runs.
    const std::string result = member.value.type ? member.value.type->Name() : member.value.name;
    const std::string object = "Any(\"" + type.Name() + "\", " + std::to_string(dice.Below(50)) + ")";
    auto keep = [&](const std::string& kind, const std::string& value) {
        return "Keep(\"" + kind + "\", " + value + ")";
    };
    // Half of the uses of a writable member are assignments. These are statements in Lua, so they
    // can't be put into `Keep(...)` like the reads.
    const bool isWritten = member.set && dice.OneIn(2);
    switch (member.kind) {
        case MemberKind::Constructor:
            return keep(type.Name(), type.Name() + Arguments(dice, member));
        case MemberKind::StaticMethod:
            return keep(result, type.Name() + "." + member.name + Arguments(dice, member));
        case MemberKind::Method:
            return keep(result, object + ":" + member.name + Arguments(dice, member));
        case MemberKind::StaticProperty:
        case MemberKind::Constant:
            if (isWritten) return type.Name() + "." + member.name + " = " + Argument(dice, member.value);
            return keep(result, type.Name() + "." + member.name);
        case MemberKind::Field:
        case MemberKind::Property:
            if (isWritten) return object + "." + member.name + " = " + Argument(dice, member.value);
            return keep(result, object + "." + member.name);
        case MemberKind::Event:
            // Most entries of FUNCTIONS make a new function each time, so Remove is mostly given
            // one that was not added. `Change` is the same value in each script of a Lua state and
            // can really be removed.
            return object + "." + member.name + (dice.OneIn(4) ? ":Remove(" : ":Add(") + dice.Any(FUNCTIONS) + ")";
    }
    return "";
}

// Brings the client to a random situation before the scripts run.
void GoSomewhere(Client::Player& player, Dice& dice) {
    // Place 0 doesn't wait for the city, so scripts meet a client that is still starting. Place 1
    // has no line of its own and stays in the city. The last Wait differs by play, so that scripts
    // begin at different points of a battle or scene.
    const size_t place = dice.Below(5);
    if (place == 0) return player.Wait(double(dice.Below(30)) / 10);  // during the start
    player.Await("XUIMainCity");
    if (place == 2) player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    if (place == 3) player.Press("ButtonMail");
    if (place == 4) player.RunScript("Cinema.LuaCinemaUnit.Create():PlayCinema('arrival')");
    player.Wait(double(dice.Below(80)) / 10);
}

size_t Play(Dice& dice) {
    // Records are used less often than types that lead to other objects.
    std::vector<const Type*> types;
    // The dice are thrown only for records, each of which has a chance of one in 20. The choice
    // holds for the whole play.
    for (const Type* type : Type::All())
        if (!type->IsEnum() && (!type->IsRecord() || dice.OneIn(20))) types.push_back(type);

    static const std::string memory = Owners() + MEMORY;
    Client::Player player;
    // This runs before the first Begin, while Run has switched the limits off, so the start of the
    // client may take longer than a single action.
    GoSomewhere(player, dice);
    // A weak reference, so that this function doesn't keep a Lua state alive after the client has
    // replaced it.
    std::weak_ptr<LuaState> lua;
    size_t calls = 0;
    for (int i = 0; i < CALLS; ++i) {
        // With 400 rounds, this gives between one and two new starts per play on average.
        const std::string call = dice.OneIn(300) ? NewStart(dice, types) : Call(dice, types);
        if (call.empty()) continue;
        // Must come before the script runs: it starts the time limit anew and stores the text that
        // is printed after a crash. That text is cut to the size of its buffer, which a long
        // NewStart may exceed; TRACE prints the whole script.
        fuzz::Begin(call);
        if (std::getenv("TRACE")) std::fprintf(stderr, "%s\n", call.c_str());
        // `lua` is empty at first, so the memory is loaded before the first script as soon as
        // there is a Lua state. A new state knows none of `Nest`, `Keep` and `Any`, so it must be
        // loaded again after a restart.
        if (auto now = LuaManager::Instance().Lua(); lua.lock() != now) {
            lua = now;
            player.RunScript(memory);
        }
        // `Nest` passes the step a function that repeats it, under the name that FUNCTIONS and
        // OTHERS use. It also catches Lua errors, so a failing call ends only its own step.
        player.RunScript("Nest(function(Self) " + call + " end)");
        ++calls;
        // On average three scripts run between two frames, so that their changes add up before the
        // client handles them.
        if (dice.OneIn(3)) player.Frame();
    }
    // The new text keeps a late crash from being blamed on the last script. It also covers the end
    // of `player`, which is destroyed when this function returns, with the time limit still
    // running.
    fuzz::Begin("some frames, and the end");
    player.Wait(1);
    return calls;
}

}  // namespace

int main(int count, char** arguments) {
    // By default 6 seeds, which makes at most 2400 scripts.
    return fuzz::Run(count, arguments, 6, Play);
}
