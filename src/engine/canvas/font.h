// Letters from TrueType files, drawn into an atlas texture. All lengths are for a font size of 1. Players write in all
// languages, so letters that a font lacks come from the system's fonts.
#pragma once

#include "base/geometry.h"
#include "engine/graphics/texture.h"

namespace engine {

class Font : public Asset {
public:
    // Fails if the file is no font with outlines.
    Font(std::string file, const std::string& name);
    ~Font() override;

    float Ascent() const;      // of the highest letters above the baseline
    float LineHeight() const;  // from one baseline to the next
    float Advance(char32_t letter) const;

    struct Glyph {
        base::Rect box;  // relative to the letter's start on the baseline
        base::Rect uv;   // in the atlas
    };
    // The letter in the atlas, drawn for a font size of so many pixels. It is drawn when it is first asked for.
    const Glyph& Draw(char32_t letter, int pixels, bool isBold = false);
    static constexpr float BOLDER = 1 / 24.0f;  // how much wider a bold letter is
    const Texture2D& Atlas() const { return *atlas_; }
    base::Vector2 WhitePlace() const;  // texture coordinates of a white pixel, for plain areas drawn with the letters
    // A full atlas is replaced or cleared, which begins a new era: glyphs that were drawn in an earlier one are gone.
    int Era() const { return era_; }

private:
    struct Face;
    struct SystemFaces;
    Face& FaceWith(char32_t letter) const;
    void BeginAtlas(int size);
    void ReplaceAtlas();
    base::Vector2 FindRoom(int width, int height);

    std::unique_ptr<Face> face_;
    mutable std::unordered_map<char32_t, float> advances_;
    std::map<std::tuple<char32_t, int, bool>, Glyph> glyphs_;
    base::Ref<Texture2D> atlas_;
    int era_ = 0;
    int begunIn_ = 0;                               // the frame in which the atlas was begun
    int rowLeft_ = 0, rowBottom_ = 0, rowTop_ = 0;  // where the next glyph goes
};

}  // namespace engine
