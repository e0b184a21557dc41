/*
 * Measures, lays out and draws a text in its rectangle. BreakLines cuts the lines, and Lay gives
 * them positions, which FillMesh, PlaceBefore and LetterAt share, so that a cursor or a click
 * agrees with what is drawn. The layout isn't kept but made anew for each call. What stays is
 * firstLine_, set by ScrollTo and read by SeenLines, and the era and scale that FillMesh records
 * for IsOutdated. Break and HeightOf use the font unchecked, so the public methods test font_
 * before they get there.
 */
#include "engine/canvas/text.h"

namespace engine {

using namespace base;

DESCRIBE(TextAnchor, "TextAnchor") {
    VALUES(UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
           LowerRight);
}

DESCRIBE(FontStyle, "FontStyle") {
    VALUES(Normal, Bold, Italic, BoldAndItalic);
}

DESCRIBE(Text, "Text") {
    type.base<Graphic>();
    type.stored("text", &Text::GetText, &Text::SetText).stored("font", &Text::GetFont, &Text::SetFont);
    type.stored("fontSize", &Text::FontSize, &Text::SetFontSize).stored("fontStyle", &Text::Style, &Text::SetStyle);
    type.stored("lineSpacing", &Text::LineSpacing, &Text::SetLineSpacing);
    type.stored("alignment", &Text::Alignment, &Text::SetAlignment);
    type.stored("wraps", &Text::Wraps, &Text::SetWraps);
    type.stored("supportRichText", &Text::ReadsMarkup, &Text::SetReadsMarkup);
    type.stored("resizeTextForBestFit", &Text::BestFit, &Text::SetBestFit);
    type.stored("resizeTextMinSize", &Text::SmallestSize, &Text::SetSmallestSize);
    type.stored("resizeTextMaxSize", &Text::LargestSize, &Text::SetLargestSize);
    type.property("preferredWidth", &Text::PreferredWidth);
    type.property("preferredHeight", [](const Text& self) { return self.PreferredHeight(); });
}

// Measuring

TextLines Text::Break(std::string_view text, float fontSize, float width) const {
    // Only boldness matters for breaking, as it makes letters wider. Italics are slanted in
    // FillMesh, after the layout.
    const bool isBold = style_ == FontStyle::Bold || style_ == FontStyle::BoldAndItalic;
    return BreakLines(text, *font_, fontSize, wraps_ ? width : std::numeric_limits<float>::infinity(),
                      readsMarkup_ ? Markup::Read : Markup::None, isBold);
}

float Text::HeightOf(const TextLines& text) const {
    return HeightOf(text, 0, text.lines.size());
}
// The first line counts in full, later ones are multiplied by the line spacing. Sizes 20 and 10
// with a spacing of 1.5 and a font line height of 1.2 give 1.2 * (20 + 15) = 42. `begin` must be
// an existing line, and there is one even in an empty text.
float Text::HeightOf(const TextLines& text, size_t begin, size_t end) const {
    float height = text.lines[begin].size;
    for (size_t i = begin + 1; i < end; ++i) height += text.lines[i].size * lineSpacing_;
    return font_->LineHeight() * height;
}

Text::Extent Text::Measure(std::string_view text, float width) const {
    if (!font_) return {0, 0, 0};
    const TextLines lines = Break(text, fontSize_, width);
    return {lines.width, HeightOf(lines), int(lines.lines.size())};
}

std::vector<float> Text::PlacesInLine(std::string_view text) const {
    if (!font_) return std::vector<float>(text.size() + 1);
    return Break(text, fontSize_, std::numeric_limits<float>::infinity()).places;
}

float Text::PreferredWidth() const {
    return Measure(text_).width;
}
float Text::PreferredHeight(float width) const {
    return Measure(text_, width).height;
}

float Text::UsedSize() const {
    if (!bestFit_) return fontSize_;
    // The slack lets a text fit a rectangle that was given exactly its measured size, in spite of
    // rounding.
    const Vector2 room = GetRectTransform().Size() * 1.0001f;
    auto fits = [&](int size) {
        const TextLines lines = Break(text_, float(size), room.x);
        // A broken word would pass the test of the width, so it is refused separately.
        return !lines.breaksWords && lines.width <= room.x && HeightOf(lines) <= room.y;
    };
    const auto whole = [](float size) { return int(std::fmin(std::fmax(size, 0.0f), 2048.0f)); };  // NaN becomes 0
    int least = whole(minSize_), most = std::max(whole(maxSize_), least);
    // A binary search, which takes it that a text that fits at one size also fits at smaller ones.
    // The + 1 rounds the middle up: with 10 and 11 left, it tries 11 and ends either way, while 10
    // would be tried forever. The smallest size itself isn't tested, but is the result if nothing
    // larger fits.
    while (least < most) {
        const int middle = (least + most + 1) / 2;
        fits(middle) ? least = middle : most = middle - 1;
    }
    return float(least);
}

// Positions of lines and letters

static size_t LineOf(size_t letter, const TextLines& text) {
    // Finds the last line that begins at or before the letter. At a wrap, the index between two
    // lines therefore belongs to the later one, and an index beyond the text gives the last line.
    size_t line = 0;
    while (line + 1 < text.lines.size() && text.lines[line + 1].begin <= letter) ++line;
    return line;
}

std::pair<size_t, size_t> Text::SeenLines(const TextLines& text) const {
    size_t begin = 0, end = text.lines.size();
    // Until ScrollTo was called, all lines are seen. After that, lines are dropped from the front,
    // at most up to firstLine_, and then from the end, until the rest fits or one is left. As
    // dropping stops once the rest fits, a text that became shorter leaves no needless gap at its
    // end.
    if (!firstLine_) return {begin, end};
    const float room = GetRectTransform().Size().y * 1.0001f;
    auto fits = [&] { return end - begin <= 1 || HeightOf(text, begin, end) <= room; };
    while (begin < *firstLine_ && !fits()) ++begin;
    while (!fits()) --end;
    return {begin, end};
}

void Text::ScrollTo(size_t letter, bool showsNext) {
    if (!font_) return;
    const TextLines text = Break(text_, UsedSize(), GetRectTransform().Size().x);
    const size_t line = LineOf(letter, text), before = firstLine_.value_or(0);
    const bool isAtTop = line <= before;
    size_t first = std::min(line, before);
    if (showsNext && isAtTop && line > 0) first = line - 1;
    const size_t end = std::min(line + (showsNext && !isAtTop ? 2 : 1), text.lines.size());
    while (first < line && HeightOf(text, first, end) > GetRectTransform().Size().y * 1.0001f) ++first;
    Change(firstLine_, std::optional(first), &Text::MarkDirty, this);
}

Text::Block Text::Lay() const {
    const Rect rect = GetRectTransform().GetRect();
    Block block{Break(text_, UsedSize(), rect.width), {}, 0, 0};
    std::tie(block.begin, block.end) = SeenLines(block.text);
    // Needs the anchors in rows of three, as they are declared. MiddleRight is 5: 5 % 3 = 2 gives
    // column 1, the right side, and 5 / 3 = 1 gives row 0.5, the middle.
    const float column = float(int(alignment_) % 3) / 2;
    const float row = float(int(alignment_) / 3) / 2;  // NOLINT(bugprone-integer-division)
    // Only the seen lines count for the alignment. With 40 of 100 units used, a middle row starts
    // 30 below the top.
    const float top = rect.Top() - (rect.height - HeightOf(block.text, block.begin, block.end)) * row;
    float baseline = top;
    for (const TextLines::Line& line : block.text.lines) {
        const bool isFirst = block.starts.empty();
        baseline -= line.size * (isFirst ? font_->Ascent() : font_->LineHeight() * lineSpacing_);
        block.starts.emplace_back(rect.x + (rect.width - line.width) * column, baseline);
    }
    // Moves all lines by the same distance, so that the first seen one stands where a first line
    // would. Lines scrolled past get places above it, and nothing moves if none are hidden at the
    // front.
    const float above = top - block.text.lines[block.begin].size * font_->Ascent() - block.starts[block.begin].y;
    for (Vector2& start : block.starts) start.y += above;
    return block;
}

Vector2 Text::PlaceBefore(size_t letter) const {
    if (!font_) return GetRectTransform().GetRect().Center();
    const Block block = Lay();
    const size_t line = LineOf(letter, block.text);
    const float drop = (font_->LineHeight() - font_->Ascent()) * block.text.lines[line].size;
    // There is one more place than there are letters, so an index at or beyond the end gives the
    // point after the last letter.
    return block.starts[line] + Vector2(block.text.places[std::min(letter, block.text.letters.size())], -drop);
}

size_t Text::LetterAt(const Vector2& point) const {
    if (!font_) return 0;
    const Block block = Lay();
    size_t line = 0;
    auto isBelow = [&](size_t number) {
        const float drop = (font_->LineHeight() - font_->Ascent()) * block.text.lines[number].size;
        return point.y < block.starts[number].y - drop;
    };
    while (line + 1 < block.text.lines.size() && isBelow(line)) ++line;
    const TextLines::Line& found = block.text.lines[line];
    // At a line break the next line begins one letter later, so in "ab\ncd" index 2 remains a
    // valid place at the end of the first line. At a wrap it would be the start of the next line.
    const bool isLast = line + 1 == block.text.lines.size();
    size_t end = found.end;
    if (!isLast && end == block.text.lines[line + 1].begin && end > found.begin) --end;  // end belongs to the next line
    size_t nearest = found.begin;
    // Of several letters at the same distance, the first one wins, for example among the letters
    // of a tag, which have no width.
    for (size_t i = found.begin; i <= end; ++i)
        if (std::abs(block.text.places[i] + block.starts[line].x - point.x) <
            std::abs(block.text.places[nearest] + block.starts[line].x - point.x))
            nearest = i;
    return nearest;
}

// Drawing

Ref<Texture> Text::DrawnTexture() const {
    return font_ ? const_cast<Texture2D*>(&font_->Atlas()) : nullptr;
}

void Text::FillMesh(MeshData& mesh, float pixelsPerUnit) {
    pixelsPerUnit_ = pixelsPerUnit;
    if (!font_ || text_.empty()) return;
    const bool isItalic = style_ >= FontStyle::Italic;
    const Block block = Lay();
    const TextLines& text = block.text;
    auto draw = [&](size_t i) -> const Font::Glyph& {
        // Glyphs are drawn at their size on the screen: a size of 14 at a scale of 1.5 needs 21
        // pixels.
        const int pixels = int(std::lround(text.styles[i].size * pixelsPerUnit));
        return font_->Draw(text.letters[i], pixels, text.styles[i].isBold);
    };
    // When a letter finds no room in the atlas, the font begins a new one, and all letters have to be drawn again.
    for (int tries = 0; tries == 0 || (era_ != font_->Era() && tries < 5); ++tries) {
        // Taken before drawing, so that a change during the pass is noticed by the loop. After
        // five passes it gives up; era_ then still differs, and IsOutdated reports the mesh.
        era_ = font_->Era();
        for (size_t i = 0; i < text.letters.size(); ++i)
            if (!text.styles[i].isMark) draw(i);
    }

    // At a scale of 2, a place of 10.3 becomes 10.5, which is pixel 21.
    auto onPixel = [&](float place) { return std::round(place * pixelsPerUnit) / pixelsPerUnit; };
    // Runs on through all lines without a restart, so that each letter gets its four vertices once
    // and in order.
    size_t next = 0;
    for (size_t line = 0; line < text.lines.size(); ++line) {
        const Vector2& start = block.starts[line];
        // `end` is after the line break, which is part of neither line, but gets four vertices like any letter.
        const size_t end = line + 1 < text.lines.size() ? text.lines[line + 1].begin : text.letters.size();
        const bool isSeen = line >= block.begin && line < block.end;
        for (; next < end; ++next) {
            const LetterStyle& style = text.styles[next];
            const Vector2 place(onPixel(start.x + text.places[next]), onPixel(start.y));
            if (style.isMark || text.letters[next] == '\n' || !isSeen) {
                // Letters that aren't seen get a clear rectangle, to keep the count of vertices
                // right. For a box, its top is at the ascent, like the top of the line.
                const Vector2 corner = place + Vector2(0, (font_->Ascent() - 1) * style.size);
                const Vector2 size = style.box > 0 ? Vector2(style.box, 1) * style.size : Vector2(0);
                AddRect(mesh, {corner.x, corner.y, size.x, size.y}, {}, Color::CLEAR);
                continue;
            }
            const Font::Glyph& glyph = draw(next);
            const Vector2 corner = place + glyph.box.Position() * style.size, size = glyph.box.Size() * style.size;
            Color color = GetColor();
            // A tag replaces the color but keeps the text's own opacity as a factor, so that
            // fading the text also fades its colored parts.
            if (style.color) color = {style.color->r, style.color->g, style.color->b, style.color->a * color.a};
            AddRect(mesh, {corner.x, corner.y, size.x, size.y}, glyph.uv, color);
            constexpr float SLANT = 0.2f;
            // Shifts the four newest vertices by their height over the baseline: 10 units above it
            // means 2 to the right, and below it they go left.
            if (isItalic || style.isItalic)
                for (size_t i = mesh.vertices.size() - 4; i < mesh.vertices.size(); ++i)
                    mesh.vertices[i].x += (mesh.vertices[i].y - place.y) * SLANT;
        }
    }
}

}  // namespace engine
