/*
 * Runs short Lua chunks against a handful of C++ types that are described to the binding, and
 * compares results, errors and the C++ objects with what is expected. The DESCRIBE blocks tell the
 * binding which members scripts may reach; the fixture then owns one `Hound`, publishes it through
 * `theCreature`, and stores it in the script global `c`. Chunks go through `Run`, or through
 * `Error` when they should fail, so values make the whole trip from C++ to Lua and back. `kept`,
 * `toolbox`, `controller` and `theCreature` are shared by all tests, so what a test stores there
 * must not outlive the things it refers to. The `LuaReferences` tests make their own states,
 * because they close them or measure their memory.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <lua.hpp>

#include "base/log.h"
#include "base/maths.h"
#include "engine/animation/animator_controller.h"
#include "engine/files.h"
#include "engine/test_host.h"
#include "lua/binding/lua_state.h"

// Opens the socket library. It is declared by hand with C linkage so that
// `EndlessRecursionIsAnError` can pass it to `LuaState::Open`.
extern "C" int luaopen_socket_core(lua_State* L);

using namespace base;

namespace {

// A value type: scripts get copies of it. Its `==` and `+` work in scripts too, although its
// DESCRIBE block doesn't list them.
struct Cell {
    int x = 0, y = 0;
    bool operator==(const Cell&) const = default;
    friend Cell operator+(const Cell& a, const Cell& b) { return {a.x + b.x, a.y + b.y}; }
};

struct Part {  // can't be copied; exists only as a member of other objects
    Part() = default;
    Part(const Part&) = delete;
    int size = 1;
};

// Contains itself, so a Lua table that holds itself describes a tree without an end.
// `ErrorsOutsideOfScriptsHaveTheirText` uses this to check that such a conversion fails with an
// error.
struct Tree {
    std::vector<Tree> branches;
};

// The gap before 7 makes the numeric value of `Wild` differ from its position, so a mix-up of the
// two would show.
enum class Mood { Calm, Wild = 7 };

// Has a member for each kind of conversion under test. The initial values matter: `legs` is 4 and
// `place.z` is 0.1f, and tests calculate with both.
struct Creature : Living {
    static inline int made = 0;
    int legs = 4;
    // Null and empty are different texts: null reaches scripts as nil, and an empty text as ''.
    Text title = nullptr;
    int64_t id = 0;
    std::vector<int> marks;
    std::vector<Cell> path;
    OrderedMap<int64_t, std::vector<int>> groups;
    OrderedMap<std::string, int> counts;
    std::vector<uint8_t> bytes;
    // Turns to nil for scripts once the creature it points to is destroyed.
    Ref<Creature> friendOf;
    Part part;
    Vector3 place{1, 2, 0.1f};
    float weight = 20;
    std::vector<Vector3> places;
    // A getter that runs a script through `kept`, and throws if nothing is kept. It lets a test
    // check that a property read in a hot loop may call back into Lua or fail.
    Vector3 Faulty() const { return kept ? Vector3(float(kept(1)), 0, 0) : throw std::runtime_error("lost"); }
    Event<int> onStep;
    // Static, so it outlives the fixture and every Lua state. Whoever fills it must empty it while
    // the function's state and captured variables still exist.
    static inline Callback<int(int)> kept;
    Callback<bool(int)> filter;

    // Returns a const reference, which makes the list read-only for scripts: even `Add` on it is
    // refused.
    const std::vector<int>& Marks() const { return marks; }
    // Adding `legs` shows that the call reached the right object, not only that the arguments
    // arrived.
    int Add(int a, int b) const { return a + b + legs; }
    void Step() { onStep(legs); }
    void SetSecret(const std::string& text) { secret = text; }
    std::string secret;
};

// The overloads differ only in the type of their argument, so the binding must choose one by the
// Lua value. A null `other` is valid and gives "nobody".
struct Hound : Creature {
    std::string Call(int times) { return "times " + std::to_string(times); }
    std::string Call(const std::string& name) { return "name " + name; }
    std::string Call(const Cell& cell) { return "cell " + std::to_string(cell.x); }
    std::string Call(Hound* other) { return other ? "hound" : "nobody"; }
};

// Is owned by shared pointers, and `alive` counts the existing instances, so a test can tell
// exactly when the last owner has let go.
struct Tool : std::enable_shared_from_this<Tool> {
    explicit Tool(int size) : size(size) { ++alive; }
    ~Tool() { --alive; }
    int size;
    static inline int alive = 0;
};

// What `Test.Creature.Instance` returns. It is a plain pointer without ownership, and each test
// that uses it must set it first. Although declared as `Creature*`, it appears in scripts as a
// `Test.Hound` when it points to one.
Creature* theCreature = nullptr;
Callback<int(int)>& kept = Creature::kept;
std::shared_ptr<Tool> toolbox;
Ref<engine::AnimatorController> controller;

// Both constructors are needed: `Test.Cell(1, 2)` uses the second, while a table such as {x = 3}
// names only some fields and leaves the others at 0.
DESCRIBE(Cell, "Test.Cell") {
    type.constructor<>().constructor<int, int>();
    type.field("x", &Cell::x).field("y", &Cell::y);
    type.constant("LIMIT", 99);
}
DESCRIBE(Tree, "Test.Tree") {
    MEMBERS(branches);
}
DESCRIBE(Part, "Test.Part") {
    type.field("size", &Part::size);
}
DESCRIBE(Mood, "Test.Creature.Mood") {
    type.value("Calm", Mood::Calm).value("Wild", Mood::Wild);
}
// Names each member as scripts see it. Methods with the same name, such as `Length`, become
// overloads, and a lambda that takes `Creature&` first acts as a method.
DESCRIBE(Creature, "Test.Creature") {
    type.field("legs", &Creature::legs).field("title", &Creature::title).field("id", &Creature::id);
    type.field("marks", &Creature::marks).field("path", &Creature::path).field("groups", &Creature::groups);
    type.field("counts", &Creature::counts).field("bytes", &Creature::bytes).field("friendOf", &Creature::friendOf);
    type.field("place", &Creature::place).field("places", &Creature::places).property("faulty", &Creature::Faulty);
    // `Weigh` returns the same number as the field `weight`, but by way of a method call, so that
    // both ways out of C++ can be tested with the same bits.
    type.field("weight", &Creature::weight).method("Weigh", [](Creature& self) { return self.weight; });
    type.method("Length", [](Creature&, const Vector3& vector) { return length(vector); });
    type.method("Length", [](Creature&, const std::string& text) { return float(text.size()); });
    type.field("part", &Creature::part).field("onStep", &Creature::onStep).field("filter", &Creature::filter);
    type.property("readOnlyMarks", &Creature::Marks);
    // The null getter makes the property write-only; reading it is an error that says so.
    type.property("secret", nullptr, &Creature::SetSecret);
    // The 10 is the default of the last argument: with 3 legs, `c:Add(1)` gives 1 + 10 + 3 = 14.
    type.method("Add", &Creature::Add, 10);
    type.method("Step", &Creature::Step);
    // Tests the filter before calling it, so that a creature without one answers false.
    type.method("Ask", [](Creature& self, int value) { return self.filter && self.filter(value); });
    // The reference parameter is both input and additional result. `c:Find(7)` starts from a new
    // cell and returns true and Test.Cell(7, 0); `c:Find(-1, Test.Cell(0, 5))` returns false and
    // Test.Cell(-1, 5), with the `y` that was passed in.
    type.method("Find", [](Creature&, int key, Cell& found) {
        found.x = key;
        return key > 0;
    });
    // A tuple becomes several Lua results, not one list.
    type.method("Both", [](Creature& self) { return std::tuple(self.legs, std::string("legs")); });
    type.method("Fail", [](Creature&) { throw std::runtime_error("out of order"); });
    // Scripts may pass the enumerator's number or its name as a text.
    type.method("MoodName", [](Creature&, Mood mood) { return mood == Mood::Wild ? "wild" : "calm"; });
    type.staticProperty("Instance", [] { return theCreature; });
    type.staticField("made", &Creature::made).staticField("Controller", &controller);
    type.function("Sum", [](const std::vector<int>& values) {
        int sum = 0;
        for (int value : values) sum += value;
        return sum;
    });
    type.function("Keep", [](Callback<int(int)> function) { kept = function; });
    // Compares a callback made from the argument now with one made earlier. They must be equal if
    // both wrap the same Lua function.
    type.function("IsKept", [](Callback<int(int)> function) { return kept == function; });
    type.function("CallKept", [](int value) { return kept(value); });
    type.function("ClassName", [](const Type* type) { return type->Name(); });
    type.function("First", [](Slot list) { return list.values->Element(list.at, 0), Pushed(); });
    // Walks the container from C++ and hands each element to a script, which may change that same
    // container during the walk. `NothingThatScriptsDoToTheirWorldReachesTheClients` relies on
    // this.
    type.function("ForEach", [](Slot list, Callback<void(Slot)> visit) {
        list.values->ForEach(list.at, [&](int, int value) { visit({list.values, value}); });
    });
}
// Members of `Creature` are inherited through `base`, but errors name the object's own class, as
// in `Test.Hound.legs`. The order of the overloads is the order in which the error for unsuitable
// arguments lists them.
DESCRIBE(Hound, "Test.Hound") {
    type.base<Creature>();
    type.method("Call", [](Hound& self, int times) { return self.Call(times); });
    type.method("Call", [](Hound& self, const std::string& name) { return self.Call(name); });
    type.method("Call", [](Hound& self, const Cell& cell) { return self.Call(cell); });
    type.method("Call", [](Hound& self, Hound* other) { return self.Call(other); });
}
DESCRIBE(Tool, "Test.Tool") {
    type.constructor<int>();
    type.field("size", &Tool::size);
    type.staticField("Box", &toolbox);
}

class Binding : public testing::Test {
protected:
    // `theCreature` must be set before the chunk runs, because `Instance` reads it then. The
    // global `c` stays in the state, so all later chunks of the test can use it.
    Binding() {
        theCreature = &hound;
        Run("c = Test.Creature.Instance");
    }
    // Both globals may hold things that came from this fixture's state. They are emptied here
    // because the destructor's body runs before the members, and with them the state, are
    // destroyed.
    ~Binding() override {
        kept = nullptr;
        toolbox = nullptr;
    }
    // Runs the chunk and returns its results as a text.
    std::string Run(const std::string& chunk) {
        // The helper fills the first line of the source, so the chunk starts on the second, and
        // errors in one-line chunks begin with "test:2:". Counting with select('#', ...) keeps nil
        // results, also at the end, and all results are joined by spaces: `return 7, nil, 4` gives
        // "7 nil 4".
        return state
            .LoadBufferFenv(
                "local function text(...) local t = {} for i = 1, select('#', ...) do t[i] = "
                "tostring((select(i, ...))) end return table.concat(t, ' ') end\n"
                "return {result = text((function() " +
                    chunk + "\nend)())}",
                "test")
            .Get<std::string>("result");
    }
    // Returns only the first line of the error, without the traceback below it. If the chunk
    // succeeds, the text starts with "no error but", so a comparison with an expected error fails
    // and shows the results.
    std::string Error(const std::string& chunk) {
        try {
            return "no error but " + Run(chunk);
        } catch (const LuaException& error) {
            return std::string(error.what()).substr(0, std::string(error.what()).find('\n'));
        }
    }

    // The order of these members matters: the state comes last, so it is destroyed first, while
    // the creature and the script sources still exist.
    Hound hound;
    std::map<std::string, std::string> scripts;
    // Gives `require` its sources. The view points into `scripts`, so an entry must not be changed
    // while it is being loaded; nullopt means that there is no such module.
    LuaState state{[this](const std::string& path) -> std::optional<std::string_view> {
        auto found = scripts.find(path);
        if (found == scripts.end()) return std::nullopt;
        return found->second;
    }};
};

// The cases share one creature and run in order: the first sets `legs` to 3, which is why
// `Test.Creature.Add(c, 1, 1)` gives 5 further down.
TEST_F(Binding, MembersOfEveryKind) {
    struct Case {
        const char *chunk, *result;
    };
    for (auto [chunk, result] : std::initializer_list<Case>{
             {"c.legs = 3; return c.legs, c:Add(1, 2), c:Add(1)", "3 6 14"},
             {"return c.title, c.friendOf", "nil nil"},
             {"c.title = ''; return c.title == '', c.title == nil", "true false"},
             {"c.title = nil; return c.title", "nil"},
             {"return c:Both()", "3 legs"},
             {"return c:Find(7)", "true Test.Cell(7, 0)"},
             {"return c:Find(-1, Test.Cell(0, 5))", "false Test.Cell(-1, 5)"},
             {"return c:Call(2), c:Call('Rex'), c:Call(Test.Cell(4, 0)), c:Call(c), c:Call(nil)",
              "times 2 name Rex cell 4 hound nobody"},
             {"return Test.Creature.Mood.Wild, c:MoodName(Test.Creature.Mood.Wild), c:MoodName('Calm')", "7 wild calm"},
             {"Test.Creature.made = 5; return Test.Hound.made", "5"},
             {"return Test.Cell.LIMIT, Test.Creature.Add(c, 1, 1)", "99 5"},
             {"c.secret = 'x'; return c.part.size", "1"},
             {"c.part.size = 8; return c.part.size, c.part == c.part", "8 true"},
             {"return c == Test.Hound.Instance, tostring(c)", "true Test.Hound"},
         })
        EXPECT_EQ(Run(chunk), result) << chunk;
    // Looks at the C++ side as well: `secret` can't be read by scripts, and `part` must have been
    // changed in place, since it can't be copied.
    EXPECT_EQ(hound.secret, "x");
    EXPECT_EQ(hound.part.size, 8);
}

TEST_F(Binding, ValuesAreCopiedAndHaveOperators) {
    // `a + a` is (2, 4), and setting `b.x` to 9 leaves `a` as it was.
    EXPECT_EQ(Run("local a = Test.Cell(1, 2) local b = a + a; b.x = 9; return a, b, a == Test.Cell(1, 2), a == b"),
              "Test.Cell(1, 2) Test.Cell(9, 4) true false");
    // A list takes finished cells, tables with names and tables with positions. `c.path[1]` hands
    // out a copy, so setting its `x` to 100 doesn't change the list.
    EXPECT_EQ(Run("c.path = {Test.Cell(1, 1), {x = 3}, {5, 6}}; c.path[1].x = 100; return c.path[1], c.path[3]"),
              "Test.Cell(1, 1) Test.Cell(5, 6)");
}

TEST_F(Binding, VectorsAreTheRuntimesOwnData) {
    struct Case {
        const char *chunk, *result;
    };
    // Components are floats: 0.1 is rounded when it is stored, so it no longer equals Lua's double
    // 0.1. The two long loops add 1 to 500, which is 125250, and 500 times 4, which is 2000. The
    // function given to `Keep` stays in `kept` after the last case.
    for (auto [chunk, result] : std::initializer_list<Case>{
             {"return Vector3(), Vector3(1, 2), Vector3(1, 2, 3), Vector3(0.1, 0, 0).x == 0.1",
              "Vector3(0, 0, 0) Vector3(1, 2, 0) Vector3(1, 2, 3) false"},
             {"local v = Vector3(1, 2, 3) return v + v, v - v, -v, v * 2, 2 * v, v / 2, v * v",
              "Vector3(2, 4, 6) Vector3(0, 0, 0) Vector3(-1, -2, -3) Vector3(2, 4, 6) Vector3(2, 4, 6) "
              "Vector3(0.5, 1, 1.5) Vector3(1, 4, 9)"},
             {"local v = Vector3(1, 2, 3) return v == Vector3(1, 2, 3), v == nil, nil ~= v, v == 1, v == Vector2(1, 2)",
              "true false true false false"},
             {"return Quaternion(0, 0, 0, 1) * Vector3(1, 2, 3), Quaternion(), Color(1, 0, 0)",
              "Vector3(1, 2, 3) Quaternion(0, 0, 0, 1) Color(1, 0, 0, 1)"},
             {"c.place.x = 9 return c.place.x, c.place.y", "1 2"},  // changes only a copy
             {"c.place = Vector3(3, 4, 0) return c.place, c:Length(c.place), c:Length('abc')", "Vector3(3, 4, 0) 5 3"},
             {"c.place = {x = 7} return c.place", "Vector3(7, 0, 0)"},
             {"c.places = {Vector3(1, 0, 0)} c.places:Add(Vector3(2, 0, 0)) return #c.places, c.places[2].x", "2 2"},
             // Loops that are long enough to be JIT-compiled. Compiled code reads members directly, unless their getter
             // calls a script, as that of `faulty` does here.
             {"local s = 0 for i = 1, 500 do c.place = Vector3(i, 0, 0) s = s + c.place.x end return s", "125250"},
             {"Test.Creature.Keep(function() return 4 end) local s = 0 "
              "for i = 1, 500 do s = s + c.faulty.x end return s",
              "2000"},
         })
        EXPECT_EQ(Run(chunk), result) << chunk;
    // From here on the getter `Faulty` throws "lost".
    kept = nullptr;
    // The getter is first read in round 400, so the error strikes a loop that has been running for
    // long and must still name its line and the member.
    EXPECT_EQ(Error("for i = 1, 500 do local x = i < 400 or c.faulty end"), "test:2: Test.Hound.faulty: lost");
    // The first 399 rounds assign vectors, and round 400 assigns the number 5.
    EXPECT_EQ(Error("for i = 1, 500 do c.place = i < 400 and Vector3(i, 0, 0) or 5 end"),
              "test:2: Test.Hound.place: argument 1: expected Vector3, got an integer");
    // A refused assignment leaves the last good value, that of round 399.
    EXPECT_EQ(hound.place, base::Vector3(399, 0, 0));
    EXPECT_EQ(Error("return Vector3(1, 2, 3).w"), "test:2: Vector3.w: there is no such member");
    EXPECT_EQ(Error("local v = Vector3('a', 2, 3)"), "test:2: Vector3.new: argument 1: expected a number, got a text");
    // Each operation must fail as a Lua error that pcall can catch. Only "false" is compared,
    // because the messages differ.
    for (const char* attempt : {"Vector3(1, 2, 3) + 1", "Vector3(1, 2, 3)[5]", "#Vector3(1, 2, 3)",
                                "Vector3(1, 2, 3)()", "Vector3(1, 2, 3) < 5", "1 - Vector3(1, 2, 3)"})
        EXPECT_EQ(Run("return pcall(function() return " + std::string(attempt) + " end)").substr(0, 5), "false")
            << attempt;
}

// Lists everything that a script can reach, except for the client's classes.
TEST_F(Binding, ScriptsStayInsideTheClient) {
    std::string classes;
    // Collects the first part of each class name, such as "Test" for "Test.Cell", as the keys of a
    // Lua table. The walk below skips these globals, along with the fixture's own `c`.
    for (const Type* type : Type::All()) classes += "['" + type->Name().substr(0, type->Name().find('.')) + "'] = 1, ";
    // Walks all tables that can be reached from _G, depth first. `seen` ends the cycles, since _G
    // contains itself and package.loaded leads back to the libraries. Names are sorted because
    // `next` has no fixed order. A value whose metatable is visible adds a line of its own, which
    // the expected text doesn't have.
    const std::string reachable = Run("local lines, seen, classes = {}, {}, {" + classes + R"(c = 1}
        local function list(path, library)
            seen[library] = true
            local names = {}
            for name in next, library do
                if not (library == _G and classes[name]) then names[#names + 1] = name end
            end
            table.sort(names)
            lines[#lines + 1] = path .. ": " .. table.concat(names, " ")
            for _, name in ipairs(names) do
                local value = library[name]
                if type(getmetatable(value)) == "table" then lines[#lines + 1] = name .. " shows its metatable" end
                if type(value) == "table" and not seen[value] then list(name, value) end
            end
        end
        list("_G", _G)
        return "\n" .. table.concat(lines, "\n"))");
    // A function that is added to or taken from a library must be changed here too. `string` and
    // `table` stand after `loaded` because the walk gets to them there first: `package` sorts
    // before both.
    EXPECT_EQ(reachable, R"(
_G: _G _VERSION assert bit collectgarbage coroutine debug dofile error gcinfo getfenv getmetatable io ipairs jit load )"
                         R"(loadfile loadstring math module next os package pairs pcall print rawequal rawget rawset )"
                         R"(require select setfenv setmetatable string table tonumber tostring type unpack xpcall
bit: arshift band bnot bor bswap bxor lshift rol ror rshift tobit tohex
coroutine: create isyieldable resume running status wrap yield
debug: getinfo traceback
io: close lines open stderr stdout type write
jit: arch flush off on os status version version_num
math: abs acos asin atan atan2 ceil cos cosh deg exp floor fmod frexp huge ldexp log log10 max min modf pi pow rad )"
                         R"(random randomseed sin sinh sqrt tan tanh
os: clock date difftime remove rename time
package: config cpath loaded loaders path preload seeall
loaded: _G bit coroutine debug io jit math os package string table
string: byte char find format gmatch gsub len lower match rep reverse sub upper
table: concat foreach foreachi getn insert maxn move remove sort
loaders: 1 2
preload: )");
    // Asks for the metatables of nine kinds of values. Each answer must be a boolean or a text in
    // place of the table itself; these words are removed, so only the count and an empty text
    // remain, which gives "9 " with a space at the end. A "table" or "nil" would be left over.
    EXPECT_EQ(Run("local hidden = {} for i, value in ipairs {'', io.stdout, c, c.marks, Test.Cell, Test.Cell(1, 2), "
                  "Vector2, Vector2(1, 2), 1LL} do hidden[i] = type(getmetatable(value)) end "
                  "return #hidden, (table.concat(hidden, ' '):gsub('boolean', ''):gsub('string', ''):gsub(' ', ''))"),
              "9 ");
}

TEST_F(Binding, ScriptsUseTheirOwnFilesOnly) {
    // Provides the host whose writable folder is the one that scripts' file functions work in.
    engine::TestEngine engine;
    engine::Files::Write(engine.GetHost().WritableFolder() + "/own.lua", "return 5");
    // A link inside the writable folder that leads out of it: the path `way/hostname` looks
    // harmless as text, so it has to be refused by where it leads.
    std::filesystem::create_symlink("/etc", engine.GetHost().WritableFolder() + "/way");
    // Relative names are looked up in the writable folder, by `io.open` and `dofile` alike.
    EXPECT_EQ(Run("local f = io.open('own.lua') local text = f:read('*a') f:close() return text, dofile('own.lua')"),
              "return 5 5");
    EXPECT_EQ(Run("for line in io.lines('own.lua') do return line end"), "return 5");
    engine::Files::Write(engine.GetHost().WritableFolder() + "/with.lua", "return a");
    // The third argument becomes the environment of the loaded chunk, so `a` is 7 there without
    // being a global.
    EXPECT_EQ(Run("return loadfile('with.lua', 't', {a = 7})()"), "7");
    EXPECT_EQ(Run("return os.rename('own.lua', 'other.lua'), io.open('own.lua') == nil, os.remove('other.lua')"),
              "true true true");
    // Covers absolute paths, climbing with "..", and the link. The extra parentheses in the chunks
    // keep only the first result and drop the reason that follows a nil.
    for (const char* path : {"/etc/hostname", "../../../../etc/hostname", "way/hostname", "/proc/self/environ"}) {
        const std::string quoted = "'" + std::string(path) + "'";
        EXPECT_EQ(Run("return (io.open(" + quoted + "))"), "nil") << path;
        EXPECT_EQ(Run("return (loadfile(" + quoted + "))"), "nil") << path;
        EXPECT_EQ(Run("return (os.rename('own.lua', " + quoted + "))"), "nil") << path;
        // `io.lines` reports a file that it can't open by raising an error, not by returning nil,
        // hence the pcall.
        EXPECT_EQ(Run("return (pcall(io.lines, " + quoted + "))"), "false") << path;
    }
    EXPECT_EQ(Run("return os.time() > 0, os.clock() >= 0, #os.date('%Y')"), "true true 4");
}

TEST_F(Binding, CompiledCodeIsRefused) {
    engine::TestEngine engine;
    // The scripts below write the same four bytes as '\27LJ\2'.
    const std::string compiled = "\x1bLJ\x02";
    scripts["Compiled"] = compiled;
    engine::Files::Write(engine.GetHost().WritableFolder() + "/compiled.lua", compiled);
    // Tries texts, pieces supplied by a coroutine, files and `require`. An explicit mode 'b'
    // doesn't help either. Where a function raises an error, the chunk puts the message in the
    // place of `reason`, so that all ways can be checked by the same line.
    for (const char* way :
         {"load('\\27LJ\\2')", "load('\\27LJ\\2', 'x', 'b')", "loadstring('\\27LJ\\2')",
          "load(coroutine.wrap(function() coroutine.yield('\\27LJ\\2') end))", "loadfile('compiled.lua')",
          "select(2, pcall(dofile, 'compiled.lua')) and nil, 'mode'", "nil, select(2, pcall(require, 'Compiled'))"})
        EXPECT_TRUE(Run("local f, reason = " + std::string(way) +
                        " return f == nil and reason:find('mode') and 'refused' or reason") == "refused")
            << way;
    // The client's own way of loading a chunk refuses it as well, with an exception.
    EXPECT_THROW(state.LoadBufferFenv(compiled, "compiled"), LuaException);
    // Ordinary source still loads, with an environment of its own, and a reader that delivers
    // nothing gives an empty chunk, not an error.
    EXPECT_EQ(Run("return load('return a', 'name', 't', {a = 5})(), load(function() end) ~= nil"), "5 true");
}

// Scripts are downloaded: they may be faulty or malicious.
TEST_F(Binding, NothingThatScriptsDoToTheirWorldReachesTheClients) {
    struct Case {
        const char *chunk, *result;
    };
    // Containers may change while they are walked. Removing `key` and `10 - key` from nine groups
    // visits 1 to 5 and leaves none. Adding each visited mark takes two marks to 4 and then to 8,
    // so a walk ends at the size it started with. A table's __index isn't asked when it is
    // converted to a cell: `t` becomes Test.Cell(0, 0), not one with sevens.
    for (auto [chunk, result] : std::initializer_list<Case>{
             // Library functions that are replaced before a class is used for the first time
             {"local libraries, before, next = {_G, string, table, math, debug}, {}, next "
              "for i, library in ipairs(libraries) do before[i] = {} for name, value in next, library do "
              "if type(value) == 'function' then before[i][name] = value end end end "
              "for i, names in next, before do for name in next, names do "
              "libraries[i][name] = i % 2 == 0 and function() return 'double x[99]' end or nil end end "
              "local color, cell, size = Color(1, 0, 0) + Color(0, 1, 0, 0), Test.Cell(1, 2), Rect(1, 2, 3, 4).width "
              "for i, names in next, before do for name, value in next, names do libraries[i][name] = value end end "
              "return color, color.r, cell, size",
              "Color(1, 1, 0, 1) 1 Test.Cell(1, 2) 3"},
             // A table that changes the list that is being filled from it
             {"local t = setmetatable({}, {__index = function() c.path:Clear() c.path = {} return 7 end}) "
              "c.path = {{1, 1}, {2, 2}} c.path = {t, t, {x = 3}} c.path[2] = t return #c.path, c.path[1], c.path[3]",
              "3 Test.Cell(0, 0) Test.Cell(3, 0)"},
             // Classes can't be forged.
             {"return Test.Creature.ClassName(Vector3), Test.Creature.ClassName('Vector3')", "Vector3 Vector3"},
             {"return (pcall(Test.Creature.ClassName, {__class = io.stdout})), "
              "(pcall(Test.Creature.ClassName, setmetatable({}, {__index = Vector3})))",
              "false false"},
             // The debug library doesn't hand out the client's own functions.
             {"local found local function handle() for level = 0, 9 do local info = debug.getinfo(level, 'f') "
              "found = found or info and info.func end end "
              "xpcall(function() return c.wings end, handle) return found, debug.getinfo(1).func",
              "nil nil"},
             {"return (pcall(debug.getinfo, 1, '>f')), debug.getinfo(1, 'l').currentline, "
              "debug.getinfo(coroutine.create(print), 0)",
              "true 2 nil"},
             // Lists and maps that are changed during an iteration, and elements that outlive them
             {"c.groups = {{1}, {2}, {3}} local seen = 0 "
              "Test.Creature.ForEach(c.groups, function(group) seen = seen + 1 c.groups:Clear() end) return seen",
              "1"},
             {"for i = 1, 9 do c.groups[i] = {i} end local seen = 0 for key in pairs(c.groups) do "
              "seen = seen + 1 c.groups[key], c.groups[10 - key] = nil end return seen, #c.groups",
              "5 0"},
             {"c.marks = {1, 2} for _, mark in pairs(c.marks) do c.marks:Add(mark) end "
              "Test.Creature.ForEach(c.marks, function(mark) c.marks:Add(mark) end) return #c.marks",
              "8"},
             {"c.groups = {{1, 2}} local first for _, group in pairs(c.groups) do first = group end "
              "Test.Creature.ForEach(c.groups, function(group) first = group end) "
              "c.groups = {} return (pcall(function() return first:Add(1) end))",
              "false"},
         })
        EXPECT_EQ(Run(chunk), result) << chunk;
}

// The Lua runtime uses some bit patterns of NaN for references. To scripts, every NaN must still be a number.
TEST_F(Binding, WhatIsNoNumberIsOneToScripts) {
    // Defined once and then called for every bit pattern, so code compiled for one pattern also
    // meets the next. It returns true and nil only if "number" is the sole type found: the second
    // `next` looks for another key.
    Run("function kinds() local found = {} for i = 1, 100 do "
        "for _, x in ipairs {c.place.x, c.places[1].x, c.weight, c:Weigh()} do found[type(x)] = true end "
        "end return found.number, next(found, next(found)) end");
    // Starts just above the pattern of negative infinity, so every value is a NaN with its sign
    // bit set. The step of 0x3FFFF changes the low bits as well as the high ones and gives 33
    // patterns. The next addition overflows to a small number, which ends the loop.
    for (uint32_t bits = 0xFF800001; bits > 0xFF800000; bits += 0x3FFFF) {
        // Copies the bits unchanged; the list below then takes the same pattern through another
        // way of storage.
        hound.weight = std::bit_cast<float>(bits);
        hound.place = {hound.weight, 0, 0};
        hound.places = {hound.place};
        ASSERT_EQ(Run("return kinds()"), "true nil") << std::hex << bits;
    }
}

TEST_F(Binding, ErrorsOutsideOfScriptsHaveTheirText) {
    auto text = [](auto call) -> std::string {
        try {
            call();
        } catch (const LuaException& error) {
            return error.what();
        }
        return "no error";
    };
    // `grow` returns a table that is its own branch; `a` and `b` give the walk below something to
    // visit.
    LuaTable table = state.LoadBufferFenv(
        "local tree = {} tree.branches = {tree} "
        "return {grow = function() return tree end, a = 1, b = 2}",
        "chunk");
    // Raises a Lua error from within the client's callback. No script has a pcall around it, so it
    // must arrive outside as an exception with its text intact.
    const auto full = [&](Values&, int) { luaL_error(state.Raw(), "not enough memory"); };
    EXPECT_EQ(text([&] { table.GetFunction("grow").Foreign()->Call({}, full); }), "not enough memory");
    // The table has no deepest level, so the conversion must give up with an error before the
    // stack runs out.
    EXPECT_THROW(table.GetFunction("grow").Call<Tree>(), ValueError);
    // Takes the current key away during the walk and then makes the table grow, so that Lua can no
    // longer find where to go on. The error comes from Lua's own `next`, outside of any script;
    // only its first 13 characters are compared.
    EXPECT_EQ(text([&] {
                  table.Walk([&](const LuaText& key, const LuaText&) {
                      table.Set(key.text.c_str(), LuaTable());
                      for (int i = 0; i < 99; ++i) table.Set(std::to_string(i).c_str(), i);
                      for (int i = 0; i < 99; ++i) table.Set(std::to_string(i).c_str(), LuaTable());
                      state.CollectGarbage();
                      return true;
                  });
              }).substr(0, 13),
              "invalid key t");
    EXPECT_EQ(text([&] { table.Get<LuaFunction>("Run"); }), "Run: expected a function, got nothing");
    // Asking for a missing function or table gives an empty reference, and only its use fails.
    // `Get` with a type, as above, fails at once.
    EXPECT_EQ(text([&] { table.GetFunction("Run").Call(); }), "There is no such function");
    EXPECT_EQ(text([&] { table.GetTable("Type").Get<int>("First"); }), "There is no table to read First from");
    // After all these errors the state must still run scripts.
    EXPECT_EQ(Run("return c.legs"), "4");
}

TEST_F(Binding, IntegersOf64BitsAndBytesSurvive) {
    // A double holds each integer only up to 2^53. 2^53 + 1 is 9007199254740993, the first that it
    // would round, and the last value is its negative.
    for (int64_t id :
         {int64_t(5), int64_t(1) << 53, (int64_t(1) << 53) + 1, INT64_MAX, INT64_MIN, int64_t(-9007199254740993)}) {
        hound.id = id;
        // Setting the id to 0 in between shows that the next assignment really writes. The way
        // through `tostring` and `tonumber` must not lose digits either.
        EXPECT_EQ(Run("local id = c.id; c.id = 0; c.id = id; c.id = tonumber(tostring(c.id)); return id"),
                  std::to_string(id));
        EXPECT_EQ(hound.id, id);
    }
    Run("c.title = 123456789012345678LL c.id = c.title");  // 64-bit integers convert to texts and back as well
    EXPECT_EQ(hound.title, "123456789012345678");
    EXPECT_EQ(hound.id, 123456789012345678);
    EXPECT_EQ(Run("c.title = 123456789012345 return c.title"), "123456789012345");
    // Whole numbers that a double can't hold exactly become 64-bit integers. '9223372036854775808'
    // is one more than the largest of these, so it becomes an ordinary, rounded number. Small
    // numbers stay ordinary, so 0.5 can be added to them.
    EXPECT_EQ(Run("return tonumber('9007199254740993') == 9007199254740993LL, tonumber(' -9007199254740993'), "
                  "tonumber('12') + 0.5, tonumber('1e20'), tonumber('99999999999999999999'), tonumber('ff', 16), "
                  "tonumber('x'), tonumber('9223372036854775808')"),
              "true -9007199254740993 12.5 1e+20 1e+20 255 nil 9.2233720368548e+18");
    Run("c.id = 9007199254740993LL");
    EXPECT_EQ(hound.id, 9007199254740993);
    // The zero in the middle must not end the text: all four bytes arrive, and the byte list
    // compares equal to the text.
    Run("c.bytes = 'a\\0b\\255'");
    EXPECT_EQ(hound.bytes, (std::vector<uint8_t>{'a', 0, 'b', 255}));
    EXPECT_EQ(Run("return #c.bytes, c.bytes == 'a\\0b\\255'"), "4 true");
}

TEST_F(Binding, WhatScriptsPrintStandsInTheLogAsTextsShowIt) {
    LogCapture log;
    Run("print('id', 9007199254740993LL, 123456789012345, nil)");
    ASSERT_EQ(log.Lines().size(), 1);
    // The values are joined by single spaces; the 64-bit integer has no LL suffix, and the large
    // number is written out in full.
    EXPECT_EQ(log.Lines()[0].text, "id 9007199254740993 123456789012345 nil");
}

TEST_F(Binding, ListsAndMapsAreShared) {
    // Assigning to the index right after the end appends: [5] becomes [5, 6], and the insertion at
    // 1 makes it [4, 5, 6]. Reading past the end gives nil. `m` is the creature's own list, unlike
    // a cell, which would be a copy.
    EXPECT_EQ(
        Run("local m = c.marks; m:Add(5); m[2] = 6; m:Insert(1, 4); return #c.marks, m[1], m[3], m[4], m == c.marks"),
        "3 4 6 nil true");
    EXPECT_EQ(hound.marks, (std::vector<int>{4, 5, 6}));
    EXPECT_EQ(Run("local t = {} for i, v in ipairs(c.marks) do t[i] = i * v end return t[1], t[2], t[3]"), "4 10 18");
    // `Remove` tells whether it found the value, so the second call returns false.
    EXPECT_EQ(Run("return c.marks:Contains(5), c.marks:Remove(5), c.marks:Remove(5), c.marks.Count"),
              "true true false 2");
    // A parameter that is a list takes both the client's list, 4 + 6, and a plain table, 1 + 2.
    EXPECT_EQ(Run("return Test.Creature.Sum(c.marks), Test.Creature.Sum({1, 2})"), "10 3");

    // A script's reference to a list inside a map stays valid when the list moves: it finds the list by its key.
    EXPECT_EQ(Run("c.groups[1] = {1}; c.groups[2] = {2}; local g = c.groups[2]; g:Add(3); c.groups[1] = nil;"
                  "for i = 3, 50 do c.groups[i] = {i} end g:Add(4); return #g, g[3], #c.groups"),
              "3 4 49");
    // Once the key is gone the reference leads nowhere, and using it is an error.
    EXPECT_EQ(Run("local g = c.groups[2]; c.groups:Clear(); return pcall(function() return #g end)").substr(0, 5),
              "false");
    // Entries can be reached like members, but `Count` is also a member of the containers
    // themselves. `Set` and `Get` reach an entry with such a name; a missing key gives nil.
    EXPECT_EQ(
        Run("c.counts.apples = 3; c.counts:Set('Count', 4); local s = 0 for k, v in pairs(c.counts) do s = s + v end "
            "return s, c.counts.pears, c.counts:Get('Count')"),
        "7 nil 4");
    EXPECT_EQ(Error("c.readOnlyMarks:Add(1)"), "test:2: list of int: it can only be read");
}

TEST_F(Binding, ListsThatAnimatorsPointIntoAreOnlyRead) {
    engine::AnimatorController made;
    // Publishes the local controller to scripts; its states must have their final size before they
    // are read.
    controller = &made;
    made.states.resize(2);
    Run("controller = Test.Creature.Controller");
    EXPECT_EQ(Run("return #controller.states, controller.states[1].speed"), "2 1");
    // Neither replacing the list nor changing it in place is allowed, since either could move the
    // elements that animators point to.
    EXPECT_EQ(Error("controller.states = {}"), "test:2: AnimatorController.states: it can only be read");
    EXPECT_EQ(Error("controller.states:Clear()"), "test:2: list of AnimatorState: it can only be read");
}

TEST_F(Binding, FunctionsKeepTheirIdentity) {
    EXPECT_EQ(Run("f = function(x) return x * 2 end Test.Creature.Keep(f) "
                  "return Test.Creature.IsKept(f), Test.Creature.IsKept(print), Test.Creature.CallKept(21)"),
              "true false 42");
    // `Remove` must recognise the function that was added. `Step` passes the 4 legs, so one call
    // gives 4, and a second would give 8.
    EXPECT_EQ(Run("steps = 0; h = function(n) steps = steps + n end c.onStep:Add(h); c:Step(); c.onStep:Remove(h); "
                  "c:Step(); return steps"),
              "4");
    EXPECT_EQ(Run("local even = function(n) return n % 2 == 0 end c.filter = even; "
                  "return c:Ask(2), c:Ask(3), c.filter == even"),
              "true false true");
    // A function that returns nothing counts as false where a bool is expected.
    EXPECT_EQ(Run("c.filter = function() end return c:Ask(1)"), "false");
    // Assigning nil empties the callback, so `Ask` no longer calls anything.
    EXPECT_EQ(Run("c.filter = nil; return c:Ask(2), c.filter"), "false nil");
}

TEST_F(Binding, ObjectsThatAreGone) {
    auto other = std::make_unique<Hound>();
    hound.friendOf = other.get();
    // Keeps the creature and its list in globals, so that both references outlast the object.
    Run("gone = c.friendOf; marks = gone.marks");
    other.reset();
    // The field reads as nil, while the reference that the script already holds stays usable only
    // for printing and passing on.
    EXPECT_EQ(Run("return c.friendOf, tostring(gone)"), "nil missing Test.Hound");
    EXPECT_EQ(Error("return gone.legs"), "test:2: Test.Hound.legs: the object is missing or destroyed");
    EXPECT_EQ(Error("return #marks"), "test:2: list of int: the object that it belongs to is missing or destroyed");
    // A reference to a destroyed object is passed to C++ as a null pointer, never as the old
    // address.
    EXPECT_EQ(Run("return c:Call(gone)"), "nobody");
}

TEST_F(Binding, SharedObjectsLiveAsLongAsAScriptHoldsThem) {
    EXPECT_EQ(Run("tool = Test.Tool(3); Test.Tool.Box = tool; return Test.Tool.Box == tool, tool.size"), "true 3");
    // Drops the client's share; from here on only the script keeps the tool alive.
    toolbox = nullptr;
    EXPECT_EQ(Run("collectgarbage() return tool.size"), "3");
    Run("tool = nil; collectgarbage() collectgarbage()");
    // Collecting the script's object doesn't destroy the tool at once. The state holds its share
    // until `ReleaseReferences` is called, so destructors run at a moment that the client chooses.
    EXPECT_EQ(Tool::alive, 1);
    state.ReleaseReferences();
    EXPECT_EQ(Tool::alive, 0);
}

TEST_F(Binding, ErrorsNameTheMemberAndWhatWasExpected) {
    struct Case {
        const char *chunk, *error;
    };
    // Each message names the class, the member and the argument. The cases share one creature, and
    // refused assignments leave its lists alone: `marks` still holds the single 1 when index 9 is
    // tried, hence "index 9 of 1". 2^40 is a whole number, but too large for int.
    for (auto [chunk, error] : std::initializer_list<Case>{
             {"c:Add('x')", "Test.Hound.Add: argument 1: expected an integer, got a text"},
             {"c:Add(2^40)", "Test.Hound.Add: argument 1: expected int, got 1099511627776"},
             {"c.Add(1, 2)", "Test.Hound.Add: called with . in place of : or without its Test.Hound"},
             {"Test.Creature:Sum({1})", "Test.Creature.Sum: called with : in place of ."},
             {"c.legs = {}", "Test.Hound.legs: argument 1: expected an integer, got a list"},
             {"c.marks = {1, nil, 3}", "Test.Hound.marks: argument 1: the list holds nil at 2"},
             {"c.path = {{nil, 3}}", "Test.Hound.path: the list holds nil at 1"},
             {"c.marks = {1} c.marks[1] = nil", "list of int: argument 2: a list can't hold nil"},
             {"return c.Instance", "Test.Hound.Instance: it belongs to the class, not to its objects"},
             {"return Test.Hound.legs", "Test.Hound.legs: it belongs to the objects, not to their class"},
             {"return c.wings", "Test.Hound.wings: there is no such member"},
             {"return c.secret", "Test.Hound.secret: it can only be written"},
             {"c.readOnlyMarks = {}", "Test.Hound.readOnlyMarks: it can only be read"},
             {"c:Fail()", "Test.Hound.Fail: out of order"},
             {"c:Call(true)",
              "Test.Hound.Call: takes other arguments: (int) or (string) or (Test.Cell) or (Test.Hound)"},
             {"c.path[1] = 5", "list of Test.Cell: argument 2: expected Test.Cell, got an integer"},
             {"c.marks[9] = 5", "list of int: argument 1: index 9 of 1"},
             {"return c.marks.Length", "A list has no member 'Length'"},
             {"Test.Cell.Nowhere()", "Test.Cell.Nowhere: there is no such member"},
             {"Test.Tool('big')", "Test.Tool.new: argument 1: expected an integer, got a text"},
         })
        EXPECT_EQ(Error(chunk), std::string("test:2: ") + error) << chunk;
}

TEST_F(Binding, ErrorsCrossBothWaysWithTheirTracebacks) {
    // `inner` isn't called as the last act of the function, because a tail call would remove the
    // outer function from the traceback.
    Run("Test.Creature.Keep(function(x) local function inner() error('too deep') end inner() return x end)");
    try {
        kept(1);
        FAIL();
    } catch (const LuaException& error) {
        std::string text = error.what();
        EXPECT_TRUE(text.starts_with("test:2: too deep\nstack traceback:\n")) << text;
        EXPECT_NE(text.find("in function 'inner'"), text.npos) << text;
    }
    // A script calls the client, which calls a script that fails: one traceback shows all these calls.
    try {
        // Uses the function that is still kept from above. `outer` stores the result before
        // returning it, again to avoid a tail call.
        Run("outer = function() local x = Test.Creature.CallKept(1) return x end return outer()");
        FAIL();
    } catch (const LuaException& error) {
        std::string text = error.what();
        EXPECT_NE(text.find("in function 'inner'"), text.npos) << text;
        EXPECT_NE(text.find("in function 'CallKept'"), text.npos) << text;
        // The first and the last occurrence are the same, so the traceback wasn't added again on
        // the way through C++.
        EXPECT_EQ(text.find("stack traceback"), text.rfind("stack traceback")) << text;
    }
    // An error that has crossed the client can still be caught by a script's pcall.
    EXPECT_EQ(Run("return (pcall(Test.Creature.CallKept, 1))"), "false");
}

// Covers the functions that call scripts back. Many of them use the thread's own stack, and if that overflows, the
// client crashes.
TEST_F(Binding, EndlessRecursionIsAnError) {
    state.Open("socket.core", luaopen_socket_core);
    // In each step `f` calls itself through a different function: gsub, sort, load, tostring,
    // coroutines, the socket library or the binding. Each must end in Lua's "stack overflow"
    // error.
    for (const char* step :
         {"return 1 + f()", "return (('a'):gsub('a', f))", "return (('a'):gsub('a', setmetatable({}, {__index = f})))",
          "table.sort({1, 2}, f)", "return assert(load(f))", "print(setmetatable({}, {__tostring = f}))",
          "return assert(require('socket.core').protect(f)())", "local x = coroutine.wrap(f)() return x",
          "return assert(coroutine.resume(coroutine.create(f)))",
          "coroutine.wrap(function() table.sort({1, 2}, f) end)()",
          "Test.Creature.Keep(f) return Test.Creature.CallKept(1)",
          "Test.Creature.Keep(f) return (('1'):gsub('1', Test.Creature.CallKept))"})
        EXPECT_NE(Error("local function f() " + std::string(step) + " end f()").find("stack overflow"),
                  std::string::npos)
            << step;
    // The error handler fails again itself, so errors are raised when hardly any stack is left.
    // The result doesn't matter; the process must survive.
    Run("local udp = require('socket.core').udp4() local function handle() pcall(error) "
        "xpcall(function() udp:receive({}) end, handle) end pcall(handle)");
    for (const char* call : {"udp:receive({})", "udp:receivefrom({})", "socket.dns.getnameinfo()", "c:Add({}, {})"})
        Run("local socket = require('socket.core') local udp = socket.udp4() local function fail() pcall(error) " +
            std::string(call) + " end xpcall(fail, fail)");
    // The state must still work afterwards, in the main thread and in a new coroutine. The 1 is
    // the number of replacements that gsub returns.
    EXPECT_EQ(Run("return c.legs, coroutine.wrap(function() return ('a'):gsub('a', 'b') end)()"), "4 b 1");
}

TEST(LuaReferences, AStateThatEndsInsideAScriptStaysUntilTheScriptHasEnded) {
    Creature creature;
    theCreature = &creature;
    auto state = std::make_unique<LuaState>([](const std::string&) { return std::nullopt; });
    LuaTable table = state->LoadBufferFenv(
        "return {f = function(n) n = Test.Creature.CallKept(n) "
        "return n + #tostring(Test.Creature.Instance.place) end}",
        "chunk");
    LuaFunction function = table.GetFunction("f");
    int nested = 0;
    // Runs while `f` is still active and drops the only owner of the state. Closing it right here
    // would pull the stack from under the script.
    kept = [&](int number) {
        state = nullptr;
        nested = function.Call<bool>();  // a closed state can't be entered any more
        return number + 1;
    };
    // The callback returns 1 + 1 = 2, and the script adds the 31 characters of the printed vector.
    // The float 0.1 appears there with the 14 digits that Lua prints.
    EXPECT_EQ(function.Call<int>(1), 2 + int(strlen("Vector3(1, 2, 0.10000000149012)")));
    EXPECT_EQ(nested, 0);
    EXPECT_THROW(table.GetFunction("f"), LuaException);
    // The callback refers to local variables, so it must be gone before they are.
    kept = nullptr;
}

TEST_F(Binding, WorksInCoroutines) {
    // The kept function is created inside the coroutine and called from there on both sides of a
    // yield.
    EXPECT_EQ(Run("local r = {} local co = coroutine.wrap(function() Test.Creature.Keep(function(x) return x + 1 end) "
                  "coroutine.yield(Test.Creature.CallKept(1)) coroutine.yield(Test.Creature.CallKept(2)) end) "
                  "return co(), co()"),
              "2 3");
}

TEST_F(Binding, RequireAsksTheReader) {
    // The reader is asked with slashes where the script writes dots.
    scripts["UI/Common/Tips"] = "return {text = 'hello'}";
    scripts["Broken"] = "return {";
    EXPECT_EQ(Run("return require('UI.Common.Tips').text"), "hello");
    EXPECT_NE(Error("require 'Missing.One'").find("module 'Missing.One' not found"), std::string::npos);
    // The error names the module as a file, with .lua added, and the line in it.
    EXPECT_NE(Error("require 'Broken'").find("Broken.lua:1:"), std::string::npos);
}

TEST(LuaReferences, OutliveTheirState) {
    auto state = std::make_unique<LuaState>([](const std::string&) { return std::nullopt; });
    LuaTable table = state->LoadBufferFenv("return {f = function() end, n = 5, t = {}}", "chunk");
    LuaFunction function = table.GetFunction("f");
    EXPECT_TRUE(function);
    // A value of another type gives an empty reference, not an exception.
    EXPECT_FALSE(table.GetFunction("n"));
    // References are equal if they lead to the same Lua table, even if each was fetched
    // separately.
    EXPECT_TRUE(table.GetTable("t") == table.GetTable("t"));
    EXPECT_EQ(table.Get<int>("n"), 5);
    table.Set("n", std::string("text"));
    EXPECT_EQ(table.Get<std::string>("n"), "text");
    state.reset();
    function.Call();
    EXPECT_FALSE(function.Call<bool>());
    EXPECT_THROW(function.Call<int>(), ValueError);
    EXPECT_THROW(table.GetFunction("f"), LuaException);
}

TEST(LuaReferences, NobodyEntersAStateWhileItCloses) {
    auto state = std::make_unique<LuaState>([](const std::string&) { return std::nullopt; });
    LuaTable table = state->LoadBufferFenv("return {n = 5}", "chunk");
    lua_State* L = state->Raw();
    // Builds an object whose finalizer calls `kept`. The reference in the registry keeps it alive
    // until the state closes, so the finalizer runs in the middle of closing.
    lua_newuserdata(L, 1);
    lua_newtable(L);
    lua_pushcfunction(L, [](lua_State*) { return kept(1); });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    luaL_ref(L, LUA_REGISTRYINDEX);
    // Would remain if the finalizer didn't run at all, so that can't be mistaken for success.
    std::string heard = "nothing";
    // Catches the exception itself, since it must not travel through the closing Lua state. The
    // returned 0 serves as the finalizer's number of results.
    kept = [&](int) {
        try {
            heard = "the value " + std::to_string(table.Get<int>("n"));
        } catch (const LuaException& error) {
            heard = error.what();
        }
        return 0;
    };
    state.reset();
    EXPECT_EQ(heard, "The script belongs to a Lua state that is closed");
    kept = nullptr;
}

TEST(LuaReferences, AreGivenBackWhenDropped) {
    LuaState state([](const std::string&) { return std::nullopt; });
    // Removes what opening the state left behind, so that the measurement starts from a settled
    // amount.
    state.CollectGarbage();
    size_t before = state.MemoryInUse();
    for (int i = 0; i < 20; ++i) {
        // Each text has another length, because Lua stores equal texts only once and would hide a
        // leak. Keeping all 20 would take about 2 MB, while the limit is less than a single one.
        LuaTable table = state.LoadBufferFenv("return {string.rep('x', 100000 + " + std::to_string(i) + ")}", "big");
        table = {};
        // Must come before the collection: until the dropped reference is given back, the table
        // still counts as used.
        state.ReleaseReferences();
        state.CollectGarbage();
    }
    EXPECT_LT(state.MemoryInUse(), before + 100000);
}

}  // namespace
