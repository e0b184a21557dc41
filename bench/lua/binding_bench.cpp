// The cost of the binding between Lua and C++, compared with C functions written by hand for the same work.
#include <lua.hpp>

#include "base/maths.h"
#include "bench/ratio.h"
#include "lua/binding/lua_state.h"

namespace {

// The bound and the handwritten functions work on the same Meter, so that a comparison differs in
// the way to the object and not in the object.
struct Meter : base::Living {
    double value = 1;
    base::Vector3 place;
    base::List<int32_t> marks;
    base::Map<int64_t, int32_t> counts;
    double Add(double a, double b) { return value + a + b; }
    base::Vector3 Place(float x) const { return {x, 0, float(value)}; }
};

Meter theMeter;
// Set from Lua through SetCallback and then called from C++ in the last ratio below.
base::Callback<double(double, double)> callback;

DESCRIBE(Meter, "Bench.Meter") {
    type.field("value", &Meter::value).field("place", &Meter::place);
    type.field("marks", &Meter::marks).field("counts", &Meter::counts);
    type.method("Add", &Meter::Add).method("Place", &Meter::Place);
    type.staticProperty("Instance", [] { return &theMeter; });
    type.function("SetCallback", [](base::Callback<double(double, double)> function) { callback = function; });
}

// The userdata holds a pointer to the Meter and not the Meter itself, hence the two dereferences.
// If argument 1 has another metatable, luaL_checkudata raises a Lua error and doesn't return.
Meter& CheckMeter(lua_State* L) {
    return **static_cast<Meter**>(luaL_checkudata(L, 1, "Hand.Meter"));
}
int HandAdd(lua_State* L) {
    lua_pushnumber(L, CheckMeter(L).Add(luaL_checknumber(L, 2), luaL_checknumber(L, 3)));
    return 1;
}
int HandValue(lua_State* L) {
    lua_pushnumber(L, CheckMeter(L).value);
    return 1;
}

int HandSetPlace(lua_State* L) {
    CheckMeter(L).place = {luaL_checknumber(L, 2), luaL_checknumber(L, 3), luaL_checknumber(L, 4)};
    return 0;
}
int HandPlaceX(lua_State* L) {
    lua_pushnumber(L, CheckMeter(L).place.x);
    return 1;
}

struct Scripts {
    LuaState state{[](const std::string&) { return std::nullopt; }};

    Scripts() {
        lua_State* L = state.Raw();
        // Leaves the metatable on the stack. The table of methods goes on top of it, receives the
        // four functions and is popped into the metatable's __index, which makes hand:Add find
        // HandAdd.
        luaL_newmetatable(L, "Hand.Meter");
        lua_newtable(L);
        lua_pushcfunction(L, HandAdd);
        lua_setfield(L, -2, "Add");
        lua_pushcfunction(L, HandValue);
        lua_setfield(L, -2, "Value");
        lua_pushcfunction(L, HandSetPlace);
        lua_setfield(L, -2, "SetPlace");
        lua_pushcfunction(L, HandPlaceX);
        lua_setfield(L, -2, "PlaceX");
        lua_setfield(L, -2, "__index");
        *static_cast<Meter**>(lua_newuserdata(L, sizeof(Meter*))) = &theMeter;
        // Puts the userdata below the metatable, because lua_setmetatable pops the metatable from
        // the top. The userdata is then on top for lua_setglobal, and the stack ends as it began.
        lua_insert(L, -2);
        lua_setmetatable(L, -2);
        lua_setglobal(L, "hand");
    }
    // Wraps the body, a Lua statement, in a function that runs it 1,000 times, so that the cost of
    // entering Lua hardly counts. The body may use i, s, bound, hand, last, one and two. All but i
    // and s are locals outside the function, which spares a lookup in the environment. The hand on
    // the right of the assignment is still the global, since a Lua local is visible only after its
    // statement.
    LuaFunction Loop(const std::string& body) {
        return state
            .LoadBufferFenv(
                "local bound, hand, last = Bench.Meter.Instance, hand "
                "local one, two = Vector3(1, 2, 3), {x = 1, y = 2, z = 3} return {f = function() local s = 0 "
                "for i = 1, 1000 do " +
                    body + " end return s end}",
                "loop")
            .GetFunction("f");
    }
};

// Loads both loops into one Lua state, so they share its heap and its garbage collector. Each
// closure holds the scripts, because f needs their state.
bench::Measurement Compare(const std::string& ours, const std::string& byHand) {
    auto scripts = std::make_shared<Scripts>();
    return {[scripts, f = scripts->Loop(ours)] { f.Call(); }, [scripts, f = scripts->Loop(byHand)] { f.Call(); }};
}

bench::Ratio method("script calls a method with two numbers", 1.6,
                    [] { return Compare("s = s + bound:Add(i, 2)", "s = s + hand:Add(i, 2)"); });
bench::Ratio property("script reads a property", 1.5,
                      [] { return Compare("s = s + bound.value", "s = s + hand:Value()"); });

// Against plain tables, which is what a script would use without the client's vectors.
bench::Ratio make("script makes a vector, to making a table", 0.5,
                  [] { return Compare("last = Vector3(i, 2, 3)", "last = {x = i, y = 2, z = 3}"); });
// Both sides make a new object for each result, so allocation and garbage collection are part of
// the comparison.
bench::Ratio add("script adds two vectors, to adding two tables", 0.5, [] {
    return Compare("last = one + one", "last = {x = two.x + two.x, y = two.y + two.y, z = two.z + two.z}");
});
bench::Ratio assign("script sets a vector of an object, to C with three numbers", 0.8,
                    [] { return Compare("bound.place = Vector3(i, 2, 3)", "hand:SetPlace(i, 2, 3)"); });
// Our side takes two steps, first the vector and then its x, while the handwritten function
// returns the number at once.
bench::Ratio part("script reads a part of an object's vector, to C with a number", 1.1,
                  [] { return Compare("s = s + bound.place.x", "s = s + hand:PlaceX()"); });

bench::Figure growth("adding to a record's list and map of 20,000 entries, to those of 20", 1.3, [] {
    Scripts scripts;
    // Clears the list and the map first, because theMeter is shared by all scripts and still holds
    // the entries of the previous measurement. The script then fills both up to size, outside the
    // timed part.
    auto measure = [&](int size) {
        LuaFunction add = scripts.state
                              .LoadBufferFenv("local meter, size = Bench.Meter.Instance, " + std::to_string(size) +
                                                  " meter.marks:Clear() meter.counts:Clear() "
                                                  "for i = 1, size do meter.marks:Add(i) meter.counts[i] = i end "
                                                  "return {f = function() for i = size + 1, size + 20 do "
                                                  "meter.marks:Add(i) meter.counts[i] = i end end}",
                                              "growth")
                              .GetFunction("f");
        return bench::Seconds([&] {
            add.Call();
            // Takes the 20 new entries off the list again. Otherwise it would grow with each
            // repetition, and a list of 20 would soon be a long one.
            theMeter.marks.resize(size);
        });
    };
    const double small = measure(20);
    return measure(20'000) / small;
});

bench::Ratio call("client calls a script's function with two numbers", 1.25, [] {
    auto scripts = std::make_shared<Scripts>();
    lua_State* L = scripts->state.Raw();
    scripts->state.LoadBufferFenv("f = function(a, b) return a + b end Bench.Meter.SetCallback(f)", "callback");
    lua_getglobal(L, "debug");
    lua_getfield(L, -1, "traceback");
    // luaL_ref pops the function that it stores, so the pop after it removes the debug table.
    int traceback = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_pop(L, 1);
    lua_getglobal(L, "f");
    int function = luaL_ref(L, LUA_REGISTRYINDEX);
    auto ours = [scripts] {
        double sum = 0;
        for (int i = 0; i < 1000; ++i) sum += callback(i, 2);
        bench::Keep(sum);
    };
    // Holds just the raw state. The closure ours keeps the scripts alive for both, as they are in
    // the same Measurement.
    auto byHand = [L, traceback, function] {
        double sum = 0;
        for (int i = 0; i < 1000; ++i) {
            lua_rawgeti(L, LUA_REGISTRYINDEX, traceback);
            lua_rawgeti(L, LUA_REGISTRYINDEX, function);
            lua_pushnumber(L, i);
            lua_pushnumber(L, 2);
            // With two arguments on top, the function is at -3 and the traceback, which serves as
            // the error handler, at -4. After the call the result and the traceback remain, hence
            // the pop of two.
            if (lua_pcall(L, 2, 1, -4) != 0) abort();
            sum += lua_tonumber(L, -1);
            lua_pop(L, 2);
        }
        bench::Keep(sum);
    };
    return bench::Measurement{ours, byHand};
});

// Lua lets its memory double before it collects garbage, so only growth beyond that is a leak.
bench::Figure memory("memory after 1,000,000 short-lived Vector3 results, to that after 10,000", 2, [] {
    Scripts scripts;
    LuaFunction loop = scripts.Loop("s = s + bound:Place(i).x");
    double most[2] = {};
    for (int i = 0; i < 1000; ++i) {
        loop.Call();
        // A call makes 1,000 vectors, so calls 0 to 9 set the peak for the first 10,000 results
        // and the other 990 calls the peak for the rest. Peaks are compared because the memory in
        // use goes up and down with the garbage collector.
        double& kept = most[i >= 10];
        kept = std::max(kept, double(scripts.state.MemoryInUse()));
    }
    return most[1] / most[0];
});

}  // namespace
