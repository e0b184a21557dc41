// The game's time: the server's clock, carried on by the device's.
#pragma once

#include "base/callback.h"
#include "base/date_time.h"

using base::DateTime;
using base::TimeSpan;

// Until the first synchronisation it is the device's universal time.
class DateTimeUtil {
public:
    static constexpr int64_t ServerClientZeroOffset = base::UNIX_EPOCH_SECONDS;
    static constexpr int32_t ServerClientRate = base::TICKS_PER_SECOND;

    using SyncCallback = base::Callback<void(int serverticks, int timezone, double scale)>;

    // What the server says: its time in Unix seconds, its time zone in hours east, and how fast its time runs; 0 stands
    // still and below that time runs back. A zone or scale that no clock has is ignored.
    static void Sync(int serverticks, int timezone, double scale);
    static SyncCallback AddSyncCallBack(SyncCallback action);  // returns it
    static void RemoveSyncCallBack(SyncCallback action);

    static DateTime GameTimeNow();
    static double TotalSecond();  // of game time, since the year 1
    static double serverTimeScale();
    static TimeSpan& LocalDebugOffset();  // added to every game time

    static DateTime CalculateEndTime(float durationSecondsTime);
    static DateTime CalculateEndTime(DateTime startTime, float durationSecondsTime);
    static float CalculateTimeOffset(DateTime minuendTime, DateTime subtrahendTime);  // in seconds

    // Between universal time, the server's zone and the device's.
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
    void Redifine(float time);  // counts so many seconds from now
    void Reset();               // the same length again from now

    float GetRemainingTime() const;  // in seconds; negative once the end has passed
    float GetDurationTime() const;
    bool IsOnTime() const { return GetRemainingTime() <= 0; }

private:
    DateTime startTime_, endTime_;
    TimeSpan defineTime_;
};
