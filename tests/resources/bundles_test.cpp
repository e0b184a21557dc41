/*
 * Runs the loading of asset bundles against a local HTTP server, from the list of bundles to the
 * assets in them. The list gives each bundle's size, checksum and hash, the assets inside and the
 * bundles it depends on; a request for an asset looks up its bundle there and brings the
 * dependencies along. Unloading is counted and takes effect in the manager's Update, so the tests
 * call that by hand. The later tests cover downloading missing bundles during play and reading the
 * list from its file.
 */
#include "base/format.h"
#include "engine/assets/archive.h"
#include "engine/graphics/material.h"
#include "resources/back_ends.h"
#include "resources/bundle_downloads.h"
#include "resources/resource_modules.h"
#include "sample/server/http_server.h"
#include "tests/engine/assets/asset_folder.h"

namespace Framework {
namespace {

using namespace base;
using engine::PackArchive;

class BundlesTest : public engine::AssetTest {
protected:
    // Sets up one good pair, where walls needs base, and one bundle for each way to fail: a
    // dependency that isn't listed, one whose page isn't an archive, an answer larger than
    // announced, and a file name that leads out of the folder.
    BundlesTest() {
        Add("base.bundle", {{"stone.png", Picture({9, 9, 9, 255})}}, {"stone"}, {});
        Add("walls.bundle",
            {{"Wall.material.json", R"({"shader": "Lit", "properties": {"_MainTex": {"$asset": "stone"}}})"},
             {"notes.txt", "walls"}},
            {"wall", "notes"}, {"base.bundle"});
        Add("lost.bundle", {{"lost.txt", ""}}, {"lost"}, {"base.bundle", "gone.bundle"});
        Add("broken.bundle", {{"broken.txt", ""}}, {"broken"}, {"absent.bundle"});
        Add("absent.bundle", {}, {}, {});
        // Replaces the page that Add has just served, so the list still describes the proper
        // archive.
        server.Serve("/absent.bundle", "no archive");
        Add("swollen.bundle", {{"swollen.txt", ""}}, {"swollen"}, {});
        server.Serve("/swollen.bundle", std::string(2 << 20, 'x'));
        Add("../evil.bundle", {}, {"evil"}, {});
        // Has to follow the last Add, since the manifest is then made from the finished list.
        list.Init();
        AssetBundleManager::Make(server.Url("/"));
        AssetBundleManifest::Make(list);
    }

    // Packs the content, lists it and serves it. Size, checksum and hashes come from the same
    // bytes that the server sends, so they agree until a test serves something else. The bytes are
    // also kept in files, so that a test can put the right page back.
    void Add(const std::string& file, const std::vector<engine::ArchiveFile>& content, std::vector<std::string> assets,
             std::vector<std::string> bundles) {
        auto data = std::make_shared<AssetData>();
        const std::string bytes = PackArchive(content);
        data->File = file;
        data->Size = int(bytes.size());
        data->Crc = engine::Crc32(bytes);
        data->HashString = ToText(engine::Hash128::Of(bytes));
        data->Aseets = std::move(assets);
        data->Bundles = std::move(bundles);
        list.Assets.push_back(data);
        server.Serve("/" + file, bytes);
        files[file] = bytes;
    }
    // Waits for the end of a request, whether it succeeded or not: IsValid means finished, and a
    // failure shows as a null asset.
    ResourceRef Load(const std::string& path) {
        auto resource = manager.LoadAsync(path);
        Await([&] {
            manager.Update();
            return resource->IsValid();
        });
        return resource;
    }

    sample::HttpServer server;
    std::map<std::string, std::string> files;
    AssetsData list;
    AssetBundleResourceManager& manager = ResourceManager::Make<AssetBundleResourceManager>();
};

TEST_F(BundlesTest, AssetsComeWithTheBundlesThatTheyNeed) {
    // The asset is listed as "wall", so the case of a path doesn't matter.
    auto wall = Load("WALL"), notes = Load("notes");
    auto* material = dynamic_cast<engine::Material*>(wall->Asset());
    ASSERT_TRUE(material);
    Ref<engine::Texture> stone = material->MainTexture();
    EXPECT_TRUE(stone);

    auto* bundles = AssetBundleManager::Find();
    EXPECT_EQ(bundles->BundleNames(), (std::vector<std::string>{"base.bundle", "walls.bundle"}));
    manager.Unload(wall);
    manager.Update();
    manager.Update();
    // The notes still hold walls.bundle, which in turn holds base.bundle and with it the texture.
    // Two updates are what the release below takes, so here they would have been enough.
    EXPECT_TRUE(stone);
    manager.Unload(notes);
    manager.Update();
    EXPECT_TRUE(stone);  // until the next Update, because it might be requested again at once
    manager.Update();
    EXPECT_FALSE(stone);
    EXPECT_EQ(bundles->BundleCount(), 0);
}

TEST_F(BundlesTest, WhatCantComeEndsWithoutAsset) {
    for (auto& [path, line] :
         std::map<std::string, std::string>{{"unknown", ""},
                                            {"lost", "lost can't be loaded without the bundle gone.bundle"},
                                            {"broken", "load assetbundle " + server.Url("/absent.bundle") + " failed"},
                                            {"swollen", "swollen.bundle: the answer is larger than"},
                                            {"evil", "../evil.bundle"}}) {
        auto resource = Load(path);
        EXPECT_FALSE(resource->Asset()) << path;
        EXPECT_TRUE(log.Has(LogLevel::Error, line)) << path;
        manager.Unload(resource);
        manager.Update();
        manager.Update();
        // A failed request must not leave a bundle behind, not even one that did load on its
        // behalf.
        EXPECT_EQ(AssetBundleManager::Find()->BundleCount(), 0) << path;
    }
    EXPECT_TRUE(log.Has(LogLevel::Error, "get bundle hash error:gone.bundle"));
}

// A bundle that failed to load or was deleted is fetched again for the next request.
TEST_F(BundlesTest, ALoadThatFailedStartsAnew) {
    const std::string page = "/walls.bundle";
    server.Serve(page, "not yet");
    auto failed = Load("notes"), alsoFailed = Load("wall");
    EXPECT_FALSE(failed->Asset() || alsoFailed->Asset());
    server.Serve(page, files["walls.bundle"]);
    // Both failed requests are still held here. The new one must not be given their failed bundle.
    auto notes = Load("notes");
    EXPECT_TRUE(notes->Asset());

    // The system may delete a cached bundle even while it is loaded: its file is only open during a read.
    std::filesystem::remove_all(engine.GetHost().WritableFolder() + "/Bundles");
    auto wall = Load("wall");
    EXPECT_TRUE(wall->Asset() && notes->Asset());
    for (auto& resource : {failed, alsoFailed, notes, wall}) manager.Unload(resource);
    for (int i = 0; i < 3; ++i) manager.Update();
    EXPECT_EQ(AssetBundleManager::Find()->BundleCount(), 0);
    EXPECT_TRUE(manager.AssetNames().empty());
}

TEST_F(BundlesTest, MissingBundlesComeOneByOneWhileTheGameRuns) {
    server.Serve("/walls.bundle", "not yet");
    // The first two in the list, base.bundle and walls.bundle, count as not yet downloaded.
    std::vector<std::shared_ptr<AssetData>> missing(list.Assets.begin(), list.Assets.begin() + 2);
    auto& optional =
        Client::OptionalResourceManager::Make<Client::AssetBundleOptionalResourceManager>(server.Url("/"), missing);
    auto& agent = Client::OptionalResourceAgent::Instance();
    agent.Init();
    auto* downloads = AssetBundleDownloadManager::Find();
    EXPECT_EQ(downloads->Progress(), 0);
    EXPECT_FALSE(optional.IsValid("Stone") || optional.IsValid("wall"));
    // An asset that isn't in a missing bundle counts as available, even if nobody knows it.
    EXPECT_TRUE(optional.IsValid("never heard of"));

    auto run = [&](const std::function<bool()>& until) {
        Await([&] {
            agent.Tick();
            return until();
        });
    };
    downloads->Start();
    run([&] { return log.Has(LogLevel::Error, "download asset bundle walls.bundle error"); });
    // One failed bundle doesn't undo the one that came before it.
    EXPECT_TRUE(optional.IsValid("stone"));
    EXPECT_FALSE(optional.IsValid("wall"));

    server.Serve("/walls.bundle", files["walls.bundle"]);
    downloads->Start();
    run([&] { return optional.IsValid("wall"); });
    EXPECT_EQ(downloads->Progress(), 1);
    // Starting again fetches just what failed. Loading the wall afterwards takes base.bundle from
    // the downloaded files, so the number of requests stays at 1.
    EXPECT_EQ(server.Requests("/base.bundle"), 1);
    EXPECT_TRUE(Load("wall")->Asset());
    EXPECT_EQ(server.Requests("/base.bundle"), 1);
    EXPECT_THROW(downloads->Download("../x", {}, 0, 1), std::invalid_argument);
    // The sum passes 2,147,483,647, so a 32-bit counter would overflow. It is more than three
    // times 10^9 because the bundles from before count too.
    for (int i = 0; i < 3; ++i) downloads->Download("large.bundle", {}, 0, 1'000'000'000);
    EXPECT_GT(downloads->Totalbyte, 3'000'000'000);
    agent.Fini();
}

TEST(AssetListTest, IsReadFromItsFile) {
    auto list = AssetsData::Read(R"({"Version": "1.2", "Assets": [
        {"File": "a", "Size": 5, "Crc": 4294967295, "HashString": "00112233445566778899aabbccddeeff", "Aseets": ["x"]},
        {"File": "b", "Bundles": ["a"], "Aseets": ["x"], "optional": true, "Hash": "ignored"},
        {"File": "a", "Size": 6}]})",
                                 "asset.json");
    EXPECT_EQ(list.Version, "1.2");
    // Both entries named "a" stay in the list, but the map holds one for each file name, and the
    // later one with size 6 replaces the first.
    EXPECT_EQ(list.Assets.size(), 3u);
    EXPECT_EQ(list.AssetMap.size(), 2u);
    EXPECT_EQ(list.AssetMap["a"]->Size, 6);
    EXPECT_EQ(ToText(list.Assets[0]->Hash), "00112233445566778899aabbccddeeff");
    // The largest unsigned 32-bit number, which a signed int couldn't take.
    EXPECT_EQ(list.Assets[0]->Crc, 0xFFFFFFFF);
    const AssetBundleManifest manifest(list);
    // Both the first "a" and "b" list the asset "x", and the later entry wins. Its own bundle
    // comes first and its dependency after it, looked up by name.
    const auto bundles = manifest.BundlesOf("x");
    ASSERT_EQ(bundles.size(), 2u);
    EXPECT_EQ(bundles[0]->File, "b");
    EXPECT_EQ(bundles[1]->Size, 6) << "the last \"a\"";
    EXPECT_TRUE(list.Assets[1]->optional);
}

}  // namespace
}  // namespace Framework
