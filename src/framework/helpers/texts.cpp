#include "framework/helpers/texts.h"

#include "base/class_name.h"
#include "base/unicode.h"
#include "framework/helpers/linq.h"

namespace Framework {

using base::Format;

// Texts

template <class Test>
static bool AnyOf(std::string_view text, std::span<const std::string_view> candidates, Test test) {
    return text.data() && LinqUtils::Linq::Any(candidates, [&](std::string_view candidate) {
               if (!candidate.data()) throw std::invalid_argument("Value cannot be null.");
               return test(candidate);
           });
}

bool ExtendedString::StartsWithAnyEx(std::string_view text, std::span<const std::string_view> candidates) {
    return AnyOf(text, candidates, [&](std::string_view candidate) { return text.starts_with(candidate); });
}

bool ExtendedString::EndsWithAnyEx(std::string_view text, std::span<const std::string_view> candidates) {
    return AnyOf(text, candidates, [&](std::string_view candidate) { return text.ends_with(candidate); });
}

std::string ExtendedString::JoinEx(std::string_view separator, std::span<const std::string_view> texts) {
    std::string joined;
    bool isFirst = true;
    if (!separator.data()) return joined;
    for (std::string_view text : texts) {
        if (!text.data()) continue;
        if (!std::exchange(isFirst, false)) joined += separator;
        joined += text;
    }
    return joined;
}

int ExtendedString::ReversedCompareToEx(std::string_view lhs, std::string_view rhs, int deltaIndex) {
    if (!lhs.data() || !rhs.data()) return int(bool(lhs.data())) - int(bool(rhs.data()));
    const std::u16string left = base::ToUtf16(lhs), right = base::ToUtf16(rhs);
    if (left.size() != right.size()) return left.size() < right.size() ? -1 : 1;
    if (left == right) return 0;
    if (deltaIndex < 0) throw std::out_of_range("Index was outside the bounds of the array.");
    for (auto i = int64_t(left.size()) - deltaIndex - 1; i >= 0; --i)
        if (left[size_t(i)] != right[size_t(i)]) return left[size_t(i)] < right[size_t(i)] ? -1 : 1;
    return 0;
}

bool ExtendedString::ReversedEqualsEx(std::string_view lhs, std::string_view rhs, int deltaIndex) {
    return ReversedCompareToEx(lhs, rhs, deltaIndex) == 0;
}

// A replacement may form a new occurrence with what stands before it, so the search begins again there.
std::string ExtendedString::ReplaceIgnoreCase(std::string_view text, std::string_view oldStr, std::string_view newStr) {
    if (!text.data() || !oldStr.data() || !newStr.data()) return std::string(text);
    if (oldStr.empty()) throw std::invalid_argument("String cannot be of zero length.");
    std::u16string result = base::ToUtf16(text), upper = base::ToUpper(result);
    const std::u16string from = base::ToUpper(base::ToUtf16(oldStr)), to = base::ToUtf16(newStr),
                         upperTo = base::ToUpper(to);
    size_t returns = upperTo.find(from) == upperTo.npos ? result.size() : 0;
    for (size_t at = 0; (at = upper.find(from, at)) != upper.npos;) {
        result.replace(at, from.size(), to);
        upper.replace(at, from.size(), upperTo);
        at = returns > 0 ? at - std::min(at, from.size() - 1) : at + to.size();
        returns -= returns > 0;
    }
    return base::ToUtf8(std::u16string_view(result));
}

// Sizes

std::string ExtendedMemoryFormatter::ToStringKB(int64_t memorySize) {
    return Format("{0:F1} KB", float(memorySize) / 1024);
}
std::string ExtendedMemoryFormatter::ToStringMB(int64_t memorySize) {
    return Format("{0:F1} MB", float(memorySize) / (1 << 20));
}
std::string ExtendedMemoryFormatter::ToStringHB(int64_t memorySize) {
    return memorySize >= 1 << 20 ? ToStringMB(memorySize) : ToStringKB(memorySize);
}

// Errors and types

std::string ExtendedException::ToStringEx(const std::exception* error) {
    return error ? Format("[{0}: {1}\n\n StackTrace=]", base::ClassName(typeid(*error)), error->what()) : "";
}

std::string ExtendedType::GetNameEx(const base::Type* type) {
    return type ? type->ShortName() : "";
}
std::string ExtendedType::GetAssemblyQualifiedNameEx(const base::Type* type) {
    return type ? type->Name() : "";
}
bool ExtendedType::IsStaticClassEx(const base::Type* type) {
    return type && !type->create && !type->make && !type->IsEnum() &&
           LinqUtils::Linq::All(type->Members(), [](auto& member) { return member.IsStatic(); });
}

}  // namespace Framework
