// Small operations on strings, and the text forms of sizes, errors and types. Arguments may be null: for a string, that
// is std::string_view(), which differs from the empty string "".
#pragma once

#include "base/format.h"
#include "base/type.h"
#include "framework/helpers/linq.h"

namespace Framework {

namespace ExtendedString {

inline bool IsNullOrEmptyEx(std::string_view text) {
    return text.empty();
}

// These throw when they come to a null candidate.
template <class Texts, class Test>
bool FitsAnyEx(std::string_view text, const Texts& candidates, Test test) {
    return text.data() && LinqUtils::Linq::Any(candidates, [&](const auto& candidate) {
               if (LinqUtils::Linq::detail::IsAbsent(candidate)) throw std::invalid_argument("Value cannot be null.");
               return test(std::string_view(candidate));
           });
}
template <class Texts = std::initializer_list<std::string_view>>
bool StartsWithAnyEx(std::string_view text, const Texts& candidates) {
    return FitsAnyEx(text, candidates, [&](std::string_view candidate) { return text.starts_with(candidate); });
}
template <class Texts = std::initializer_list<std::string_view>>
bool EndsWithAnyEx(std::string_view text, const Texts& candidates) {
    return FitsAnyEx(text, candidates, [&](std::string_view candidate) { return text.ends_with(candidate); });
}

// Joins the elements that aren't null, as text. The processor may replace each element by something else.
template <class Collection, class Processor = std::identity>
std::string JoinEx(std::string_view separator, const Collection& collection, Processor processor = {}) {
    std::string joined;
    bool isFirst = true;
    if (!separator.data()) return joined;
    LinqUtils::Linq::ForEach(collection, [&](const auto& each) {
        const auto& part = processor(each);
        if (LinqUtils::Linq::detail::IsAbsent(part)) return;
        if (!std::exchange(isFirst, false)) joined += separator;
        joined += base::Format("{0}", part);
    });
    return joined;
}

// Shorter strings come first. Equally long ones are ordered by the last UTF-16 unit in which they differ, leaving out
// the last `deltaIndex` units.
int ReversedCompareToEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);
bool ReversedEqualsEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);

// Ignores the case of letters in all alphabets. Matches that a replacement creates are replaced, too, unless newStr
// contains oldStr.
std::string ReplaceIgnoreCase(std::string_view text, std::string_view oldStr, std::string_view newStr);

}  // namespace ExtendedString

// Formats a number of bytes: "1.5 KB".
namespace ExtendedMemoryFormatter {

std::string ToStringKB(int64_t memorySize);
std::string ToStringMB(int64_t memorySize);
std::string ToStringHB(int64_t memorySize);  // MB from 1 MB on, otherwise KB

}  // namespace ExtendedMemoryFormatter

namespace ExtendedException {

std::string ToStringEx(const std::exception* error);

}  // namespace ExtendedException

namespace ExtendedType {

std::string GetNameEx(const base::Type* type);                   // "TweenAlpha"
std::string GetAssemblyQualifiedNameEx(const base::Type* type);  // "Framework.TweenAlpha"
bool IsStaticClassEx(const base::Type* type);                    // has only static members

}  // namespace ExtendedType

}  // namespace Framework
