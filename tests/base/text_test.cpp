/*
 * Checks text helpers and Format against inputs with known results. The texts are stored as UTF-8
 * but positions count UTF-16 units, so the first test goes back and forth between units and bytes.
 * Parse answers nullopt unless it can read the whole text, and Format hands a broken format back
 * unchanged.
 */
#include "base/text.h"

#include <gtest/gtest.h>

#include "base/format.h"

namespace base {
namespace {

TEST(Text, CountsAndCutsIn16BitUnits) {
    std::string text = "a\u00e9\u5B57\U0001F600b";  // 1, 2, 3, 4 and 1 bytes; the fourth takes two units
    EXPECT_EQ(Length16(text), 6u);
    struct Case {
        size_t unit, byte;
    };
    // The characters start at the bytes 0, 1, 3, 6 and 10 and at the units 0, 1, 2, 3 and 5. Unit
    // 99 is past the end and leads to the end, byte 11; the way back gives 6, hence the min.
    for (auto [unit, byte] : {Case{0, 0}, {1, 1}, {2, 3}, {3, 6}, {5, 10}, {6, 11}, {99, 11}}) {
        EXPECT_EQ(ByteOf16(text, unit), byte);
        EXPECT_EQ(UnitOf16(text, byte), std::min<size_t>(unit, 6));
    }
    // Byte 8 lies within the fourth character, so the answer is the unit where that character
    // starts.
    EXPECT_EQ(UnitOf16(text, 8), 3u);

    EXPECT_EQ(Sub16(text, 1, 2), "\u00e9\u5B57");
    EXPECT_EQ(Sub16(text, 3), "\U0001F600b");
    EXPECT_EQ(Sub16(text, 9), "");
    // A cut in the middle of a character moves before it, so that two halves always make the whole.
    EXPECT_EQ(Sub16(text, 0, 4), "a\u00e9\u5B57");
    EXPECT_EQ(Sub16(text, 4), "\U0001F600b");
}

TEST(Text, CountsMalformedBytesAsTheirReplacements) {
    for (std::string_view bytes : {"a\x80z", "\xE5\xAD", "\xC0\xAF", "\xED\xA0\x80", "\xF0\x9F\x98!", "\xFF"})
        EXPECT_EQ(Length16(bytes), ToUtf16(bytes).size());
}

TEST(Text, TakesTextsApart) {
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Split("", ','), std::vector<std::string>{""});
    EXPECT_EQ(Join(", ", std::vector<std::string>{"a", "", "b"}), "a, , b");
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
    // Matches are taken from the left and don't overlap: the first two letters become b and the
    // third stays.
    EXPECT_EQ(Replace("aaa-a", "aa", "b"), "ba-a");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
}

TEST(Text, ParsesWholeNumbersOnly) {
    EXPECT_EQ(Parse<int>(" +12 "), 12);
    EXPECT_EQ(Parse<int>("-2147483648"), INT32_MIN);
    // 2147483648 is one more than an int holds. Spaces are fine at the ends, but not between the
    // sign and the digits.
    for (auto text : {"", " ", "12a", "2147483648", "1.0", "+-1", "- 1", "0x10", "+"})
        EXPECT_EQ(Parse<int>(text), std::nullopt) << text;
    EXPECT_EQ(Parse<uint8_t>("256"), std::nullopt);

    EXPECT_EQ(Parse<float>("1.5"), 1.5f);
    EXPECT_EQ(Parse<double>("-2e3"), -2000);
    // A number too small for the type becomes 0, while one too large, such as 1e39 for a float, is
    // refused.
    EXPECT_EQ(Parse<double>("1e-400"), 0);
    EXPECT_EQ(Parse<float>("Infinity"), std::numeric_limits<float>::infinity());
    for (auto text : {"1e39", "1,5", "inf", "nan", "1.5f", "."}) EXPECT_EQ(Parse<float>(text), std::nullopt) << text;
}

TEST(Format, WritesNumbers) {
    struct Case {
        std::string format;
        FormatArgument value;
        std::string text;
    };
    // Without a format a float shows at most 7 significant digits, so 12345678 becomes
    // 1.234568E+07. Halves round away from zero (0.25 to 0.3), and a number that rounds to zero
    // loses its minus sign (-0.4 to 0).
    for (auto& [format, value, text] : std::initializer_list<Case>{
             {"{0}", 123.0f, "123"},
             {"{0}", 12.50f, "12.5"},
             {"{0}", 0.1f, "0.1"},
             {"{0}", 1234567.8f, "1234568"},
             {"{0}", 12345678.0f, "1.234568E+07"},
             {"{0}", 0.0001f, "0.0001"},
             {"{0}", 0.00001f, "1E-05"},
             {"{0}", 0.1 + 0.2, "0.3"},
             {"{0}", 1e15, "1E+15"},
             {"{0}", -1e100, "-1E+100"},
             {"{0}", -0.0, "0"},
             {"{0}", NAN, "NaN"},
             {"{0:F1}", -INFINITY, "-Infinity"},
             {"{0}", INT64_MIN, "-9223372036854775808"},
             {"{0}", UINT64_MAX, "18446744073709551615"},
             {"{0}", uint8_t(65), "65"},
             {"{0:F3}", 37.512, "37.512"},
             {"{0:F3}", 1200, "1200.000"},
             {"{0:F1}", 1023.999f, "1024.0"},
             {"{0:F1}", 0.25f, "0.3"},
             {"{0:F0}", -0.4, "0"},
             {"{0:F2}", 0.006, "0.01"},
             {"{0:f}", 9.999, "10.00"},
             {"{0:N0}", 1234567, "1,234,567"},
             {"{0:N}", -1234.5, "-1,234.50"},
             {"{0:D3}", 7, "007"},
             {"{0:D3}", -7, "-007"},
             {"{0:D}", 1200, "1200"},
             {"{0:X0000}", 8194, "2002"},
             {"{0:x4}", 255, "00ff"},
             {"{0:X}", -1, "FFFFFFFF"},
             {"{0:X}", int64_t(-1), "FFFFFFFFFFFFFFFF"},
             {"{0:E2}", 12345.0, "1.23E+004"},
             {"{0:P1}", 0.1234, "12.3 %"},
             {"{0:G3}", 12345.0, "1.23E+04"},
             {"{0:G}", 12000, "12000"},
             {"{0:00}", 5, "05"},
             {"{0:00}", 123, "123"},
             {"{0:0}%", 28.5f, "29%"},
             {"{0:0}", 0.0f, "0"},
             {"{0:0.00}", 3.14159, "3.14"},
             {"{0:0.0#}", 2.0, "2.0"},
             {"{0:#.##}", 0.5, ".5"},
             {"{0:#,##0}", 1234567.6, "1,234,568"},
             {"{0:0%}", 0.256, "26%"},
             {"{0:+0.0}", 1.25, "+1.3"},
         })
        EXPECT_EQ(Format(format, value), text) << format;
}

// Fruit has no ToText, so Format writes its number; Color and Point have one, which Format uses.
enum class Fruit { Apple, Pear };
enum class Color { Red, Green };
std::string ToText(Color color) {
    return color == Color::Red ? "Red" : "Green";
}
struct Point {
    int x, y;
};
std::string ToText(const Point& point) {
    return Format("({0}, {1})", point.x, point.y);
}

TEST(Format, FillsPlaces) {
    EXPECT_EQ(Format("{1}-{0}-{1}", "a", std::string("b")), "b-a-b");
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", true, 'c', Fruit::Pear, Color::Red, Point{1, 2}), "True c 1 Red (1, 2)");
    EXPECT_EQ(Format("[{0}{1}]", nullptr, static_cast<const char*>(nullptr)), "[]");
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
    // A width pads but never cuts, and a negative one pads on the right. It counts characters, not
    // bytes: the last text has three bytes and still gets two spaces for a width of 3.
    EXPECT_EQ(Format("[{0,4}|{0,-4}|{0,1}|{1,3}]", 12, "\u5B57"), "[  12|12  |12|  \u5B57]");
    EXPECT_EQ(Format("{0,6:F1}", 2.25), "   2.3");
    EXPECT_EQ(Format("no places", 1), "no places");
}

TEST(Format, LeavesABrokenFormatAsItStands) {
    // One broken place keeps the whole text as it is, even the good place in "a {0} }". With two
    // arguments {2} is out of range, and D needs a whole number, which 1.5 isn't.
    for (auto format : {"{", "}", "a {0} }", "{0", "{}", "{x}", "{-1}", "{2}", "{0,}", "{0,x}", "{0:D2}", "{0:Q}",
                        "{99999999999}", "{0,2000000000}", "{0:F999999}", "{\"a\":1}"})
        EXPECT_EQ(Format(format, 1.5, 2), format);
}

}  // namespace
}  // namespace base
