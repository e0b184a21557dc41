/*
 * Checks that C++ records can be used from Lua by their schemas alone, without a DESCRIBE block of
 * their own. Field tables give the name, type and offset of members, schemas add a parent and a
 * way to create the record, and REGISTERED enters them under `Test` before the tests run. Scripts
 * build an order and pass it to TestDesk.Send, which keeps it in `received` for the C++ checks.
 * The tests clear `received` at their end, so the order is released before the Lua state. The last
 * test fills a record from JSON without Lua.
 */
#include <gtest/gtest.h>

#include "base/json.h"
#include "lua/binding/lua_state.h"

using namespace base;

namespace {

struct Cost : Record {
    static const Schema SCHEMA;
    // Being virtual, this gives the schema of the actual object, so an Order held as a Cost still
    // shows its own fields.
    const Schema& GetSchema() const override { return SCHEMA; }
    int32_t id = 0;
    int64_t count = 0;
};
struct Order : Cost {
    static const Schema SCHEMA;
    const Schema& GetSchema() const override { return SCHEMA; }
    Text note = nullptr;
    Shared<Cost> cost;
    List<Shared<Cost>> parts;
    List<int32_t> marks;
    Map<int64_t, Text> names;
    Map<int32_t, List<int32_t>> groups;
    List<List<int32_t>> rows;
    float weight = 0;
};

// The type entry follows from the member's declaration, so changing a member's type needs no
// change in the tables. A new member must be added to COST or ORDER to be seen.
#define FIELD(Class, name) \
    { #name, &ValueOf < decltype(Class::name)> ::TYPE, offsetof(Class, name) }
const Field COST[] = {FIELD(Cost, id), FIELD(Cost, count)};
const Field ORDER[] = {FIELD(Order, note),  FIELD(Order, cost),   FIELD(Order, parts), FIELD(Order, marks),
                       FIELD(Order, names), FIELD(Order, groups), FIELD(Order, rows),  FIELD(Order, weight)};
const Schema Cost::SCHEMA{.name = "TestCost", .fields = COST, .create = []() -> Record* { return new Cost; }};
// ORDER lists just the fields that Order adds; `id` and `count` come through the parent.
const Schema Order::SCHEMA{
    .name = "TestOrder", .parent = &Cost::SCHEMA, .fields = ORDER, .create = []() -> Record* { return new Order; }};

Shared<Order> received;

struct Desk {
    Shared<Order> order = MakeShared<Order>();
};
DESCRIBE(Desk, "TestDesk") {
    type.function("Send", [](Shared<Order> order) { received = order; });
    type.function("Count", [](Cost& cost) { return cost.count; });
}

// This must stay below the schemas, because objects in one source file are initialised in the
// order of their definition. The arrays are static, so their addresses stay good after the lambda
// returns.
const bool REGISTERED = [] {
    static const Schema* const SCHEMAS[] = {&Cost::SCHEMA, &Order::SCHEMA};
    static constexpr EnumMember MEMBERS[] = {{"Low", 1}, {"High", 9}};
    static constexpr EnumSchema LEVEL{"TestLevel", MEMBERS, 1, 9, true};
    static const EnumSchema* const ENUMS[] = {&LEVEL};
    Type::Register("Test", SCHEMAS, ENUMS);
    return true;
}();

TEST(Records, AreReadAndWrittenByScriptsWithoutADescription) {
    LuaState state([](const std::string&) { return std::nullopt; });
    auto run = [&](const std::string& chunk) { state.LoadBufferFenv(chunk, "records"); };
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so the count must travel as a
    // 64-bit integer. The key 2^32 + 3 would become 3 if it were cut to 32 bits; instead, reading
    // it gives nil and writing it fails.
    run(R"(
        local order = Test.TestOrder()
        assert(order.note == nil and order.cost == nil and order.id == 0 and #order.marks == 0)
        order.id = Test.TestLevel.High
        order.note = ''
        order.cost = Test.TestCost()
        order.cost.count = 9007199254740993LL
        order.parts = {order.cost, {id = 7, count = 8}}
        order.parts[2].count = 80
        order.marks = {1, 2, 3}
        order.marks:Insert(1, 0)
        order.marks:RemoveAt(3)
        order.names[5] = 'five'
        order.names[-6] = 'six'
        order.names[5] = nil
        order.groups[3] = {1}
        order.groups[3]:Add(2)
        order.weight = 0.5
        assert(order.cost == order.parts[1] and not pcall(function() order.parts:Add(5) end) and #order.parts == 2)
        assert(order.groups[2^32 + 3] == nil and not pcall(function() order.groups[2^32 + 3] = {5} end))
        assert(TestDesk.Count(order.cost) == order.cost.count)
        TestDesk.Send(order)
    )");
    ASSERT_TRUE(received);
    EXPECT_EQ(received->id, 9);
    // An empty text set by the script differs from a note that was never set, which is nil.
    EXPECT_FALSE(received->note.IsNull());
    EXPECT_EQ(received->cost->count, 9007199254740993);
    // Both hold the same record, not equal copies.
    EXPECT_EQ(received->parts[0], received->cost);
    EXPECT_EQ(received->parts[1]->count, 80);
    // Positions count from 1: inserting 0 at 1 gives {0, 1, 2, 3}, and removing position 3 takes
    // out the 2.
    EXPECT_EQ(received->marks, (List<int32_t>{0, 1, 3}));
    EXPECT_EQ(received->names.size(), 1u);
    EXPECT_EQ(*received->names.Find(-6), "six");
    EXPECT_EQ(*received->groups.Find(3), (List<int32_t>{1, 2}));
    received = nullptr;
}

TEST(Records, TakeListsThatAreMadeOfTheirOldOnes) {
    LuaState state([](const std::string&) { return std::nullopt; });
    // The new values refer to parts of the very list or map that they replace. They must be read
    // in full before the old content goes; otherwise the swapped groups 5 and 6 could end up
    // alike.
    state.LoadBufferFenv(R"(
        local order = Test.TestOrder()
        order.rows = {{1}, {2, 2}}
        order.rows = {order.rows[2], order.rows[1], order.rows[1]}
        order.groups = {[5] = {1}, [6] = {2, 2}}
        order.groups = {[5] = order.groups[6], [6] = order.groups[5]}
        TestDesk.Send(order)
    )",
                         "records");
    EXPECT_EQ(received->rows, (List<List<int32_t>>{{2, 2}, {1}, {1}}));
    EXPECT_EQ(*received->groups.Find(5), (List<int32_t>{2, 2}));
    EXPECT_EQ(*received->groups.Find(6), (List<int32_t>{1}));
    received = nullptr;
}

TEST(Records, KeepTheirListsWhenNewOnesAreRefused) {
    LuaState state([](const std::string&) { return std::nullopt; });
    // The refused values fail part of the way through, after a good 7 or {8}. An assignment must
    // take effect as a whole or not at all, so the old content has to survive.
    state.LoadBufferFenv(R"(
        local order = Test.TestOrder()
        order.marks, order.rows, order.groups = {1, 2}, {{3}, {4}}, {[5] = {6}}
        assert(not pcall(function() order.marks = {7, 'x'} end))
        assert(not pcall(function() order.rows[2] = {7, 'x'} end))
        assert(not pcall(function() order.groups = {[7] = {8}, x = {9}} end))
        TestDesk.Send(order)
    )",
                         "records");
    EXPECT_EQ(received->marks, (List<int32_t>{1, 2}));
    EXPECT_EQ(received->rows, (List<List<int32_t>>{{3}, {4}}));
    EXPECT_EQ(*received->groups.Find(5), (List<int32_t>{6}));
    received = nullptr;
}

TEST(Records, AreFilledFromJson) {
    Order order;
    FromJson(
        ParseJson(R"({"id": 3, "note": "x", "cost": {"id": 4}, "marks": [5, 6], "names": {"7": "seven"}})", "order"),
        order);
    EXPECT_EQ(order.id, 3);
    EXPECT_EQ(order.cost->id, 4);
    EXPECT_EQ(order.marks, (List<int32_t>{5, 6}));
    // JSON keys are texts, so "7" is turned into the number 7 that the map uses.
    EXPECT_EQ(*order.names.Find(7), "seven");
    EXPECT_EQ(ToJson(order)["cost"]["id"], 4);
}

}  // namespace
