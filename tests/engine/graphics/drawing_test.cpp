/*
 * Checks what the renderer puts into a frame: which cameras draw what, in which order, in which
 * batches, with which lights, shadows and image effects. Nothing is compared by pixels. The tests
 * place boxes with named materials before cameras, step a frame and read the commands of
 * Graphics::LastFrame, where a view command opens a target and the draw commands after it belong
 * to it. Drawn turns the commands into readable lines, and DrawnShadows counts the meshes in the
 * shadow maps.
 */
#include "engine/graphics/drawing.h"

#include <gmock/gmock.h>

#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;
using testing::ElementsAre;

class DrawingTest : public testing::Test {
protected:
    // The expected lines contain this size, as effects draw into textures as large as the screen.
    DrawingTest() { Screen::Get().SetResolution(1280, 720); }

    // Steps a frame. Returns a line for each command: "CAMERA to TARGET", "MATERIAL" or "copy with MATERIAL to TARGET".
    std::vector<std::string> Drawn() {
        engine.Step(0.1);
        std::vector<std::string> lines;
        auto nameOf = [](const auto& asset) { return asset ? asset->Name() : std::string("missing"); };
        // Textures without a name, such as the temporary ones of the effects, are told by their
        // size.
        auto placeOf = [&](const Target& target) {
            return target.isScreen   ? std::string("screen")
                   : !target.texture ? "missing"
                   : target.texture->Name().empty()
                       ? std::to_string(target.texture->Width()) + "x" + std::to_string(target.texture->Height())
                       : target.texture->Name();
        };
        for (const auto& command : Graphics::LastFrame()) {
            if (auto* view = std::get_if<ViewCommand>(&command))
                lines.push_back(view->camera->GetObject().Name() + " to " + placeOf(view->target));
            if (auto* draw = std::get_if<DrawCommand>(&command)) lines.push_back(nameOf(draw->material));
            if (auto* copy = std::get_if<CopyCommand>(&command))
                lines.push_back("copy with " + nameOf(copy->material) + " to " + placeOf(copy->target));
        }
        return lines;
    }

    // Steps a frame, and counts the meshes drawn into its shadow maps.
    size_t DrawnShadows() {
        engine.Step(0);
        size_t drawn = 0;
        bool isShadow = false;
        for (const auto& command : Graphics::LastFrame()) {
            // A view that clears nothing but depth is taken for a shadow map. The flag holds for
            // the draw commands up to the next view.
            if (auto* view = std::get_if<ViewCommand>(&command)) isShadow = view->clear == ClearFlags::Depth;
            // One command may draw several meshes: the first by its own matrix, the rest in
            // `others`.
            if (auto* draw = std::get_if<DrawCommand>(&command); draw && isShadow) drawn += 1 + draw->others.size();
        }
        return drawn;
    }

    Material& MakeMaterial(const char* name, const char* shader = "Lit") {
        Material& material = Asset::Make<Material>(*Shader::Find(shader));
        material.SetName(name);
        return material;
    }

    // The object is named after its material and shares the one box of the fixture, so a test that
    // changes the box changes everything it places.
    Renderer& Place(const Vector3& position, Material& material) {
        SceneObject& object = SceneObject::Create(material.Name());
        object.GetTransform().SetPosition(position);
        object.Add<MeshFilter>().mesh = &box;
        auto& renderer = object.Add<MeshRenderer>();
        renderer.SetSharedMaterial(&material);
        return renderer;
    }

    Camera& MakeCamera(const char* name, float depth = 0) {
        auto& camera = SceneObject::Create(name).Add<Camera>();
        camera.depth = depth;
        return camera;
    }

    TestEngine engine;
    Mesh& box = Asset::Make<Mesh>(MakeBox());
};

TEST_F(DrawingTest, EachCameraDrawsWhatItSees) {
    Place({0, 0, 10}, MakeMaterial("near"));
    Place({0, 0, 2000}, MakeMaterial("too far"));
    Place({0, 0, -10}, MakeMaterial("behind"));
    Place({0, 0, 10}, MakeMaterial("on layer 3")).GetObject().SetLayer(3);
    Place({0, 0, 10}, MakeMaterial("hidden")).SetEnabled(false);
    // Created first but drawn second: the depth decides, not the order of creation. The two masks
    // are complements, so each object is seen by one camera at most.
    MakeCamera("Second", 2).cullingMask = 1 << 3;
    MakeCamera("First", 1).cullingMask = ~(1 << 3);
    EXPECT_THAT(Drawn(), ElementsAre("First to screen", "near", "Second to screen", "on layer 3"));
}

TEST_F(DrawingTest, WhatShinesThroughIsDrawnLastAndFromFarToNear) {
    MakeCamera("Eye");
    RenderSettings::Get().skybox = &MakeMaterial("sky", "Sky");
    Place({0, 0, 5}, MakeMaterial("near glass", "Lit Transparent"));
    Place({0, 0, 9}, MakeMaterial("far glass", "Lit Transparent"));
    Place({0, 0, 7}, MakeMaterial("stone"));
    Material& border = MakeMaterial("border", "Lit Transparent");
    // The queue outranks the distance: the border lies nearer than the far glass and is still
    // drawn before it. Within the same queue, the glass at 9 comes before the one at 5.
    border.SetQueue(2900);
    Place({0, 0, 6}, border);
    EXPECT_THAT(Drawn(), ElementsAre("Eye to screen", "stone", "sky", "border", "far glass", "near glass"));
}

TEST_F(DrawingTest, SubMeshesGoWithTheMaterialsOfTheirPlace) {
    MakeCamera("Eye");
    MeshData data = MakeQuad();
    // The second part of the mesh takes the second material of the list, so one object gives two
    // draw commands.
    data.subMeshes.push_back({Topology::Lines, {0, 1, 1, 2}});
    box.Set(data);
    Place({0, 0, 5}, MakeMaterial("surface")).SetSharedMaterials({&MakeMaterial("surface"), &MakeMaterial("edge")});
    EXPECT_THAT(Drawn(), ElementsAre("Eye to screen", "surface", "edge"));
}

TEST_F(DrawingTest, AMeshDrawnAtOnceKeepsTheValuesOfTheCall) {
    Camera& eye = MakeCamera("Eye");
    MakeCamera("Other");
    Material& route = MakeMaterial("route");
    MaterialPropertyBlock block;
    // The same block is changed and passed again. Each call must keep the value it was given, or
    // both would draw with 2.
    for (float progress : {1.0f, 2.0f}) {
        block.SetFloat("_Progress", progress);
        Graphics::DrawMesh({.mesh = &box,
                            .matrix = TRS({0, 0, 9}, {1, 0, 0, 0}, {1, 1, 1}),
                            .material = &route,
                            .layer = 9,
                            .block = block,
                            .castsShadows = false},
                           &eye);
    }
    EXPECT_THAT(Drawn(), ElementsAre("Eye to screen", "route", "route", "Other to screen"));
    // Index 0 is the view command of the camera.
    EXPECT_EQ(std::get<DrawCommand>(Graphics::LastFrame()[1]).block.GetFloat("_Progress"), 1);
    EXPECT_EQ(std::get<DrawCommand>(Graphics::LastFrame()[2]).block.GetFloat("_Progress"), 2);
    EXPECT_THAT(Drawn(), ElementsAre("Eye to screen", "Other to screen")) << "it holds for one frame";
}

TEST_F(DrawingTest, WhatLooksAlikeIsDrawnAtOnce) {
    MakeCamera("Eye");
    Material& stone = MakeMaterial("stone");
    Material& glass = MakeMaterial("glass", "Lit Transparent");
    // Same mesh, material and settings: these three become one command.
    for (float x : {0.0f, 1.0f, 2.0f}) Place({x, 0, 9}, stone);
    MaterialPropertyBlock red;
    red.SetColor("_Color", {1, 0, 0});
    // From here on each stone differs from the first three in one respect, namely its property
    // block, its layer, whether it receives shadows or its mirrored scale, and so needs a command
    // of its own.
    Place({3, 0, 9}, stone).SetPropertyBlock(red);
    Place({4, 0, 9}, stone).GetObject().SetLayer(3);
    Place({5, 0, 9}, stone).receivesShadows = false;
    Place({6, 0, 9}, stone).GetTransform().SetLocalScale({-1, 1, 1});
    for (float z : {5.0f, 6.0f}) Place({0, 0, z}, glass);
    engine.Step(0);
    std::vector<std::vector<float>> places;
    for (const auto& command : Graphics::LastFrame())
        if (auto* draw = std::get_if<DrawCommand>(&command)) {
            // The stones are told apart by x, the panes of glass by z.
            const int axis = draw->material == &glass ? 2 : 0;
            // Column 3 of the matrix holds the translation.
            places.push_back({draw->matrix[3][axis]});
            for (const Matrix4& other : draw->others) places.back().push_back(other[3][axis]);
        }
    using Places = std::vector<float>;
    // The glass shares a command as well, but the order from far to near has to survive within it:
    // 6 before 5, though 5 was placed first.
    EXPECT_THAT(places, ElementsAre(Places{0, 1, 2}, Places{3}, Places{4}, Places{5}, Places{6}, Places{6, 5}));
}

TEST_F(DrawingTest, OnlyWhatDarkensSomethingInSightThrowsShadows) {
    MakeCamera("Eye");
    auto& sun = SceneObject::Create("Sun").Add<Light>();
    // Shines straight down, so things above the view can throw shadows into it.
    sun.GetTransform().SetRotation(FromEuler(90, 0, 0));
    auto& settings = RenderSettings::Get();
    settings.fogMode = FogMode::Linear;
    // Has no effect until the fog is turned on further down.
    settings.fogEndDistance = 50;
    Place({0, 0, 10}, MakeMaterial("ground"));
    // Places a box for one frame and removes it again, so the cases don't influence each other.
    // The ground is drawn each time, hence 2 with the box and 1 without.
    auto casts = [&](const Vector3& place, float size) {
        Renderer& renderer = Place(place, MakeMaterial("caster"));
        renderer.GetTransform().SetLocalScale(Vector3(size));
        const size_t thrown = DrawnShadows();
        renderer.GetObject().Destroy();
        return thrown == 2;  // the new thing and the ground
    };
    EXPECT_TRUE(casts({0, 90, 40}, 1)) << "high above what is seen";
    EXPECT_FALSE(casts({0, 0, -20}, 1)) << "behind the camera";
    EXPECT_FALSE(casts({0, 0, 10}, 0.001f)) << "too small to be seen";
    EXPECT_TRUE(casts({0, 0, 90}, 1));
    settings.fog = true;
    // The same place threw a shadow a moment ago. Now the fog ends at 50 and hides whatever the
    // shadow at 90 would fall on.
    EXPECT_FALSE(casts({0, 0, 90}, 1)) << "beyond the fog";
}

TEST_F(DrawingTest, ShadowsOfWhatStandsStillAreDrawnOnce) {
    Transform& eye = MakeCamera("Eye").GetTransform();
    SceneObject::Create("Sun").Add<Light>();
    for (float x : {-2.0f, 2.0f}) Place({x, 0, 10}, MakeMaterial("house"));
    Transform& walker = Place({0, 0, 10}, MakeMaterial("walker")).GetTransform();
    // Applies the change before each frame, so the first count already shows its effect.
    auto drawn = [&](int frames, auto change) {
        std::vector<size_t> counts;
        for (int i = 0; i < frames; ++i) {
            change();
            counts.push_back(DrawnShadows());
        }
        return counts;
    };
    auto stay = [] {};
    // The first frame can't know yet what will stay. The second draws all three once more, and
    // after that the kept map is enough.
    EXPECT_THAT(drawn(4, stay), ElementsAre(3, 3, 0, 0)) << "once it is known that they stay, they get their own map";
    // The map with the walker in it is outdated, so the first frame draws all three. Then the two
    // houses rest in their map and the walker alone is drawn.
    EXPECT_THAT(drawn(3, [&] { walker.Translate({0, 0.1f, 0}); }), ElementsAre(3, 1, 1));
    EXPECT_EQ(drawn(40, stay).back(), 0u);
    // Here nothing in the scene moves but the camera, and with it the area that the shadows have
    // to cover, so the kept map can't be used.
    EXPECT_THAT(drawn(2, [&] { eye.Translate({0, 0.5f, 0}); }), ElementsAre(3, 3));
}

TEST_F(DrawingTest, CamerasWithATargetTextureShareOneShadowMap) {
    SceneObject::Create("Sun").Add<Light>();
    Place({0, 0, 10}, MakeMaterial("house"));
    RenderTexture pictures[] = {{64, 64, 16}, {64, 64, 16}};
    for (RenderTexture& picture : pictures) MakeCamera("Eye").targetTexture = &picture;
    // Enough frames for the shadows of the resting house to settle into their final state.
    engine.StepFrames(4, 0);
    std::vector<RenderTexture*> maps;
    for (const auto& command : Graphics::LastFrame())
        if (auto* view = std::get_if<ViewCommand>(&command); view && view->camera)
            maps.push_back(view->shadow.map.Get());
    ASSERT_EQ(maps.size(), 2u);
    // Without the first check, two views with no map at all would pass as sharing one.
    EXPECT_TRUE(maps[0] && maps[0] == maps[1]);
}

class Effect : public Component, public ImagePass {
public:
    Ref<Material> material;
    bool fails = false;
    void OnImage(RenderTexture& source, RenderTexture* destination) override {
        // Thrown before the copy, so this pass leaves nothing in its destination.
        if (fails) throw std::runtime_error("the effect is broken");
        Graphics::Copy(source, destination, material.Get());
    }
};

class Fade : public Component, public PostRender {
public:
    Ref<Material> material;
    // Draws over the whole target with an identity matrix, independent of where the camera is.
    void OnPostRender() override { Graphics::DrawNow(Graphics::ScreenQuad(), Matrix4(1), *material); }
};

TEST_F(DrawingTest, EffectsChangeThePictureOneAfterTheOther) {
    SceneObject& eye = MakeCamera("Eye").GetObject();
    // Added first but drawn last, because OnPostRender comes after the image effects.
    eye.Add<Fade>().material = &MakeMaterial("fade");
    eye.Add<Effect>().material = &MakeMaterial("blur");
    auto& broken = eye.Add<Effect>();
    broken.fails = true;
    eye.Add<Effect>().material = &MakeMaterial("bloom");
    Place({0, 0, 5}, MakeMaterial("stone"));

    LogCapture log;
    // With effects present, the camera draws into a temporary texture, and each effect reads the
    // result of the one before. In place of the broken one there is a plain copy, so that "bloom"
    // still gets a picture. The last effect writes to the real target, which is then opened again
    // for "fade".
    EXPECT_THAT(Drawn(),
                ElementsAre("Eye to 1280x720", "stone", "copy with blur to 1280x720", "copy with Copy to 1280x720",
                            "copy with bloom to screen", "Eye to screen", "fade"));
    EXPECT_TRUE(log.Has(LogLevel::Exception, "the effect is broken"));
    // The exception must not keep a temporary texture from being given back.
    EXPECT_EQ(RenderTexture::TemporariesInUse(), 0);

    // A disabled effect costs no copy, unlike one that fails.
    broken.SetEnabled(false);
    RenderTexture map(64, 64, 16);
    // The name distinguishes it from the temporary textures, which now have its size of 64x64.
    map.SetName("map");
    eye.Get<Camera>()->targetTexture = &map;
    EXPECT_THAT(Drawn(), ElementsAre("Eye to 64x64", "stone", "copy with blur to 64x64", "copy with bloom to map",
                                     "Eye to map", "fade"));
}

TEST_F(DrawingTest, TheNearestLightsShineOnTheView) {
    MakeCamera("Eye");
    for (int i = 1; i <= 10; ++i) {
        auto& light = SceneObject::Create("Lamp").Add<Light>();
        light.lightType = LightType::Point;
        // The lamps stand from 99 down to 90, so the last one made is the nearest.
        light.GetTransform().SetPosition({0, 0, float(100 - i)});
    }
    SceneObject::Create("Sun").Add<Light>().intensity = 0.5f;
    engine.Step(0);
    const auto& lights = std::get<ViewCommand>(Graphics::LastFrame()[0]).lights;
    ASSERT_EQ(lights.size(), ViewCommand::MOST_LIGHTS);
    // The sun comes first although it was made last and has half the intensity. A w of 0 marks a
    // direction, here the one towards the light; a w of 1 marks a position.
    EXPECT_EQ(lights[0].position, Vector4(0, 0, -1, 0));
    EXPECT_EQ(lights[0].color.r, 0.5f);
    EXPECT_EQ(lights[1].position, Vector4(0, 0, 90, 1));
}

TEST_F(DrawingTest, LightsThatReachNothingInViewTakeNoPlace) {
    MakeCamera("Eye");
    auto addLamp = [](const Vector3& place) {
        auto& light = SceneObject::Create("Lamp").Add<Light>();
        light.lightType = LightType::Point;
        light.GetTransform().SetPosition(place);
    };
    // With a range of 10 these reach no further than z = -1, behind the camera. There are as many
    // as a view can take, so they would crowd out the two lamps below if they counted.
    for (size_t i = 0; i < ViewCommand::MOST_LIGHTS; ++i) addLamp({0, 0, -11});
    addLamp({0, 0, -9});  // its range of 10 ends in front of the camera
    addLamp({0, 0, 50});
    engine.Step(0);
    const auto& lights = std::get<ViewCommand>(Graphics::LastFrame()[0]).lights;
    ASSERT_EQ(lights.size(), 2);
    EXPECT_EQ(lights[0].position.z, -9);
    EXPECT_EQ(lights[1].position.z, 50);
}

}  // namespace
}  // namespace engine
