#include <gmock/gmock.h>

#include "base/random.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/assets/asset_kind.h"
#include "engine/files.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "engine/world.h"

namespace engine {
namespace {

using namespace base;

DecodedAsset Decode(const std::string& bytes) {
    return AssetKind::Of("x.glb").decode(bytes, "folder/x");
}

// A glTF file that has only a JSON document.
std::string FileOf(std::string text) {
    text.resize((text.size() + 3) / 4 * 4, ' ');
    std::string bytes = "glTF";
    for (size_t number : {size_t(2), text.size() + 20, text.size()}) {
        const auto word = uint32_t(number);
        bytes.append(reinterpret_cast<const char*>(&word), sizeof word);
    }
    return bytes + "JSON" + text;
}

TEST(GltfTest, AModelStandsOnItsBones) {
    TestEngine engine;
    DecodedAsset::Parts parts;
    auto& soldier = dynamic_cast<SceneObject&>(Decode(Files::Read("sample/models/soldier_red.glb")).make(parts));
    EXPECT_EQ(soldier.Name(), "x");
    soldier.Get<Animation>()->playOnAwake = false;
    SceneObject& copy = soldier.Clone();
    copy.GetTransform().SetPosition({10, 0, 0});
    auto& body = *copy.GetBelow<SkinnedMeshRenderer>(true);
    ASSERT_EQ(body.bones.size(), body.mesh->BindPoses().size());
    // The right hand is on the right side, and the copy's body follows the copy's bones.
    Transform* hand = copy.GetTransform().Find("Hips/Spine/ArmR/ForeR/HandR");
    EXPECT_NEAR(hand->Position().x, 10.31f, 0.001f);
    EXPECT_TRUE(body.Bounds().Contains({10, 1.8f, 0}) && !body.Bounds().Contains({5, 1, 0}));

    std::vector<Matrix4> pose;
    body.AddPose(pose);
    for (size_t i = 0; i < pose.size(); ++i)
        EXPECT_NEAR(length(TransformPoint(pose[i], {1, 2, 3}) - Vector3(11, 2, 3)), 0, 0.001);

    auto* animation = copy.Get<Animation>();
    EXPECT_EQ(animation->ClipNames(), (std::vector<std::string>{"idle", "run", "attack", "hit", "die"}));
    EXPECT_EQ(animation->State("run")->wrapMode, AnimationWrap::Loop);
    EXPECT_EQ(animation->State("die")->wrapMode, AnimationWrap::Once);
    EXPECT_NEAR(animation->State("attack")->Length(), 1, 0.001);
}

TEST(GltfTest, TheSamplesClipsMoveWhoeverPlaysThem) {
    for (std::string name : {"blows/back", "blows/shake", "blows/destroy_01", "soul/idle", "soul/greet"}) {
        TestEngine engine;
        DecodedAsset::Parts parts;
        const std::string file = "sample/models/" + name + ".clip.glb";
        auto& clip = dynamic_cast<AnimationClip&>(AssetKind::Of(file).decode(Files::Read(file), name).make(parts));
        auto& animation = SceneObject::Create("Thing").Add<Animation>();
        animation.AddClip(&clip, "clip");
        animation.Play("clip");
        const Transform& thing = animation.GetTransform();
        float way = 0, degrees = 0;
        for (int i = 0; i < 40; ++i) {
            engine.Step(0.025);
            way = std::max(way, length(thing.LocalPosition()));
            degrees = std::max(degrees, glm::degrees(glm::angle(thing.LocalRotation())));
        }
        EXPECT_TRUE(way > 0.05f || degrees > 1) << name;
    }
}

// Shows models that other tools made, since a file of our own could share a mistake with our glTF decoder.
class OutsideModelTest : public testing::Test {
protected:
    // Shows the model in even light with a grey sky above.
    SceneObject& Show(const std::string& file, const Vector3& from) {
        Screen::Get().SetResolution(200, 200);
        Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
        RenderSettings::Get().ambientSkyColor = {0.5f, 0.5f, 0.5f};
        RenderSettings::Get().ambientEquatorColor = Color::WHITE;
        camera.clearFlags = ClearFlags::SolidColor;
        camera.backgroundColor = Color::BLACK;
        camera.GetTransform().SetPosition(from);
        camera.GetTransform().LookAt({0, 0, 0});
        DecodedAsset::Parts parts;
        const std::string bytes = Files::Read("tests/engine/animation/" + file);
        return dynamic_cast<SceneObject&>(Decode(bytes).make(parts)).Clone();
    }

    void ExpectColors(std::initializer_list<std::pair<Vector3, Color32>> places) {
        const Image picture = Graphics::ReadPixels();
        for (auto& [place, wanted] : places) {
            const Vector3 at = camera.WorldToScreen(place);
            const Color32 seen = picture.At(int(at.x), int(at.y));
            EXPECT_LT(std::abs(seen.r - wanted.r) + std::abs(seen.g - wanted.g) + std::abs(seen.b - wanted.b), 6)
                << place.x << " " << place.y << " " << place.z << ": " << int(seen.r) << " " << int(seen.g) << " "
                << int(seen.b);
        }
    }

    TestEngine engine;
    Camera& camera = SceneObject::Create("Eye").Add<Camera>();
};

// A model from Blender, written by assimp: a die with a colour for each side, and a leaf that is seen from behind, with
// a green, a red and a blue part and a hole. Nodes are placed by matrices, and there are no normals.
TEST_F(OutsideModelTest, ShowsItsSidesAndHoles) {
    Show("die.glb", {0, 2.5f, 5});
    engine.Step(0.1);
    ExpectColors({{{1, 0.5f, 0}, {128, 128, 128}},  // lit by the grey sky
                  {{1, 0, 0.5f}, {124, 0, 0}},      // a linear 0.2 is 124 in sRGB
                  {{0.5f, 0, 0}, {0, 124, 0}},
                  {{-0.75f, 0.25f, 0}, {0, 255, 0}},
                  {{-1.25f, 0.25f, 0}, {255, 0, 0}},
                  {{-1.25f, -0.25f, 0}, {0, 0, 255}},
                  {{-0.75f, -0.25f, 0}, {0, 0, 0}}});
}

// A model as Blender exports it, with three planes side by side. The first has a texture of four pixels, which is tiled
// and shifted, and uses the second set of texture coordinates. The second glows, and the third has no material. Below
// them are a blue plane, "a/b", and a green one, "a_b". Each of these two has a clip that lifts it above the three.
TEST_F(OutsideModelTest, ShowsItsPicturesAndMovements) {
    auto& animation = *Show("toys.glb", {0, 0, 5}).Get<Animation>();
    EXPECT_FLOAT_EQ(animation.State("a_bAction")->Length(), 0.5f) << "from its first key to its last";
    animation.Play("a_bAction");
    engine.StepFrames(5, 0.1);
    ExpectColors({{{1.27f, 0.2f, 0}, {0, 255, 0}},
                  {{1.12f, 0.2f, 0}, {255, 0, 0}},
                  {{1.27f, -0.2f, 0}, {255, 255, 255}},
                  {{1.12f, -0.2f, 0}, {0, 0, 255}},
                  {{0, 0, 0}, {255, 124, 0}},
                  {{-1, 0, 0}, {255, 255, 255}},
                  {{1, -1, 0}, {0, 0, 255}},
                  {{-1, 0.8f, 0}, {0, 255, 0}}});
}

TEST(GltfTest, NodesStandWhereTheirMatricesSay) {
    TestEngine engine;
    for (auto& [scale, x] : {std::pair("0.001", 0.001f), {"0", 0.0f}, {"-2", -2.0f}}) {
        std::string text = R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [{"matrix": [)" +
                           std::string(scale) + ", 0, 0, 0, 0, 3, 0, 0, 0, 0, 3, 0, 1, 2, 3, 1]}]}";
        DecodedAsset::Parts parts;
        auto& model = dynamic_cast<SceneObject&>(Decode(FileOf(text)).make(parts));
        const Vector3 corner = model.GetTransform().Child(0).TransformPoint({-1, 1, 1});  // decoding mirrors x
        EXPECT_LT(glm::distance(corner, Vector3(-x - 1, 5, 6)), 0.0001f) << scale;
    }
}

// Blender writes a texture for each material, even if they use the same image.
TEST(GltfTest, MaterialsShareAPictureThatTheySampleAlike) {
    TestEngine engine;
    const std::string pixel =
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGP4DwABAQEAsTj2FAAAAABJRU5ErkJggg==";
    const std::string text = R"({"asset": {"version": "2.0"},
        "images": [{"uri": "data:image/png;base64,)" +
                             pixel + R"("}],
        "samplers": [{}, {"magFilter": 9728}],
        "textures": [{"source": 0, "sampler": 0}, {"source": 0, "sampler": 0}, {"source": 0, "sampler": 1}],
        "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}},
                      {"pbrMetallicRoughness": {"baseColorTexture": {"index": 1}}},
                      {"pbrMetallicRoughness": {"baseColorTexture": {"index": 2}}}]})";
    DecodedAsset::Parts parts;
    Decode(FileOf(text)).make(parts);
    std::vector<Ref<Texture>> pictures;
    for (Living* part : parts)
        if (auto* material = dynamic_cast<Material*>(part)) pictures.emplace_back(material->MainTexture());
    ASSERT_EQ(pictures.size(), 3u);
    EXPECT_EQ(pictures[0].Get(), pictures[1].Get());
    EXPECT_EQ(pictures[0]->filter, FilterMode::Bilinear);
    EXPECT_EQ(pictures[2]->filter, FilterMode::Point);
}

TEST(GltfTest, SkinnedMeshesMayStandOutsideTheScene) {
    TestEngine engine;
    std::string ones;  // 48 bytes: three vertices, three times the bone 1, and weights
    for (int i = 0; i < 16; ++i) ones += "AQEB";
    const std::string text = R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}],
        "nodes": [{"name": "shown"}, {"mesh": 0, "skin": 0}], "skins": [{"joints": [0, 0]}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "JOINTS_0": 1, "WEIGHTS_0": 2}}]}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                      {"bufferView": 0, "componentType": 5121, "count": 3, "type": "VEC4"},
                      {"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC4"}],
        "bufferViews": [{"buffer": 0, "byteLength": 48}],
        "buffers": [{"byteLength": 48, "uri": "data:application/octet-stream;base64,)" +
                             ones + R"("}]})";
    DecodedAsset::Parts parts;
    auto& model = dynamic_cast<SceneObject&>(Decode(FileOf(text)).make(parts));
    EXPECT_TRUE(model.GetTransform().Find("shown"));
}

TEST(GltfTest, ClipsWithoutNamesOfTheirOwnAreNumbered) {
    TestEngine engine;
    DecodedAsset::Parts parts;
    auto& model = dynamic_cast<SceneObject&>(Decode(FileOf(R"({"asset": {"version": "2.0"},
        "animations": [{"name": "run"}, {}, {"name": "run"}, {}]})"))
                                                 .make(parts));
    EXPECT_EQ(model.Get<Animation>()->ClipNames(), (std::vector<std::string>{"run", "clip", "run 2", "clip 3"}));
}

TEST(GltfTest, NamesWhatItCantRead) {
    TestEngine engine;
    std::string bytes = Files::Read("tests/engine/animation/toys.glb");
    const std::string needed = "EXT_meshopt_compressi";
    bytes.replace(bytes.find("KHR_texture_transform", bytes.find("extensionsRequired")), needed.size(), needed);
    EXPECT_THAT([&] { Decode(bytes); }, testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(needed)));
}

class DamagedModelTest : public testing::TestWithParam<const char*> {};

TEST_P(DamagedModelTest, FailsOrLoadsButDoesNoHarm) {
    TestEngine engine;
    const std::string good = Files::Read(GetParam());
    const size_t text = good.find("BIN");
    Random random(5);
    int failed = 0;
    for (int i = 0; i < 2000; ++i) {
        std::string bytes = good;
        // Most changes are in the JSON document, which has the sizes and offsets.
        for (int change = random.Int(1, 4); change-- > 0;)
            bytes[size_t(random.Int(12, int(i % 4 ? text : good.size())))] = "0123456789-\"[],:\xFF"[random.Int(0, 17)];
        DecodedAsset::Parts parts;
        const size_t templates = World::Get().templates.size();
        try {
            Decode(bytes).make(parts);
        } catch (const std::exception&) {
            ++failed;
            EXPECT_EQ(World::Get().templates.size(), templates);
        }
        for (Living* part : parts) static_cast<Asset*>(part)->Destroy();
    }
    EXPECT_GT(failed, 200);
    EXPECT_LT(failed, 2000);
    for (size_t length : {0, 3, 20, 500, 5000}) EXPECT_THROW(Decode(good.substr(0, length)), std::runtime_error);
}

INSTANTIATE_TEST_SUITE_P(Gltf, DamagedModelTest,
                         testing::Values("sample/models/banner_red.glb", "tests/engine/animation/toys.glb"));

}  // namespace
}  // namespace engine
