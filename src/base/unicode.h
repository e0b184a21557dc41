// Text is UTF-8 throughout; these functions convert it for code that counts or stores 16-bit units (UTF-16).
// Malformed input reads as U+FFFD, the replacement character.
#pragma once

#include "base/common.h"

namespace base {

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view units);
std::u16string ToUpper(std::u16string units);  // letters of all alphabets; the length stays the same

bool IsUtf8(std::string_view text);
// Returns the text with the replacement character in place of malformed bytes.
std::string ToUtf8(std::string_view text);

// Removes the next character from the text, which must not be empty. If its bytes are malformed, returns none and
// removes at least one of them.
std::optional<char32_t> TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

}  // namespace base
