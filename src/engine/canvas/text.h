// Written words on a canvas.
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

class Text : public Graphic {
public:
    const std::string& GetText() const { return text_; }
    void SetText(std::string text) { Change(text_, std::move(text)); }
    base::Ref<Font> GetFont() const { return font_; }  // without one, nothing is seen
    void SetFont(base::Ref<Font> font) { Change(font_, std::move(font)); }
    float FontSize() const { return fontSize_; }
    void SetFontSize(float size) { Change(fontSize_, size); }
    float LineSpacing() const { return lineSpacing_; }  // times the font's own
    void SetLineSpacing(float spacing) { Change(lineSpacing_, spacing); }
    TextAnchor Alignment() const { return alignment_; }
    void SetAlignment(TextAnchor alignment) { Change(alignment_, alignment); }
    bool Wraps() const { return wraps_; }  // at the side of its rectangle; otherwise lines run over it
    void SetWraps(bool wraps) { Change(wraps_, wraps); }

    // What it takes to show the whole text: on as few lines as it has, and in the width that it has or would have.
    float PreferredWidth() const;
    float PreferredHeight() const { return PreferredHeight(GetRectTransform().Size().x); }
    float PreferredHeight(float width) const;
    int LineCount() const;

protected:
    void FillMesh(MeshData& mesh, float pixelsPerUnit) override;
    base::Ref<Texture> DrawnTexture() const override;
    bool IsOutdated(float pixelsPerUnit) const override;

private:
    TextLines Break(float width) const;
    float HeightOf(size_t lines) const;

    std::string text_;
    base::Ref<Font> font_;
    float fontSize_ = 14;
    float lineSpacing_ = 1;
    TextAnchor alignment_ = TextAnchor::UpperLeft;
    bool wraps_ = true;
    // Of the font and the canvas when the mesh was made.
    int era_ = 0;
    float pixelsPerUnit_ = 0;
};

}  // namespace engine
