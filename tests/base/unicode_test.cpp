/*
 * Converts texts between UTF-8 and UTF-16 and checks that malformed input turns into U+FFFD.
 */
#include "base/unicode.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Unicode, ConvertsBothWays) {
    std::string text = "a\u00e9\u4e2d\U0001F600";
    EXPECT_EQ(ToUtf16(text), u"a\u00e9\u4e2d\U0001F600");
    EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
    EXPECT_TRUE(IsUtf8(text + "12345678" + text));
    EXPECT_EQ(ToUtf8(std::u16string_view(u"\xD83D!")), "\uFFFD!");
}

TEST(Unicode, ReplacesMalformedBytes) {
    for (std::string_view malformed : {"\x80", "\xC0", "\xC2", "\xE4\xB8", "\xF0\x9F\x98", "\xFF"}) {
        std::string text = "12345678" + std::string(malformed) + "!";
        EXPECT_FALSE(IsUtf8(text));
        EXPECT_EQ(ToUtf8(std::string_view(text)), "12345678\uFFFD!");
    }
    // These have as many bytes as the first one asks for, but spell a character in too many bytes,
    // a surrogate or a value above U+10FFFF.
    for (std::string_view malformed : {"\xE0\x9F\xBF", "\xED\xA0\x80", "\xF0\x8F\xBF\xBF", "\xF4\x90\x80\x80"})
        EXPECT_FALSE(IsUtf8(malformed));
}

}  // namespace
}  // namespace base
