// Letters from TrueType files. Whatever has a length is given for a font size of 1. Players write in all scripts: what
// a font lacks comes from the system's fonts.
#pragma once

#include "base/geometry.h"
#include "engine/graphics/texture.h"

namespace engine {

class Font : public Asset {
public:
    // Fails for what is no font.
    Font(std::string file, const std::string& name);
    ~Font() override;

    float Ascent() const;      // of the highest letters above the baseline
    float LineHeight() const;  // from one baseline to the next
    float Advance(char32_t letter) const;

    struct Glyph {
        base::Rect box;  // from where the letter starts on the baseline
        base::Rect uv;   // in the atlas
    };
    // A picture of the letter, as sharp as a letter of so many pixels needs it.
    const Glyph& Draw(char32_t letter, int pixels, bool isBold = false);
    static constexpr float BOLDER = 1 / 24.0f;  // how much wider a bold letter is
    const Texture2D& Atlas() const { return *atlas_; }
    base::Vector2 WhitePlace() const;  // in the atlas, for what is drawn together with letters
    // Another one when the atlas had to be begun anew: glyphs of earlier eras are no longer in it.
    int Era() const { return era_; }

private:
    struct Face;
    struct SystemFaces;
    Face& FaceWith(char32_t letter) const;
    void BeginAtlas(int size);
    base::Vector2 FindRoom(int width, int height);

    std::unique_ptr<Face> face_;
    mutable std::unordered_map<char32_t, float> advances_;
    std::map<std::tuple<char32_t, int, bool>, Glyph> glyphs_;
    base::Ref<Texture2D> atlas_;
    int era_ = 0;
    int rowLeft_ = 0, rowBottom_ = 0, rowTop_ = 0;  // where the next glyph goes
};

}  // namespace engine
