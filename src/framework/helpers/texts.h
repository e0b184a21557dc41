// Small operations on texts, and the texts of sizes, errors and types. What may be absent can be null, as in linq.h: a
// text is std::string_view() then, while an empty one is "".
#pragma once

#include "base/format.h"
#include "base/type.h"
#include "framework/helpers/linq.h"

namespace Framework {

namespace ExtendedString {

inline bool IsNullOrEmptyEx(std::string_view text) {
    return text.empty();
}

// Fail for an absent candidate.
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

// What is there of them, as texts, with the separator between two. The processor may give something else for each.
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

// Shorter texts come first, equally long ones by their last difference. The last `deltaIndex` units of 16 bits don't
// count.
int ReversedCompareToEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);
bool ReversedEqualsEx(std::string_view lhs, std::string_view rhs, int deltaIndex = 0);

// Letters of all alphabets. What a replacement brings about is replaced, too, unless the new text has the old one in
// it.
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
bool IsStaticClassEx(const base::Type* type);                    // nothing but static members

}  // namespace ExtendedType

}  // namespace Framework
