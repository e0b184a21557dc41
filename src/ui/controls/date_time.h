// Countdowns as the interface writes them.
#pragma once

#include "utils/date_time_util.h"

namespace XUI {

struct CustomTimeSpan {
    using IsObject = void;
    int Days = 0, Hours = 0, Minutes = 0, Seconds = 0, Milliseconds = 0;  // all with the sign of the whole
    int64_t Ticks = 0;                                                    // the whole, in 100 nanoseconds
    int64_t TotalSeconds = 0;                                             // the whole
};

struct XUIDateTime {
    static std::shared_ptr<CustomTimeSpan> GetTimeSpanInfo(DateTime minuendTime, DateTime subtrahendTime);
    // "59:59", from an hour on "01:00:00"; what is over shows as zero.
    static std::string GetTimeBySeconds(double remainingSeconds);
    static std::string GetTimeByDate(DateTime endTime);  // from now, by the game's time
    static std::string GetDateFormatStr(DateTime dateTime, const std::string& timeFormatStr);
};

}  // namespace XUI
