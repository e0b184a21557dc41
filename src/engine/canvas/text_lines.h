// Breaks texts into lines, and says where each letter stands.
#pragma once

#include "engine/canvas/font.h"
#include "engine/canvas/text_markup.h"

namespace engine {

struct TextLines {
    struct Line {
        size_t begin, end;  // of its letters, trailing spaces included
        float width;        // without trailing spaces
        float size;         // the largest font size in it
    };
    std::u32string letters;
    std::vector<LetterStyle> styles;  // one for each letter
    std::vector<float> places;        // x of each letter within its line; the last entry is the end of the last letter
    std::vector<Line> lines;          // at least one
    float width = 0;                  // of the widest line
    bool breaksWords = false;         // whether words were too long for a line
};

enum class Markup { None, Read };

// Lines end at the text's own line breaks and, where they would be wider than `width`, after a space or beside an
// ideograph; a word that is too long for a line is broken anywhere.
TextLines BreakLines(std::string_view text, const Font& font, float fontSize,
                     float width = std::numeric_limits<float>::infinity(), Markup markup = Markup::None,
                     bool isBold = false);

}  // namespace engine
