// Marks are tags inside a text that change how parts of it look: <b>, <i>, <size=20> and <color=#ff8000> up to their
// closing tags, and <quad size=20 width=1.5/>, which leaves an empty box. A tag that isn't closed, or makes no sense,
// is shown as text.
#pragma once

#include "base/color.h"

namespace engine {

struct LetterStyle {
    float size = 0;  // 0: that of the whole text
    std::optional<base::Color> color;
    bool isBold = false;
    bool isItalic = false;
    bool isMark = false;  // part of a mark, which isn't shown
    float box = 0;        // width of the empty box that stands here, as a multiple of the font size; 0: none
};

// The style of each letter.
std::vector<LetterStyle> ReadMarkup(std::u32string_view letters);

// "#rgb", "#rrggbb", "#rrggbbaa" or the name of a common colour.
std::optional<base::Color> ReadColor(std::string_view text);

}  // namespace engine
