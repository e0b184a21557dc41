/*
 * Checks the meshes and pixels that a canvas image yields when it is sliced, tiled, filled, masked
 * or given effects. The mesh tests change a setting, let MeshOf step the engine, and compare
 * vertices, texture coordinates or the summed area. The mask tests set an offscreen device first,
 * because they read the drawn picture back. Settings carry over from check to check within a test,
 * so the order of the lines matters.
 */
#include "canvas_fixture.h"
#include "engine/canvas/mask.h"
#include "engine/canvas/mesh_effect.h"
#include "engine/graphics/gl_context.h"

namespace engine {
namespace {

using namespace base;

class ImageTest : public CanvasFixture {
protected:
    // The area of the mesh, in square units.
    static float AreaOf(const MeshData& mesh) {
        // Half the cross product of two edges is a triangle's area. The absolute value makes the
        // winding irrelevant, and overlapping triangles count twice.
        float area = 0;
        const auto& indices = mesh.subMeshes[0].indices;
        for (size_t i = 0; i < indices.size(); i += 3) {
            const Vector3 a = mesh.vertices[indices[i + 1]] - mesh.vertices[indices[i]];
            const Vector3 b = mesh.vertices[indices[i + 2]] - mesh.vertices[indices[i]];
            area += std::abs(a.x * b.y - a.y * b.x) / 2;
        }
        return area;
    }
    const MeshData& MeshOf(const Graphic& graphic) {
        // The step gives the latest settings a frame to take effect. The result refers to the
        // renderer's mesh and is no copy.
        engine.Step(0.1);
        return graphic.GetRenderer().GetMesh()->Data();
    }
    static Sprite& MakeSprite(int size, const Vector4& border) {
        auto& texture = Asset::Make<Texture2D>(size, size, Color32{255, 255, 255, 255});
        auto& sprite = Asset::Make<Sprite>(texture);
        sprite.border = border;
        return sprite;
    }
};

TEST_F(ImageTest, BordersKeepTheirWidth) {
    auto& image = Area("Image", root, {0, 0, 100, 50});
    image.SetSprite(&MakeSprite(20, {4, 5, 6, 5}));
    image.SetImageType(SpriteImage::Type::Sliced);
    auto corner = [](const MeshData& mesh) { return std::pair(mesh.vertices[2], mesh.uvs[2]); };
    const auto [place, uv] = corner(MeshOf(image));  // the upper right vertex of the lower left part
    // The mesh is centred on the pivot, so its lower left corner is (-50, -25). Borders of 4 and 5
    // put this vertex at (-46, -20).
    EXPECT_EQ(place, Vector3(-46, -20, 0));
    EXPECT_EQ(uv, Vector2(0.2f, 0.25f));
    EXPECT_EQ(MeshOf(image).vertices.size(), 36);
    EXPECT_FLOAT_EQ(AreaOf(MeshOf(image)), 5000);
    image.SetFillsCenter(false);
    // The missing centre measures 100 - 4 - 6 by 50 - 5 - 5.
    EXPECT_FLOAT_EQ(AreaOf(MeshOf(image)), 5000 - 90 * 40);
    image.GetRectTransform().SetSizeDelta({5, 50});
    // A width of 5 can't hold borders of 4 + 6, so both shrink by half: -2.5 + 2 = -0.5.
    EXPECT_FLOAT_EQ(corner(MeshOf(image)).first.x, -0.5f);

    image.GetRectTransform().SetSizeDelta({50, 30});
    image.SetSprite(&MakeSprite(20, {}));
    image.SetImageType(SpriteImage::Type::Tiled);
    image.SetFillsCenter(true);
    EXPECT_EQ(MeshOf(image).vertices.size(), 6 * 4);  // three by two tiles
    EXPECT_FLOAT_EQ(AreaOf(MeshOf(image)), 1500);
    // Tiles are 20 units wide, so 50 units hold two and a half. The last one is cut, and its
    // texture coordinate ends at a half.
    EXPECT_FLOAT_EQ(MeshOf(image).uvs.back().x, 0.5f);
}

TEST_F(ImageTest, FillsAsFarAsItShould) {
    using enum SpriteImage::FillMethod;
    auto& image = Area("Image", root, {0, 0, 100, 100});
    image.SetImageType(SpriteImage::Type::Filled);
    for (const auto method : {Horizontal, Vertical, Radial90, Radial180, Radial360})
        for (int origin = 0; origin < 4; ++origin)
            for (const bool clockwise : {false, true}) {
                image.SetFillMethod(method);
                image.SetFillOrigin(origin);
                image.SetFillsClockwise(clockwise);
                for (const float amount : {0.5f, 1.0f}) {
                    image.SetFillAmount(amount);
                    // Whatever the method, origin and direction, the area is the amount's share of
                    // 100 by 100, so 5000 for a half.
                    EXPECT_NEAR(AreaOf(MeshOf(image)), 10000 * amount, 1) << int(method) << origin << clockwise;
                }
            }
    // A quarter, clockwise from below, fills the lower left.
    image.SetFillOrigin(0);
    // The loops end with Radial360 and clockwise, and both still hold here. The quarter spans -50
    // to 0 on both axes, which puts its centre at (-25, -25).
    image.SetFillAmount(0.25f);
    const Bounds& box = image.GetRenderer().GetMesh()->Bounds();
    engine.Step(0.1);
    EXPECT_NEAR(glm::distance(box.center, Vector3(-25, -25, 0)), 0, 1e-3);
    image.SetFillAmount(0);
    EXPECT_TRUE(MeshOf(image).vertices.empty());
}

TEST_F(ImageTest, MasksHideWhatIsOutside) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    auto& window = Area("Window", root, {50, 50, 100, 100});
    auto& mask = window.GetObject().Add<Mask>();
    mask.showMaskGraphic = false;
    auto& inner = Area("Inner", window.GetTransform(), {100, 0, 100, 200});
    inner.SetColor(Color::CLEAR);
    inner.GetObject().Add<RectMask2D>();
    auto& area = Area("Area", inner.GetTransform(), {0, 0, 200, 200});
    auto seen = [&] {
        engine.Step(0.1);
        const engine::Image picture = Graphics::ReadPixels();
        std::string seen;
        // The window spans 50 to 150 on both axes, the inner rectangle 100 to 200 in x. The points
        // at 110 and 140 lie in both, 25 in neither, 75 and 175 in one each, and (125, 25) is
        // below the window.
        for (const auto& [x, y] : {std::pair(25, 100), {75, 100}, {110, 100}, {140, 100}, {175, 100}, {125, 25}})
            seen += picture.At(x, y).r > 128 ? '#' : '.';
        return seen;
    };
    EXPECT_EQ(seen(), "..##..");
    // The right part of the window's picture is transparent.
    auto& texture = Asset::Make<Texture2D>(10, 10, Color32{255, 255, 255, 255});
    // Columns 7 to 9 of 10 cover 120 to 150 on the screen, so the point at 140 goes dark while 110
    // stays.
    for (int x = 7; x < 10; ++x)
        for (int y = 0; y < 10; ++y) texture.SetPixel(x, y, Color::CLEAR);
    texture.Apply();
    window.SetSprite(&Asset::Make<Sprite>(texture));
    EXPECT_EQ(seen(), "..#...");
    mask.SetEnabled(false);
    // Without the mask the window itself is drawn, which brightens 75. The inner rectangle still
    // clips the area, but the window no longer does.
    EXPECT_EQ(seen(), ".#####");
    mask.SetEnabled(true);

    auto hits = [&](const Vector2& point) {
        const auto all = GraphicRaycaster::RaycastAll(point);
        return std::any_of(all.begin(), all.end(),
                           [&](const CanvasHit& hit) { return hit.object == &area.GetObject(); });
    };
    EXPECT_TRUE(hits({110, 100}));
    EXPECT_FALSE(hits({75, 100}));
    EXPECT_FALSE(hits({175, 100}));
}

TEST_F(ImageTest, AMaskKeepsTheBordersOfItsImage) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    auto& window = Area("Window", root, {0, 0, 200, 200});
    window.GetObject().Add<Mask>().showMaskGraphic = false;
    Sprite& frame = MakeSprite(10, {2, 2, 2, 2});
    auto& texture = dynamic_cast<Texture2D&>(*frame.texture);
    for (int y = 0; y < 10; ++y) texture.SetPixel(0, y, Color::CLEAR), texture.SetPixel(1, y, Color::CLEAR);
    texture.Apply();
    window.SetSprite(&frame);
    auto& inner = Area("Inner", window.GetTransform(), {0, 50, 200, 100});
    inner.SetColor(Color::CLEAR);
    inner.GetObject().Add<RectMask2D>();
    Area("Area", inner.GetTransform(), {0, 0, 200, 200});
    auto seen = [&](int x) {
        engine.Step(0.1);
        return Graphics::ReadPixels().At(x, 100).r > 128;
    };
    // Stretched plainly, 2 of 10 columns take 40 of 200 units, so 20 is hidden. Sliced, the border
    // stays 2 units wide, and just the outermost pixels are.
    EXPECT_FALSE(seen(20)) << "the border is stretched as the rest";
    window.SetImageType(SpriteImage::Type::Sliced);
    EXPECT_TRUE(seen(20));
    EXPECT_FALSE(seen(0));
}

TEST_F(ImageTest, AMaskCutsWhatItsImageWouldShow) {
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    // Two borders of 30 need 60 units, but the image below is 35 high, so the sliced type has to
    // shrink them.
    Sprite& disc = MakeSprite(64, Vector4(30));
    auto& texture = dynamic_cast<Texture2D&>(*disc.texture);
    // The colour stays white where alpha becomes 0, so that filtering at the rim blends alpha
    // without darkening the colour.
    for (int i = 0; i < 64 * 64; ++i)
        if (distance(Vector2(i % 64, i / 64), Vector2(31.5f)) > 28) texture.SetPixel(i % 64, i / 64, {1, 1, 1, 0});
    texture.Apply();
    for (const auto type : {SpriteImage::Type::Simple, SpriteImage::Type::Sliced}) {
        auto& image = Area("Image", root, {21, 20, 150, 35});
        image.SetSprite(&disc);
        image.SetImageType(type);
        engine.Step(0.1);
        const Image shown = Graphics::ReadPixels();
        // From here on the image just cuts, and a plain area fills its shape. The picture should
        // match the one in which the image drew itself.
        image.GetObject().Add<Mask>().showMaskGraphic = false;
        Area("Area", image.GetTransform(), {0, 0, 200, 200});
        engine.Step(0.1);
        const Image cut = Graphics::ReadPixels();
        int most = 0;
        for (size_t i = 0; i < cut.pixels.size(); ++i)
            most = std::max(most, std::abs(cut.pixels[i].r - shown.pixels[i].r));
        EXPECT_LT(most, 8) << int(type);
        image.GetObject().Destroy();
    }
}

TEST_F(ImageTest, EffectsStandBehindTheirGraphic) {
    auto& image = Area("Image", root, {0, 0, 100, 100});
    image.SetColor({1, 0, 0, 0.5f});
    auto& shadow = image.GetObject().Add<Shadow>();
    shadow.SetEffectColor({0, 0, 1, 1});
    shadow.SetEffectDistance({3, -4});
    const MeshData& mesh = MeshOf(image);
    // The copy's four vertices come before the graphic's own four, so it is drawn behind. Its
    // alpha is the product of both: 1 * 0.5 gives 128.
    ASSERT_EQ(mesh.vertices.size(), 8);
    EXPECT_EQ(mesh.vertices[0], Vector3(-47, -54, 0));
    EXPECT_EQ(mesh.colors[0], (Color32{0, 0, 255, 128}));
    EXPECT_EQ(mesh.colors[4], (Color32{255, 0, 0, 128}));
    image.GetObject().Add<Outline>();
    // The outline adds four copies of what it gets: 8 * 5 = 40 with the shadow, 4 * 5 = 20
    // without.
    EXPECT_EQ(MeshOf(image).vertices.size(), 40);
    shadow.SetEnabled(false);
    EXPECT_EQ(MeshOf(image).vertices.size(), 20);
}

}  // namespace
}  // namespace engine
