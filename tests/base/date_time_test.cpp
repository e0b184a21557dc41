/*
 * Checks dates as counts of ticks, 100 nanoseconds each, from the start of year 1, along with
 * their limits, their written forms and the parts of a time span. Values outside the range have to
 * throw instead of wrapping round.
 */
#include "base/date_time.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(DateTime, CountsTicksFromYearOne) {
    struct Case {
        DateTime date;
        int64_t ticks;
    };
    for (auto& [date, ticks] :
         {Case{{1, 1, 1}, 0}, Case{{1970, 1, 1}, 621355968000000000},
          Case{{2000, 2, 29, 12, 30, 15}, 630874242150000000}, Case{{9999, 12, 31, 23, 59, 59}, 3155378975990000000}}) {
        EXPECT_EQ(date.Ticks(), ticks);
        // Taking a date apart and putting it together again must lose nothing.
        EXPECT_EQ(DateTime(date.Year(), date.Month(), date.Day()) + date.TimeOfDay(), date);
    }
    EXPECT_EQ(DateTime::FromUnixSeconds(951827415), DateTime(2000, 2, 29, 12, 30, 15));
    // Times 10 million ticks a second, this is the count given for 1970 above.
    EXPECT_EQ(DateTime::FromUnixSeconds(0).TotalSeconds(), 62135596800);
}

TEST(DateTime, RefusesDatesThatDontExist) {
    EXPECT_THROW(DateTime(2023, 2, 29), std::out_of_range);
    // Cut down to a byte, 257 would be 1 and pass for January.
    EXPECT_THROW(DateTime(2023, 257, 1), std::out_of_range);
    EXPECT_THROW(DateTime(2023, 1, 1, 24), std::out_of_range);
    EXPECT_THROW(DateTime() - TimeSpan{1}, std::out_of_range);
    EXPECT_THROW(DateTime(2023, 1, 1) + TimeSpan{INT64_MAX}, std::out_of_range);
    EXPECT_THROW(DateTime::FromUnixSeconds(INT64_MAX), std::out_of_range);
    EXPECT_THROW(TimeSpan::FromSeconds(NAN), std::out_of_range);
    EXPECT_THROW(TimeSpan::FromHours(INT32_MAX), std::out_of_range);
    // The least 64-bit number has no positive counterpart.
    EXPECT_THROW(-TimeSpan{INT64_MIN}, std::out_of_range);
}

TEST(DateTime, IsWrittenByAPattern) {
    // Adds 0.1234567 seconds. Six digits are written as 123456, so further digits are cut off and
    // not rounded.
    DateTime date = DateTime(2024, 3, 5, 14, 7, 9) + TimeSpan{1234567};
    struct Case {
        const char *pattern, *text;
    };
    // Quotes and the backslash keep letters from being read as parts of the date, and a quote left
    // open runs to the end of the pattern.
    for (auto [pattern, text] :
         {Case{"yyyy-MM-dd HH:mm:ss", "2024-03-05 14:07:09"}, Case{"M/d/yy h:m:s tt", "3/5/24 2:7:9 PM"},
          Case{"dddd, d MMMM; ddd MMM", "Tuesday, 5 March; Tue Mar"}, Case{"ss.fff", "09.123"}, Case{"%d", "5"},
          Case{"s.FFFFFF s.FFFFFFF", "9.123456 9.1234567"}, Case{"yyyy年M月d日", "2024年3月5日"},
          Case{"HH'h' \\m \"mm", "14h m mm"}, Case{"", ""}})
        EXPECT_EQ(date.Text(pattern), text);
    // Midnight is 12 on the twelve-hour clock, and FF writes nothing for an empty fraction.
    EXPECT_EQ(DateTime(2024, 1, 1, 0, 30, 0).Text("hh:mm t sFF"), "12:30 A 0");
    EXPECT_EQ(DateTime(2024, 1, 1, 12).Text("h tt"), "12 PM");
}

TEST(TimeSpan, SplitsIntoParts) {
    // 93784.5 is 86400 + 2 * 3600 + 3 * 60 + 4.5 seconds.
    TimeSpan span = TimeSpan::FromSeconds(93784.5);
    EXPECT_EQ((std::vector{span.Days(), span.Hours(), span.Minutes(), span.Seconds(), span.Milliseconds()}),
              (std::vector{1, 2, 3, 4, 500}));
    EXPECT_EQ((-span).Hours(), -2);
    // -0.6 milliseconds are rounded to a whole -1.
    EXPECT_EQ(TimeSpan::FromSeconds(-0.0006).ticks, -TICKS_PER_MILLISECOND);
}

}  // namespace
}  // namespace base
