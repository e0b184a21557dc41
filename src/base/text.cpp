/*
 * Measures and cuts UTF-8 text by 16-bit units, splits, joins and changes it, and parses numbers.
 * The functions for units walk the text from its start, one character at a time, so their cost
 * grows with the position. Trim and Sub16 return views into the text that they are given, which
 * must outlive them; the functions that change text build new strings.
 */
#include "base/text.h"

#include <charconv>

namespace base {
namespace {

constexpr std::string_view WHITE_SPACE = " \t\n\v\f\r";

// Removes the next character from the text and returns its length in 16-bit units.
size_t TakeUnits(std::string_view& text) {
    // A result without a value counts as one unit, the length of a replacement character.
    return TakeCharacter(text).value_or(0) > 0xFFFF ? 2 : 1;
}

char LowerCase(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}
char UpperCase(char c) {
    return c >= 'a' && c <= 'z' ? char(c - 32) : c;
}

}  // namespace

size_t Length16(std::string_view text) {
    return UnitOf16(text, text.size());
}

// Stops before a character that would pass the unit. Take "a", a character beyond U+FFFF and "b":
// for unit 2, one unit is left after "a" but the next character needs two, so the result is byte
// 1; unit 3 gives byte 5.
size_t ByteOf16(std::string_view text, size_t unit) {
    std::string_view rest = text;
    while (!rest.empty()) {
        std::string_view next = rest;
        size_t units = TakeUnits(next);
        if (units > unit) break;
        unit -= units;
        rest = next;
    }
    return text.size() - rest.size();
}

size_t UnitOf16(std::string_view text, size_t byte) {
    size_t count = 0;
    for (std::string_view rest = text; !rest.empty();) {
        size_t units = TakeUnits(rest);
        if (text.size() - rest.size() > byte) break;
        count += units;
    }
    return count;
}

std::string_view Sub16(std::string_view text, size_t start, size_t count) {
    size_t begin = ByteOf16(text, start);
    // No character has more units than bytes, so a count above text.size() reaches the end anyway.
    // The test also keeps the default npos from overflowing in start + count.
    size_t end = count > text.size() ? text.size() : ByteOf16(text, start + count);
    return text.substr(begin, end - begin);
}

// "a,,b" gives "a", "" and "b"; an empty text gives one empty piece.
std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (size_t start = 0;;) {
        size_t end = std::min(text.find(separator, start), text.size());
        pieces.emplace_back(text.substr(start, end - start));
        if (end == text.size()) return pieces;
        start = end + 1;
    }
}

std::string Join(std::string_view separator, std::span<const std::string> pieces) {
    std::string result;
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (i > 0) result += separator;
        result += pieces[i];
    }
    return result;
}

std::string_view Trim(std::string_view text) {
    size_t start = text.find_first_not_of(WHITE_SPACE);
    if (start == text.npos) return {};
    return text.substr(start, text.find_last_not_of(WHITE_SPACE) + 1 - start);
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
    // An empty `from` would be found at the same place again and again, without end.
    if (from.empty()) return std::string(text);
    std::string result;
    for (size_t start = 0;;) {
        size_t found = text.find(from, start);
        result += text.substr(start, found - start);
        if (found == text.npos) return result;
        result += to;
        start = found + from.size();
    }
}

std::string ToLower(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), LowerCase);
    return result;
}

std::string ToUpper(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), UpperCase);
    return result;
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = Trim(text);
    // from_chars takes no plus sign, so one is removed. In "+-5" it stays, which makes from_chars
    // refuse the text instead of reading -5.
    if (text.starts_with('+')) text = text.substr(text.substr(1).starts_with('-') ? 0 : 1);
    Number number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end != text.data() + text.size() || error == std::errc::invalid_argument) return std::nullopt;
    if constexpr (std::is_floating_point_v<Number>) {
        // Numbers too small for the type are zero; only those too large have no value.
        if (error != std::errc()) number = Number(std::strtod(std::string(text).c_str(), nullptr));
        // from_chars also reads other spellings, such as "inf"; only these three are let through.
        // "1e400" becomes infinite above and ends here too.
        if (!std::isfinite(number) && text != "NaN" && text != "Infinity" && text != "-Infinity") return std::nullopt;
        return number;
    } else {
        return error == std::errc() ? std::optional(number) : std::nullopt;
    }
}

// The template is defined in this file only, so another number type needs its own line to link.
template std::optional<int8_t> Parse(std::string_view);
template std::optional<uint8_t> Parse(std::string_view);
template std::optional<int16_t> Parse(std::string_view);
template std::optional<uint16_t> Parse(std::string_view);
template std::optional<int32_t> Parse(std::string_view);
template std::optional<uint32_t> Parse(std::string_view);
template std::optional<int64_t> Parse(std::string_view);
template std::optional<uint64_t> Parse(std::string_view);
template std::optional<float> Parse(std::string_view);
template std::optional<double> Parse(std::string_view);

}  // namespace base
