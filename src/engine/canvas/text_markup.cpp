/*
 * Reads tags such as <b> or <size=20> in a text and works out the style of each letter. ReadMarkup
 * first collects the tags that make sense and pairs closing ones with opening ones, then walks
 * over the letters with a stack of styles. Tags stay among the letters and are only flagged, so
 * indices into the text remain valid. Whatever can't be read or paired is left as ordinary text.
 */
#include "engine/canvas/text_markup.h"

#include <charconv>

#include "base/text.h"

namespace engine {

using namespace base;

namespace {

const std::map<std::string_view, std::string_view> COLORS{
    {"black", "#000000"},    {"blue", "#0000ff"},    {"brown", "#a52a2a"},  {"cyan", "#00ffff"},
    {"darkblue", "#0000a0"}, {"green", "#008000"},   {"grey", "#808080"},   {"lightblue", "#add8e6"},
    {"lime", "#00ff00"},     {"magenta", "#ff00ff"}, {"maroon", "#800000"}, {"navy", "#000080"},
    {"olive", "#808000"},    {"orange", "#ffa500"},  {"purple", "#800080"}, {"red", "#ff0000"},
    {"silver", "#c0c0c0"},   {"teal", "#008080"},    {"white", "#ffffff"},  {"yellow", "#ffff00"},
};

std::optional<float> ReadNumber(std::string_view text) {
    float value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text has to be a number from 0 to 1000. The negated comparison also refuses NaN,
    // which from_chars can read.
    if (error != std::errc() || end != text.data() + text.size() || !(value >= 0) || value > 1000) return std::nullopt;
    return value;
}

std::string_view Unquoted(std::string_view text) {
    // The length is checked so that a single quotation mark isn't taken for both ends.
    if (text.size() >= 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\''))
        return text.substr(1, text.size() - 2);
    return text;
}

struct Mark {
    size_t begin, end;
    std::string name;
    std::string value;
    bool closes = false;
    bool isMatched = false;
};

// Reads the tag whose `<` is at `begin`. None if the text there can't be a tag.
std::optional<Mark> ReadMark(std::u32string_view letters, size_t begin) {
    // Bounds the search for the end, so that a text with many lone `<` doesn't get scanned to its
    // end for each of them.
    constexpr size_t LONGEST = 200;
    std::string inside;
    size_t at = begin + 1;
    for (; at < letters.size() && letters[at] != '>'; ++at) {
        // In "a < b <i>", the second `<` rules out the first, and ReadMarkup then tries the second
        // by itself.
        if (letters[at] == '<' || inside.size() == LONGEST) return std::nullopt;
        // Only the picture name of a <quad> may have letters beyond ASCII, and it isn't used here.
        inside += letters[at] < 0x80 ? char(letters[at]) : '?';
    }
    if (at == letters.size() || inside.empty()) return std::nullopt;
    Mark mark{begin, at + 1, {}, {}};
    mark.closes = inside[0] == '/';
    if (mark.closes) inside.erase(0, 1);
    // "color=#f00" splits into the name "color" and the value "#f00"; "quad size=20 /" gives
    // "quad" and "size=20 /". Without a separator, the value is empty.
    const size_t nameEnd = std::min(inside.find_first_of("= /"), inside.size());
    mark.name = ToLower(inside.substr(0, nameEnd));
    mark.value = inside.substr(std::min(nameEnd + 1, inside.size()));
    return mark;
}

// Applies the mark to the style. False if the mark makes no sense.
bool Apply(const Mark& mark, LetterStyle& style) {
    if (mark.name == "b") return style.isBold = true;
    if (mark.name == "i") return style.isItalic = true;
    // Has no effect on the style, but counts as understood, so that the tag isn't shown as text.
    if (mark.name == "material") return true;
    if (mark.name == "size") {
        const auto size = ReadNumber(Unquoted(mark.value));
        if (size) style.size = *size;
        return size.has_value();
    }
    if (mark.name != "color") return false;
    const auto color = ReadColor(Unquoted(mark.value));
    if (color) style.color = color;
    return color.has_value();
}

// Handles <quad ... />, which stands alone and has no closing tag. With "size=20 width=2 /" the
// box is 2 and the size 20, so BreakLines makes it 40 wide. Attributes that are unknown or have no
// valid number are passed over.
bool ApplyBox(const Mark& mark, LetterStyle& style) {
    if (mark.name != "quad" || !mark.value.ends_with('/')) return false;
    float width = 1;
    const std::string attributes = mark.value.substr(0, mark.value.size() - 1);
    for (const std::string& attribute : Split(attributes, ' ')) {
        const size_t equals = std::min(attribute.find('='), attribute.size());
        const auto number = ReadNumber(attribute.substr(std::min(equals + 1, attribute.size())));
        if (number && attribute.starts_with("size=")) style.size = *number;
        if (number && attribute.starts_with("width=")) width = *number;
    }
    style.box = width;
    return true;
}

}  // namespace

std::optional<Color> ReadColor(std::string_view text) {
    if (auto named = COLORS.find(text); named != COLORS.end()) text = named->second;
    if (text.empty() || text[0] != '#') return std::nullopt;
    std::string digits(text.substr(1));
    // Short forms are filled up to eight digits: "f80" becomes "ff8800", then "ff8800ff", which is
    // opaque.
    if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
    if (digits.size() == 6) digits += "ff";
    uint32_t value = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // Exactly eight digits fill the 32 bits, and the test of `end` refuses any letter that isn't a
    // hexadecimal digit.
    if (digits.size() != 8 || error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return ToColor({uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)});
}

std::vector<LetterStyle> ReadMarkup(std::u32string_view letters) {
    std::vector<LetterStyle> styles(letters.size());
    std::vector<Mark> marks;
    std::vector<size_t> open;
    // The search goes on right after each `<`, so the marks are collected in the order of the
    // text, which the second pass needs. If nothing is found, the index is larger than any size
    // and ends the loop.
    for (size_t at = letters.find(U'<'); at < letters.size(); at = letters.find(U'<', at + 1)) {
        auto mark = ReadMark(letters, at);
        // Only shows whether the mark can be applied; the real styles are made in the second pass.
        LetterStyle probe;
        if (!mark) continue;
        if (mark->closes) {
            // Tags that were opened inside and not closed, such as a part of a player's name, are text.
            const auto opening =
                std::find_if(open.rbegin(), open.rend(), [&](size_t each) { return marks[each].name == mark->name; });
            // A closing tag without an opening one is text.
            if (opening == open.rend()) continue;
            mark->isMatched = marks[*opening].isMatched = true;
            // Also forgets what was opened inside: in "<b>x<i>y</b>" the <i> stays unmatched and
            // is shown. So the matched pairs are properly nested.
            open.erase(std::prev(opening.base()), open.end());
        } else if (ApplyBox(*mark, probe)) {
            mark->isMatched = true;
        } else if (Apply(*mark, probe)) {
            // This is the index that the mark gets when it is added below.
            open.push_back(marks.size());
        } else {
            continue;
        }
        marks.push_back(*mark);
    }

    // Starts with the plain style, so there is one on top even outside all tags. As matched pairs
    // are nested, each closing tag takes off just what its opening tag put on.
    std::vector<LetterStyle> styling(1);
    size_t next = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        while (next < marks.size() && (marks[next].begin < i || !marks[next].isMatched)) ++next;
        if (next == marks.size() || marks[next].begin != i) {
            styles[i] = styling.back();
            continue;
        }
        const Mark& mark = marks[next];
        for (size_t part = mark.begin; part < mark.end; ++part) styles[part].isMark = true;
        if (mark.closes) {
            styling.pop_back();
        } else if (!ApplyBox(mark, styles[i])) {
            styling.push_back(styling.back());
            Apply(mark, styling.back());
        }
        // The loop adds 1 and goes on with the first letter after the tag.
        i = mark.end - 1;
    }
    return styles;
}

}  // namespace engine
