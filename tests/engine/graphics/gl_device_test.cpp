// Checks pixel by pixel what the OpenGL ES back end makes of draw lists.
#include <gmock/gmock.h>

#include "base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/mesh_effect.h"
#include "engine/files.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/sprite.h"
#include "engine/scene.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// Two steps of slack per channel allow for rounding on the way to the pixel: 126 passes for 128,
// 125 doesn't. Alpha isn't compared, so a test that depends on it has to check it separately.
MATCHER_P(Looks, wanted, "") {
    *result_listener << int(arg.r) << " " << int(arg.g) << " " << int(arg.b);
    return std::abs(arg.r - wanted.r) <= 2 && std::abs(arg.g - wanted.g) <= 2 && std::abs(arg.b - wanted.b) <= 2;
}

constexpr Color32 RED{255, 0, 0, 255}, GREEN{0, 255, 0, 255}, BLUE{0, 0, 255, 255}, BLACK{0, 0, 0, 255};

// Renders into a 64 by 64 picture with a camera at the origin that looks along +z, so a smaller z
// is nearer. One unit is 32 pixels and row 0 is the lowest, so a point at x lands in column 32 +
// 32 * x, and rows work alike. A square centred at 0 fills columns 16 to 47, one at 0.5 columns 32
// to 63. The tests pick their pixels by this rule.
class GlDeviceTest : public testing::Test {
protected:
    // The members declared below are initialised before this body runs, so the engine and the
    // camera already exist when the device is set.
    GlDeviceTest() {
        Screen::Get().SetResolution(64, 64);
        Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
        camera.orthographic = true;
        camera.orthographicSize = 1;
        camera.clearFlags = ClearFlags::SolidColor;
        camera.backgroundColor = Color::BLACK;
    }

    // Puts a square of size 1 into the scene. The camera sees an area of 2 by 2.
    Material& Place(const Vector3& position, const Color& color, const char* shader = "Unlit") {
        SceneObject& object = SceneObject::Create("Square");
        object.GetTransform().SetPosition(position);
        object.Add<MeshFilter>().mesh = &quad;
        // Squares share one mesh, but each gets its own material, so a color or texture set on one
        // doesn't reach the others.
        Material& material = Asset::Make<Material>(*Shader::Find(shader));
        material.SetMainColor(color);
        object.Add<MeshRenderer>().SetSharedMaterial(&material);
        return material;
    }

    // Runs a whole frame before it reads, so each call shows the changes made since the last one.
    // It also lets a frame pass, which matters to tests of things kept from frame to frame.
    Image Picture(const Target& target = {}) {
        engine.Step(0.1);
        return Graphics::ReadPixels(target);
    }

    // Has to stay the first member: the camera and the mesh are created through the engine, and
    // members are initialised in the order of their declaration.
    TestEngine engine;
    Camera& camera = SceneObject::Create("Eye").Add<Camera>();
    Mesh& quad = Asset::Make<Mesh>(MakeQuad());
};

TEST_F(GlDeviceTest, DrawsNearOverFarAndTransparentOverBoth) {
    Place({0.5f, 0.5f, 5}, {1, 0, 0});
    // Placed after the nearer red square but farther away, so it would cover the red if the order
    // of drawing decided instead of depth.
    Place({0.5f, 0.5f, 9}, {0, 1, 0});
    // Spans rows 16 to 47, so it overlaps the lower half of the red square and sticks out below
    // it. At half alpha it gives (128, 0, 128) over red and (0, 0, 128) over the black background.
    Place({0.5f, 0.0f, 3}, {0, 0, 1, 0.5f}, "Unlit Transparent");
    Image picture = Picture();
    EXPECT_THAT(picture.At(48, 60), Looks(RED));
    EXPECT_THAT(picture.At(48, 40), Looks(Color32{128, 0, 128, 255}));
    EXPECT_THAT(picture.At(48, 20), Looks(Color32{0, 0, 128, 255}));
    EXPECT_THAT(picture.At(10, 48), Looks(BLACK));
}

TEST_F(GlDeviceTest, TexturesStandUprightAndFollowTheirChanges) {
    Image image(2, 2, RED);
    // Row 1 is the upper one, so this is the upper left quarter of the square. A picture turned
    // upside down would show the green at (20, 20).
    image.At(0, 1) = GREEN;
    Texture2D texture(image);
    texture.filter = FilterMode::Point;
    Material& material = Place({0, 0, 5}, Color::WHITE);
    material.SetMainTexture(&texture);
    Image picture = Picture();
    EXPECT_THAT(picture.At(20, 44), Looks(GREEN));
    EXPECT_THAT(picture.At(44, 44), Looks(RED));
    EXPECT_THAT(picture.At(20, 20), Looks(RED));

    texture.SetPixel(0, 1, {0, 0, 1});
    // SetPixel changes the pixels held by the texture object; the device keeps drawing the old
    // ones until Apply.
    EXPECT_THAT(Picture().At(20, 44), Looks(GREEN)) << "not applied yet";
    texture.Apply();
    EXPECT_THAT(Picture().At(20, 44), Looks(BLUE));
    // Pixel (44, 44) lies at about u = 0.89. The offset makes it 1.39, which wraps round to 0.39
    // and so reads the left, now blue, column.
    material.SetMainTextureOffset({0.5f, 0});
    EXPECT_THAT(Picture().At(44, 44), Looks(BLUE));
}

TEST_F(GlDeviceTest, AChangedPartOfALargeTextureIsSeenNearAndFar) {
    Texture2D texture(256, 256, {255, 0, 0, 255});
    Material& material = Place({0, 0, 5}, Color::WHITE);
    material.SetMainTexture(&texture);
    // Draws the texture once before the change, so that Apply has to update a texture already in
    // use instead of filling a new one.
    Picture();
    texture.SetPixels(0, 100, Image(256, 40, GREEN));
    texture.Apply();
    // Takes the same pixels as a whole from the start and so serves as the measure: an update of
    // rows 100 to 139 must look no different from this.
    Texture2D fresh(texture.Pixels());
    // The square is about 320 pixels high at 0.1 and a single pixel at 32. The picture therefore
    // goes from enlarged texels to strongly reduced ones, where a smaller level of the texture
    // left unchanged after Apply would show.
    for (const float height : {0.1f, 1.0f, 4.0f, 32.0f}) {
        camera.orthographicSize = height;
        material.SetMainTexture(&texture);
        const Image seen = Picture();
        material.SetMainTexture(&fresh);
        const Image wanted = Picture();
        for (int y = 0; y < 64; y += 4) EXPECT_THAT(seen.At(32, y), Looks(wanted.At(32, y))) << height << ", " << y;
    }
}

TEST_F(GlDeviceTest, TheQualityHalvesPicturesFromFiles) {
    Image image(2, 2, RED);
    // Makes the left column green and leaves the right one red. Halved to a single pixel, the
    // texture becomes their mean, (128, 128, 0).
    image.At(0, 0) = image.At(0, 1) = GREEN;
    Texture2D texture(image);
    texture.filter = FilterMode::Point;
    Place({0, 0, 5}, Color::WHITE).SetMainTexture(&texture);
    QualitySettings::Get().masterTextureLimit = 1;
    // The limit alone changes nothing, since this texture hasn't been marked with mayShrink.
    EXPECT_THAT(Picture().At(20, 20), Looks(GREEN));
    texture.mayShrink = true;
    EXPECT_THAT(Picture().At(20, 20), Looks(Color32{128, 128, 0, 255}));
    // Going back to the full size must work too, so the full pixels may not be lost when a texture
    // is halved. None of these switches needs an Apply.
    QualitySettings::Get().masterTextureLimit = 0;
    EXPECT_THAT(Picture().At(20, 20), Looks(GREEN));
}

TEST_F(GlDeviceTest, LightFallsOnWhatFacesItAndOnItsLayers) {
    RenderSettings::Get().ambientMode = AmbientMode::Flat;
    RenderSettings::Get().ambientSkyColor = {0.25f, 0.25f, 0.25f};
    auto& sun = SceneObject::Create("Sun").Add<Light>();
    sun.intensity = 0.5f;
    Place({0, 0, 5}, {1, 0, 0}, "Lit");
    // Ambient 0.25 and sun 0.5 add up to 0.75, and 0.75 * 255 is 191.
    EXPECT_THAT(Picture().At(32, 32), Looks(Color32{191, 0, 0, 255}));
    // A scale of 0 along z leaves a matrix without an inverse, so normals taken from a plain
    // inverse would fail here.
    Scene::Find("Square")->GetTransform().SetLocalScale({0.9f, 0.9f, 0});  // scaled flat, it is lit as before
    EXPECT_THAT(Picture().At(32, 32), Looks(Color32{191, 0, 0, 255}));
    // The square isn't on layer 4, so the sun no longer reaches it and only the ambient quarter
    // remains: 0.25 * 255 is 64.
    sun.cullingMask = 1 << 4;
    EXPECT_THAT(Picture().At(32, 32), Looks(Color32{64, 0, 0, 255}));
}

// A square that follows one bone.
static Mesh& MakeCloth() {
    // All four corners hang on bone 0 with full weight, and the bind pose is the identity, so the
    // matrix given as the pose alone decides where the square stands.
    MeshData data = MakeQuad();
    data.bones.assign(4, {0, 0, 0, 0});
    data.boneWeights.assign(4, {1, 0, 0, 0});
    data.bindPoses = {Matrix4(1)};
    return Asset::Make<Mesh>(std::move(data));
}

TEST_F(GlDeviceTest, WhatIsDrawnAtOnceStandsInItsPlaces) {
    // Stands at y = 9, far outside the view of -1 to 1. It's there only to supply a material.
    Material& material = Place({0, 9, 5}, Color::WHITE);
    Mesh& cloth = MakeCloth();
    auto at = [](float x, float y) { return TRS({x, y, 5}, {1, 0, 0, 0}, Vector3(0.25f)); };
    // One call draws two squares: matrix places the first and others the second. At a scale of
    // 0.25 each is 8 pixels wide.
    Graphics::DrawMesh({.mesh = &quad, .matrix = at(-0.5f, 0.5f), .material = &material, .others = {at(0.5f, 0.5f)}});
    // The mesh has one bone and is drawn twice, so pose holds two matrices, one for each copy. The
    // squares are expected where the poses put them, not at matrix.
    Graphics::DrawMesh({.mesh = &cloth,
                        .matrix = at(0, 0),
                        .material = &material,
                        .pose = {at(-0.5f, -0.5f), at(0.5f, -0.5f)},
                        .others = {Matrix4(1)}});
    Image picture = Picture();
    for (auto [x, y] : {std::pair(16, 48), {48, 48}, {16, 16}, {48, 16}})
        EXPECT_EQ(picture.At(x, y).r, 255) << x << ", " << y;
    // Lies in the gap between the squares, so a copy drawn too large or in the middle at full size
    // would be noticed.
    EXPECT_EQ(picture.At(40, 32).r, 0);
}

TEST_F(GlDeviceTest, MirroredObjectsAreSeenFromTheirFront) {
    Material& material = Place({0, 9, 5}, Color::WHITE);
    Mesh& cloth = MakeCloth();
    MeshData data = MakeQuad();
    // Moves each corner into its billboard offset and leaves the vertex itself at the origin, so
    // the square gets its whole extent from the offsets.
    for (Vector3& corner : data.vertices) data.billboardOffsets.emplace_back(std::exchange(corner, {}), 0);
    Mesh& spark = Asset::Make<Mesh>(std::move(data));
    auto at = [](float x, float width) { return TRS({x, 0, 5}, {1, 0, 0, 0}, {width, 1, 1}); };
    // A width of -1 reverses the winding of the triangles on the screen. Unless the back end
    // allows for that, it takes their front for their back and drops them.
    for (float width : {1.0f, -1.0f}) {
        Graphics::DrawMesh({.mesh = &quad, .matrix = at(-0.9f, width), .material = &material});
        Graphics::DrawMesh({.mesh = &spark, .matrix = at(0, width), .material = &material});
        // Only matrix is mirrored here, the pose isn't. The pose places the corners, so a winding
        // judged by matrix would be wrong for this mesh.
        Graphics::DrawMesh({.mesh = &cloth, .matrix = at(0.9f, width), .material = &material, .pose = {at(0.9f, 1)}});
        const Image picture = Picture();
        for (int x : {4, 32, 60}) EXPECT_EQ(picture.At(x, 32).r, 255) << x << ", scaled by " << width;
    }
}

TEST_F(GlDeviceTest, ThingsThrowShadowsAsFarAsTheyReach) {
    RenderSettings::Get().ambientMode = AmbientMode::Flat;
    // Without ambient light a full shadow is exactly 0, which makes the expected values plain.
    RenderSettings::Get().ambientSkyColor = {};
    auto& sun = SceneObject::Create("Sun").Add<Light>();
    Place({0, 0, 5}, Color::WHITE, "Lit");
    // Covers x from -0.25 to 0.75, so its shadow falls on x = 0.25 but not on x = -0.4. The camera
    // can't see it, yet it must not be left out of the shadow map.
    Place({0.25f, 0, -3}, Color::WHITE, "Lit");  // behind the camera, in front of the light
    auto shade = [&](float x) { return int(Picture().At(int(32 + x * 32), 32).r); };
    for (auto projection : {ShadowProjection::CloseFit, ShadowProjection::StableFit}) {
        QualitySettings::Get().shadowProjection = projection;
        // Set anew in each round, because the round before ends with a distance of 4.
        QualitySettings::Get().shadowDistance = 20;
        EXPECT_EQ(shade(-0.4f), 255);
        EXPECT_EQ(shade(0.25f), 0);
        sun.shadowStrength = 0.5f;
        EXPECT_NEAR(shade(0.25f), 128, 2);
        sun.shadowStrength = 1;
        // The lit square is 5 away from the camera and so beyond the distance of 4, where no
        // shadow is drawn.
        QualitySettings::Get().shadowDistance = 4;
        EXPECT_EQ(shade(0.25f), 255);
    }
    QualitySettings::Get().shadowDistance = 20;
    QualitySettings::Get().shadows = ShadowQuality::None;
    EXPECT_EQ(shade(0.25f), 255);
}

TEST_F(GlDeviceTest, ShadowsOfWhatMovesFallBesideThoseOfWhatStands) {
    RenderSettings::Get().ambientMode = AmbientMode::Flat;
    RenderSettings::Get().ambientSkyColor = {};
    QualitySettings::Get().shadowDistance = 20;
    QualitySettings::Get().shadowProjection = ShadowProjection::CloseFit;
    SceneObject::Create("Sun").Add<Light>();
    auto place = [&](float x, float z, float size) -> Transform& {
        Place({x, 0, z}, Color::WHITE, "Lit");
        // Place returns only the material, but the object it has just created is the last root of
        // the scene.
        Transform& square = engine::Scene::Roots().back()->GetObject().GetTransform();
        square.SetLocalScale(Vector3(size));
        return square;
    };
    // At size 2 this square fills the view and catches the shadows. Those of size 0.3 reach only
    // 0.15 to each side, less than the 0.25 between the places that check looks at, so a shadow
    // darkens just one of them.
    place(0, 5, 2);
    place(-0.75f, -3, 0.3f);
    Transform& walker = place(0, -3, 0.3f);
    auto check = [&](const std::string& when) {
        const Image picture = Picture();
        for (float x : {-0.75f, 0.0f, 0.25f, 0.5f, 0.75f}) {
            // Comparing floats exactly is fine here, since all these places are multiples of 0.25,
            // which a float holds without rounding.
            const bool isDark = x == -0.75f || x == walker.Position().x;
            EXPECT_EQ(picture.At(int(32 + x * 32), 32).r, isDark ? 0 : 255) << when << " at " << x;
        }
    };
    for (int frame = 0; frame < 7; ++frame) {
        // The walker stands still in frames 0 to 3, long enough to count as standing, then moves
        // to 0.25, 0.5 and 0.75. Its old shadow has to go each time, while the one at -0.75 stays.
        if (frame > 3) walker.SetPosition({0.25f * float(frame - 3), 0, -3});
        check("frame " + std::to_string(frame));
    }
    // Nothing moves from here on, but a map of another size or on a new device holds none of the
    // shadows drawn before, so both have to be drawn again.
    QualitySettings::Get().shadowResolution = ShadowResolution::High;
    check("with a map of another size");
    Graphics::SetDevice(nullptr);
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    check("on another device");
}

TEST_F(GlDeviceTest, HolesThrowNoShadow) {
    RenderSettings::Get().ambientMode = AmbientMode::Flat;
    RenderSettings::Get().ambientSkyColor = {};
    QualitySettings::Get().shadowDistance = 20;
    SceneObject::Create("Sun").Add<Light>();
    Place({-0.5f, 0, 5}, Color::WHITE, "Lit");
    Place({0.5f, 0, 5}, Color::WHITE, "Lit");
    Image image(2, 1, RED);
    // The left half of this texture is a hole. On the square at x = -0.5 it covers columns 0 to
    // 15, so light must pass at column 8 but not at 24.
    image.At(0, 0).a = 0;
    Texture2D left(image), right(Image(2, 1, RED));
    left.filter = FilterMode::Point;
    Place({-0.5f, 0, -3}, Color::WHITE, "Lit Cutout").SetMainTexture(&left);
    auto* leaves = Scene::Roots().back()->GetObject().Get<MeshRenderer>();
    // Has the same shader as the leaves but another texture, so the two can't be drawn into the
    // shadow map with one texture for both.
    Material& whole = Place({0.5f, 0, -3}, Color::WHITE, "Lit Cutout");
    whole.SetMainTexture(&right);
    const Image picture = Picture();
    for (auto [x, light] : {std::pair(8, 255), {24, 0}, {40, 0}, {56, 0}}) EXPECT_EQ(picture.At(x, 32).r, light) << x;
    for (int i = 0; i < 3; ++i) Picture();  // by now, the shadows of objects that stand still are cached
    // Neither object moves, only the material changes. The cached shadow must be given up for this
    // as well, or column 8 would stay lit through a hole that's gone.
    leaves->SetSharedMaterial(&whole);
    EXPECT_EQ(Picture().At(8, 32).r, 0) << "exchanged";
}

TEST_F(GlDeviceTest, APictureFromOneCameraShowsInAnother) {
    QualitySettings::Get().antiAliasing = 4;
    RenderTexture map(32, 32, 24);
    auto& above = SceneObject::Create("Above").Add<Camera>();
    above.targetTexture = &map;
    above.clearFlags = ClearFlags::SolidColor;
    above.backgroundColor = {0, 1, 0};
    // Sees no objects, so its picture is just the green background.
    above.cullingMask = 0;
    Place({0, 0, 5}, Color::WHITE).SetMainTexture(&map);
    // The second camera was created after the main one, yet its picture must be finished first:
    // one frame has to be enough for the square to show it.
    Image picture = Picture();
    EXPECT_THAT(picture.At(32, 32), Looks(GREEN));
    EXPECT_THAT(picture.At(4, 4), Looks(BLACK));
    EXPECT_THAT(Graphics::ReadPixels(&map).At(3, 3), Looks(GREEN));
    QualitySettings::Get().antiAliasing = 1;
    EXPECT_THAT(Picture().At(32, 32), Looks(GREEN));
}

// Compares a picture drawn straight to the screen with the same one drawn into a texture and laid
// on a page. The four pixels stand for blending, adding, cutting out and bare background.
TEST_F(GlDeviceTest, APictureOnAPageLooksAsIfItsThingsStoodThere) {
    const Color light(0.5f, 0.5f, 0, 0.5f), gray(0.4f, 0.4f, 0.4f);
    Place({-0.5f, 0.5f, 5}, light, "Unlit Transparent");
    Place({0.5f, 0.5f, 5}, Color::WHITE, "Custom/Particles/Additive").SetColor("_TintColor", light);
    Place({-0.5f, -0.5f, 5}, light, "Unlit Cutout");
    camera.backgroundColor = gray;
    const Image direct = Picture();

    RenderTexture map(64, 64, 24);
    camera.targetTexture = &map;
    // Nothing is behind the objects in the map, so the gray has to come through from the other
    // camera when the page is drawn. For the blended square red is 0.5 * 0.5 + 0.4 * 0.5 = 0.45;
    // multiplying by alpha once more on the page would give only 0.325.
    camera.backgroundColor = Color::CLEAR;
    auto& background = SceneObject::Create("Below").Add<Camera>();
    background.clearFlags = ClearFlags::SolidColor;
    background.backgroundColor = gray;
    background.cullingMask = 0;
    auto& page = SceneObject::Create("Page").Add<Canvas>();
    auto& image = SceneObject::Create("Picture", &page.GetTransform()).Add<RawImage>();
    image.SetTexture(&map);
    image.GetRectTransform().SetSize({64, 64});
    const Image shown = Picture();
    for (auto [x, y] : {std::pair(16, 48), {48, 48}, {16, 16}, {48, 16}})
        EXPECT_THAT(shown.At(x, y), Looks(direct.At(x, y))) << x << ", " << y;
    // A map that covered only half at this pixel could let the white of the outline through.
    auto& outline = image.GetObject().Add<Outline>();
    outline.SetEffectColor(Color::WHITE);
    EXPECT_THAT(Picture().At(16, 16), Looks(direct.At(16, 16)));
    outline.Destroy();
    // The alpha of the background counts too: half red over the gray gives 0.5 + 0.4 * 0.5 = 0.7,
    // or 178, and 0.4 * 0.5 = 0.2, or 51, for the others.
    camera.backgroundColor = {1, 0, 0, 0.5f};
    EXPECT_THAT(Picture().At(48, 16), Looks(Color32{178, 51, 51, 255}));
}

TEST_F(GlDeviceTest, ASpriteShowsItsPieceInItsColor) {
    Image image(4, 2, BLACK);
    image.At(3, 1) = RED;
    Texture2D texture(image);
    Sprite piece(texture);
    // Cuts out the single red pixel. At 2 pixels per unit it is half a unit wide, and the pivot at
    // its lower left corner makes it fill columns and rows 32 to 47.
    piece.rect = {3, 1, 1, 1};
    piece.pivot = {0, 0};
    piece.pixelsPerUnit = 2;
    texture.filter = FilterMode::Point;
    auto& renderer = SceneObject::Create("Badge").Add<SpriteRenderer>();
    renderer.GetTransform().SetPosition({0, 0, 5});
    renderer.SetSprite(&piece);
    renderer.SetColor({0.5f, 1, 1});
    Image picture = Picture();
    EXPECT_THAT(picture.At(40, 40), Looks(Color32{128, 0, 0, 255}));
    EXPECT_THAT(picture.At(30, 40), Looks(BLACK));
    EXPECT_THAT(picture.At(50, 40), Looks(BLACK));
}

// Turns red into (0, 255, 255) and black into white, so a pixel that the pass missed is easily
// told from one it reached. Alpha is set to 1 whatever the source holds.
class Invert : public Component, public ImagePass {
public:
    void OnImage(RenderTexture& source, RenderTexture* destination) override {
        Shader& shader = Shader::Add(R"(
            #pragma shader "Invert"
            #pragma texture _MainTex white
            #pragma pass
            #ifdef VERTEX
            void main() { PlaceOnScreen(0.0); }
            #else
            void main() { Pixel = vec4(1.0 - texture(_MainTex, UV).rgb, 1.0); }
            #endif
        )");
        Graphics::Copy(source, destination, &Asset::Make<Material>(shader));
    }
};

TEST_F(GlDeviceTest, AnEffectWorksOnTheWholePicture) {
    SceneObject::Create("Page").Add<Canvas>();  // lies over the result
    camera.GetObject().Add<Invert>();
    Place({0.5f, 0.5f, 5}, {1, 0, 0});
    Image picture = Picture();
    EXPECT_THAT(picture.At(48, 48), Looks(Color32{0, 255, 255, 255}));
    EXPECT_THAT(picture.At(48, 10), Looks(Color32{255, 255, 255, 255}));

    // Slanted edges are needed here, since upright ones can fall exactly between pixels and look
    // the same with and without smoothing.
    Scene::Find("Square")->GetTransform().SetRotation(FromEuler(0, 0, 30));
    // Ends with 0 again to see that smoothing can also be switched off while an effect is at work.
    for (int samples : {0, 4, 0}) {
        QualitySettings::Get().antiAliasing = samples;
        picture = Picture();
        // Inside the square red is 0 and outside it is 255, so any other value comes from a
        // smoothed edge.
        const bool isSmooth = std::ranges::any_of(picture.pixels, [](auto& pixel) { return pixel.r % 255 != 0; });
        EXPECT_EQ(isSmooth, samples > 0) << samples;
    }
}

TEST_F(GlDeviceTest, AnEffectWorksOnWhatIsUnderItsCamerasPicture) {
    Place({0.5f, 0.5f, 5}, {1, 0, 0});
    auto& above = SceneObject::Create("Above").Add<Camera>();
    above.GetObject().Add<Invert>();
    above.depth = 1;
    // This camera draws nothing and doesn't clear the color, so its effect must receive what the
    // main camera left: red, which becomes (0, 255, 255). An empty black image would come out
    // white.
    above.cullingMask = 0;
    for (int samples : {0, 4})
        for (ClearFlags flags : {ClearFlags::Depth, ClearFlags::Nothing}) {
            QualitySettings::Get().antiAliasing = samples;
            above.clearFlags = flags;
            EXPECT_THAT(Picture().At(48, 48), Looks(Color32{0, 255, 255, 255}));
        }
}

TEST_F(GlDeviceTest, AShaderThatDoesNotCompileIsLoggedAndNotSupported) {
    Shader::Add("#pragma shader \"Broken\"\n#pragma pass\nvoid main() { nonsense; }\n");
    Place({0, 0, 5}, {1, 0, 0}, "Broken");
    // Has to exist before Picture, which is when the error is logged.
    LogCapture log;
    EXPECT_THAT(Picture().At(32, 32), Looks(BLACK));
    EXPECT_TRUE(log.Has(LogLevel::Error, "Broken"));
    EXPECT_FALSE(Shader::Find("Broken")->IsSupported());
}

TEST_F(GlDeviceTest, EveryBuiltInShaderCompiles) {
    for (const std::string& file : Files::List("src", ".shader", true)) {
        Shader& shader = Shader::Add(Files::Read("src/" + file));
        Place({0, 0, 5}, Color::WHITE, shader.Name().c_str());
        // Adding a shader doesn't compile it, so each one is drawn once before IsSupported is
        // asked.
        Picture();
        EXPECT_TRUE(shader.IsSupported()) << file;
    }
}

}  // namespace
}  // namespace engine
