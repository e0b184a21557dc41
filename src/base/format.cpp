/*
 * Turns numbers into text and fills placeholders. FormatWith copies the plain text, lets ReadPlace
 * take each placeholder apart, asks the argument for its text in the given style and pads the
 * result. Apart from hexadecimal and whole numbers without a style, a finite number first becomes
 * a Decimal, which is rounded in decimal and then laid out as whole part, fraction and exponent. A
 * style that can't be used travels up as an empty optional, and FormatWith answers it with the
 * unchanged format.
 */
#include "base/format.h"

#include <charconv>

#include "base/text.h"

namespace base {
namespace {

constexpr int FLOAT_DIGITS = 7;
constexpr int DOUBLE_DIGITS = 15;
// Styles that ask for more digits are refused, so F100 gives no text.
constexpr int MOST_DIGITS = 99;
constexpr int MOST_WIDTH = 10000;

// A number as its decimal digits: 0.d1d2d3... * 10^point. Zero has no digits.
struct Decimal {
    bool negative = false;
    std::string digits;
    // 12.5 has the digits 125 and point 2; 0.05 has the digit 5 and point -1.
    int point = 0;

    // Places outside the stored digits read as 0, so the layout functions can ask for leading and
    // trailing zeros without a check.
    int Digit(int place) const { return place >= 0 && place < int(digits.size()) ? digits[place] - '0' : 0; }

    // Drops zeros at both ends, so that the count of digits tells how many are significant.
    // Leading zeros move the point: 0050 with point 3 becomes 5 with point 1. Trailing ones don't
    // change the value.
    void Tidy() {
        size_t zeros = std::min(digits.find_first_not_of('0'), digits.size());
        digits.erase(0, zeros);
        point -= int(zeros);
        // If no digit is left, the search gives npos, and npos + 1 wraps to 0, which is a valid
        // start for erase.
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.empty()) point = 0;
    }

    // Rounds to `count` digits, halves away from zero.
    void Round(int count) {
        // Nothing to cut off. A negative count is below the size and leads to zero, since the
        // first digit then lies at least one place beyond the rounding place.
        if (count >= int(digits.size())) return;
        bool up = count >= 0 && digits[count] >= '5';
        digits.resize(std::max(count, 0));
        if (up) {
            // The extra 0 in front takes the last carry, so the loop below can't run past the
            // start: 996 rounded to two digits goes from 099 to 100, with the point one higher.
            // With a count of 0, as for 0.6 to no places, it is the digit that becomes 1.
            digits.insert(0, "0");
            ++point;
            size_t last = digits.size() - 1;
            while (digits[last] == '9') digits[last--] = '0';
            ++digits[last];
        }
        Tidy();
    }
};

// The value must be finite: the text of NaN or infinity has no exponent to search for. 1234.5 with
// 7 digits prints as 1.234500e+03, which gives the digits 12345 and point 4, one more than the
// exponent because a Decimal has its point before the first digit.
Decimal ToDecimal(double value, int digits) {
    char text[40];
    snprintf(text, sizeof(text), "%.*e", digits - 1, std::fabs(value));
    const char* exponent = std::strchr(text, 'e');
    Decimal decimal{value < 0, std::string(text, size_t(exponent - text)), std::atoi(exponent + 1) + 1};
    std::erase(decimal.digits, '.');
    decimal.Tidy();
    return decimal;
}

Decimal ToDecimal(uint64_t magnitude, bool negative) {
    Decimal decimal{negative, std::to_string(magnitude), 0};
    // Set before Tidy: 1200 has point 4 and keeps it when its digits shrink to 12.
    decimal.point = int(decimal.digits.size());
    decimal.Tidy();
    return decimal;
}

// A number that was rounded to zero has no minus sign.
std::string Sign(const Decimal& decimal) {
    return decimal.negative && !decimal.digits.empty() ? "-" : "";
}

// Starts at a negative place if the number has fewer whole digits than wanted; 5 with three digits
// starts at place -2 and gives 005. With leastDigits 0, a number below 1 gives an empty text.
std::string WholePart(const Decimal& decimal, int leastDigits, bool grouped) {
    std::string text;
    for (int place = std::min(0, decimal.point - leastDigits); place < decimal.point; ++place) {
        text += char('0' + decimal.Digit(place));
        // The digits still to come before the point; 1234 gets its comma after the 1, where 3 are
        // left.
        int left = decimal.point - place - 1;
        if (grouped && left > 0 && left % 3 == 0) text += ',';
    }
    return text;
}

std::string Fraction(const Decimal& decimal, int places) {
    std::string text = places > 0 ? "." : "";
    for (int i = 0; i < places; ++i) text += char('0' + decimal.Digit(decimal.point + i));
    return text;
}

std::string Fixed(Decimal decimal, int places, bool grouped) {
    // Counted from the first digit, the wanted ones end at point + places: 2.345 to two places
    // keeps 1 + 2 digits and becomes 2.35. Sign must come after this, because -0.001 becomes plain
    // 0.00.
    decimal.Round(decimal.point + places);
    return Sign(decimal) + WholePart(decimal, 1, grouped) + Fraction(decimal, places);
}

// One digit stands before the point, hence places + 1 digits in all. 1234.5 with two places and
// three exponent digits gives 1.23E+003. Without allPlaces, trailing zeros are left out.
std::string Scientific(Decimal decimal, int places, bool allPlaces, int exponentDigits, char letter) {
    decimal.Round(places + 1);
    std::string text = Sign(decimal);
    text += char('0' + decimal.Digit(0));
    int shown = allPlaces ? places : int(decimal.digits.size()) - 1;
    if (shown > 0) text += '.';
    for (int i = 1; i <= shown; ++i) text += char('0' + decimal.Digit(i));
    // Zero has point 0, which would otherwise read as exponent -1.
    int exponent = decimal.digits.empty() ? 0 : decimal.point - 1;
    std::string number = std::to_string(std::abs(exponent));
    text += letter;
    text += exponent < 0 ? '-' : '+';
    text.append(std::max(0, exponentDigits - int(number.size())), '0');
    return text + number;
}

std::string General(Decimal decimal, int digits, char letter) {
    // Rounding comes before the exponent is taken, because it can raise it: 99.6 with two digits
    // becomes 100, whose exponent 2 is no longer below 2, so it shows as 1E+02.
    decimal.Round(digits);
    int exponent = decimal.point - 1;
    if (!decimal.digits.empty() && (exponent >= digits || exponent < -4))
        return Scientific(decimal, digits - 1, false, 2, letter);
    // Asks for just the decimals that are left, so Fixed rounds nothing more: 0.0001 has one digit
    // and point -3, which makes 4 places.
    return Fixed(decimal, std::max(0, int(decimal.digits.size()) - decimal.point), false);
}

// Formats the number by a picture such as "#,##0.00": 0 is a digit that always shows, # is left out if the number has
// no digit there, a comma groups the whole part by thousands, % shows the number as a percentage. All other characters
// are copied, and stand before or behind the digits.
std::string Picture(Decimal decimal, std::string_view picture) {
    std::string before, behind;
    int leastDigits = 0, places = 0, leastPlaces = 0;
    bool started = false, fraction = false, grouped = false;
    for (char c : picture) {
        if (c == '0' || c == '#') {
            started = true;
            if (fraction) ++places;
            // Zeros are kept up to the last 0 of the fraction; 0.0# shows 1.5 as 1.5 and 1.25 as
            // 1.25.
            if (fraction && c == '0') leastPlaces = places;
            // A # counts only after a 0: #,##0 needs one whole digit, 0# needs two.
            if (!fraction && (c == '0' || leastDigits > 0)) ++leastDigits;
        } else if (c == '.') {
            started = fraction = true;
        } else if (c == ',') {
            grouped = true;
        } else {
            // Moving the point by 2 multiplies by 100, so 0.256 by 0.0% shows 25.6%. Zero keeps
            // its point at 0.
            if (c == '%' && !decimal.digits.empty()) decimal.point += 2;
            (started ? behind : before) += c;
        }
    }

    decimal.Round(decimal.point + places);
    // Rounding has left at most `places` decimals, without trailing zeros, so this adds only those
    // the picture insists on. 1234.5 by #,##0.00 has one decimal left but shows two: 1,234.50.
    int shown = std::max(leastPlaces, int(decimal.digits.size()) - decimal.point);
    return Sign(decimal) + before + WholePart(decimal, leastDigits, grouped) + Fraction(decimal, shown) + behind;
}

std::string Hexadecimal(uint64_t bits, int leastDigits, bool upper) {
    std::string text;
    // Takes the lowest four bits first, which is why the text is reversed afterwards. The check
    // for an empty text makes zero show as 0, and a leastDigits of -1 asks for no padding.
    for (; bits != 0 || text.empty() || int(text.size()) < leastDigits; bits >>= 4)
        text += (upper ? "0123456789ABCDEF" : "0123456789abcdef")[bits & 15];
    std::reverse(text.begin(), text.end());
    return text;
}

// At least one digit, so that zero isn't empty and the -1 of a plain D works; -5 with D3 gives
// -005.
std::string Digits(const Decimal& decimal, int leastDigits) {
    return Sign(decimal) + WholePart(decimal, std::max(1, leastDigits), false);
}

struct Style {
    char letter = 0;  // 0 if the style is a picture like 0.00
    bool upper = true;
    int digits = -1;  // -1 when none are given
};

// The text must not be empty, because its first character is read at once; both callers deal with
// an empty style before.
std::optional<Style> ReadStyle(std::string_view text) {
    if (!std::isalpha(uint8_t(text[0]))) return Style();
    Style result{char(std::toupper(text[0])), bool(std::isupper(text[0]))};
    if (text.size() == 1) return result;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), result.digits);
    // A letter followed by more than a whole number makes the style a picture: x0.0 shows 2.5 as
    // x2.5.
    if (end != text.data() + text.size()) return Style();
    // F-1 and numbers too big for an int end here as well, since from_chars consumes them whole.
    if (error != std::errc() || result.digits < 0 || result.digits > MOST_DIGITS) return std::nullopt;
    return result;
}

// The styles that integers and floating-point numbers share.
std::optional<std::string> NumberText(const Decimal& decimal, Style form, std::string_view picture, int precision) {
    int places = form.digits < 0 ? 2 : form.digits;
    char exponent = form.upper ? 'E' : 'e';
    switch (form.letter) {
        case 0:
            return Picture(decimal, picture);
        case 'F':
            return Fixed(decimal, places, false);
        case 'N':
            return Fixed(decimal, places, true);
        case 'P':
            // The % at the end makes Picture scale the number: 0.256 with P1 gives 25.6 %.
            return Picture(decimal, "#,##0." + std::string(places, '0') + " %");
        case 'E':
            return Scientific(decimal, form.digits < 0 ? 6 : form.digits, true, 3, exponent);
        case 'G':
            // G0 means the same as G.
            return General(decimal, form.digits > 0 ? form.digits : precision, exponent);
        default:
            // Letters without a meaning here, among them D and X for floating-point numbers;
            // WholeText handles those two before it calls this.
            return std::nullopt;
    }
}

std::optional<std::string> WholeText(uint64_t bits, int size, bool isSigned, std::string_view style) {
    bool negative = isSigned && int64_t(bits) < 0;
    if (style.empty()) return negative ? std::to_string(int64_t(bits)) : std::to_string(bits);
    auto form = ReadStyle(style);
    if (!form) return std::nullopt;
    // Cuts off the sign bits that widening to 64 bits added: -1 in one byte shows as FF.
    if (form->letter == 'X') return Hexadecimal(bits & ~uint64_t(0) >> (64 - size * 8), form->digits, form->upper);
    // Unsigned subtraction gives the right magnitude even for the lowest 64-bit number, which has
    // no positive counterpart.
    Decimal decimal = ToDecimal(negative ? 0 - bits : bits, negative);
    if (form->letter == 'D') return Digits(decimal, form->digits);
    // 64 bits hold at most 20 decimal digits, so a plain G neither rounds a whole number nor gives
    // it an exponent.
    return NumberText(decimal, *form, style, 20);
}

std::optional<std::string> FloatText(double value, int precision, std::string_view style) {
    // These leave before any style is read, so they ignore it, even a malformed one.
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (style.empty()) style = "G";
    auto form = ReadStyle(style);
    if (!form) return std::nullopt;
    // Only G and E can ask for more digits than the precision, up to 17, and E needs one more than
    // its places. The others stay at the precision, so that 0.1 as a float shows zeros with F10
    // instead of the error of its binary form.
    int digits =
        form->letter == 'G' || form->letter == 'E' ? std::max(precision, std::min(form->digits + 1, 17)) : precision;
    return NumberText(ToDecimal(value, digits), *form, style, precision);
}

// Joins several lambdas into one object with an overload for each, as std::visit needs.
template <class... Kinds>
struct Overloaded : Kinds... {
    using Kinds::operator()...;
};
template <class... Kinds>
Overloaded(Kinds...) -> Overloaded<Kinds...>;

}  // namespace

std::string ToText(bool value) {
    return value ? "True" : "False";
}
std::string ToText(float value) {
    // Can be dereferenced without a check, because a plain G is a style that yields a text for
    // every value.
    return *FloatText(value, FLOAT_DIGITS, "G");
}
std::string ToText(double value) {
    return *FloatText(value, DOUBLE_DIGITS, "G");
}

// Both kinds of text take the generic lambda and ignore the style; the numbers prefer their exact
// overloads.
std::optional<std::string> FormatArgument::Text(std::string_view style) const {
    return std::visit(Overloaded{
                          [](const auto& text) -> std::optional<std::string> { return std::string(text); },
                          [&](float value) { return FloatText(value, FLOAT_DIGITS, style); },
                          [&](double value) { return FloatText(value, DOUBLE_DIGITS, style); },
                          [&](const Whole& whole) { return WholeText(whole.bits, whole.size, whole.isSigned, style); },
                      },
                      value_);
}

namespace {

// The content of a placeholder: {index,width:style}.
struct Place {
    size_t index = 0;
    int width = 0;
    std::string_view style;
};

std::optional<Place> ReadPlace(std::string_view text) {
    Place place;
    // The colon is looked for first, because the style behind it may have commas of its own, as in
    // {0:#,##0}.
    size_t colon = text.find(':');
    if (colon != text.npos) place.style = text.substr(colon + 1);
    text = text.substr(0, colon);
    size_t comma = text.find(',');
    auto index = Parse<uint32_t>(text.substr(0, comma));
    // The index has to begin with a digit, whatever else Parse may accept in front of a number.
    if (!index || !std::isdigit(uint8_t(text[0]))) return std::nullopt;
    place.index = *index;
    if (comma == text.npos) return place;
    auto width = Parse<int>(text.substr(comma + 1));
    // Widened first, because the lowest int has no absolute value as an int.
    if (!width || std::abs(int64_t(*width)) > MOST_WIDTH) return std::nullopt;
    place.width = *width;
    return place;
}

// Pads abc to "  abc" for width 5 and to "abc  " for -5. A text longer than the width is not cut.
void AppendAligned(std::string& result, const std::string& text, int width) {
    size_t length = Length16(text), wanted = size_t(std::abs(width));
    size_t gap = wanted > length ? wanted - length : 0;
    if (width > 0) result.append(gap, ' ');
    result += text;
    if (width < 0) result.append(gap, ' ');
}

}  // namespace

// For example, {0,6:F1} with 2.25 asks for the text 2.3 and puts three spaces before it.
std::string FormatWith(std::string_view format, std::span<const FormatArgument> arguments) {
    std::string result;
    for (size_t at = 0; at < format.size();) {
        size_t brace = std::min(format.find_first_of("{}", at), format.size());
        result += format.substr(at, brace - at);
        if (brace == format.size()) break;
        // Two equal braces stand for one. After a brace at the very end the second part is empty,
        // so it doesn't match and counts as malformed below.
        if (format.substr(brace + 1, 1) == format.substr(brace, 1)) {
            result += format[brace];
            at = brace + 2;
            continue;
        }
        // The placeholder ends at the first closing brace, so a style can't contain one.
        size_t end = format.find('}', brace + 1);
        if (format[brace] == '}' || end == format.npos) return std::string(format);
        auto place = ReadPlace(format.substr(brace + 1, end - brace - 1));
        if (!place || place->index >= arguments.size()) return std::string(format);
        auto text = arguments[place->index].Text(place->style);
        if (!text) return std::string(format);
        AppendAligned(result, *text, place->width);
        at = end + 1;
    }
    return result;
}

}  // namespace base
