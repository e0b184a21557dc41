// Texts of the interface for countdowns and dates.
#pragma once

#include "utils/date_time_util.h"

namespace XUI {

struct CustomTimeSpan {
    using IsObject = void;
    int Days = 0, Hours = 0, Minutes = 0, Seconds = 0, Milliseconds = 0;  // all have the sign of the whole span
    int64_t Ticks = 0;                                                    // the whole span, in units of 100 nanoseconds
    int64_t TotalSeconds = 0;                                             // the whole span, truncated
};

struct XUIDateTime {
    static std::shared_ptr<CustomTimeSpan> GetTimeSpanInfo(DateTime minuendTime, DateTime subtrahendTime);
    // "59:59", or "01:00:00" from one hour on. Negative values are shown as zero.
    static std::string GetTimeBySeconds(double remainingSeconds);
    static std::string GetTimeByDate(DateTime endTime);  // what remains until then, by the game's clock
    static std::string GetDateFormatStr(DateTime dateTime, const std::string& timeFormatStr);
};

}  // namespace XUI
