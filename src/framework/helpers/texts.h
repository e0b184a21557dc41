// Small operations on texts, and the texts of sizes, errors and types. A std::string_view() is an absent text; an empty
// one is "".
#pragma once

#include "base/format.h"
#include "base/type.h"

namespace Framework {

namespace ExtendedString {

inline bool IsNullOrEmptyEx(std::string_view text) {
    return text.empty();
}
bool StartsWithAnyEx(std::string_view text, std::span<const std::string_view> candidates);
bool EndsWithAnyEx(std::string_view text, std::span<const std::string_view> candidates);

// What is there of them, with the separator between two.
std::string JoinEx(std::string_view separator, std::span<const std::string_view> texts);
template <class Collection, class Processor>
std::string JoinEx(std::string_view separator, const Collection& collection, Processor processor) {
    std::vector<std::string> texts;
    for (auto& each : collection) texts.push_back(processor(each));
    return JoinEx(separator, std::vector<std::string_view>(texts.begin(), texts.end()));
}

// Shorter texts come first, equally long ones by their last difference. The last `deltaIndex` units of 16 bits don't
// count.
int ReversedCompareToEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);
bool ReversedEqualsEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);

// Letters of all alphabets. What a replacement brings about is replaced, too, unless it would never end.
std::string ReplaceIgnoreCase(std::string_view text, std::string_view oldStr, std::string_view newStr);

}  // namespace ExtendedString

// "1.5 KB"
namespace ExtendedMemoryFormatter {

std::string ToStringKB(int64_t memorySize);
std::string ToStringMB(int64_t memorySize);
std::string ToStringHB(int64_t memorySize);  // whichever is easier to read

}  // namespace ExtendedMemoryFormatter

namespace ExtendedException {

std::string ToStringEx(const std::exception* error);

}  // namespace ExtendedException

namespace ExtendedType {

std::string GetNameEx(const base::Type* type);                   // "TweenAlpha"
std::string GetAssemblyQualifiedNameEx(const base::Type* type);  // "Framework.TweenAlpha"
bool IsStaticClassEx(const base::Type* type);                    // nobody can make one

}  // namespace ExtendedType

}  // namespace Framework
