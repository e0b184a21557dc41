// Which letter of a text stands in which line.
#pragma once

#include "engine/canvas/font.h"
#include "engine/canvas/text_markup.h"

namespace engine {

struct TextLines {
    struct Line {
        size_t begin, end;  // letters, with the spaces at its end
        float width;        // without those
        float size;         // the largest font size in it
    };
    std::u32string letters;
    std::vector<LetterStyle> styles;  // of the letters
    std::vector<float> places;        // where each letter starts, from the start of its line, and where the last ends
    std::vector<Line> lines;          // at least one
    float width = 0;                  // of the widest
    bool breaksWords = false;         // that were too long for a line
};

enum class Markup { None, Read };

// Lines end where the text says so and, where they would be wider than `width`, after a space or beside an ideograph; a
// word that is too long for a line is broken anywhere.
TextLines BreakLines(std::string_view text, const Font& font, float fontSize,
                     float width = std::numeric_limits<float>::infinity(), Markup markup = Markup::None);

}  // namespace engine
