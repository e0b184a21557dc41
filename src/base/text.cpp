#include "base/text.h"

#include <charconv>

namespace base {
namespace {

constexpr char32_t BROKEN = 0xFFFD;
constexpr std::string_view WHITE_SPACE = " \t\n\v\f\r";

bool IsContinuation(char c) {
    return (uint8_t(c) & 0xC0) == 0x80;
}
size_t Units(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

char LowerCase(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}
char UpperCase(char c) {
    return c >= 'a' && c <= 'z' ? char(c - 32) : c;
}

}  // namespace

char32_t NextCharacter(std::string_view text, size_t& position) {
    uint8_t lead = uint8_t(text[position++]);
    if (lead < 0x80) return lead;
    int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (lead < 0xC2 || lead > 0xF4 || position + more > text.size()) return BROKEN;
    char32_t character = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        if (!IsContinuation(text[position + i])) return BROKEN;
        character = character << 6 | (uint8_t(text[position + i]) & 0x3F);
    }
    constexpr char32_t SMALLEST[] = {0, 0x80, 0x800, 0x10000};
    bool surrogate = character >= 0xD800 && character < 0xE000;
    if (character < SMALLEST[more] || character > 0x10FFFF || surrogate) return BROKEN;
    position += more;
    return character;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) character = BROKEN;
    if (character < 0x80) {
        text += char(character);
        return;
    }
    int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr uint8_t LEAD[] = {0, 0xC0, 0xE0, 0xF0};
    text += char(LEAD[more] | character >> (6 * more));
    while (more-- > 0) text += char(0x80 | (character >> (6 * more) & 0x3F));
}

size_t Length16(std::string_view text) {
    return UnitOf16(text, text.size());
}

size_t ByteOf16(std::string_view text, size_t unit) {
    size_t byte = 0;
    for (size_t units = 0; byte < text.size();) {
        size_t next = byte;
        units += Units(NextCharacter(text, next));
        if (units > unit) break;
        byte = next;
    }
    return byte;
}

size_t UnitOf16(std::string_view text, size_t byte) {
    size_t units = 0;
    for (size_t at = 0; at < std::min(byte, text.size());) {
        size_t next = at;
        size_t length = Units(NextCharacter(text, next));
        if (next > byte) break;
        units += length;
        at = next;
    }
    return units;
}

std::string_view Sub16(std::string_view text, size_t start, size_t count) {
    size_t begin = ByteOf16(text, start);
    size_t end = count > text.size() ? text.size() : ByteOf16(text, start + count);
    return text.substr(begin, end - begin);
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        char32_t character = NextCharacter(text, at);
        if (character > 0xFFFF) {
            result += char16_t(0xD7C0 + (character >> 10));
            result += char16_t(0xDC00 | (character & 0x3FF));
        } else {
            result += char16_t(character);
        }
    }
    return result;
}

std::string FromUtf16(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        bool pair =
            character >= 0xD800 && character < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        if (pair) character = 0x10000 + ((character & 0x3FF) << 10 | (text[++i] & 0x3FF));
        AppendCharacter(result, character);
    }
    return result;
}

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

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return LowerCase(x) == LowerCase(y); });
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+')) text = text.substr(text.substr(1).starts_with('-') ? 0 : 1);
    Number number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end != text.data() + text.size() || error == std::errc::invalid_argument) return std::nullopt;
    if constexpr (std::is_floating_point_v<Number>) {
        // Numbers too small for the type are zero; only those too large have no value.
        if (error != std::errc()) number = Number(std::strtod(std::string(text).c_str(), nullptr));
        if (!std::isfinite(number) && text != "NaN" && text != "Infinity" && text != "-Infinity") return std::nullopt;
        return number;
    } else {
        return error == std::errc() ? std::optional(number) : std::nullopt;
    }
}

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
