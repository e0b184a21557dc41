/*
 * Splits the time between two dates into parts for scripts, and formats countdowns and dates as
 * text. Both countdown functions end in GetTimeBySeconds, which does the clamping and the choice
 * of format.
 */
#include "ui/controls/date_time.h"

#include "base/describe.h"
#include "base/format.h"

namespace XUI {

using namespace base;

// The parts add up to the span, while the last two fields each hold all of it: 90061 seconds give
// 1 day, 1 hour, 1 minute and 1 second, with a TotalSeconds of 90061.
std::shared_ptr<CustomTimeSpan> XUIDateTime::GetTimeSpanInfo(DateTime minuendTime, DateTime subtrahendTime) {
    const TimeSpan span = minuendTime - subtrahendTime;
    return std::make_shared<CustomTimeSpan>(CustomTimeSpan{span.Days(), span.Hours(), span.Minutes(), span.Seconds(),
                                                           span.Milliseconds(), span.ticks,
                                                           span.ticks / TICKS_PER_SECOND});
}

std::string XUIDateTime::GetTimeBySeconds(double remainingSeconds) {
    const TimeSpan span = std::max(TimeSpan::FromSeconds(remainingSeconds), TimeSpan());
    // Counts all hours of the span, not those left over after whole days, so 90000 seconds give
    // "25:00:00". Fractions of a second are dropped: 59.9 gives "00:59".
    const int64_t hours = span.ticks / TICKS_PER_HOUR;
    if (hours == 0) return Format("{0:00}:{1:00}", span.Minutes(), span.Seconds());
    return Format("{0:00}:{1:00}:{2:00}", hours, span.Minutes(), span.Seconds());
}

std::string XUIDateTime::GetTimeByDate(DateTime endTime) {
    // An end that has passed gives a negative number, which is shown as "00:00".
    return GetTimeBySeconds((endTime - DateTimeUtil::GameTimeNow()).TotalSeconds());
}

std::string XUIDateTime::GetDateFormatStr(DateTime dateTime, const std::string& timeFormatStr) {
    return dateTime.Text(timeFormatStr);
}

DESCRIBE(CustomTimeSpan, "XUI.CustomTimeSpan") {
    type.constructor<>();
    MEMBERS(Days, Hours, Minutes, Seconds, Milliseconds, Ticks, TotalSeconds);
}

// Scripts may pass a format for days as second argument. It is ignored, because countdowns show hours at most.
DESCRIBE(XUIDateTime, "XUI.XUIDateTime") {
    using Self = XUIDateTime;
    MEMBERS(GetTimeSpanInfo, GetDateFormatStr);
    type.function(
        "GetTimeBySeconds", [](double seconds, const std::string&) { return Self::GetTimeBySeconds(seconds); }, "");
    type.function(
        "GetTimeByDate", [](DateTime end, const std::string&) { return Self::GetTimeByDate(end); }, "");
}

}  // namespace XUI
