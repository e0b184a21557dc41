/*
 * Checks small helpers one by one: game time, typed variables, array functions, curves, taps on
 * objects, analytics events and singletons. Tests that need a clock, input or a host create their
 * own TestEngine and change its host or step it by hand, so time passes just as far as they say.
 * Much of what they look at is static or a singleton, which is why the order of calls within a
 * test matters: a later check often relies on the state that an earlier call left.
 */
#include <gtest/gtest.h>

#include "base/log.h"
#include "base/singleton.h"
#include "engine/graphics/camera.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "utils/algorithm.h"
#include "utils/analytics_util.h"
#include "utils/array_tools.h"
#include "utils/coor_trans.h"
#include "utils/date_time_util.h"
#include "utils/variable_table.h"

namespace {

// Seconds from the start of year 1 to the start of 1970. TotalSecond counts from year 1, server
// time from 1970.
constexpr double EPOCH = 62135596800;

TEST(GameTime, FollowsTheServerAndItsScale) {
    engine::TestEngine engine;
    auto& host = engine.GetHost();
    host.localOffsetMinutes = 60;
    // The server is at second 0, in time zone +8, with a clock of normal speed.
    DateTimeUtil::Sync(0, 8, 1);
    EXPECT_EQ(DateTimeUtil::GameTimeNow(), DateTime(1970, 1, 1));
    EXPECT_EQ(DateTimeUtil::TotalSecond(), EPOCH);
    // Config times are in the server's zone: 8:00 at +8 is 0:00 UTC, and the local offset of 60
    // minutes makes it 1:00.
    EXPECT_EQ(DateTimeUtil::ConfigTimeToLocalTime(DateTime(1970, 1, 1, 8)), DateTime(1970, 1, 1, 1));
    EXPECT_EQ(DateTimeUtil::GameTimeToLocalTime(DateTime(1970, 1, 1)), DateTime(1970, 1, 1, 1));
    // The same zone the other way round: 8:00 on the server's clock is second 0 of 1970.
    EXPECT_EQ(DateTimeUtil::CreatServerStamp(1970, 1, 1, 8, 0), EPOCH);

    struct Case {
        double scale, after10Seconds;
    };
    // Ten real seconds become scale times ten game seconds. A scale of 0 stops the clock and -1
    // runs it backwards.
    for (auto [scale, expected] : {Case{2, 20}, {0, 0}, {-1, -10}}) {
        DateTimeUtil::Sync(1000, 0, scale);
        host.utcTicks += 10 * base::TICKS_PER_SECOND;
        EXPECT_EQ(DateTimeUtil::TotalSecond() - EPOCH - 1000, expected) << scale;
    }
    // Time zones and scales that no clock can have are ignored.
    DateTimeUtil::Sync(1000, INT_MAX, std::numeric_limits<double>::infinity());
    // The scale is still -1 from the last round of the loop.
    EXPECT_EQ(DateTimeUtil::serverTimeScale(), -1);
    // The zone is still 0 as well. With an accepted offset, midnight would give another stamp.
    EXPECT_EQ(DateTimeUtil::CreatServerStamp(1970, 1, 1, 0, 0), EPOCH);
    DateTimeUtil::Sync(1000, 0, std::nan(""));
    EXPECT_EQ(DateTimeUtil::serverTimeScale(), -1);
}

TEST(GameTime, ConvertsServerSeconds) {
    // Ticks are ten-millionths of a second, so this is EPOCH times 10,000,000.
    EXPECT_EQ(DateTimeUtil::ConvertServerTicksToClientTicks(0), 621355968000000000);
    EXPECT_EQ(DateTimeUtil::CreatDateTimeFromServerTicks(86400), DateTime(1970, 1, 2));
    // So many seconds don't fit into a count of ticks. The conversion has to throw rather than
    // wrap round to some other date.
    EXPECT_THROW(DateTimeUtil::CreatDateTimeFromServerTicks(INT64_MAX), std::out_of_range);
}

TEST(GameTime, CountsDown) {
    engine::TestEngine engine;
    DateTimeUtil::Sync(0, 0, 1);
    ServerClock clock(5);
    EXPECT_FALSE(clock.IsOnTime());
    // The host's clock is moved by hand to exactly the end, and that moment already counts as on
    // time.
    engine.GetHost().utcTicks += 5 * base::TICKS_PER_SECOND;
    EXPECT_TRUE(clock.IsOnTime());
    EXPECT_EQ(clock.GetDurationTime(), 5);
    clock.Reset();
    // Reset starts the countdown afresh from now, with the full 5 seconds.
    EXPECT_EQ(clock.GetRemainingTime(), 5);
    EXPECT_EQ(ServerClock().GetRemainingTime(), 0);
}

TEST(VariableTable, ANameKeepsItsFirstType) {
    engine::TestEngine engine;
    VariableTable table;
    table.SetIntegerParameter("a", 5);
    // Setting a name with another type is ignored without an exception. Reading it with the wrong
    // type throws, as shown below.
    table.SetStringParameter("a", "text");
    EXPECT_TRUE(table.HasIntegerParameter("a") && table.HasParameter("a") && !table.HasStringParameter("a"));
    EXPECT_EQ(table.GetIntegerParameter("a"), 5);
    try {
        table.GetStringParameter("a");
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "invalid parameter: a");
    }
    table.Clear();
    EXPECT_TRUE(table.IsEmpty());
    // Clear forgets the types too, so the name may now hold a string. A null string is stored as
    // null and counts as a value.
    table.SetStringParameter("a", nullptr);
    EXPECT_TRUE(table.GetStringParameter("a").IsNull());
}

using Ints = std::vector<int>;

TEST(ArrayTools, ReturnNewArrays) {
    using namespace ArrayTools;
    const Ints array{0, 1, 2, 3, 4, 5};
    struct Case {
        const char* name;
        Ints result, expected;
    };
    // The functions leave `array` as it is and return a copy, so the cases can share it. Shift
    // takes a start, a count and a distance, and stops at the ends: moving {1, 2} by 5 puts them
    // last. The end index is exclusive for SubArray(1, 3), which gives {1, 2}, but inclusive for
    // Update(2, 3), which changes both elements.
    for (auto& [name, result, expected] : std::vector<Case>{
             {"InsertAt", InsertAt(array, Ints{8, 9}, 1), {0, 8, 9, 1, 2, 3, 4, 5}},
             {"Push", Push(array, 9), {9, 0, 1, 2, 3, 4, 5}},
             {"PushLast", PushLast(array, 9), {0, 1, 2, 3, 4, 5, 9}},
             {"RemoveRange", RemoveRange(array, 1, 1), {0, 2, 3, 4, 5}},
             {"Pop", Pop(array, 2), {2, 3, 4, 5}},
             {"PopLast", PopLast(array), {0, 1, 2, 3, 4}},
             {"Remove", Remove(Ints{1, 2, 1}, 1), {2, 1}},
             {"RemoveAll", RemoveAll(Ints{1, 2, 1}, 1), {2}},
             {"Shift", Shift(array, 1, 2, 5), {0, 3, 4, 5, 1, 2}},
             {"Shift to the front", Shift(array, 3, 2, -9), {3, 4, 0, 1, 2, 5}},
             {"Shl of the last", Shl(array, 5), {0, 1, 2, 3, 5, 4}},
             {"Shl of the first", Shl(array, 0), array},
             {"Shr of the last", Shr(array, 5), array},
             {"SubArray", SubArray(array, 1, 3), {1, 2}},
             {"Concat", Concat(std::vector<Ints>{{1}, {}, {2, 3}}), {1, 2, 3}},
             {"Update",
              Update(
                  array, [](int value, int index) { return value * index; }, 2, 3),
              {0, 1, 4, 9, 4, 5}},
             {"Create", Create(3, [](int i) { return i * i; }), {0, 1, 4}},
         })
        EXPECT_EQ(result, expected) << name;
    // Index 5 is valid, but two elements from there would reach past the end.
    EXPECT_THROW(RemoveAt(array, 5, 2), std::out_of_range);
}

TEST(ArrayTools, ChangeAtRandomOnlyWhatTheyMay) {
    using namespace ArrayTools;
    engine::TestEngine engine;
    EXPECT_EQ(Sow(Ints{}, 7, 1), Ints{7});
    Ints array(50);
    std::iota(array.begin(), array.end(), 0);
    // Both bounds are inclusive: places 10 to 39 may change, while 0 to 9 and 40 to 49 must not.
    Ints shuffled = Shuffle(array, 10, 39);
    EXPECT_TRUE(std::equal(array.begin(), array.begin() + 10, shuffled.begin()));
    EXPECT_TRUE(std::equal(array.begin() + 40, array.end(), shuffled.begin() + 40));
    EXPECT_NE(shuffled, array);
    // Sorting shows that the shuffle lost and doubled nothing.
    std::sort(shuffled.begin(), shuffled.end());
    EXPECT_EQ(shuffled, array);
    // Here the upper bound is exclusive, so 5 must not turn up.
    for (int value : CreateRandom(100, 3, 5)) EXPECT_TRUE(value == 3 || value == 4);
}

TEST(Curves, BeginAndEndAtTheirPoints) {
    using namespace Framework::Algorithm;
    base::Vector3 p0(0, 1, 0), p1(2, 0, 1), p2(3, 3, 3), p3(9, 9, 0);
    EXPECT_EQ(CalculateCubicBezierPoint(0, p0, p1, p2, p3), p0);
    EXPECT_EQ(CalculateCubicBezierPoint(1, p0, p1, p2, p3), p3);
    // This curve runs from p1 to p2. The outer points shape it but don't lie on this piece, unlike
    // the Bezier curve, which runs from p0 to p3.
    EXPECT_EQ(CatmullRomPoint(0, p0, p1, p2, p3), p1);
    EXPECT_EQ(CatmullRomPoint(1, p0, p1, p2, p3), p2);
}

TEST(CoorTrans, TellsWhereATapMeetsAnObject) {
    engine::TestEngine engine;
    auto& eye = engine::SceneObject::Create("Eye");
    eye.SetTag("MainCamera");
    auto& camera = eye.Add<engine::Camera>();
    camera.orthographic = true;
    auto& wheel = engine::SceneObject::Create("Wheel");
    wheel.GetTransform().SetPosition({1, 2, 0});
    wheel.GetTransform().SetLocalScale({2, 2, 2});
    auto& probe = wheel.Add<Framework::CoorTrans>();
    engine.Step(0.1);
    // Without a press there is no hit, and the answer is the zero vector.
    EXPECT_EQ(probe.WorldToObject("Wheel"), base::Vector3());
    engine::Input::MovePointer({camera.PixelWidth() / 2.0f, camera.PixelHeight() / 2.0f});
    engine::Input::Press(engine::Input::POINTER);
    engine.Step(0.1);
    // The tap goes through the world's origin. In the wheel's space that is (0 - 1) / 2 = -0.5 and
    // (0 - 2) / 2 = -1, since its position is subtracted before its scale divides.
    EXPECT_LT(glm::distance(probe.WorldToObject("Wheel"), base::Vector3(-0.5f, -1, 0)), 1e-5f);
    engine.Step(0.1);
    // The pointer is still down, but the press counts just in the frame in which it began.
    EXPECT_EQ(probe.WorldToObject("Wheel"), base::Vector3());
}

// Writes what it receives into one string, so that a single comparison covers names, parameters
// and order. The overload for a plain string leaves its value out, and dump() puts text values in
// quotes.
struct Recorder : AnalyticsBackend {
    std::string sent;
    void CustomEvent(const std::string& name, const std::string&) override { sent += name + ";"; }
    void CustomEvent(const std::string& name, const Parameters& data) override {
        sent += name;
        for (auto& [key, value] : data) sent += " " + key + "=" + value.dump();
        sent += ";";
    }
};

TEST(Analytics, SendsEachEventOnce) {
    engine::TestEngine engine;
    auto recorder = std::make_shared<Recorder>();
    auto& analytics = AnalyticsUtil::Instance();
    analytics.AddBackend(recorder);
    // No event has been created yet, so this sends nothing.
    analytics.SendEvent();
    analytics.CreateEvent("XUIOpen");
    analytics.SetEventParam("Name", "Main");
    // A name can be set once per event. The first value, "Main", survives the failed call and is
    // sent.
    EXPECT_THROW(analytics.SetEventParam("Name", "Other"), std::invalid_argument);
    analytics.SetEventParam("Time", 2.5);
    analytics.SendEvent();
    // Sending uses the event up, so a second call has nothing left to send.
    analytics.SendEvent();
    analytics.CreateEvent("Bare");
    analytics.SendEvent();
    analytics.SendEvent("Single", "value");
    EXPECT_EQ(recorder->sent, "XUIOpen Name=\"Main\" Time=2.5;Bare;Single;");
    analytics.RemoveBackend(recorder);

    base::LogCapture log;
    analytics.CreateEvent("Big");
    for (int i = 0; i < 10; ++i) analytics.SetEventParam("p" + std::to_string(i), i);
    analytics.SendEvent();
    // Ten parameters were set, but nine reach the host, and the log says that there were too many.
    EXPECT_EQ(engine.GetHost().customEvents.back().second.size(), 9u);
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "Analytics Event with too many params."));
}

// A singleton whose constructor fails the first time. `tries` is static, so it outlives the failed
// object and counts attempts.
class Manager : public base::Singleton<Manager> {
public:
    static inline int tries = 0;

private:
    // The constructor is private, so the base needs this to create the object.
    friend base::Singleton<Manager>;
    Manager() {
        if (++tries == 1) throw std::runtime_error("no luck");
    }
};

TEST(Singleton, IsMadeOnce) {
    base::LogCapture log;
    EXPECT_THROW(Manager::Instance(), std::runtime_error);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Manager> 创建失败：no luck"));
    // The failure isn't remembered: the next call tries again. Had both calls here made an object,
    // `tries` would be 3.
    EXPECT_EQ(&Manager::Instance(), &Manager::Instance());
    EXPECT_EQ(Manager::tries, 2);
}

}  // namespace
