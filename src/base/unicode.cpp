/*
 * Converts between UTF-8 and 16-bit units by way of single characters: TakeCharacter cuts one off
 * the front of a view, AppendCharacter writes one at the end of a string. The loops run until the
 * view is empty, and they end because TakeCharacter removes at least one byte even when it fails.
 * A failure becomes U+FFFD in the conversions and a false result in IsUtf8.
 */
#include "base/unicode.h"

#include <clocale>
#include <cwctype>

namespace base {
namespace {

constexpr char32_t REPLACEMENT = 0xFFFD;

}  // namespace

std::optional<char32_t> TakeCharacter(std::string_view& text) {
    uint8_t lead = text[0];
    text.remove_prefix(1);
    if (lead < 0x80) return lead;
    int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    // 0x80 to 0xBF can only continue a character, 0xC0 and 0xC1 would start overlong forms, and
    // leads above 0xF4 lie beyond U+10FFFF. Only the lead is consumed here.
    if (lead < 0xC2 || lead > 0xF4) return std::nullopt;
    // The mask keeps the payload bits of the lead: 5, 4 or 3 of them for 1, 2 or 3 more bytes. E2
    // 82 AC gives 2, then 0x82, then 0x20AC.
    char32_t character = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The unfitting byte stays in the text and is read as the next lead, so E2 41 yields a
        // failure and then the letter A.
        if (text.empty() || (text[0] & 0xC0) != 0x80) return std::nullopt;
        uint8_t next = text[0];
        // Overlong forms, surrogates and characters beyond U+10FFFF can be told by the second byte.
        if (i == 0 && ((lead == 0xE0 && next < 0xA0) || (lead == 0xED && next > 0x9F) ||
                       (lead == 0xF0 && next < 0x90) || (lead == 0xF4 && next > 0x8F)))
            return std::nullopt;
        character = character << 6 | (next & 0x3F);
        text.remove_prefix(1);
    }
    return character;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // The cast drops the bits shifted above the lowest byte: for two bytes 0xF0 << 2 is 0x3C0,
    // which leaves the marker 0xC0.
    text += static_cast<char>((0xF0 << (3 - more)) | character >> (6 * more));
    while (more-- > 0) text += static_cast<char>(0x80 | (character >> (6 * more) & 0x3F));
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    // Enough for any input, as no byte yields more than one unit: four bytes make at most a
    // surrogate pair.
    units.reserve(text.size());
    while (!text.empty()) {
        char32_t character = TakeCharacter(text).value_or(REPLACEMENT);
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, which subtracts the offset of the pairs in the
            // same step. U+1F600 becomes D83D DE00.
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t unit = units[i];
        // A high surrogate counts only with a low one right behind it. Any surrogate left alone
        // becomes U+FFFD below.
        bool pair = (unit & 0xFC00) == 0xD800 && i + 1 < units.size() && (units[i + 1] & 0xFC00) == 0xDC00;
        if (pair)
            AppendCharacter(text, ((unit & 0x3FF) << 10 | (units[++i] & 0x3FF)) + 0x10000);
        else
            AppendCharacter(text, (unit & 0xF800) == 0xD800 ? REPLACEMENT : unit);
    }
    return text;
}

std::u16string ToUpper(std::u16string units) {
    // Created once and kept for the life of the program. If creation fails, the null is kept too,
    // so every later call throws as well.
    static const locale_t ALL_LETTERS = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!ALL_LETTERS) throw std::runtime_error("The system lacks the locale C.UTF-8");
    for (char16_t& unit : units) unit = char16_t(towupper_l(unit, ALL_LETTERS));
    return units;
}

bool IsUtf8(std::string_view text) {
    while (!text.empty()) {
        uint64_t eight;
        // Skips eight ASCII bytes at once, since none has its top bit set. memcpy is used because
        // the text may start at any address.
        if (text.size() >= 8 && (memcpy(&eight, text.data(), 8), (eight & 0x8080808080808080) == 0))
            text.remove_prefix(8);
        else if (!TakeCharacter(text))
            return false;
    }
    return true;
}

std::string ToUtf8(std::string_view text) {
    if (IsUtf8(text)) return std::string(text);
    std::string repaired;
    repaired.reserve(text.size());
    while (!text.empty()) AppendCharacter(repaired, TakeCharacter(text).value_or(REPLACEMENT));
    return repaired;
}

}  // namespace base
