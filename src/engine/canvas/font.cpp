#include "engine/canvas/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SYNTHESIS_H

#include "base/describe.h"
#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/time.h"

namespace engine {

using namespace base;

namespace {

constexpr int FIRST_ATLAS = 256, USUAL_ATLAS = 2048;
constexpr int LARGEST_ATLAS = 3072;  // for 1,900 different Chinese letters on a 4K screen
constexpr int LARGEST_GLYPH = 256;   // pixels; larger letters are enlarged from this size
constexpr int WHITE = 4;             // side in pixels of the atlas's white square, which plain areas are drawn with
constexpr int GAP = 1;               // pixels between glyphs, so that texture filtering doesn't mix them

}  // namespace

DESCRIBE(Font, "Font") {
    type.base<Asset>();
}

struct Font::Face {
    std::string file;
    FT_Library library = nullptr;
    FT_Face face = nullptr;

    Face(std::string bytes, const std::string& name, int number = 0) : file(std::move(bytes)) {
        const bool isFont = FT_Init_FreeType(&library) == 0 &&
                            FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(file.data()),
                                               FT_Long(file.size()), number, &face) == 0;
        if (isFont && FT_IS_SCALABLE(face)) return;
        FT_Done_FreeType(library);
        throw std::runtime_error(name + " is no font with outlines");
    }
    ~Face() { FT_Done_FreeType(library); }  // frees the face, too
    Face(const Face&) = delete;

    float Unit() const { return 1.0f / float(face->units_per_EM); }
    bool Has(char32_t letter) const { return FT_Get_Char_Index(face, letter) != 0; }
};

// The system's fonts, which supply letters that a font lacks. Each is loaded when it is first needed. They are large,
// so all fonts share them.
struct Font::SystemFaces {
    std::map<std::pair<std::string, int>, std::unique_ptr<Face>> faces;
    std::unordered_map<char32_t, Face*> byLetter;

    Face* With(char32_t letter) {
        auto [known, isNew] = byLetter.try_emplace(letter);
        if (!isNew) return known->second;
        for (auto& [place, face] : faces)
            if (face && face->Has(letter)) return known->second = face.get();
        const auto place = Current().GetHost().FontWith(letter);
        if (place.first.empty() || faces.contains(place)) return nullptr;
        try {
            auto face = std::make_unique<Face>(Files::Read(place.first), place.first, place.second);
            if (face->Has(letter)) known->second = face.get();
            faces[place] = std::move(face);
        } catch (const std::exception& error) {
            faces[place] = nullptr;
            log::Warning(std::string("A font of the system can't be used: ") + error.what());
        }
        return known->second;
    }
};

Font::Face& Font::FaceWith(char32_t letter) const {
    if (face_->Has(letter)) return *face_;
    Face* other = Current().Service<SystemFaces>().With(letter);
    return other ? *other : *face_;
}

Font::Font(std::string file, const std::string& name) : face_(std::make_unique<Face>(std::move(file), name)) {
    SetName(name.substr(name.rfind('/') + 1));
    BeginAtlas(FIRST_ATLAS);
}

Font::~Font() {
    if (atlas_) atlas_->Destroy();
}

float Font::Ascent() const {
    return float(face_->face->ascender) * face_->Unit();
}
float Font::LineHeight() const {
    return float(face_->face->height) * face_->Unit();
}

float Font::Advance(char32_t letter) const {
    if (letter < ' ') return letter == '\t' ? 4 * Advance(' ') : 0;
    auto [known, isNew] = advances_.try_emplace(letter);
    if (!isNew) return known->second;
    const Face& face = FaceWith(letter);
    if (FT_Load_Char(face.face, letter, FT_LOAD_NO_SCALE) == 0)
        known->second = float(face.face->glyph->metrics.horiAdvance) * face.Unit();
    return known->second;
}

const Font::Glyph& Font::Draw(char32_t letter, int pixels, bool isBold) {
    pixels = std::clamp(pixels, 1, LARGEST_GLYPH);
    auto [known, isNew] = glyphs_.try_emplace({letter, pixels, isBold});
    if (!isNew || letter < ' ') return known->second;

    FT_Face face = FaceWith(letter).face;
    FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels));
    // Some fonts contain bitmaps for small sizes. NO_BITMAP ignores them, as the code below can't read their format.
    if (FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return known->second;
    if (isBold) FT_GlyphSlot_Embolden(face->glyph);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return known->second;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    const int width = int(bitmap.width), height = int(bitmap.rows);
    if (width == 0 || height == 0 || width > USUAL_ATLAS || height > USUAL_ATLAS / 2) return known->second;

    const Vector2 corner = FindRoom(width, height);
    Image image(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            image.At(x, height - 1 - y) = {255, 255, 255, bitmap.buffer[y * bitmap.pitch + x]};
    atlas_->SetPixels(int(corner.x), int(corner.y), image);
    atlas_->Apply();

    const float unit = 1.0f / float(pixels), texel = 1.0f / float(atlas_->Width());
    Glyph glyph;
    glyph.box = {float(face->glyph->bitmap_left) * unit, float(face->glyph->bitmap_top - height) * unit,
                 float(width) * unit, float(height) * unit};
    glyph.uv = {corner.x * texel, corner.y * texel, float(width) * texel, float(height) * texel};
    return glyphs_[{letter, pixels, isBold}] = glyph;  // looked up again, because FindRoom may have cleared the map
}

void Font::BeginAtlas(int size) {
    constexpr Color32 EMPTY{255, 255, 255, 0};
    if (atlas_ && atlas_->Width() == size) {
        // Old letters would be seen at the edges of new ones. Erasing them in rows is far faster than with one image.
        for (int y = 0; y < size; ++y) atlas_->SetPixels(0, y, Image(size, 1, EMPTY));
    } else {
        if (atlas_) atlas_->Destroy();
        atlas_ = &Asset::Make<Texture2D>(size, size, EMPTY);
        atlas_->wrap = WrapMode::Clamp;
        atlas_->SetName(Name());
    }
    glyphs_.clear();
    atlas_->SetPixels(0, 0, Image(WHITE, WHITE, {255, 255, 255, 255}));
    atlas_->Apply();
    rowLeft_ = rowTop_ = WHITE + GAP;
    rowBottom_ = 0;
    begunIn_ = Time::FrameCount();
    ++era_;
}

void Font::ReplaceAtlas() {
    const int size = atlas_->Width();
    // If what is seen at once doesn't fit, all letters would be drawn anew in each frame.
    const bool isTooSmall = Time::FrameCount() - begunIn_ <= 1;
    BeginAtlas(size < USUAL_ATLAS ? size * 2 : isTooSmall ? LARGEST_ATLAS : USUAL_ATLAS);
}

Vector2 Font::WhitePlace() const {
    return Vector2(WHITE / 2.0f / float(atlas_->Width()));
}

// Glyphs are placed in rows from the bottom up, each as high as its highest glyph.
Vector2 Font::FindRoom(int width, int height) {
    const int size = atlas_->Width();
    if (rowLeft_ + width > size) {
        rowLeft_ = 0;
        rowBottom_ = rowTop_;
    }
    if (rowBottom_ + height > size || width > size) {
        ReplaceAtlas();
        return FindRoom(width, height);
    }
    const Vector2 corner(rowLeft_, rowBottom_);
    rowLeft_ += width + GAP;
    rowTop_ = std::max(rowTop_, rowBottom_ + height + GAP);
    return corner;
}

}  // namespace engine
