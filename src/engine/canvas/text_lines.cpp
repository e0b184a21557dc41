/*
 * Decodes a text, gives its letters their styles and cuts it into lines. BreakLines first places
 * all letters on one endless line, then walks along it and cuts off lines, making the places of
 * each relative to its start. Letters not yet cut off keep their old places, so the width of a
 * line in progress is simply a difference of two places.
 */
#include "engine/canvas/text_lines.h"

#include "base/unicode.h"

namespace engine {

using namespace base;

// Letters of Chinese, Japanese and Korean texts, whose lines may break between any two letters.
static bool IsIdeograph(char32_t letter) {
    return (letter >= 0x2E80 && letter < 0xD7B0) || (letter >= 0xF900 && letter < 0xFB00) ||
           (letter >= 0xFF00 && letter < 0xFFF0) || (letter >= 0x20000 && letter < 0x40000);
}

static float WidthOf(char32_t letter, const LetterStyle& style, const Font& font, float size) {
    if (style.box > 0) return style.box * size;
    if (letter == '\n' || style.isMark) return 0;
    return (font.Advance(letter) + (style.isBold ? Font::BOLDER : 0)) * size;
}

TextLines BreakLines(std::string_view text, const Font& font, float fontSize, float width, Markup markup, bool isBold) {
    TextLines result;
    std::u32string& letters = result.letters;
    while (!text.empty()) letters.push_back(TakeCharacter(text).value_or(U'\uFFFD'));
    std::vector<LetterStyle>& styles = result.styles;
    markup == Markup::Read ? void(styles = ReadMarkup(letters)) : styles.resize(letters.size());

    std::vector<float>& places = result.places;
    float at = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        // A size of 0 means that no tag has set one.
        if (styles[i].size == 0) styles[i].size = fontSize;
        if (isBold) styles[i].isBold = true;
        places.push_back(at);
        at += WidthOf(letters[i], styles[i], font, styles[i].size);
    }
    places.push_back(at);

    size_t begin = 0;
    // Ends the line before letter `end`. The place at `end` itself isn't changed; the returned
    // start lets the caller correct it where it belongs to this line, before a line break or at
    // the end of the text.
    auto endLine = [&](size_t end) {
        size_t last = end;
        while (last > begin && letters[last - 1] == ' ') --last;
        const float start = places[begin];
        float size = 0;
        // Tags don't count for the height, but boxes do. A line with nothing to show takes the
        // font size, so that empty lines keep their height.
        for (size_t i = begin; i < end; ++i)
            if (!styles[i].isMark || styles[i].box > 0) size = std::max(size, styles[i].size);
        result.lines.push_back({begin, end, places[last] - start, size > 0 ? size : fontSize});
        result.width = std::max(result.width, places[last] - start);
        for (size_t i = begin; i < end; ++i) places[i] -= start;
        begin = end;
        return start;
    };

    const float limit = width * 1.0001f;  // a text fits the width that was measured for it, in spite of rounding
    // The latest index at which a line may break. If five letters of equal width fit, "ab cdef"
    // becomes too wide at the e, and the line ends at index 3, after the space.
    size_t mayBreak = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (letters[i] == '\n') {
            places[i] -= endLine(i);
            begin = i + 1;
            continue;
        }
        // Letters of tags offer no place to break, not even their spaces.
        if (styles[i].isMark && styles[i].box == 0) continue;
        if (letters[i] == ' ') {
            mayBreak = i + 1;
            continue;
        }
        if (IsIdeograph(letters[i])) mayBreak = i;
        // Asking for i > begin leaves at least one letter in each line, however narrow the
        // rectangle.
        if (i > begin && places[i + 1] - places[begin] > limit) {
            if (mayBreak <= begin) result.breaksWords = true;
            endLine(mayBreak > begin ? mayBreak : i);
        }
        // Set only after the test of the width, since a break behind this letter can't help if the
        // letter itself doesn't fit.
        if (IsIdeograph(letters[i])) mayBreak = i + 1;
    }
    places.back() -= endLine(letters.size());
    return result;
}

}  // namespace engine
