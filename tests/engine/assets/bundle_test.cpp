/*
 * Downloads asset bundles from a local HTTP server and checks the cache that keeps them on disk.
 * Get runs a request to its end, whether it succeeds or fails, and TextOf reads one text from the
 * result and unloads the bundle again. The server counts requests, which tells a download from a
 * hit in the cache. Damage, a full disk, a changing clock and killed processes are then put in the
 * way, and the cache may hold whole bundles or nothing.
 */
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

#include "engine/assets/asset_bundle.h"
#include "engine/assets/text_asset.h"
#include "engine/graphics/material.h"
#include "sample/server/http_server.h"
#include "tests/engine/assets/asset_folder.h"

namespace engine {
namespace {

using namespace base;
using sample::HttpServer;
namespace fs = std::filesystem;

// Only 32 hexadecimal digits are a hash; other texts give an empty one instead of an exception.
// The samples have 0, 4 and 33 characters, and one has the right length of 32 but a dash among its
// digits.
TEST(Hash128Test, IsWrittenAsItIsRead) {
    EXPECT_EQ(ToText(Hash128::Of("")), "e3b0c44298fc1c149afbf4c8996fb924");
    EXPECT_EQ(Hash128::Parse("e3b0c44298fc1c149afbf4c8996fb924"), Hash128::Of(""));
    for (const char* text : {"", "0011", "0011223344556677-899aabbccddeeff", "00112233445566778899aabbccddeeff0"})
        EXPECT_TRUE(Hash128::Parse(text).IsEmpty()) << text;
}

class BundleTest : public AssetTest {
protected:
    // A crc of 0 leaves the checksum out, so that the hash alone decides. A failed request is done
    // too, so callers have to look at Bundle or Error.
    std::shared_ptr<BundleRequest> Get(const std::string& path, const Hash128& hash, uint32_t crc = 0) {
        auto request = BundleRequest::Start(server.Url(path), hash, crc);
        Await([&] { return request->IsDone(); });
        return request;
    }
    // Looks into subfolders as well, so partial files left anywhere below the cache's folder would
    // show up. The names listed are relative to that folder, which is why it is put in front
    // again.
    std::vector<fs::path> CachedFiles() {
        std::vector<fs::path> files;
        const std::string folder = engine.GetHost().WritableFolder() + "/Bundles";
        for (auto& file : Files::List(folder, "", true)) files.push_back(folder + "/" + file);
        return files;
    }
    // Gives the error in place of the text if there is no bundle, so that a failed comparison
    // prints the reason. The text is copied first, since unloading with true destroys the asset
    // that owns it.
    static std::string TextOf(BundleRequest& request, const std::string& name) {
        AssetBundle* bundle = request.Bundle();
        if (!bundle) return request.Error();
        auto* text = dynamic_cast<TextAsset*>(bundle->Load(name));
        std::string content = text ? std::string(text->Text()) : "";
        bundle->Unload(true);
        return content;
    }

    HttpServer server;
    const std::string texts = PackArchive({{"notes/hello.txt", "hello"}, {"long.txt", std::string(200'000, 'a')}});
    // Has to stay below texts, because members are initialized in the order of their declaration.
    const Hash128 hash = Hash128::Of(texts);
};

TEST_F(BundleTest, IsFetchedOnceForEachVersion) {
    for (bool compresses : {true, false}) {
        BundleCache::Get().compresses = compresses;
        // The second version lacks the long text, so it has another hash under the same file name.
        const std::string version = compresses ? texts : PackArchive({{"notes/hello.txt", "hello"}});
        server.Serve("/android/texts.bundle", version);
        EXPECT_FALSE(BundleCache::Get().Has("texts.bundle", Hash128::Of(version)));
        for (int i = 0; i < 3; ++i) {
            auto request = Get("/android/texts.bundle", Hash128::Of(version), Crc32(version));
            EXPECT_EQ(TextOf(*request, "notes/hello"), "hello");
        }
        EXPECT_TRUE(BundleCache::Get().Has("texts.bundle", Hash128::Of(version)));
    }
    // Six requests were made, but only the first for each version reached the server.
    EXPECT_EQ(server.Requests("/android/texts.bundle"), 2);
    EXPECT_TRUE(BundleCache::Get().HasAnyVersion("texts.bundle"));
    EXPECT_FALSE(BundleCache::Get().HasAnyVersion("others.bundle"));
    // The URL may change: only the file name and the hash identify a version.
    EXPECT_EQ(TextOf(*Get("/elsewhere/texts.bundle", hash), "notes/hello"), "hello");
}

// A hidden client has no frames, and the system may end it at any moment.
TEST_F(BundleTest, WhatComesWhileTheClientIsHiddenIsKept) {
    server.Serve("/texts", texts, HttpServer::Slowly);
    // Get isn't used here, as it would step frames until the end. Frames run only until the server
    // has seen the request; the loop after that merely sleeps, so the bundle has to reach the
    // cache without their help.
    auto request = BundleRequest::Start(server.Url("/texts"), hash);
    Await([&] { return server.Requests("/texts") == 1; });
    for (int i = 0; i < 5000 && !BundleCache::Get().Has("texts", hash); ++i) usleep(1000);
    EXPECT_TRUE(BundleCache::Get().Has("texts", hash));
    Await([&] { return request->IsDone(); });
    EXPECT_EQ(TextOf(*request, "notes/hello"), "hello");
}

TEST_F(BundleTest, WhatComesDamagedIsRefusedAndNotKept) {
    std::string flipped = texts;
    // Changes one bit shortly after the entry's name and leaves the length as it was.
    flipped[texts.find("notes/hello.txt") + 16] ^= 1;
    server.Serve("/flipped", flipped);
    server.Serve("/short", texts.substr(0, texts.size() / 2));
    server.Serve("/nozip", "<html>Please log in</html>");
    server.Serve("/cut", texts, HttpServer::ClosesHalfWay);
    // An intact archive with the wrong content: nothing but the hash or the checksum can tell.
    server.Serve("/other", PackArchive({{"notes/hello.txt", "something else"}}));
    for (const char* path : {"/other", "/flipped", "/short", "/nozip", "/cut", "/none"})
        for (uint32_t crc : {0u, Crc32(texts)}) {
            auto request = Get(path, hash, crc);
            EXPECT_FALSE(request->Bundle()) << path;
            // Skips the slash, as the error is expected to name the file.
            EXPECT_NE(request->Error().find(path + 1), std::string::npos) << path << ": " << request->Error();
        }
    EXPECT_TRUE(CachedFiles().empty());
    // The last part of the URL names the file in the cache, and ".." would lead out of its folder.
    // This is refused at once by an exception, not later through Error.
    EXPECT_THROW(BundleRequest::Start(server.Url("/.."), hash), std::invalid_argument);
}

TEST_F(BundleTest, ADamagedCacheHealsItself) {
    server.Serve("/texts", texts);
    Get("/texts", hash);
    // Renaming comes last because it leaves a file with another name behind, which at(0) could
    // pick in a following round.
    auto damage = std::vector<std::function<void(const fs::path&)>>{
        [](auto& file) { fs::resize_file(file, fs::file_size(file) / 2); },
        [](auto& file) { fs::resize_file(file, 0); },
        [](auto& file) {
            std::string bytes = Files::Read(file);
            bytes[60] ^= 1;
            Files::Write(file, bytes);
        },
        [](auto& file) { fs::remove(file); },
        [](auto& file) { fs::rename(file, file.string() + ".old"); },
    };
    for (size_t i = 0; i < damage.size(); ++i) {
        damage[i](CachedFiles().at(0));
        EXPECT_EQ(TextOf(*Get("/texts", hash), "notes/hello"), "hello") << i;
        // One request filled the cache and each damage costs one more: 2 after the first, 6 after
        // the fifth.
        EXPECT_EQ(server.Requests("/texts"), int(i) + 2);
    }
}

TEST_F(BundleTest, WhatCantBeWrittenIsAnError) {
    server.Serve("/texts", texts);
    // Uncompressed, the 200,000 letters are sure to go over the limit of 100,000 bytes set below.
    BundleCache::Get().compresses = false;
    // The limit for the size of files makes a write end half way, as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers only the soft limit. The hard one stays, since without it an ordinary process
    // couldn't raise the soft limit again. With the signal ignored, a write past the limit fails
    // with an error instead of ending the process.
    const rlimit small{100'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_NE(Get("/texts", hash)->Error().find("File too large"), std::string::npos);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(CachedFiles().empty());
    // The same request works once there is room, so the failure has left nothing behind that
    // blocks it.
    EXPECT_EQ(TextOf(*Get("/texts", hash), "notes/hello"), "hello");

    // What can't fit isn't even downloaded.
    auto huge = BundleRequest::Start(server.Url("/huge"), hash, 0, 0, int64_t(1) << 60);
    Await([&] { return huge->IsDone(); });
    EXPECT_NE(huge->Error().find("huge needs more storage"), std::string::npos) << huge->Error();
    EXPECT_EQ(server.Requests("/huge"), 0);

    fs::remove_all(engine.GetHost().WritableFolder() + "/Bundles");
    // A plain file now stands where the cache needs its folder, so nothing can be created below
    // it.
    Files::Write(engine.GetHost().WritableFolder() + "/Bundles", "no folder");
    auto request = Get("/texts", hash);
    EXPECT_FALSE(request->Bundle());
    EXPECT_NE(request->Error(), "");
}

TEST_F(BundleTest, UnusedVersionsExpireWhateverTheClockSays) {
    // In ticks of 100 nanoseconds. The cast comes first because the product is far too large for
    // an int.
    constexpr int64_t YEAR = int64_t(365) * 24 * 3600 * 10'000'000;
    server.Serve("/texts", texts);
    server.Serve("/others", texts);
    Get("/texts", hash);
    Get("/others", hash);
    BundleCache& cache = BundleCache::Get();
    // Acts like a new start of the client after the clock has moved by some years: sets the delay,
    // waits for the cache and then uses only "texts". Nothing uses "others" after its first
    // download.
    auto start = [&](int64_t years) {
        engine.GetHost().utcTicks += years * YEAR;
        cache.SetExpirationDelay(3600);
        Await([&] { return cache.IsReady(); });
        Get("/texts", hash);
    };
    start(0);
    start(-40);
    start(40);
    // The clock now jumps 200 years ahead, but "others" was last used at about the same time as
    // the latest use of any bundle, so it isn't old yet. Only then is "texts" used at the new
    // time, which leaves "others" 200 years behind at the next start.
    start(200);
    EXPECT_TRUE(cache.Has("others", hash)) << "since the last time that any was used";
    start(0);
    EXPECT_FALSE(cache.HasAnyVersion("others"));
    EXPECT_EQ(server.Requests("/texts"), 1);
}

TEST_F(BundleTest, AssetsFindWhatTheyNeedInOtherBundlesAndGoWithTheirOwn) {
    server.Serve("/pictures", PackArchive({{"stone.png", Picture({9, 9, 9, 255})}}));
    server.Serve(
        "/materials",
        PackArchive({{"wall.material.json", R"({"shader": "Lit", "properties": {"_MainTex": {"$asset": "stone"}}})"}}));
    Ref<AssetBundle> pictures = Get("/pictures", {})->Bundle(), materials = Get("/materials", {})->Bundle();
    Ref<Material> wall = dynamic_cast<Material*>(materials->Load("Wall"));
    Ref<Texture> stone = wall->MainTexture();
    ASSERT_TRUE(stone);
    // Still under way when both bundles are unloaded, which must not upset the load or the
    // unloading.
    auto inFlight = materials->LoadAsync("wall");

    // With true, the assets go with their bundle, even those that a material from another bundle
    // still uses; with false, as below, they stay.
    pictures->Unload(true);
    EXPECT_FALSE(pictures || stone || wall->MainTexture());
    materials->Unload(false);
    EXPECT_TRUE(wall);
}

// Whenever the client is killed, the next start finds complete bundles or none. Suites whose names end in DeathTest run
// first, before others leave threads behind, which a fork wouldn't copy.
TEST(BundleCacheDeathTest, IsSoundAfterEveryKillDuringADownload) {
    constexpr int BUNDLES = 4;
    const std::string bundle = PackArchive({{"notes.txt", std::string(200'000, 'a')}}, false);
    const Hash128 hash = Hash128::Of(bundle);
    TestHost device;
    const std::string folder = device.WritableFolder();

    // The server runs in its own process, so that this one has no threads when it forks the clients.
    int pipes[2];
    // Only the server's own process knows its URL, so it is sent through this pipe. The read below
    // waits until it has come.
    ASSERT_EQ(pipe(pipes), 0);
    const pid_t serverProcess = fork();
    if (serverProcess == 0) {
        HttpServer server;
        for (int i = 0; i < BUNDLES; ++i) server.Serve("/" + std::to_string(i), bundle);
        const std::string url = server.Url("/");
        (void)!write(pipes[1], url.data(), url.size());
        // Keeps the server alive until the test kills its process.
        for (;;) pause();
    }
    char buffer[100];
    const std::string url(buffer, size_t(read(pipes[0], buffer, sizeof buffer)));

    int whole = 0, missing = 0;
    for (int run = 0; run < 100; ++run) {
        const pid_t client = fork();
        if (client == 0) {
            Engine engine(MakeSystemHost("", folder));
            std::vector<std::shared_ptr<BundleRequest>> requests;
            for (int i = 0; i < BUNDLES; ++i) requests.push_back(BundleRequest::Start(url + std::to_string(i), hash));
            // Never leaves the loop, so the client can't run on into the rest of the test; the
            // kill is its only end.
            for (;; usleep(1000)) engine.Step(0.01);
        }
        // Kills the client at some moment after this many bundles have come.
        while (int(Files::List(folder + "/Bundles", "", true).size()) < run % BUNDLES) usleep(1000);
        // Moves the kill by up to 5 milliseconds from run to run: run 51 waits 4947 microseconds,
        // and run 52 starts over at 44.
        usleep(useconds_t(run * 97 % 5000));
        kill(client, SIGKILL);
        // The client has to be gone before another engine opens the same folder.
        waitpid(client, nullptr, 0);

        auto next = std::make_unique<Engine>(MakeSystemHost("", folder));
        for (int i = 0; i < BUNDLES; ++i) {
            const std::string name = std::to_string(i);
            // A bundle may be missing, but one that the cache claims to have must open and give
            // all its bytes.
            if (!BundleCache::Get().Has(name, hash)) {
                ++missing;
                continue;
            }
            auto archive = BundleCache::Open(BundleCache::Get().KeyOf(name, hash, Crc32(bundle)));
            ASSERT_TRUE(archive) << name << " after kill " << run;
            EXPECT_EQ(archive->Read(0).size(), 200'000u);
            ++whole;
        }
        // Ends this engine before its folder is removed and the next client is forked.
        next = nullptr;
        fs::remove_all(folder + "/Bundles");
    }
    kill(serverProcess, SIGKILL);
    waitpid(serverProcess, nullptr, 0);
    // Both have to occur, or the kills all fell on the same side of the downloads and prove
    // little.
    EXPECT_GT(whole, 0);
    EXPECT_GT(missing, 0);
}

}  // namespace
}  // namespace engine
