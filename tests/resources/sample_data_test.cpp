// Tests all steps of the sample's art: it is packed by the tool, served, cached, loaded, animated and drawn.
#include <set>

#include "base/json.h"
#include "engine/animation/animation.h"
#include "engine/assets/archive.h"
#include "engine/assets/text_asset.h"
#include "engine/audio/audio_clip.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "resources/back_ends.h"
#include "resources/model.h"
#include "resources/resource_modules.h"
#include "sample/server/http_server.h"
#include "tests/engine/assets/asset_folder.h"

namespace Framework {
namespace {

using namespace base;
namespace fs = std::filesystem;
namespace Files = engine::Files;

// Runs the packing tool as a process of its own and returns 0 if it succeeds. Its error output
// goes to a log beside the output folder, where tests look for the reason of a failure. The shell
// splits the command at spaces, so options can hold several words, but the paths must not contain
// spaces.
int Pack(const std::string& folder, const std::string& output, const std::string& options = "") {
    // Finds the tool relative to the running test program, so the current folder doesn't matter
    // here.
    const fs::path tool = fs::read_symlink("/proc/self/exe").parent_path() / "tools/pack";
    return std::system((tool.string() + " " + folder + " " + output + " " + options + " 2>" + output + ".log").c_str());
}

class SampleDataTest : public testing::Test {
protected:
    // Links the folders into a temporary one, where tests can add files of their own beside them
    // without touching the sample. The link targets are made absolute because a relative one would
    // be resolved from the link's place.
    SampleDataTest() {
        // Only some folders with art. The sample's other files aren't bundled in this test.
        for (const char* folder : {"effects", "models", "shapes", "sounds", "textures", "materials"})
            fs::create_directory_symlink(fs::absolute("sample") / folder, art + "/" + folder);
    }

    // The order of these members matters: home is asked from device, and art is created inside
    // home before the constructor's body puts links into it.
    engine::TestHost device;
    const std::string home = device.WritableFolder();
    const std::string art = (fs::create_directory(home + "/art"), home + "/art");
};

// Runs a client that downloads the asset list and loads all assets. Returns its picture of a soldier in the middle of
// an attack.
engine::Image PictureOf(const std::string& home, sample::HttpServer& server) {
    // The engine is new in each call while home stays the same, so a second call starts with what
    // the first one has stored there.
    engine::Engine engine(engine::MakeSystemHost("", home));
    engine::Screen::Get().SetResolution(320, 240);
    engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    ResourceManager::Make<AssetBundleResourceManager>();
    // Gives up after 20000 polls of at least 1 ms each. Step(0) lets no game time pass, so the
    // number of polls can't influence the animation. The assertion sits in this lambda because it
    // needs a function returning void, and when it fails, it leaves only the lambda.
    auto await = [&](const std::function<bool()>& condition) {
        for (int i = 0; i < 20000 && !condition(); ++i) {
            engine.Step(0);
            Client::ResourceAgent::Instance().Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(condition());
    };

    // Names the bundle that holds the asset list, with the hash and checksum for its download.
    // This small file is read from disk, whereas the bundles come from the server.
    const auto checksum = AssetData::Read(Files::Read(home + "/bundles/checksum.txt"), "checksum.txt");
    auto request = engine::BundleRequest::Start(server.Url("/" + checksum.File), checksum.Hash, checksum.Crc);
    await([&] { return request->IsDone(); });
    engine::AssetBundle* bundle = request->Bundle();
    auto* text = dynamic_cast<engine::TextAsset*>(bundle->Load("asset.json"));
    // The list is parsed before the bundle is unloaded, as the text belongs to the bundle.
    const AssetsData list = AssetsData::Read(text->Text(), "asset.json");
    bundle->Unload(true);
    AssetBundleManager::Make(server.Url("/"));
    auto& manifest = AssetBundleManifest::Make(list);

    auto group = ResourceGroupManager::Instance().Create();
    for (const std::string& name : manifest.GetAllAssetNames()) group->LoadAsync(name);
    await([&] { return group->IsValid(); });
    // Only materials/runes may end without an asset.
    for (auto& resource : group->ResourceList())
        EXPECT_TRUE(resource->Asset() || resource->Path() == "materials/runes") << resource->Path();

    engine::SceneObject& eye = engine::SceneObject::Create("Eye");
    eye.Add<engine::Camera>().clearFlags = engine::ClearFlags::SolidColor;
    eye.GetTransform().SetPosition({-2.2f, 1.7f, 2.6f});
    // Comes after SetPosition, because the direction depends on where the camera stands.
    eye.GetTransform().LookAt({0, 1, 0.2f});
    engine::SceneObject& sun = engine::SceneObject::Create("Sun");
    sun.Add<engine::Light>();
    sun.GetTransform().SetEuler({50, 150, 0});
    auto soldier = ModelManager::Instance().CreateModel("models/soldier_red", group);
    await([&] { return soldier->IsLoaded; });
    auto* animation = soldier->ResourceObject()->Get<engine::Animation>();
    // Kept from before the attack. Half a second into it, the hand must be more than 0.3 further
    // along z, which shows that the animation really moves the bones.
    const Vector3 hand = soldier->GetBoneTransform("HandR")->Position();
    EXPECT_TRUE(animation->Play("attack"));
    // Fixed steps end at the same moment of the attack in every run, without which two pictures
    // couldn't be compared for equality.
    for (int i = 0; i < 5; ++i) engine.Step(0.1);
    EXPECT_GT(soldier->GetBoneTransform("HandR")->Position().z, hand.z + 0.3f);

    // The picture has to be read before the models are destroyed.
    engine::Image picture = engine::Graphics::ReadPixels();
    ModelManager::Instance().DestroyAllModel();
    return picture;
}

TEST_F(SampleDataTest, StandsAndMovesFromServedBundlesColdAndWarm) {
    ASSERT_EQ(Pack(art, home + "/bundles", "--inner-files " + home + "/inner.json"), 0);
    sample::HttpServer server;
    const auto files = Files::List(home + "/bundles", ".bundle");
    for (auto& file : files) server.Serve("/" + file, Files::Read(home + "/bundles/" + file));

    const auto readers = fs::status(home + "/bundles/checksum.txt").permissions();
    EXPECT_NE(readers & fs::perms::others_read, fs::perms::none) << "a web server may run as another user";

    const engine::Image cold = PictureOf(home, server);
    std::set<uint32_t> colors;
    // Two blank pictures would be equal as well, so the number of different colors first proves
    // that something was drawn. The cast gives the set a value it can order.
    for (Color32 pixel : cold.pixels) colors.insert(std::bit_cast<uint32_t>(pixel));
    EXPECT_GT(colors.size(), 500u);
    EXPECT_EQ(PictureOf(home, server), cold);
    // One request per bundle over both runs means that the second run took its bundles from the
    // cache.
    for (auto& file : files) EXPECT_EQ(server.Requests("/" + file), 1) << file;
    EXPECT_EQ(ParseJson(Files::Read(home + "/inner.json"), "inner.json")["Assets"].size(), files.size());
}

TEST_F(SampleDataTest, IsPackedToTheSameBytesAgain) {
    ASSERT_EQ(Pack(art, home + "/one"), 0);
    // Copies what the links point to, so the second input has another path and other file times.
    // Neither may have an influence on the packed bytes.
    fs::copy(art, home + "/copy", fs::copy_options::recursive);
    ASSERT_EQ(Pack(home + "/copy", home + "/two"), 0);
    for (auto& file : Files::List(home + "/one", ""))
        EXPECT_TRUE(Files::Read(home + "/one/" + file) == Files::Read(home + "/two/" + file)) << file;
}

TEST_F(SampleDataTest, AnOptionalFolderTakesThoseInItAlong) {
    // Each file stands for one case: directly in the optional folder, in a folder below it, needed
    // from outside, and in a folder whose name merely begins the same.
    for (const char* file : {"new/a.txt", "new/deep/b.txt", "new/needed/c.txt", "newer/d.txt"})
        Files::Write(art + "/" + file, file);
    // This file isn't optional and needs new/needed/c, so the bundle of that folder can't be
    // optional either.
    Files::Write(art + "/first/x.data.json", R"({"a": {"$asset": "new/needed/c"}})");
    // The option is written with a capital letter and still has to match the folder new.
    ASSERT_EQ(Pack(art, home + "/out", "--optional New/"), 0);
    const auto files = engine::Archive::Open(home + "/out/asset.bundle", "asset.bundle");
    std::set<std::string> optional;
    for (auto& bundle : AssetsData::Read(files->Read(0), "asset.json").Assets)
        if (bundle->optional) optional.insert(bundle->File);
    EXPECT_EQ(optional, (std::set<std::string>{"new.bundle", "new_deep.bundle"}));
}

TEST_F(SampleDataTest, WhatCantBeUsedIsReported) {
    // Adds one faulty file, expects packing to fail with the given reason, and removes the whole
    // folder so that the next case starts without it.
    auto failsWith = [&](const std::string& file, const std::string& content, const std::string& reason) {
        Files::Write(art + "/new/" + file, content);
        EXPECT_NE(Pack(art, home + "/out"), 0);
        const std::string log = Files::Read(home + "/out.log");
        EXPECT_NE(log.find(reason), log.npos) << log;
        fs::remove_all(art + "/new");
    };
    failsWith("broken.png", "no picture", "new/broken.png: ");
    failsWith("x.data.json", R"({"a": {"$asset": "nowhere"}})", "new/x.data.json needs nowhere");
    // Asset names have no extension, so this file and same.json both claim new/same. The helper's
    // cleanup removes this one too.
    Files::Write(art + "/new/same.txt", "");
    failsWith("same.json", "", "another file gives the asset new/same");

    // A folder of this name would be packed as asset.bundle, the file that holds the list itself.
    Files::Write(art + "/Asset/lost.txt", "");
    EXPECT_NE(Pack(art, home + "/out"), 0) << "the list of bundles would replace its bundle";
    fs::remove_all(art + "/Asset");

    // With --forgiving, such faults are only reported.
    Files::Write(art + "/new/broken.png", "no picture");
    Files::Write(art + "/new/x.data.json", R"({"a": {"$asset": "nowhere"}})");
    // Both faults are present at once, yet the tool succeeds and still writes them to its log.
    EXPECT_EQ(Pack(art, home + "/out", "--forgiving"), 0);
    EXPECT_NE(Files::Read(home + "/out.log").find("new/broken.png: "), std::string::npos);
}

TEST(SampleSoundTest, SoundsAreDecoded) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = engine.GetHost().WritableFolder();
    fs::create_directories(engine.GetHost().dataFolder + "/Resources");
    // The link makes the sample's sounds appear as built-in resources, which are loaded by a path
    // without extension.
    fs::create_directory_symlink(fs::absolute("sample/sounds"), engine.GetHost().dataFolder + "/Resources/sounds");
    // Casting to a reference throws if the asset is of another type, so the test can't go on with
    // a wrong one.
    auto& horn = dynamic_cast<engine::AudioClip&>(engine::Assets::Load("sounds/horn"));
    EXPECT_NEAR(horn.Length(), 1.7, 0.001);
    EXPECT_EQ(horn.Channels(), 1);
    // Length and channels would also be right for silence, so the loudest sample is checked too.
    EXPECT_GT(*std::max_element(horn.Samples().begin(), horn.Samples().end()), 5000);
}

}  // namespace
}  // namespace Framework
