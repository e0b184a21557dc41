// Which letter of a text stands in which line.
#pragma once

#include "engine/canvas/font.h"

namespace engine {

struct TextLines {
    struct Line {
        size_t begin, end;  // letters, with the spaces at its end
        float width;        // without those
    };
    std::u32string letters;
    std::vector<float> places;  // where each letter starts, from the start of its line
    std::vector<Line> lines;    // at least one
    float width = 0;            // of the widest
};

// Lines end where the text says so and, where they would be wider than `width`, after a space or beside an ideograph; a
// word that is too long for a line is broken anywhere.
TextLines BreakLines(std::string_view text, const Font& font, float fontSize,
                     float width = std::numeric_limits<float>::infinity());

}  // namespace engine
