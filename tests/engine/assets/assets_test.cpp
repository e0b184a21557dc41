/*
 * Loads assets by name from a folder of small files and checks what arrives, how assets refer to
 * each other and when they go. The fixture writes the files before each test. Load then steps
 * frames until the request is done, and gives null if the asset failed or has another type. Since
 * loaded assets are shared, several checks compare pointers: two ways to the same file have to end
 * at one object. Reasons for failures are looked up in the captured log.
 */
#include "base/describe.h"
#include "engine/assets/text_asset.h"
#include "engine/canvas/font.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "engine/scene_object.h"
#include "tests/engine/assets/asset_folder.h"

namespace engine {

struct Weather : Asset {
    float rain = 0;
    base::Ref<Texture> sky;
};
// Refers twice to its own kind, so that files of this type can form a graph in which the number of
// paths doubles with each level.
struct Chain : Asset {
    base::Ref<Chain> left, right;
};
DESCRIBE(Chain, "Test.Chain") {
    type.base<Asset>();
    type.field("left", &Chain::left).field("right", &Chain::right);
}
// The name given here is what "type" says in storm.data.json, and the field names are the keys
// there, so both sides have to change together.
DESCRIBE(Weather, "Test.Weather") {
    type.base<Asset>();
    type.field("rain", &Weather::rain).field("sky", &Weather::sky);
}

namespace {

using namespace base;

class AssetsTest : public AssetTest {
protected:
    // Runs after the constructor of AssetTest has set the data folder, which Write needs. The
    // picture is stored as Textures/Stone.png but referred to as textures/stone.png and
    // textures/stone, so case and ending both vary.
    AssetsTest() {
        Write("Textures/Stone.png", Picture({200, 100, 50, 255}));
        Write("wall.material.json",
              R"({"shader": "Lit", "properties": {"_MainTex": {"$asset": "textures/stone.png"}}})");
        Write("house.template.json",
              R"({"components": [{"type": "MeshRenderer", "sharedMaterials": [{"$asset": "wall"}]}]})");
        Write("storm.data.json", R"({"type": "Test.Weather", "rain": 0.5, "sky": {"$asset": "textures/stone"}})");
        // Ten bytes: a byte order mark of three, then seven of text.
        Write("config/list.txt", "\xEF\xBB\xBFone\ntwo");
        // b is written before a, so the order that a test finds later isn't simply the order of
        // writing.
        Write("config/tables.container/b.bytes", "B");
        // The length of 2 keeps the zero byte, at which a plain literal would end.
        Write("config/tables.container/a.bytes", std::string("A\0", 2));
    }
};

TEST_F(AssetsTest, ComeWithAllThatTheyNeed) {
    auto* house = Load<SceneObject>("house");
    ASSERT_TRUE(house);
    EXPECT_EQ(house->Name(), "house");
    EXPECT_TRUE(house->IsTemplate());
    auto wall = house->Get<Renderer>()->SharedMaterial();
    EXPECT_EQ(wall, Load<Material>("wall"));
    EXPECT_EQ(wall->MainTexture(), Load<Texture>("textures/stone"));
    EXPECT_EQ(wall->MainTexture()->Width(), 2);

    auto* storm = Load<Weather>("storm");
    EXPECT_EQ(storm->rain, 0.5f);
    EXPECT_EQ(storm->sky, wall->MainTexture());
}

TEST_F(AssetsTest, AreFoundWhateverTheWritingOfTheirNames) {
    auto* stone = Load<Texture>("textures/stone");
    for (const char* name : {"Textures\\STONE", "textures/stone.png"}) EXPECT_EQ(Load<Texture>(name), stone) << name;
    EXPECT_EQ(&Assets::Load("textures/Stone"), stone);
}

TEST_F(AssetsTest, AreWhatTheirEndingSays) {
    // Differs from the picture's file only in its ending, and must not be taken for it.
    Write("Textures/Stone.blend", "what the picture was made from");
    const auto photo = EncodeJpeg(Image(2, 2, {9, 9, 9, 255}));
    Write("photo.jpeg", {reinterpret_cast<const char*>(photo.data()), photo.size()});
    Write("letters.otf", Files::Read("sample/fonts/sans.ttf"));
    EXPECT_TRUE(Load<Texture>("textures/stone"));
    EXPECT_TRUE(Load<Texture>("photo"));
    EXPECT_TRUE(Load<Font>("letters"));
}

TEST_F(AssetsTest, TextsAndFilesKeepTheirBytes) {
    auto* list = Load<TextAsset>("config/list");
    EXPECT_EQ(list->Text(), "one\ntwo");
    EXPECT_EQ(list->Bytes().size(), 10u);
    auto& files = Load<FileContainer>("config/tables")->files;
    ASSERT_EQ(files.size(), 2u);
    EXPECT_EQ(files[0].path, "a.bytes");
    EXPECT_EQ(*files[0].bytes, std::string("A\0", 2));
}

TEST_F(AssetsTest, FailWithTheirNameAndTheReason) {
    // The signature and header of a PNG take 33 bytes, so with 80 the picture begins well and then
    // breaks off.
    Write("broken.png", Picture({1, 2, 3, 4}, 64).substr(0, 80));
    Write("dull.material.json", R"({"shader": "Lit", "properties": {"_MainTex": {"$asset": "broken"}}})");
    Write("lost.material.json", R"({"shader": "Lit", "properties": {"_MainTex": {"$asset": "gone"}}})");
    // a and b need each other, so neither could ever be complete. The load has to notice the
    // circle and end with an error instead of waiting.
    Write("a.template.json", R"({"components": [{"type": "MeshFilter", "sharedMesh": {"$asset": "b"}}]})");
    Write("b.template.json", R"({"components": [{"type": "MeshFilter", "sharedMesh": {"$asset": "a"}}]})");
    Write("odd.data.json", R"({"type": "Test.Nothing"})");
    for (auto& [name, reason] : std::map<std::string, std::string>{{"broken", "Picture broken"},
                                                                   {"dull", "it needs broken, which failed to load"},
                                                                   {"lost", "it needs gone, which isn't there"},
                                                                   {"a", "it needs itself by way of"},
                                                                   {"odd", "Test.Nothing"}}) {
        EXPECT_FALSE(Load<Living>(name));
        EXPECT_TRUE(log.Has(LogLevel::Error, "Asset " + name + " failed to load: ")) << name;
        EXPECT_TRUE(log.Has(LogLevel::Error, reason)) << reason;
    }
    // A name without a file also gives null, but unlike the failures above it adds no line to the
    // log.
    const size_t lines = log.Lines().size();
    EXPECT_FALSE(Load<Living>("missing"));
    EXPECT_EQ(log.Lines().size(), lines);
}

TEST_F(AssetsTest, UnusedOnesGoWithAllThatOnlyTheyUsed) {
    // The clone uses the material but not the template it was made from, so nothing holds the
    // template once Load has returned.
    Ref<SceneObject> house = &Load<SceneObject>("house")->Clone();
    Ref<Material> wall = house->Get<Renderer>()->SharedMaterial();
    // An Onlooker turns false when its object goes and doesn't keep it alive, as a Ref would.
    Onlooker<Texture> stone(wall->MainTexture().Get());
    Onlooker<SceneObject> original(Load<SceneObject>("house"));

    Assets::UnloadUnused();
    engine.StepFrames(5);
    EXPECT_FALSE(original);
    EXPECT_TRUE(wall && stone);

    house->Destroy();
    // The material has to be let go as well as the house, because the picture is still in use
    // through it.
    wall = nullptr;
    Assets::UnloadUnused();
    engine.StepFrames(5);
    EXPECT_FALSE(stone);
    EXPECT_TRUE(Load<SceneObject>("house"));
}

// From a0, level 1 is reached by 2 paths, level 2 by 4 and level 39 by 2 to the 39th, about 550
// billion. Loading can only end in time if it handles each of the 80 files once rather than once
// for each path.
TEST_F(AssetsTest, MayNeedEachOtherInManyWays) {
    constexpr int LEVELS = 40;
    for (int level = 0; level < LEVELS; ++level)
        for (const char* side : {"a", "b"}) {
            const std::string next = std::to_string(level + 1);
            Write(side + std::to_string(level) + ".data.json",
                  level + 1 == LEVELS ? R"({"type": "Test.Chain"})"
                                      : R"({"type": "Test.Chain", "left": {"$asset": "a)" + next +
                                            R"("}, "right": {"$asset": "b)" + next + R"("}})");
        }
    ASSERT_TRUE(Load<Chain>("a0"));
    EXPECT_EQ(Load<Chain>("a0")->left, Load<Chain>("a1"));
}

}  // namespace
}  // namespace engine
