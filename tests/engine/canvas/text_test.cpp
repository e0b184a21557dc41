/*
 * Checks how texts are broken into lines, measured, marked up, aligned and drawn from a font's
 * atlas. Tests call BreakLines and ReadMarkup directly, or set up a Text, step the engine and look
 * at its mesh. Many expected sizes are multiples of what the font itself measures, so that few
 * numbers depend on the font file. Some tests fill the atlas, where a change of Era tells that it
 * was started again and letters may have moved.
 */
#include "engine/canvas/text.h"

#include <gmock/gmock.h>

#include <fstream>

#include "base/unicode.h"
#include "engine/canvas/canvas.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

class TextTest : public testing::Test {
protected:
    static Font& LoadFont() {
        // The path is relative, so the tests have to run in the directory that holds "sample". A
        // file that can't be opened gives empty data here and no error of its own.
        std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
        return Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
    }
    std::string Lines(const char* text, const char* widest) {
        // The limit is the width of a sample text and no fixed number, so the cases hold for
        // whatever the loaded font measures.
        const float width = BreakLines(widest, font, 20).width;
        std::string all;
        const TextLines lines = BreakLines(text, font, 20, width);
        for (const auto& line : lines.lines) {
            // Spaces at the end of a line don't count in its width, so "go   " fits where "go"
            // just fits. The factor allows for rounding.
            EXPECT_LE(line.width, width * 1.001f);
            all += "[";
            for (size_t i = line.begin; i < line.end; ++i) AppendCharacter(all, lines.letters[i]);
            all += "]";
        }
        return all;
    }

    TestEngine engine;
    Font& font = LoadFont();
};

TEST_F(TextTest, LinesBreakWhereTheyMay) {
    struct Case {
        const char *text, *widest, *lines;
    };
    // A line break belongs to no line, and one at the end opens another, empty line. A word too
    // long for a line is broken between its letters; Chinese text may break without spaces.
    for (auto [text, widest, lines] : {
             Case{"", "m", "[]"},
             Case{"one line", "one line", "[one line]"},
             Case{"the red fox ran", "the red ", "[the red ][fox ran]"},
             Case{"a\n\nb\n", "mm", "[a][][b][]"},
             Case{"so incomprehensible", "incomp", "[so ][incomp][rehens][ible]"},
             Case{"王国之战", "王国", "[王国][之战]"},
             Case{"go   ", "go", "[go   ]"},
         })
        EXPECT_EQ(Lines(text, widest), lines) << text;
}

TEST_F(TextTest, MeasuresWhatItNeeds) {
    auto& text = SceneObject::Create("Text").Add<Text>();
    // No font is set yet, so the height is 0.
    EXPECT_EQ(text.PreferredHeight(), 0);
    text.SetFont(&font);
    text.SetFontSize(20);
    text.SetText("four score years");
    const float width = text.PreferredWidth(), height = text.PreferredHeight(width);
    EXPECT_NEAR(width, 165, 10);
    EXPECT_NEAR(height, 23, 2);
    // At 0.7 of its width the text needs two lines. Once wrapping is off, the given width makes no
    // difference.
    EXPECT_FLOAT_EQ(text.PreferredHeight(width * 0.7f), height * 2);
    text.SetWraps(false);
    EXPECT_FLOAT_EQ(text.PreferredHeight(width * 0.7f), height);
    text.SetFontSize(40);
    EXPECT_FLOAT_EQ(text.PreferredWidth(), width * 2);
    text.SetText("<b>four score years</b>");
    const float boldWidth = text.PreferredWidth();
    // The plain text takes width * 2 at size 40, and bold letters are wider. The tags add no
    // width, so the result equals that of the bold style below.
    EXPECT_GT(boldWidth, width * 2);
    text.SetText("four score years");
    text.SetStyle(FontStyle::Bold);
    EXPECT_FLOAT_EQ(text.PreferredWidth(), boldWidth);
}

TEST_F(TextTest, StandsWhereItIsAligned) {
    auto& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    auto& text = SceneObject::Create("Text", &canvas.GetTransform()).Add<Text>();
    text.SetFont(&font);
    text.SetFontSize(20);
    text.SetText("HH");
    text.GetRectTransform().SetSizeDelta({200, 100});
    for (auto [alignment, x, y] : {std::tuple(TextAnchor::UpperLeft, -1, 1),
                                   {TextAnchor::MiddleCenter, 0, 0},
                                   {TextAnchor::LowerRight, 1, -1}}) {
        text.SetAlignment(alignment);
        engine.Step(0.1);
        const Bounds& box = text.GetRenderer().GetMesh()->Bounds();
        // The x and y of a case name the side that the text leans to. The area reaches 100 units
        // either way, so the text's centre lies half its width inside that edge.
        EXPECT_NEAR(box.center.x, float(x) * (100 - text.PreferredWidth() / 2), 1.5f);
        // The mesh encloses the letters, not the full height of the line, so their centres differ
        // a little; hence the wider tolerance.
        EXPECT_NEAR(box.center.y, float(y) * (50 - text.PreferredHeight() / 2), 2.5f);
        EXPECT_NEAR(box.Size().y, 15, 2);
    }
}

TEST_F(TextTest, MarksSayHowPartsLook) {
    struct Case {
        const char *text, *marks;
    };
    // b: bold, i: italic, x: both, s: larger, r: red, -: part of a tag, o: the empty box of a <quad>
    for (auto [text, marks] : {Case{"a<b>b</b>c", ".---b----."},
                               {"<i><b>x</b></i>", "------x--------"},
                               {"<size=30>x</size>", "---------s-------"},
                               {"<color=red>x</color>", "-----------r--------"},
                               {"<color=#ff0000ff>x</color>", "-----------------r--------"},
                               {"<b>x", "...."},
                               {"x</b>", "....."},
                               {"<b><i>x</b>", "---bbbb----"},
                               {"1 < 2 > <c>", "..........."},
                               {"<color=rot>x</color>", "...................."},
                               {"<quad name=3 size=50 width=1/>x", "o-----------------------------."}}) {
        std::u32string letters;
        // Widening char by char works because these texts are ASCII.
        for (const char* at = text; *at; ++at) letters += char32_t(*at);
        std::string found;
        // There is one style per letter, those of tags included. Bold and italic together are
        // tested before either alone, or x could never come up.
        for (const LetterStyle& style : ReadMarkup(letters))
            found += style.box > 0                    ? 'o'
                     : style.isMark                   ? '-'
                     : style.isBold && style.isItalic ? 'x'
                     : style.isBold                   ? 'b'
                     : style.isItalic                 ? 'i'
                     : style.size == 30               ? 's'
                     : style.color == Color(1, 0, 0)  ? 'r'
                                                      : '.';
        // A paired tag counts only with its end. Where the i tag is never closed, it stays visible
        // as bold letters, and an unknown colour leaves the whole text plain.
        EXPECT_EQ(found, marks) << text;
    }
}

TEST_F(TextTest, EachLetterHasItsCorners) {
    auto& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    auto& text = SceneObject::Create("Text", &canvas.GetTransform()).Add<Text>();
    text.SetFont(&font);
    text.SetFontSize(20);
    text.GetRectTransform().SetSizeDelta({500, 100});
    text.SetText("a\n<quad size=50 width=2/><size=40>b</size>");
    engine.Step(0.1);
    const MeshData& mesh = text.GetRenderer().GetMesh()->Data();
    // Tags and line breaks have four vertices per character too, so the letter at index i starts
    // at 4 * i. The quad is at index 2, after the a and the line break, and measures 2 * 50 by 50.
    EXPECT_EQ(mesh.vertices.size(), 4 * text.GetText().size());
    EXPECT_EQ(mesh.vertices[4 * 2 + 2] - mesh.vertices[4 * 2], Vector3(100, 50, 0));
    EXPECT_EQ(mesh.colors[4 * 2].a, 0);
    // A line is as high as its largest size, 20 and 50 here. Read as plain letters, both lines
    // have size 20.
    EXPECT_FLOAT_EQ(text.PreferredHeight(), font.LineHeight() * 70);
    EXPECT_FLOAT_EQ(text.PreferredWidth(), 100 + font.Advance('b') * 40);
    text.SetReadsMarkup(false);
    EXPECT_FLOAT_EQ(text.PreferredHeight(), font.LineHeight() * 40);
}

TEST_F(TextTest, TakesTheLargestSizeThatFits) {
    auto& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    auto& text = SceneObject::Create("Text", &canvas.GetTransform()).Add<Text>();
    text.SetFont(&font);
    text.SetText("MMMM");
    text.SetBestFit(true);
    text.GetRectTransform().SetSizeDelta({100, 100});
    engine.Step(0.1);
    const float wide = text.GetRenderer().GetMesh()->Bounds().Size().x;
    // The size found has to come close to the width of 100 without passing it.
    EXPECT_GT(wide, 85);
    EXPECT_LE(wide, 100);
    text.SetLargestSize(12);
    engine.Step(0.1);
    EXPECT_LT(text.GetRenderer().GetMesh()->Bounds().Size().x, 45);
}

TEST_F(TextTest, TextsStayWholeWhenTheAtlasIsFull) {
    auto& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    auto write = [&](const char* words, float size) -> Text& {
        auto& text = SceneObject::Create(words, &canvas.GetTransform()).Add<Text>();
        text.SetFont(&font);
        text.SetFontSize(size);
        text.SetText(words);
        return text;
    };
    Text& first = write("first", 30);
    engine.Step(0.1);
    const int era = font.Era();
    write("ABCDEFGHIJKLMNOPQRSTUVWXYZ", 120);
    // The large letters don't fit beside the old ones, so the atlas starts again after the first
    // text already has its mesh. That text then needs new texture coordinates.
    engine.Step(0.1);
    EXPECT_GT(font.Era(), era);
    // The whole letter f is where the mesh's texture coordinates point.
    const Font::Glyph& glyph = font.Draw('f', 30);
    EXPECT_EQ(first.GetRenderer().GetMesh()->Data().uvs[0], glyph.uv.Position());
    float ink = 0;
    // Texture coordinates run from 0 to 1. One factor serves both axes, which takes the atlas to
    // be square.
    const Vector2 corner = glyph.uv.Position() * float(font.Atlas().Width());
    // Adds up the alpha along ten pixels of one row, to show that the letter is really drawn where
    // the coordinates point.
    for (int x = 0; x < 10; ++x) ink += font.Atlas().Pixels().At(int(corner.x) + x, int(corner.y) + 5).a;
    EXPECT_GT(ink, 200);
}

TEST_F(TextTest, AnAtlasIsEmptyBeforeItIsUsedAgain) {
    // The letter goes on rising through both loops, so each Draw asks for one that has not been
    // drawn before and needs new room.
    char32_t letter = 'A';
    while (font.Atlas().Width() < 2048) font.Draw(letter++, 256);
    engine.StepFrames(2, 0.1);
    // The era is read once, before the first Draw, so the loop ends right after the letter that
    // made the atlas start again.
    for (const int era = font.Era(); font.Era() == era;) font.Draw(letter++, 256);
    ASSERT_EQ(font.Atlas().Width(), 2048);
    const std::vector<Color32>& pixels = font.Atlas().Pixels().pixels;
    auto isEmpty = [](const Color32& pixel) { return pixel.a == 0; };
    EXPECT_TRUE(std::all_of(pixels.begin() + 2048 * 512, pixels.end(), isEmpty));  // the first row ends below that
}

TEST_F(TextTest, LettersThatAreSeenAtOnceAreDrawnOnce) {
    auto& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    auto& text = SceneObject::Create("Text", &canvas.GetTransform()).Add<Text>();
    text.SetFont(&font);
    text.SetFontSize(250);
    std::string letters;
    // These are 256 different letters, drawn at size 250. If they kept pushing each other out of
    // the atlas, Era would go on changing in the frames after the first two.
    for (char32_t letter = 0x100; letter < 0x200; ++letter) AppendCharacter(letters, letter);
    text.SetText(letters);
    engine.StepFrames(2, 0.1);
    const int era = font.Era();
    engine.StepFrames(3, 0.1);
    EXPECT_EQ(font.Era(), era);
}

TEST_F(TextTest, AFileOfAnotherKindIsRefused) {
    EXPECT_THROW(Font("PNG", "stone"), std::runtime_error);
}

TEST_F(TextTest, WhatTheFontLacksComesFromTheSystem) {
    // This character lies in the private use area and has no glyph in the font, so its width is
    // that of the sign for missing letters. The same width for the next one shows that it is
    // missing too.
    const float box = font.Advance(U'\uE123');
    EXPECT_EQ(font.Advance(U'战'), box);
    engine.GetHost().systemFont = "sample/fonts/cjk.ttf";
    // This font is loaded after the system font is named. It finds the Chinese letter there, while
    // a plain a keeps the width it has in the file.
    Font& other = LoadFont();
    EXPECT_NE(other.Advance(U'国'), box);
    const Font::Glyph letter = other.Draw(U'国', 30), none = other.Draw(U'\uE123', 30);
    EXPECT_GT(letter.box.width, 0.8f);
    EXPECT_NE(letter.box, none.box);
    EXPECT_EQ(other.Advance('a'), font.Advance('a'));

    // Lines of files and logs may end with '\r'. Fonts have no glyph for that, nor for a tab.
    EXPECT_EQ(font.Advance('\r'), 0);
    EXPECT_EQ(font.Advance('\t'), 4 * font.Advance(' '));
    for (char32_t sign : {U'\r', U'\t'}) EXPECT_EQ(font.Draw(sign, 30).box.width, 0);
}

}  // namespace
}  // namespace engine
