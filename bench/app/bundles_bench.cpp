// Measures the first start of a client, which downloads all asset bundles.
#include <curl/curl.h>

#include <thread>

#include "app/startup/start_states.h"
#include "bench/ratio.h"
#include "core/net_data_manager.h"
#include "engine/assets/archive.h"
#include "engine/test_host.h"
#include "http_server.h"

namespace {

using Client::GameStateManager, Client::NetDataManager;
using Clock = std::chrono::steady_clock;

constexpr int BUNDLES = 3000, LINKS = 5;

// The server's paths, the files on disk and AssetData::File all take their names from here, which
// keeps the three in step.
std::string FileName(int i) {
    return std::to_string(i) + ".bundle";
}

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Returns how many seconds LINKS threads take to download all bundles into files, each thread one at a time.
double PlainLinks(const sample::HttpServer& server) {
    engine::TestHost device;
    const std::string folder = device.WritableFolder() + "/";
    // Each thread starts at its own number and steps by LINKS: thread 2 takes 2, 7, 12 and so on
    // up to 2997, which makes 600 bundles. No two threads write the same file, so they need no
    // lock.
    auto fetch = [&](int first) {
        for (int i = first; i < BUNDLES; i += LINKS) {
            CURL* link = curl_easy_init();
            FILE* file = std::fopen((folder + FileName(i)).c_str(), "wb");
            const std::string url = server.Url("/Linux/" + FileName(i));
            curl_easy_setopt(link, CURLOPT_URL, url.c_str());
            // With no write function set, libcurl calls fwrite on this pointer.
            curl_easy_setopt(link, CURLOPT_WRITEDATA, file);
            // fclose is part of the check because it writes out the last buffered bytes, and that
            // can fail too.
            if (curl_easy_perform(link) != CURLE_OK || std::fclose(file) != 0) std::abort();
            curl_easy_cleanup(link);
        }
    };
    const auto start = Clock::now();
    std::vector<std::thread> threads;
    for (int i = 0; i < LINKS; ++i) threads.emplace_back(fetch, i);
    for (auto& thread : threads) thread.join();
    return SecondsSince(start);
}

double FirstStart(const sample::HttpServer& server, const AssetsData& list) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = engine.GetHost().WritableFolder();
    NetDataManager& data = NetDataManager::Instance();
    data.RuntimeEnvironmentData.ResourceServerURL = server.Url("");
    data.InnerAssetsData = std::make_shared<InnerFilesData>();
    data.RemoteAssetData = std::make_shared<AssetsData>(list);
    engine::BundleCache::Get().compresses = false;
    const auto start = Clock::now();
    GameStateManager::Instance().Change(std::make_shared<Client::DecompressAssetsState>());
    while (GameStateManager::Instance().CurrentState()->Name() != "LoadGameState") {
        if (Client::UpdateScreen().IsMessageBoxOpen() || SecondsSince(start) > 100)
            throw std::runtime_error("The bundles don't come");
        // The deadline is set before the work, so the work counts as part of the frame: after 5 ms
        // of it, the thread sleeps for some 11.7 ms. A frame that takes longer than 16.667 ms
        // isn't followed by a sleep.
        const auto next = Clock::now() + std::chrono::microseconds(16'667);
        engine.Step(1.0 / 60);
        GameStateManager::Instance().Update();
        std::this_thread::sleep_until(next);
    }
    return SecondsSince(start);
}

bench::Figure start("the first start of 3,000 bundles at 60 Hz, to five plain links", 1.7, [] {
    sample::HttpServer server;
    AssetsData list;
    for (int i = 0; i < BUNDLES; ++i) {
        const std::string bytes = engine::PackArchive({{"text.txt", std::string(10'000, char('a' + i % 26))}});
        auto bundle = std::make_shared<AssetData>();
        bundle->File = FileName(i);
        // Size and hash describe the packed bytes, the same ones that the server sends, and not
        // the 10,000 letters.
        bundle->Size = int(bytes.size());
        bundle->HashString = ToText(engine::Hash128::Of(bytes));
        list.Assets.push_back(std::move(bundle));
        server.Serve("/Linux/" + FileName(i), bytes);
    }
    list.Init();
    const double plain = PlainLinks(server);
    // If the plain links take 2 s and the client 3 s, the figure is 1.5.
    return FirstStart(server, list) / plain;
});

}  // namespace
