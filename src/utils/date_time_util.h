// Game time: the server's time at the last synchronisation, continued by the device's clock.
#pragma once

#include "base/callback.h"
#include "base/date_time.h"

using base::DateTime;
using base::TimeSpan;

// Until the first synchronisation, game time is the device's universal time.
class DateTimeUtil {
public:
    static constexpr int64_t ServerClientZeroOffset = base::UNIX_EPOCH_SECONDS;
    static constexpr int32_t ServerClientRate = base::TICKS_PER_SECOND;

    using SyncCallback = base::Callback<void(int serverticks, int timezone, double scale)>;

    // Synchronises game time with the server. `serverticks` is the server's time in Unix seconds, `timezone` its time
    // zone in hours east of UTC, and `scale` the speed of its time: at 0 it stands still, below 0 it runs backwards.
    // Implausibly large values of `timezone` and `scale` are ignored.
    static void Sync(int serverticks, int timezone, double scale);
    static SyncCallback AddSyncCallBack(SyncCallback action);  // returns `action`
    static void RemoveSyncCallBack(SyncCallback action);

    static DateTime GameTimeNow();
    static double TotalSecond();  // of game time, since the year 1
    static double serverTimeScale();
    static TimeSpan& LocalDebugOffset();  // added to every game time

    static DateTime CalculateEndTime(float durationSecondsTime);
    static DateTime CalculateEndTime(DateTime startTime, float durationSecondsTime);
    static float CalculateTimeOffset(DateTime minuendTime, DateTime subtrahendTime);  // in seconds

    // Conversions between universal time, the server's time zone and the device's.
    static DateTime GameTimeToLocalTime(DateTime datetime);
    static DateTime ConfigTimeToLocalTime(DateTime datetime);
    static double CreatServerStamp(DateTime serverLocalTime);  // comparable with TotalSecond
    static double CreatServerStamp(int year, int month, int day, int hour, int minue);

    // Server times are Unix seconds, though they are called ticks.
    static DateTime CreatDateTimeFromServerTicks(int64_t ticks);
    static int64_t ConvertServerTicksToClientTicks(int64_t ticks);
    static DateTime CreatDateTimeFromServerTicksTest(int64_t ticks);  // always the start of the year 1
};

// A countdown on game time.
class ServerClock {
public:
    ServerClock() { Reset(); }
    explicit ServerClock(float time) { Redifine(time); }

    void Start() { startTime_ = DateTimeUtil::GameTimeNow(); }
    void Redifine(float time);  // counts down `time` seconds from now
    void Reset();               // restarts with the same length

    float GetRemainingTime() const;  // in seconds; negative once the end has passed
    float GetDurationTime() const;
    bool IsOnTime() const { return GetRemainingTime() <= 0; }

private:
    DateTime startTime_, endTime_;
    TimeSpan defineTime_;
};
