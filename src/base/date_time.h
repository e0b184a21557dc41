// Dates and durations in ticks of 100 ns. Dates count from the start of year 1 and know no time zone.
#pragma once

#include "base/common.h"

namespace base {

inline constexpr int64_t TICKS_PER_MILLISECOND = 10'000;
inline constexpr int64_t TICKS_PER_SECOND = 10'000'000;
inline constexpr int64_t TICKS_PER_MINUTE = 60 * TICKS_PER_SECOND;
inline constexpr int64_t TICKS_PER_HOUR = 60 * TICKS_PER_MINUTE;
inline constexpr int64_t TICKS_PER_DAY = 24 * TICKS_PER_HOUR;
inline constexpr int64_t UNIX_EPOCH_SECONDS = 62'135'596'800;  // from the start of year 1 to 1970

// A duration. All its parts have the sign of the whole. Making one that doesn't fit into 64 bits throws
// std::out_of_range.
struct TimeSpan {
    int64_t ticks = 0;

    // Rounded to the nearest millisecond.
    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromHours(int hours) { return Of(__int128{hours} * TICKS_PER_HOUR); }

    int Days() const { return int(ticks / TICKS_PER_DAY); }
    int Hours() const { return int(ticks / TICKS_PER_HOUR % 24); }
    int Minutes() const { return int(ticks / TICKS_PER_MINUTE % 60); }
    int Seconds() const { return int(ticks / TICKS_PER_SECOND % 60); }
    int Milliseconds() const { return int(ticks / TICKS_PER_MILLISECOND % 1000); }
    double TotalSeconds() const { return double(ticks) / TICKS_PER_SECOND; }

    auto operator<=>(const TimeSpan&) const = default;
    friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return Of(__int128{a.ticks} + b.ticks); }
    friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return Of(__int128{a.ticks} - b.ticks); }
    friend TimeSpan operator-(TimeSpan a) { return TimeSpan() - a; }

private:
    static TimeSpan Of(__int128 ticks);
};

// A date between the years 1 and 9999. Making or computing one outside of them throws std::out_of_range.
class DateTime {
public:
    DateTime() = default;
    explicit DateTime(int64_t ticks);
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime FromUnixSeconds(int64_t seconds);

    int64_t Ticks() const { return ticks_; }
    double TotalSeconds() const { return double(ticks_) / TICKS_PER_SECOND; }

    int Year() const;
    int Month() const;
    int Day() const;
    int DayOfWeek() const;  // 0 is Sunday
    TimeSpan TimeOfDay() const { return {ticks_ % TICKS_PER_DAY}; }

    // Formats the date by a pattern like "yyyy-MM-dd HH:mm:ss.fff". The letters are y, M, d, H, h, m, s, f, F and t (AM
    // or PM); a repeated letter gives a longer form. Text in quotes or behind a backslash is copied as it is, and so is
    // all else except "%", which is left out.
    std::string Text(std::string_view pattern) const;

    auto operator<=>(const DateTime&) const = default;
    friend DateTime operator+(DateTime date, TimeSpan span);
    friend DateTime operator-(DateTime date, TimeSpan span) { return date + -span; }
    friend TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks_ - b.ticks_}; }

private:
    int64_t ticks_ = 0;
};

}  // namespace base
