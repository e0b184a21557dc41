#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/text_lines.h"

namespace engine {

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

class Text : public Graphic, public LayoutSource {
public:
    const std::string& GetText() const { return text_; }
    virtual void SetText(std::string text) { Change(text_, std::move(text), &Text::Reshape, this); }
    base::Ref<Font> GetFont() const { return font_; }  // without one, nothing is seen
    void SetFont(base::Ref<Font> font) { Change(font_, std::move(font), &Text::Reshape, this); }
    float FontSize() const { return fontSize_; }
    void SetFontSize(float size) { Change(fontSize_, size, &Text::Reshape, this); }
    FontStyle Style() const { return style_; }
    void SetStyle(FontStyle style) { Change(style_, style, &Text::Reshape, this); }
    float LineSpacing() const { return lineSpacing_; }  // as a multiple of the font's own
    void SetLineSpacing(float spacing) { Change(lineSpacing_, spacing, &Text::Reshape, this); }
    TextAnchor Alignment() const { return alignment_; }
    void SetAlignment(TextAnchor alignment) { Change(alignment_, alignment, &Text::MarkDirty, this); }
    bool Wraps() const { return wraps_; }  // whether long lines are wrapped to the width of the rectangle
    void SetWraps(bool wraps) { Change(wraps_, wraps, &Text::Reshape, this); }
    bool ReadsMarkup() const { return readsMarkup_; }  // whether tags such as <b> are applied (text_markup.h)
    void SetReadsMarkup(bool reads) { Change(readsMarkup_, reads, &Text::Reshape, this); }
    // With BestFit, FontSize is replaced by the largest whole size from SmallestSize to LargestSize at which the text
    // fits its rectangle.
    bool BestFit() const { return bestFit_; }
    void SetBestFit(bool fits) { Change(bestFit_, fits, &Text::MarkDirty, this); }
    float SmallestSize() const { return minSize_; }
    void SetSmallestSize(float size) { Change(minSize_, size, &Text::MarkDirty, this); }
    float LargestSize() const { return maxSize_; }
    void SetLargestSize(float size) { Change(maxSize_, size, &Text::MarkDirty, this); }

    // The room that the whole text takes: its width if no line had to be wrapped, and its height at the present width
    // or the given one.
    float PreferredWidth() const;
    float PreferredHeight() const { return PreferredHeight(GetRectTransform().Size().x); }
    float PreferredHeight(float width) const;
    float PreferredSize(Axis axis) const override {
        return axis == Axis::Horizontal ? PreferredWidth() : PreferredHeight();
    }
    // The room that another text would take with the same settings.
    struct Extent {
        float width, height;
        int lines;
    };
    Extent Measure(std::string_view text, float width = std::numeric_limits<float>::infinity()) const;

    // Where each letter begins within its line, and the last one ends, if no line had to be wrapped.
    std::vector<float> PlacesInLine(std::string_view text) const;

    // PlaceBefore: the point before a letter, at the lower end of its line. LetterAt: the letter that begins nearest to
    // a point. Both points are in the local space of the text's object.
    base::Vector2 PlaceBefore(size_t letter) const;
    size_t LetterAt(const base::Vector2& point) const;
    float LineHeight() const { return font_ ? font_->LineHeight() * fontSize_ : 0; }
    // From then on, only the lines that fit the rectangle are seen, among them the letter's. With `showsNext`, if that
    // one was the first or the last of them, the next one beyond it is seen, too.
    void ScrollTo(size_t letter, bool showsNext = false);

protected:
    // Makes four vertices for each letter in order, also for the letters of tags, which aren't seen.
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override;
    std::optional<base::Vector2> WhitePlace() const override {
        return font_ ? std::optional(font_->WhitePlace()) : std::nullopt;
    }
    bool IsOutdated(float pixelsPerUnit) const override {
        return font_ && (era_ != font_->Era() || pixelsPerUnit != pixelsPerUnit_);
    }

private:
    struct Block {
        TextLines text;
        std::vector<base::Vector2> starts;  // where each line starts, on its baseline
        size_t begin, end;                  // the lines that are seen
    };
    TextLines Break(std::string_view text, float fontSize, float width) const;
    float HeightOf(const TextLines& text) const;
    float HeightOf(const TextLines& text, size_t begin, size_t end) const;
    std::pair<size_t, size_t> SeenLines(const TextLines& text) const;
    float UsedSize() const;
    Block Lay() const;

    std::string text_;
    base::Ref<Font> font_;
    float fontSize_ = 14;
    FontStyle style_ = FontStyle::Normal;
    float lineSpacing_ = 1;
    TextAnchor alignment_ = TextAnchor::UpperLeft;
    bool wraps_ = true;
    bool readsMarkup_ = true;
    bool bestFit_ = false;
    float minSize_ = 10, maxSize_ = 40;
    std::optional<size_t> firstLine_;  // the first line that is seen; nothing: all are, also beyond the rectangle
    // Font::Era() and the canvas's scale when the mesh was made. If either changes, the mesh is outdated.
    int era_ = 0;
    float pixelsPerUnit_ = 0;
};

}  // namespace engine
