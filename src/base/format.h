// Converts numbers to text, and fills the placeholders of a text: Format("{0}: {1:F3}", name, seconds).
#pragma once

#include "base/common.h"

namespace base {

// True and False; whole numbers in decimal; others with up to 7 (float) or 15 (double) digits, like 0.5 or 1E-05.
std::string ToText(bool value);
std::string ToText(float value);
std::string ToText(double value);
template <std::integral Integer>
std::string ToText(Integer value) {
    return std::to_string(value);
}

template <class Type>
concept HasText = requires(const Type& value) {
    requires std::is_class_v<Type> || std::is_enum_v<Type>;
    std::string(ToText(value));
};

template <class Type>
concept WholeNumber = std::is_integral_v<Type> ||(std::is_enum_v<Type> && !HasText<Type>);

// One value for Format. A class or enumeration can be formatted if a function `std::string ToText(const Type&)` is
// declared beside it; an enumeration without one shows its number.
// Texts are not copied: they must outlive the call.
class FormatArgument {
public:
    FormatArgument(std::nullptr_t) {}  // an absent text reads as an empty one
    FormatArgument(const char* text) : value_(text ? std::string_view(text) : std::string_view()) {}
    FormatArgument(std::string_view text) : value_(text) {}
    FormatArgument(const std::string& text) : value_(std::string_view(text)) {}
    FormatArgument(const std::exception& error) : value_(std::string_view(error.what())) {}
    FormatArgument(char value) : value_(std::string(1, value)) {}
    FormatArgument(bool value) : value_(ToText(value)) {}
    FormatArgument(float value) : value_(value) {}
    FormatArgument(double value) : value_(value) {}
    template <WholeNumber Number>
    FormatArgument(Number value) : value_(Whole{uint64_t(value), sizeof(Number), !std::is_unsigned_v<Number>}) {}
    template <HasText Type>
    FormatArgument(const Type& value) : value_(std::string(ToText(value))) {}

    // The text that a placeholder {0:style} shows; none if the value doesn't support the style.
    std::optional<std::string> Text(std::string_view style) const;

private:
    struct Whole {
        uint64_t bits;
        int size;
        bool isSigned;
    };
    std::variant<std::string_view, std::string, float, double, Whole> value_;
};

// Fills the placeholders {index}, {index,width} and {index:style}; a negative width aligns to the left; {{ and }} are
// braces. Styles are D, F, N, E, P, X and G with a number of digits, or a pattern of digits like 00, 0.00 or #,##0.##.
// A format that is malformed, or refers to a missing value, is returned unchanged.
std::string FormatWith(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Values>
std::string Format(std::string_view format, const Values&... values) {
    return FormatWith(format, std::initializer_list<FormatArgument>{FormatArgument(values)...});
}

}  // namespace base
