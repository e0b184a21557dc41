#include "framework/helpers/texts.h"

#include "base/class_name.h"
#include "base/unicode.h"

namespace Framework {

using base::Format;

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

// Replaces `from` by `to` in `text`. Matches are searched for in `looks`: `text` itself, or its upper case.
static std::u16string Replaced(const std::u16string& text, const std::u16string& looks, const std::u16string& from,
                               const std::u16string& to) {
    std::u16string made;
    size_t begin = 0;
    for (size_t at; (at = looks.find(from, begin)) != looks.npos; begin = at + from.size())
        made.append(text, begin, at - begin).append(to);
    return made.append(text, begin);
}

// Replaces exact matches first, then those that differ in case. A replacement may form a new match with the characters
// around it, so it is scanned like the rest. MOST_GROWTH ends this where a text would grow forever.
std::string ExtendedString::ReplaceIgnoreCase(std::string_view text, std::string_view oldStr, std::string_view newStr) {
    constexpr size_t MOST_GROWTH = 1 << 22;
    if (!text.data() || !oldStr.data() || !newStr.data()) return std::string(text);
    if (oldStr.empty()) throw std::invalid_argument("String cannot be of zero length.");
    const std::u16string all = base::ToUtf16(text), from = base::ToUtf16(oldStr), to = base::ToUtf16(newStr);
    const std::u16string upperFrom = base::ToUpper(from);
    if (base::ToUpper(to).find(upperFrom) != to.npos)
        return base::ToUtf8(std::u16string_view(Replaced(all, base::ToUpper(all), upperFrom, to)));

    std::u16string rest = Replaced(all, all, from, to), made, upper;
    const size_t most = rest.size() + MOST_GROWTH;
    std::reverse(rest.begin(), rest.end());
    while (!rest.empty() && made.size() + rest.size() <= most) {
        made += rest.back();
        upper += base::ToUpper({rest.back()});
        rest.pop_back();
        if (!upper.ends_with(upperFrom)) continue;
        made.resize(made.size() - from.size());
        upper.resize(made.size());
        rest.append(to.rbegin(), to.rend());
    }
    return base::ToUtf8(std::u16string_view(made.append(rest.rbegin(), rest.rend())));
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
