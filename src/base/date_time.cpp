/*
 * Turns tick counts into calendar parts, builds them from calendar parts or Unix time, and prints
 * them by a pattern. Year, month, day and weekday come from a whole-day count shifted to 1970,
 * which std::chrono takes apart, while clock parts come from the ticks left over within the day.
 * Text cuts the pattern into runs and asks Part for the text of each run that isn't quoted,
 * escaped or a percent sign. Ranges are checked when a value is made, so the getters rely on ticks
 * from 0 to just below END.
 */
#include "base/date_time.h"

#include "base/format.h"

namespace base {
namespace {

constexpr int64_t END = 3'155'378'976'000'000'000;  // the start of the year 10000
// 719162 days. DayOf subtracts it and the calendar constructor adds it, so the two must stay
// inverse.
constexpr int EPOCH_DAYS = int(UNIX_EPOCH_SECONDS / 86400);

constexpr const char* DAYS[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr const char* MONTHS[] = {"January", "February", "March",     "April",   "May",      "June",
                                  "July",    "August",   "September", "October", "November", "December"};

// Ticks are never negative, so the division rounds down to the start of the day, also before 1970.
std::chrono::sys_days DayOf(const DateTime& date) {
    return std::chrono::sys_days(std::chrono::days(int(date.Ticks() / TICKS_PER_DAY) - EPOCH_DAYS));
}
std::chrono::year_month_day Calendar(const DateTime& date) {
    return DayOf(date);
}

// Pads to a minimum width and never cuts: 5 with two digits gives "05", 2024 with three stays
// "2024".
std::string Padded(int64_t number, size_t digits) {
    std::string text = std::to_string(number);
    return std::string(digits > text.size() ? digits - text.size() : 0, '0') + text;
}

std::string Name(const char* name, size_t letters) {
    return letters == 3 ? std::string(name, 3) : name;
}

// The text for a pattern letter that is repeated `count` times; none if the letter has no meaning.
std::optional<std::string> Part(const DateTime& date, char letter, size_t count) {
    TimeSpan time = date.TimeOfDay();
    size_t two = std::min<size_t>(count, 2);
    switch (letter) {
        case 'y':
            return count <= 2 ? Padded(date.Year() % 100, count) : Padded(date.Year(), count);
        case 'M':
            return count <= 2 ? Padded(date.Month(), count) : Name(MONTHS[date.Month() - 1], count);
        case 'd':
            return count <= 2 ? Padded(date.Day(), count) : Name(DAYS[date.DayOfWeek()], count);
        case 'H':
            return Padded(time.Hours(), two);
        case 'h':
            // Maps 0 to 12, 12 to 12 and 13 to 1, so midnight and noon both show as 12.
            return Padded((time.Hours() + 11) % 12 + 1, two);
        case 'm':
            return Padded(time.Minutes(), two);
        case 's':
            return Padded(time.Seconds(), two);
        case 'f':
            // Cuts instead of rounding: 1'239'999 ticks give "0123" for "ffff". More than seven
            // letters still give seven digits.
            return Padded(time.ticks % TICKS_PER_SECOND, 7).substr(0, count);
        case 'F': {  // as "f", but without zeros at the end
            const std::string digits = Padded(time.ticks % TICKS_PER_SECOND, 7).substr(0, count);
            // With only zeros the search returns npos, and adding 1 wraps it to 0, which leaves an
            // empty text.
            return digits.substr(0, digits.find_last_not_of('0') + 1);
        }
        case 't':
            return std::string(time.Hours() < 12 ? "AM" : "PM").substr(0, count);
        default:
            return std::nullopt;
    }
}

}  // namespace

TimeSpan TimeSpan::Of(__int128 ticks) {
    // The cast drops the high bits, so the values differ exactly when the duration doesn't fit.
    if (ticks != int64_t(ticks)) throw std::out_of_range("duration out of range");
    return {int64_t(ticks)};
}

TimeSpan TimeSpan::FromSeconds(double seconds) {
    double milliseconds = std::round(seconds * 1000);
    // Negated so that NaN, which fails every comparison, throws too. The limit keeps the
    // multiplication below from overflowing.
    if (!(std::fabs(milliseconds) < double(INT64_MAX / TICKS_PER_MILLISECOND)))
        throw std::out_of_range("duration out of range: " + ToText(seconds) + " s");
    return {int64_t(milliseconds) * TICKS_PER_MILLISECOND};
}

DateTime::DateTime(int64_t ticks) : ticks_(ticks) {
    if (ticks < 0 || ticks >= END) throw std::out_of_range("date out of range: " + std::to_string(ticks) + " ticks");
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
    std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    auto within = [](int value, int end) { return value >= 0 && value < end; };
    // The plain ints are checked as well because the chrono types store fewer bits and could wrap
    // a large number into a valid one. ok() then rejects month 0, day 0 and days such as 30
    // February.
    if (year < 1 || year > 9999 || !within(month, 13) || !within(day, 32) || !date.ok() || !within(hour, 24) ||
        !within(minute, 60) || !within(second, 60))
        throw std::out_of_range(
            Format("no such date: {0}-{1}-{2} {3}:{4}:{5}", year, month, day, hour, minute, second));
    int64_t days = std::chrono::sys_days(date).time_since_epoch().count() + EPOCH_DAYS;
    ticks_ = days * TICKS_PER_DAY + hour * TICKS_PER_HOUR + minute * TICKS_PER_MINUTE + second * TICKS_PER_SECOND;
}

DateTime DateTime::FromUnixSeconds(int64_t seconds) {
    // Checked before the arithmetic, so neither the sum nor the product below can overflow.
    if (seconds < -UNIX_EPOCH_SECONDS || seconds >= END / TICKS_PER_SECOND - UNIX_EPOCH_SECONDS)
        throw std::out_of_range("date out of range: " + std::to_string(seconds) + " s since 1970");
    return DateTime((seconds + UNIX_EPOCH_SECONDS) * TICKS_PER_SECOND);
}

int DateTime::Year() const {
    return int(Calendar(*this).year());
}
int DateTime::Month() const {
    return int(unsigned(Calendar(*this).month()));
}
int DateTime::Day() const {
    return int(unsigned(Calendar(*this).day()));
}
int DateTime::DayOfWeek() const {
    return int(std::chrono::weekday(DayOf(*this)).c_encoding());
}

std::string DateTime::Text(std::string_view pattern) const {
    std::string text;
    while (!pattern.empty()) {
        char letter = pattern[0];
        // At the end of the pattern the search gives npos, which the minimum turns into the
        // remaining length.
        size_t count = std::min(pattern.find_first_not_of(letter), pattern.size());
        if (letter == '\'' || letter == '"') {
            // Without a closing quote, the rest of the pattern is copied.
            size_t end = std::min(pattern.find(letter, 1), pattern.size());
            text += pattern.substr(1, end - 1);
            count = std::min(end + 1, pattern.size());
        } else if (letter == '\\') {
            text += pattern.substr(1, 1);
            count = std::min<size_t>(2, pattern.size());
        } else if (letter == '%') {
            count = 1;  // "%" isn't shown: "%d" means the same as "d"
        } else {
            text += Part(*this, letter, count).value_or(std::string(pattern.substr(0, count)));
        }
        pattern.remove_prefix(count);
    }
    return text;
}

DateTime operator+(DateTime date, TimeSpan span) {
    int64_t ticks;
    // An overflow becomes -1, which the constructor rejects like any other date out of range.
    if (__builtin_add_overflow(date.ticks_, span.ticks, &ticks)) ticks = -1;
    return DateTime(ticks);
}

}  // namespace base
