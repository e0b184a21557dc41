/*
 * Works on rich text in two stages. The converters replace positions and emoticons that players
 * write with tags, and ReadRichText later splits tagged text into shown words, links and pictures.
 * The tags written by the first stage must keep the exact form that TakeLinkStart and
 * ReadPictureName accept, or they are shown as plain letters or lose their picture. Positions of
 * links and pictures count characters of the shown string, including its remaining markup, because
 * XUIRichText uses them to find vertices.
 */
#include "ui/text/rich_text_format.h"

#include "base/format.h"
#include "base/text.h"

namespace XUI {

using namespace base;

// Converting what players write

namespace {

constexpr std::string_view DIGITS = "0123456789.";

// Returns where the number at `begin` ends. A full stop behind the number isn't part of it.
size_t EndOfNumber(std::string_view text, size_t begin) {
    // In "45. Go" the run of digits and stops ends at 3, and the loop takes it back to 2. Where no
    // number stands the result is `begin`, which callers use as the sign of failure.
    size_t end = std::min(text.find_first_not_of(DIGITS, begin), text.size());
    while (end > begin && text[end - 1] == '.') --end;
    return end;
}

struct WrittenPlace {
    size_t begin, end;  // in the text
    Vector2 place;
};

// Finds the next two numbers joined by a comma, plain or full-width. In "7 at 120,45" the 7 is
// followed by a space, so the search goes on behind it and returns the place from 5 to 11.
std::optional<WrittenPlace> FindPlace(std::string_view text, size_t from) {
    for (;;) {
        const size_t begin = text.find_first_of(DIGITS, from);
        const size_t comma = text.find_first_not_of(DIGITS, begin);
        // A number that reaches the end of the text has no room for a second one, so the search is
        // over.
        if (begin == text.npos || comma == text.npos) return std::nullopt;
        from = comma;
        for (const std::string_view separator : {",", "，"}) {
            if (!text.substr(comma).starts_with(separator)) continue;
            const size_t second = comma + separator.size();
            const size_t end = EndOfNumber(text, second);
            if (end == second) continue;
            auto read = [&](size_t start, size_t stop) {
                // Digits and stops that can't be read as a number count as 0, which
                // XUIRichText::CheckPosIsValid refuses.
                return Parse<float>(text.substr(start, stop - start)).value_or(0.0f);
            };
            return WrittenPlace{begin, end, {read(begin, comma), read(second, end)}};
        }
    }
}

template <class Write>
std::string ReplacePlaces(const std::string& text, IsOnMap isOnMap, Write write) {
    std::string result;
    size_t done = 0;
    while (const auto found = FindPlace(text, done)) {
        result.append(text, done, found->begin - done);
        // A place off the map stays just as it was written, including its kind of comma.
        result += isOnMap(found->place) ? write(*found) : text.substr(found->begin, found->end - found->begin);
        // Continues behind the place in the original text, so inserted tags aren't searched for
        // places again.
        done = found->end;
    }
    return result.append(text, done);
}

}  // namespace

std::string PlacesToLinks(const std::string& text, IsOnMap isOnMap) {
    return ReplacePlaces(text, isOnMap, [](const WrittenPlace& found) {
        return Format("<a type=1 value={0},{1}>[{0},{1}]</a>", found.place.x, found.place.y);
    });
}

std::string PlacesInBrackets(const std::string& text, IsOnMap isOnMap) {
    return ReplacePlaces(text, isOnMap, [&](const WrittenPlace& found) {
        // Looks at the neighbours in the original text, so brackets aren't doubled: "(120,45)"
        // stays the same, "120,45" gets both, and "(120,45" gets only the closing one.
        const bool isOpened = found.begin > 0 && text[found.begin - 1] == '(';
        const bool isClosed = found.end < text.size() && text[found.end] == ')';
        return Format("{0}{1},{2}{3}", isOpened ? "" : "(", found.place.x, found.place.y, isClosed ? "" : ")");
    });
}

std::string FacesToPictures(const std::string& text) {
    constexpr std::string_view FACE = "face";
    std::string result;
    size_t done = 0;
    for (size_t at = text.find(FACE); at != text.npos; at = text.find(FACE, at + 1)) {
        const size_t code = at + FACE.size(), end = EndOfNumber(text, code);
        // The word without a number, as in "faces", is left in place and copied along with the
        // next part.
        if (end == code) continue;
        // "face3." becomes the tag for picture 3 followed by the full stop, which EndOfNumber
        // leaves out.
        result.append(text, done, at - done);
        result += "<quad name=" + text.substr(code, end - code) + " size=50 width=1/>";
        done = end;
    }
    return result.append(text, done);
}

// Parsing the markup

namespace {

// Removes `mark` from the front of the text; false if it isn't there.
bool Take(std::string_view& text, std::string_view mark) {
    if (!text.starts_with(mark)) return false;
    text.remove_prefix(mark.size());
    return true;
}

// Removes and returns what stands before the first of these letters; nothing if none of them occurs.
std::string_view TakeUntil(std::string_view& text, std::string_view letters) {
    const size_t end = text.find_first_of(letters);
    // The text isn't shortened here. An empty result also comes from a letter that stands right at
    // the front, and the callers take both as a missing value.
    if (end == text.npos) return {};
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(end);
    return taken;
}

// The opening tag of a link.
struct LinkStart {
    int type;
    std::string_view value;
};
std::optional<LinkStart> TakeLinkStart(std::string_view& text) {
    constexpr std::string_view NOT_INSIDE = "> \t\r\n\v\f";
    // Works on a copy, so a tag that fails halfway leaves the caller's text untouched.
    std::string_view rest = text;
    if (!Take(rest, "<a type=")) return std::nullopt;
    const auto type = Parse<int>(TakeUntil(rest, NOT_INSIDE));
    if (!type || !Take(rest, " value=")) return std::nullopt;
    // The value ends at the first blank or ">", so it can't contain either. "<a type=2 value=77>"
    // gives type 2 and "77".
    const std::string_view value = TakeUntil(rest, NOT_INSIDE);
    if (value.empty() || !Take(rest, ">")) return std::nullopt;
    text = rest;
    return LinkStart{*type, value};
}

std::optional<std::string_view> ReadPictureName(std::string_view text) {
    constexpr std::string_view SIZE = " size=";
    if (!Take(text, "<quad name=")) return std::nullopt;
    // The name runs up to " size=", but that must come before the next "<" or ">", so a broken tag
    // can't borrow the rest of a later one. Blanks within the name are allowed.
    const std::string_view name = text.substr(0, text.substr(0, text.find_first_of("<>")).find(SIZE));
    text.remove_prefix(name.size());
    if (name.empty() || !Take(text, SIZE) || TakeUntil(text, " >").empty()) return std::nullopt;
    // Size and width must be there, but their values aren't used here.
    if (!Take(text, " width=") || TakeUntil(text, " />").empty() || !Take(text, "/>")) return std::nullopt;
    return name;
}

// Counts characters rather than bytes, since a character may take several bytes but has one set of
// corners in the mesh.
size_t CountLetters(std::string_view text) {
    size_t count = 0;
    for (; !text.empty(); ++count) TakeCharacter(text);
    return count;
}

}  // namespace

RichTextContent ReadRichText(std::string_view text) {
    constexpr std::string_view END = "</a>";
    RichTextContent content;
    size_t letters = 0;  // shown so far
    auto show = [&](std::string_view part) {
        content.shown += part;
        letters += CountLetters(part);
    };
    bool hasEnd = true;  // whether the rest may still contain the end of a link
    while (!text.empty()) {
        if (text[0] != '<') {
            const size_t next = std::min(text.find('<'), text.size());
            show(text.substr(0, next));
            text.remove_prefix(next);
            continue;
        }
        std::string_view rest = text;
        const auto link = hasEnd ? TakeLinkStart(rest) : std::nullopt;
        const size_t end = link ? rest.find(END) : rest.npos;
        // Once a search finds no "</a>", no later link can have one. Remembering this spares a
        // search to the end of the text for each further tag.
        if (link) hasEnd = end != rest.npos;
        if (end == rest.npos) {
            // Other tags and links without an end pass through letter by letter, so the markup of
            // ordinary texts stays in the shown string.
            show("<");
            text.remove_prefix(1);
            continue;
        }
        show("<color=#00ffffff>");
        // Taken after the colour tag and closed before "</color>", so the link covers only its
        // words. At the start of a text, the 17 characters of the colour tag make `begin` 17.
        const size_t begin = letters;
        show(rest.substr(0, end));
        content.links.push_back({link->type, std::string(link->value), begin, letters});
        show("</color>");
        text = rest.substr(end + END.size());
    }

    // Pictures are sought in the finished string, because they may stand inside links and the
    // added colour tags shift their positions.
    const std::string_view shown = content.shown;
    letters = 0;
    for (size_t at = 0, counted = 0; (at = shown.find('<', at)) != shown.npos; ++at) {
        // Counts only the part since the last "<", so each stretch is counted once. In "Hi <quad
        // name=3 size=50 width=1/>" the picture gets letter 3.
        letters += CountLetters(shown.substr(counted, at - counted));
        counted = at;
        if (const auto name = ReadPictureName(shown.substr(at)))
            content.pictures.push_back({std::string(*name), letters});
    }
    return content;
}

}  // namespace XUI
