// Texts are UTF-8. Where lengths, positions and limits count 16-bit units (UTF-16), they go through the functions here.
#pragma once

#include "base/unicode.h"

namespace base {

// 16-bit units. A character beyond U+FFFF counts as two and is never cut apart: a position inside it means its start.
// Malformed bytes count as the replacement characters that they become in UTF-16.

size_t Length16(std::string_view text);
// The byte offset of a 16-bit unit; the end of the text if it has fewer units.
size_t ByteOf16(std::string_view text, size_t unit);
// The index of the 16-bit unit at a byte offset.
size_t UnitOf16(std::string_view text, size_t byte);
std::string_view Sub16(std::string_view text, size_t start, size_t count = std::string_view::npos);

// Splitting and replacing

std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(std::string_view separator, std::span<const std::string> pieces);
// Removes white space at both ends.
std::string_view Trim(std::string_view text);
// Replaces every occurrence, from left to right; an empty `from` changes nothing.
std::string Replace(std::string_view text, std::string_view from, std::string_view to);

// Letter case: these functions change ASCII letters only.

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);

// The number that the whole text gives, in decimal; white space around it and a sign are allowed.
// None when it is no number or doesn't fit the type; float and double also take "NaN" and "Infinity".
template <class Number>
std::optional<Number> Parse(std::string_view text);

}  // namespace base
