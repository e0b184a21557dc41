#include "engine/canvas/text.h"

namespace engine {

using namespace base;

DESCRIBE(TextAnchor, "TextAnchor") {
    type.value("UpperLeft", TextAnchor::UpperLeft).value("UpperCenter", TextAnchor::UpperCenter);
    type.value("UpperRight", TextAnchor::UpperRight).value("MiddleLeft", TextAnchor::MiddleLeft);
    type.value("MiddleCenter", TextAnchor::MiddleCenter).value("MiddleRight", TextAnchor::MiddleRight);
    type.value("LowerLeft", TextAnchor::LowerLeft).value("LowerCenter", TextAnchor::LowerCenter);
    type.value("LowerRight", TextAnchor::LowerRight);
}

DESCRIBE(Text, "Text") {
    type.base<Graphic>();
    type.stored("text", &Text::GetText, &Text::SetText).stored("font", &Text::GetFont, &Text::SetFont);
    type.stored("fontSize", &Text::FontSize, &Text::SetFontSize);
    type.stored("lineSpacing", &Text::LineSpacing, &Text::SetLineSpacing);
    type.stored("alignment", &Text::Alignment, &Text::SetAlignment);
    type.stored("wraps", &Text::Wraps, &Text::SetWraps);
    type.property("preferredWidth", &Text::PreferredWidth);
    type.property("preferredHeight", [](const Text& self) { return self.PreferredHeight(); });
}

// Measuring

TextLines Text::Break(float width) const {
    return BreakLines(text_, *font_, fontSize_, wraps_ ? width : std::numeric_limits<float>::infinity());
}

float Text::HeightOf(size_t lines) const {
    return font_->LineHeight() * fontSize_ * (1 + float(lines - 1) * lineSpacing_);
}

float Text::PreferredWidth() const {
    return font_ ? BreakLines(text_, *font_, fontSize_).width : 0;
}

float Text::PreferredHeight(float width) const {
    return font_ ? HeightOf(Break(width).lines.size()) : 0;
}

int Text::LineCount() const {
    return font_ ? int(Break(GetRectTransform().Size().x).lines.size()) : 0;
}

// Drawing

Ref<Texture> Text::DrawnTexture() const {
    return font_ ? const_cast<Texture2D*>(&font_->Atlas()) : nullptr;
}

bool Text::IsOutdated(float pixelsPerUnit) const {
    return font_ && (era_ != font_->Era() || pixelsPerUnit != pixelsPerUnit_);
}

void Text::FillMesh(MeshData& mesh, float pixelsPerUnit) {
    pixelsPerUnit_ = pixelsPerUnit;
    if (!font_) return;
    const TextLines text = Break(GetRectTransform().Size().x);
    const int pixels = int(std::lround(fontSize_ * pixelsPerUnit));
    // A letter that finds no room in the atlas any more moves all that are there already.
    for (int tries = 0; tries == 0 || (era_ != font_->Era() && tries < 5); ++tries) {
        era_ = font_->Era();
        for (char32_t letter : text.letters) font_->Draw(letter, pixels);
    }

    const Rect rect = GetRectTransform().GetRect();
    const int third = int(alignment_) / 3;
    const float column = float(int(alignment_) % 3) / 2, row = float(third) / 2;
    const float top = rect.Top() - (rect.height - HeightOf(text.lines.size())) * row;
    float baseline = top - font_->Ascent() * fontSize_;
    auto onPixel = [&](float place) { return std::round(place * pixelsPerUnit) / pixelsPerUnit; };
    for (const TextLines::Line& line : text.lines) {
        const float start = rect.x + (rect.width - line.width) * column;
        for (size_t i = line.begin; i < line.end; ++i) {
            const Font::Glyph& glyph = font_->Draw(text.letters[i], pixels);
            if (glyph.box.width == 0) continue;
            const Vector2 corner =
                Vector2(onPixel(start + text.places[i]), onPixel(baseline)) + glyph.box.Position() * fontSize_;
            const Vector2 size = glyph.box.Size() * fontSize_;
            AddRect(mesh, {corner.x, corner.y, size.x, size.y}, glyph.uv, GetColor());
        }
        baseline -= font_->LineHeight() * fontSize_ * lineSpacing_;
    }
}

}  // namespace engine
