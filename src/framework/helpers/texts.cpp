#include "framework/helpers/texts.h"

#include "base/class_name.h"
#include "base/unicode.h"

namespace Framework {

using base::Format;

// Texts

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

// Texts in the very same letters come first. Each other one then becomes the old text, which may form a new one with
// what stands beside it. Some texts would grow without an end that way: the work has one.
std::string ExtendedString::ReplaceIgnoreCase(std::string_view text, std::string_view oldStr, std::string_view newStr) {
    constexpr size_t MOST_LETTERS = 1 << 24, NONE = std::u16string::npos;
    if (!text.data() || !oldStr.data() || !newStr.data()) return std::string(text);
    if (oldStr.empty()) throw std::invalid_argument("String cannot be of zero length.");
    std::u16string result = base::ToUtf16(text);
    const std::u16string from = base::ToUtf16(oldStr), to = base::ToUtf16(newStr), upperFrom = base::ToUpper(from);
    if (base::ToUpper(to).find(upperFrom) != NONE) {
        const std::u16string upper = base::ToUpper(result);
        std::u16string made;
        size_t begin = 0;
        for (size_t at; (at = upper.find(upperFrom, begin)) != NONE; begin = at + from.size())
            made.append(result, begin, at - begin).append(to);
        return base::ToUtf8(std::u16string_view(made.append(result, begin)));
    }
    for (size_t seen = 0; seen < MOST_LETTERS; seen += result.size()) {
        for (size_t at = 0; (at = result.find(from, at)) != NONE; at += to.size()) result.replace(at, from.size(), to);
        const size_t other = base::ToUpper(result).find(upperFrom);
        if (other == NONE) break;
        result.replace(other, from.size(), from);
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
    return type && !type->IsEnum() && type->Bases().empty() && !type->Members().empty() &&
           LinqUtils::Linq::All(type->Members(), [](const base::Member& member) {
               return member.IsStatic() && member.kind != base::MemberKind::Constructor;
           });
}

}  // namespace Framework
