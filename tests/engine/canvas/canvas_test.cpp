/*
 * Checks how a canvas is laid out, faded, ordered, masked and drawn. Some tests read the commands
 * of the last frame through Drawn; the others set an offscreen GL device and read its pixels.
 * Changes to the scene show up in both only after the engine has stepped, which Drawn and the
 * local functions for pictures do themselves. The screen has 64 by 32 pixels, and an unscaled
 * overlay canvas has one unit per pixel.
 */
#include "engine/canvas/canvas.h"

#include <gmock/gmock.h>

#include <fstream>

#include "base/random.h"
#include "engine/canvas/mask.h"
#include "engine/canvas/text.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;
using testing::ElementsAre;
using testing::IsEmpty;

class CanvasTest : public testing::Test {
protected:
    CanvasTest() { Screen::Get().SetResolution(64, 32); }

    // Stands in the middle of its parent. The default size covers the whole screen.
    SpriteImage& Area(const char* name, Transform& parent, const Color& color, const Vector2& size = {64, 32}) {
        auto& image = SceneObject::Create(name, &parent).Add<SpriteImage>();
        image.SetColor(color);
        image.GetRectTransform().SetSizeDelta(size);
        return image;
    }

    // Steps a frame. Returns the name of each view's camera, followed by the alpha of its draws in percent.
    std::vector<std::string> Drawn() {
        engine.Step(0.1);
        std::vector<std::string> drawn;
        for (const auto& command : Graphics::LastFrame()) {
            // A view without a camera is that of a canvas laid over the screen.
            if (auto* view = std::get_if<ViewCommand>(&command))
                drawn.push_back(view->camera ? view->camera->Name() : "overlay");
            if (auto* draw = std::get_if<DrawCommand>(&command))
                drawn.push_back(std::to_string(int(std::lround(draw->block.GetColor("_Color").a * 100))));
        }
        return drawn;
    }

    TestEngine engine;
    Canvas& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    Transform& root = canvas.GetTransform();
};

TEST_F(CanvasTest, TheSizeThatItWasLaidOutForAlwaysFits) {
    auto& rect = dynamic_cast<RectTransform&>(root);
    engine.Step(0.1);
    EXPECT_EQ(rect.Size(), Vector2(64, 32));
    auto& scaler = canvas.GetObject().Add<CanvasScaler>();
    // The smaller of the two ratios between screen and reference counts, so the whole reference
    // fits. For 128 by 128 they are 0.5 and 0.25: at a scale of 0.25 the canvas measures 256 by
    // 128.
    for (auto [reference, scale] : {std::pair(Vector2(128, 128), 0.25f), {{32, 8}, 2.0f}, {{256, 32}, 0.25f}}) {
        scaler.referenceResolution = reference;
        engine.Step(0.1);
        EXPECT_FLOAT_EQ(canvas.ScaleFactor(), scale);
        EXPECT_EQ(rect.Size(), Vector2(64, 32) / scale);
        // However it is scaled, its upper right corner stays in the corner of the screen.
        EXPECT_NEAR(glm::distance(rect.WorldCorners()[2], Vector3(64, 32, 0)), 0, 1e-4);
    }
}

TEST_F(CanvasTest, GroupsAndRenderersFadeWhatStandsBelowThem) {
    Area("Plain", root, Color::WHITE);
    auto& group = SceneObject::Create("Group", &root).Add<CanvasGroup>();
    group.alpha = 0.5f;
    Area("Faded", group.GetTransform(), Color::WHITE).GetRenderer().SetAlpha(0.5f);
    Area("Off", group.GetTransform(), Color::WHITE).SetEnabled(false);
    // The alphas of group and renderer are multiplied: 0.5 * 0.5 makes 25 percent. The disabled
    // image gives no draw.
    EXPECT_THAT(Drawn(), ElementsAre("overlay", "100", "25"));
    group.alpha = 0;
    // What has faded to 0 isn't drawn at all, rather than drawn with an alpha of 0.
    EXPECT_THAT(Drawn(), ElementsAre("overlay", "100"));
    canvas.SetEnabled(false);
    EXPECT_THAT(Drawn(), IsEmpty());
}

TEST_F(CanvasTest, CanvasesInTheSceneBelongToCameras) {
    auto& first = SceneObject::Create("first").Add<Camera>();
    auto& second = SceneObject::Create("second").Add<Camera>();
    // Sees layer 5 alone, where the area isn't, so this camera has a view without draws.
    second.cullingMask = 1 << 5;
    first.GetTransform().SetEuler({0, 90, 0});
    Area("Area", root, Color::WHITE);
    canvas.place = CanvasPlace::World;
    EXPECT_THAT(Drawn(), ElementsAre("first", "100", "second"));

    canvas.place = CanvasPlace::Camera;
    canvas.worldCamera = &first;
    EXPECT_THAT(Drawn(), ElementsAre("first", "100", "second"));
    const Vector3 corner = dynamic_cast<RectTransform&>(root).WorldCorners()[0];
    // The canvas follows its camera, although that one is turned: its lower left corner is at the
    // screen's, in the distance of its plane.
    EXPECT_NEAR(glm::distance(first.WorldToScreen(corner), Vector3(0, 0, canvas.planeDistance)), 0, 1e-2);

    first.GetObject().Destroy();
    // Having lost its camera, the canvas is laid over the screen, and thus drawn after the view of
    // the second.
    EXPECT_THAT(Drawn(), ElementsAre("second", "overlay", "100"));
}

TEST_F(CanvasTest, LaterSiblingsAndHigherCanvasesCoverTheOthers) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    auto& red = Area("Red", root, {1, 0, 0});
    Area("Green", root, {0, 1, 0}, {32, 32});
    auto& above = SceneObject::Create("Above").Add<Canvas>();
    above.sortingOrder = -1;
    auto& blue = Area("Blue", above.GetTransform(), {0, 0, 1}, {16, 16});
    auto pixels = [&] {
        engine.Step(0.1);
        const engine::Image picture = Graphics::ReadPixels();
        std::string letters;
        // In the row through the middle, red covers x = 4, green begins at 16 and also covers 20,
        // and blue begins at 24 and also covers 30. Each letter tells which one is on top there.
        for (int x : {4, 20, 30}) {
            const Color32 pixel = picture.At(x, 16);
            letters += pixel.r > 128 ? 'r' : pixel.g > 128 ? 'g' : pixel.b > 128 ? 'b' : '-';
        }
        return letters;
    };
    EXPECT_EQ(pixels(), "rgg");
    above.sortingOrder = 1;
    EXPECT_EQ(pixels(), "rgb");
    // Red now comes after its sibling green and covers it, but not blue, whose canvas is higher.
    red.GetTransform().SetSiblingIndex(1);
    EXPECT_EQ(pixels(), "rrb");
    red.GetRectTransform().SetSizeDelta({64, 8});
    // Moves the flattened red out of the row that is read, so x = 4 shows the background.
    red.GetTransform().SetLocalPosition({0, 12, 0});
    blue.GetObject().SetActive(false);
    EXPECT_EQ(pixels(), "-gg");
}

TEST_F(CanvasTest, MasksCutAlsoOnACanvasThatIsScaledFlat) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    auto& eye = SceneObject::Create("eye").Add<Camera>();
    eye.orthographic = true;
    // Half the height that the camera sees: 32 units on 32 pixels, so one unit is one pixel.
    eye.orthographicSize = 16;
    eye.clearFlags = ClearFlags::SolidColor;
    eye.backgroundColor = Color::BLACK;
    eye.GetTransform().SetPosition({0, 0, -10});
    canvas.place = CanvasPlace::World;
    root.SetPosition({0, 0, 0});
    // A scale of 0 makes the matrix impossible to invert, so the mask has to find its edges
    // without that.
    root.SetLocalScale({1, 1, 0});
    auto& mask = Area("Mask", root, Color::WHITE, {16, 16});
    mask.GetObject().Add<RectMask2D>();
    Area("Area", mask.GetTransform(), {1, 0, 0});
    engine.Step(0.1);
    const engine::Image picture = Graphics::ReadPixels();
    // The mask reaches from x = 24 to 40. The area is wider, so without the mask it would be red
    // at 10 too.
    EXPECT_EQ(picture.At(32, 16), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(picture.At(10, 16), (Color32{0, 0, 0, 255}));
}

// Graphics without a material of their own are drawn together where possible. Setting a material prevents that, and
// must not change the picture.
TEST_F(CanvasTest, SharedDrawsChangeNoPixel) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    // A fixed seed, so that a failing round can be repeated.
    Random random(7);
    std::vector<Sprite*> sprites{nullptr};
    // The second sprite is half transparent, so a wrong order of drawing changes the color and is
    // noticed.
    for (const Color32 color : {Color32{255, 0, 0, 255}, {0, 255, 0, 128}}) {
        auto& sprite = *sprites.emplace_back(&Asset::Make<Sprite>());
        sprite.texture = &Asset::Make<Texture2D>(4, 4, color);
        sprite.rect = {0, 0, 4, 4};
    }
    auto& mask = Area("Mask", root, Color::WHITE, {40, 20});
    mask.GetObject().Add<RectMask2D>();
    std::vector<Graphic*> areas;
    for (int i = 0; i < 40; ++i) {
        // Every third area is under the mask and every fourth is a transparent blue, so neighbors
        // often differ in what could keep them from being drawn together.
        auto& area = Area("Area", i % 3 ? root : mask.GetTransform(), i % 4 ? Color::WHITE : Color(0, 0, 1, 0.5f),
                          {random.Float(2, 20), random.Float(2, 10)});
        // The upper bound isn't included: 0 to 2 are the empty sprite and the two above.
        area.SetSprite(sprites[size_t(random.Int(0, 3))]);
        areas.push_back(&area);
    }
    std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
    auto& font = Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
    for (const char* words : {"one", "two", "three", "four", "five"}) {
        auto& text = SceneObject::Create("Text", &root).Add<Text>();
        text.SetFont(&font);
        text.SetText(words);
        text.SetColor({1, 1, 0});
        areas.push_back(&text);
    }
    auto& own = Asset::Make<Material>(*Shader::Find("Canvas"));
    auto picture = [&](Material* material) {
        for (Graphic* area : areas) area->SetMaterial(material);
        engine.Step(0.01);
        return Graphics::ReadPixels().pixels;
    };
    auto draws = [] { return Graphics::LastFrame().size(); };
    for (int round = 0; round < 20; ++round) {
        // Even rounds move up to 20 graphics and odd ones at most 2, so both large and small
        // changes follow on a picture that was already drawn.
        for (int i = 0; i < (round % 2 ? 2 : 20); ++i) {
            Graphic& area = *areas[size_t(random.Int(0, 45))];
            area.GetTransform().SetLocalPosition({random.Float(-30, 30), random.Float(-15, 15), 0});
            // The last four rounds also turn graphics out of the plane of the canvas.
            area.GetTransform().SetLocalEuler({0, round > 15 ? 30.0f : 0.0f, random.Float(0, 90)});
            if (i == 0) area.GetTransform().SetSiblingIndex(random.Int(0, 20));
        }
        const auto shared = picture(nullptr);
        // Has to be counted before the next picture replaces the last frame.
        const size_t fewer = draws();
        EXPECT_EQ(shared, picture(&own)) << round;
        // Shows that drawing together did take place; otherwise equal pictures would prove
        // nothing.
        EXPECT_LT(fewer, draws());
    }
}

}  // namespace
}  // namespace engine
