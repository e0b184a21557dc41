#include "engine/canvas/text_lines.h"

#include "base/unicode.h"

namespace engine {

using namespace base;

// Chinese, Japanese and Korean write without spaces.
static bool IsIdeograph(char32_t letter) {
    return (letter >= 0x2E80 && letter < 0xD7B0) || (letter >= 0xF900 && letter < 0xFB00) ||
           (letter >= 0xFF00 && letter < 0xFFF0) || (letter >= 0x20000 && letter < 0x40000);
}

TextLines BreakLines(std::string_view text, const Font& font, float fontSize, float width) {
    TextLines result;
    std::u32string& letters = result.letters;
    while (!text.empty()) letters.push_back(TakeCharacter(text).value_or(U'\uFFFD'));

    std::vector<float>& places = result.places;
    float at = 0;
    for (char32_t letter : letters) {
        places.push_back(at);
        if (letter != '\n') at += font.Advance(letter) * fontSize;
    }
    places.push_back(at);

    size_t begin = 0;
    auto endLine = [&](size_t end) {
        size_t last = end;
        while (last > begin && letters[last - 1] == ' ') --last;
        const float start = places[begin];
        result.lines.push_back({begin, end, places[last] - start});
        result.width = std::max(result.width, places[last] - start);
        for (size_t i = begin; i < end; ++i) places[i] -= start;
        begin = end;
    };

    const float limit = width * 1.0001f;  // a width that was measured fits its text
    size_t mayBreak = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (letters[i] == '\n') {
            endLine(i);
            begin = i + 1;
            continue;
        }
        if (letters[i] == ' ') {
            mayBreak = i + 1;
            continue;
        }
        if (IsIdeograph(letters[i])) mayBreak = i;
        if (i > begin && places[i + 1] - places[begin] > limit) endLine(mayBreak > begin ? mayBreak : i);
        if (IsIdeograph(letters[i])) mayBreak = i + 1;
    }
    endLine(letters.size());
    places.pop_back();
    return result;
}

}  // namespace engine
