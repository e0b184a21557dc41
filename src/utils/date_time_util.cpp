/*
 * Derives game time from two readings taken at the last Sync, the server's time and the device's,
 * plus the scaled time that the device's clock has counted since. The readings live in one
 * Synchronisation service of the current engine. ServerClock stores fixed start and end points on
 * this time line, so a later Sync or a new debug offset changes its remaining time at once.
 */
#include "utils/date_time_util.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/engine.h"

namespace {

constexpr int MAX_ZONE_HOURS = 24;
constexpr double MAX_SCALE = 1e4;  // so fast that game time reaches DateTime's limit, the year 9999, in a year

DateTime DeviceNow() {
    return DateTime(engine::Current().GetHost().UtcTicks());
}

TimeSpan DeviceZone() {
    auto& host = engine::Current().GetHost();
    // The offset is the one valid now, and the conversions below apply it to whatever date they
    // are given.
    return {host.LocalOffsetMinutes(host.UtcTicks()) * base::TICKS_PER_MINUTE};
}

// The client's last synchronisation with the server's clock.
struct Synchronisation {
    DateTime syncserverDateTime = DeviceNow();
    // Copied rather than read again, so that elapsed time starts from exactly the same instant. It
    // relies on syncserverDateTime being declared first, since members are initialised in order of
    // declaration.
    DateTime synclocalDateTime = syncserverDateTime;
    double serverTimeScale = 1;
    TimeSpan serverTimeZoneOffset;
    TimeSpan localDebugOffset;
    base::Event<int, int, double> onSyncTime;
};

Synchronisation& Last() {
    return engine::Current().Service<Synchronisation>();
}

}  // namespace

TimeSpan& DateTimeUtil::LocalDebugOffset() {
    return Last().localDebugOffset;
}

void DateTimeUtil::Sync(int serverticks, int timezone, double scale) {
    Synchronisation& last = Last();
    last.syncserverDateTime = CreatDateTimeFromServerTicks(serverticks);
    last.synclocalDateTime = DeviceNow();
    // A rejected value leaves the previous scale in force. NaN also ends up in the warning, as its
    // comparison is false.
    if (std::abs(scale) <= MAX_SCALE)
        last.serverTimeScale = scale;
    else
        base::log::Warning("The server's time scale makes no sense and is ignored");
    // Widened first because std::abs of the smallest int would overflow. Zones from -24 to 24
    // pass, both included.
    if (std::abs(int64_t(timezone)) <= MAX_ZONE_HOURS)
        last.serverTimeZoneOffset = TimeSpan::FromHours(timezone);
    else
        base::log::Warning("The server's time zone makes no sense and is ignored");
    // Comes last so that callbacks already see the new game time. They receive the values as
    // passed in, including ones ignored above.
    last.onSyncTime.CallEach(serverticks, timezone, scale);
}

DateTimeUtil::SyncCallback DateTimeUtil::AddSyncCallBack(SyncCallback action) {
    Last().onSyncTime.Add(action);
    return action;
}
void DateTimeUtil::RemoveSyncCallBack(SyncCallback action) {
    Last().onSyncTime.Remove(action);
}

DateTime DateTimeUtil::GameTimeNow() {
    Synchronisation& last = Last();
    // With a scale of 2, a server time of 12:00:00 at Sync reads 12:00:20 ten device seconds
    // later. The debug offset is added unscaled.
    TimeSpan elapsed = DeviceNow() - last.synclocalDateTime;
    return last.syncserverDateTime + TimeSpan::FromSeconds(elapsed.TotalSeconds() * last.serverTimeScale) +
           last.localDebugOffset;
}

double DateTimeUtil::TotalSecond() {
    return GameTimeNow().TotalSeconds();
}
double DateTimeUtil::serverTimeScale() {
    return Last().serverTimeScale;
}

DateTime DateTimeUtil::CalculateEndTime(float durationSecondsTime) {
    return CalculateEndTime(GameTimeNow(), durationSecondsTime);
}
DateTime DateTimeUtil::CalculateEndTime(DateTime startTime, float durationSecondsTime) {
    return startTime + TimeSpan::FromSeconds(durationSecondsTime);
}
float DateTimeUtil::CalculateTimeOffset(DateTime minuendTime, DateTime subtrahendTime) {
    return float((minuendTime - subtrahendTime).TotalSeconds());
}

DateTime DateTimeUtil::GameTimeToLocalTime(DateTime datetime) {
    return datetime + DeviceZone();
}
DateTime DateTimeUtil::ConfigTimeToLocalTime(DateTime datetime) {
    // For a server at UTC+8 and a device at UTC+1, 12:00 in the server's zone becomes 05:00 on the
    // device.
    return datetime + (DeviceZone() - Last().serverTimeZoneOffset);
}
double DateTimeUtil::CreatServerStamp(DateTime serverLocalTime) {
    return (serverLocalTime - Last().serverTimeZoneOffset).TotalSeconds();
}
double DateTimeUtil::CreatServerStamp(int year, int month, int day, int hour, int minue) {
    return CreatServerStamp(DateTime(year, month, day, hour, minue));
}

DateTime DateTimeUtil::CreatDateTimeFromServerTicks(int64_t ticks) {
    return DateTime::FromUnixSeconds(ticks);
}
int64_t DateTimeUtil::ConvertServerTicksToClientTicks(int64_t ticks) {
    // Multiplies unsigned because signed overflow would be undefined; huge inputs wrap around
    // instead. An input of 0 gives the Unix epoch in ticks.
    return int64_t(uint64_t(ticks) * ServerClientRate + uint64_t(ServerClientZeroOffset) * ServerClientRate);
}
DateTime DateTimeUtil::CreatDateTimeFromServerTicksTest(int64_t) {
    return {};
}

void ServerClock::Redifine(float time) {
    // Must be set before Reset, which computes the end from it.
    defineTime_ = TimeSpan::FromSeconds(time);
    Reset();
}
void ServerClock::Reset() {
    Start();
    endTime_ = startTime_ + defineTime_;
}
float ServerClock::GetRemainingTime() const {
    return float((endTime_ - DateTimeUtil::GameTimeNow()).TotalSeconds());
}
float ServerClock::GetDurationTime() const {
    return float((DateTimeUtil::GameTimeNow() - startTime_).TotalSeconds());
}

DESCRIBE(DateTimeUtil, "DateTimeUtil") {
    using Util = DateTimeUtil;
    MEMBERS(Sync, AddSyncCallBack, RemoveSyncCallBack, CalculateTimeOffset, GameTimeToLocalTime, ConfigTimeToLocalTime,
            CreatDateTimeFromServerTicks, ConvertServerTicksToClientTicks, CreatDateTimeFromServerTicksTest);
    PROPERTIES(GameTimeNow, TotalSecond, serverTimeScale);
    type.staticProperty("LocalDebugOffset", &Util::LocalDebugOffset,
                        [](TimeSpan offset) { Util::LocalDebugOffset() = offset; });
    type.function("CalculateEndTime", [](float seconds) { return Util::CalculateEndTime(seconds); });
    type.function("CalculateEndTime",
                  [](DateTime start, float seconds) { return Util::CalculateEndTime(start, seconds); });
    type.function("CreatServerStamp", [](DateTime time) { return Util::CreatServerStamp(time); });
    type.function("CreatServerStamp", [](int year, int month, int day, int hour, int minute) {
        return Util::CreatServerStamp(year, month, day, hour, minute);
    });
}
