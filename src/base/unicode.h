// Text is UTF-8 throughout; these convert it where others count or store 16-bit units.
// Malformed input reads as U+FFFD, the replacement character.
#pragma once

#include "base/common.h"

namespace base {

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view units);
std::u16string ToUpper(std::u16string units);  // letters of all alphabets, one by one

bool IsUtf8(std::string_view text);
// The text itself when it is well-formed, otherwise with the replacement character in place of what is not.
std::string ToUtf8(std::string_view text);

// Takes the next character off the text; none when its bytes are malformed, of which it takes at least one.
std::optional<char32_t> TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

}  // namespace base
