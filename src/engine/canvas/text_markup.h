// Marks inside a text that say how parts of it look: <b>, <i>, <size=20> and <color=#ff8000> up to their closing marks,
// and <quad size=20 width=1.5/>, which leaves an empty box. What isn't closed, or makes no sense, is text.
#pragma once

#include "base/color.h"

namespace engine {

struct LetterStyle {
    float size = 0;  // as the text's unless it is set
    std::optional<base::Color> color;
    bool isBold = false;
    bool isItalic = false;
    bool isMark = false;  // not seen
    float box = 0;        // the width of an empty box in its place
};

// One for each letter.
std::vector<LetterStyle> ReadMarkup(std::u32string_view letters);

// "#rgb", "#rrggbb", "#rrggbbaa" or the name of a common colour.
std::optional<base::Color> ReadColor(std::string_view text);

}  // namespace engine
