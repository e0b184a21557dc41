/*
 * Measures what the asset system costs: time to load from warm bundles, time to complete an asset,
 * open files, frame time during a release, and allocations of repeated loads. WarmBundles and
 * ManyBundles write archives to the writable folder of a test engine, describe them in a manifest,
 * and load them through a real resource manager. Loading only proceeds while the measuring thread
 * keeps calling the update methods, so each wait is a loop of updates.
 */
#include <zip.h>

#include <filesystem>
#include <thread>

#include "base/format.h"
#include "base/random.h"
#include "bench/ratio.h"
#include "engine/assets/archive.h"
#include "engine/assets/background.h"
#include "engine/assets/text_asset.h"
#include "engine/files.h"
#include "engine/graphics/image.h"
#include "engine/test_host.h"
#include "resources/back_ends.h"

// Counts the calls of operator new from all threads of the program. Just the difference between
// two readings means something.
static std::atomic<size_t> allocations = 0;

// This replaces the global operator for the whole program, and the default array form calls it
// too. The memory comes from malloc, so both forms of delete below must use free.
void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
// The compiler may call this form when it knows the size, so it has to match the one above.
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

namespace Framework {
namespace {

constexpr int BUNDLES = 50, ASSETS = 10;

// 500 pictures in 50 bundles, which are already in the cache.
struct WarmBundles {
    // The manifest is complete before the managers get it, and the load at the end fills the
    // cache, so that later calls of LoadAll find warm bundles.
    WarmBundles() {
        const std::string folder = engine.GetHost().WritableFolder() + "/server";
        base::Random random(1);
        AssetsData list;
        for (int i = 0; i < BUNDLES; ++i) {
            std::vector<engine::ArchiveFile> files;
            auto data = std::make_shared<AssetData>();
            for (int j = 0; j < ASSETS; ++j) {
                engine::Image image(96, 96);
                // Braces are evaluated from left to right, so green sees the `at` that red has
                // just raised: the 300th pixel gets red 300 / 37 = 8 and green 300 - 256 = 44. The
                // random low bits of blue keep the PNG from shrinking to almost nothing.
                for (int at = 0; auto& pixel : image.pixels)
                    pixel = {uint8_t(++at / 37), uint8_t(at), uint8_t(random.Next() & 15), 255};
                auto png = engine::EncodePng(image);
                const std::string name = std::to_string(i) + "_" + std::to_string(j);
                files.push_back({name + ".png", {png.begin(), png.end()}});
                data->Aseets.push_back(name);
                names.push_back(name);
            }
            const std::string bytes = engine::PackArchive(files);
            data->File = std::to_string(i) + ".bundle";
            data->HashString = ToText(engine::Hash128::Of(bytes));
            paths.push_back(folder + "/" + data->File);
            engine::Files::Write(paths.back(), bytes);
            list.Assets.push_back(std::move(data));
        }
        list.Init();
        engine::BundleCache::Get().compresses = false;
        AssetBundleManager::Make(folder + "/");
        AssetBundleManifest::Make(list);
        LoadAll();
    }

    // Requests every picture at once, waits for all, then gives them back, so that the next run
    // starts from the same state.
    void LoadAll() {
        std::vector<ResourceRef> resources;
        for (const std::string& name : names) resources.push_back(manager.LoadAsync(name));
        while (!std::all_of(resources.begin(), resources.end(), [](auto& each) { return each->IsValid(); })) {
            engine::Assets::Update();
            manager.Update();
            // Lets other threads run, as this loop would otherwise just spin.
            std::this_thread::yield();
        }
        for (auto& resource : resources) {
            // A resource can become valid without an asset, so success is checked apart from
            // completion.
            if (!resource->Asset()) throw std::runtime_error(resource->Path() + " didn't come");
            manager.Unload(resource);
        }
        // Gives the manager a few updates to let go of the unloaded resources before they are
        // requested again.
        for (int i = 0; i < 3; ++i) manager.Update();
    }

    // The reference for LoadAll: the same archives, read and decoded one after another on this
    // thread. Entries are addressed by index, so each archive must hold ASSETS files.
    void DecodeAll() const {
        for (const std::string& path : paths) {
            zip_t* zip = zip_open(path.c_str(), ZIP_RDONLY, nullptr);
            for (int i = 0; i < ASSETS; ++i) {
                zip_stat_t facts;
                zip_stat_index(zip, uint64_t(i), 0, &facts);
                std::vector<uint8_t> bytes(facts.size);
                zip_file_t* file = zip_fopen_index(zip, uint64_t(i), 0);
                zip_fread(file, bytes.data(), bytes.size());
                zip_fclose(file);
                bench::Keep(engine::DecodeImage(bytes, "picture"));
            }
            // Closes the archive without writing anything back.
            zip_discard(zip);
        }
    }

    // Declared first, because the manager below is made while the members are initialized and
    // needs a running engine.
    engine::TestEngine engine;
    std::vector<std::string> names, paths;
    AssetBundleResourceManager& manager = ResourceManager::Make<AssetBundleResourceManager>();
};

bench::Ratio loading("assets, 500 from 50 warm bundles against libzip and the decoder alone", 1.1, [] {
    // Both closures share the bundles, which live as long as the measurement; building them isn't
    // timed.
    auto bundles = std::make_shared<WarmBundles>();
    return bench::Measurement{[=] { bundles->LoadAll(); }, [=] { bundles->DecodeAll(); }};
});

// How long the main thread takes to complete a loaded asset (99th percentile), as a share of 1/8 of a 60 Hz frame.
bench::Figure completion("assets, the dearest completion as a part of an eighth of a frame", 0.1, [] {
    WarmBundles bundles;
    std::vector<ResourceRef> resources;
    for (const std::string& name : bundles.names) resources.push_back(bundles.manager.LoadAsync(name));
    std::vector<double> seconds;
    while (!std::all_of(resources.begin(), resources.end(), [](auto& each) { return each->IsValid(); })) {
        bundles.manager.Update();
        if (resources.back()->IsValid()) break;
        const auto start = std::chrono::steady_clock::now();
        // Runs the finished background work one call at a time, so that each can be timed alone.
        // Calls that found nothing to do aren't counted.
        if (engine::Background::Get().CallOne())
            seconds.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    // Not the maximum, because the system interrupts the thread now and then.
    std::sort(seconds.begin(), seconds.end());
    // Of 500 sorted times this takes index 495, which leaves the four longest out. The divisor is
    // 1/480 s, about 2.08 ms, so the allowed 0.1 is about 0.2 ms.
    return seconds[seconds.size() * 99 / 100] / (1.0 / 60 / 8);
});

// Many small bundles, all of them in use.
struct ManyBundles {
    static constexpr int COUNT = 1500;

    ManyBundles() {
        const std::string folder = engine.GetHost().WritableFolder() + "/server/";
        AssetsData list;
        for (int i = 0; i < COUNT; ++i) {
            auto data = std::make_shared<AssetData>();
            const std::string name = std::to_string(i), bytes = engine::PackArchive({{name + ".txt", name}});
            data->File = name + ".bundle";
            data->HashString = ToText(engine::Hash128::Of(bytes));
            data->Aseets = {name};
            engine::Files::Write(folder + data->File, bytes);
            list.Assets.push_back(std::move(data));
        }
        list.Init();
        engine::BundleCache::Get().compresses = false;
        AssetBundleManager::Make(folder);
        AssetBundleManifest::Make(list);
        // One bundle is loaded before the first count, so files that are opened once for all
        // bundles don't count against them.
        Load(1);
        before = OpenFiles();
        Load(COUNT);
        for (auto& resource : resources)
            if (!resource->Asset()) throw std::runtime_error(resource->Path() + " didn't come");
    }
    // `count` is a total: Load(1) and then Load(1500) requests 1,499 more. The index of a resource
    // is also its name.
    void Load(int count) {
        while (int(resources.size()) < count) resources.push_back(manager.LoadAsync(std::to_string(resources.size())));
        while (!std::all_of(resources.begin(), resources.end(), [](auto& each) { return each->IsValid(); })) {
            engine.Step(1.0 / 60);
            manager.Update();
            std::this_thread::yield();
        }
    }
    static double OpenFiles() {
        // Linux lists one entry per open descriptor. The one that reads this folder is in both
        // counts, so it cancels out.
        std::filesystem::directory_iterator files("/proc/self/fd");
        return double(std::distance(begin(files), end(files)));
    }

    engine::TestEngine engine;
    AssetBundleResourceManager& manager = ResourceManager::Make<AssetBundleResourceManager>();
    std::vector<ResourceRef> resources;
    double before = 0;
};

bench::Figure openFiles("assets, files that 1,500 bundles in use keep open", 0, [] {
    ManyBundles bundles;
    return ManyBundles::OpenFiles() - bundles.before;
});

// The processor time of this thread, which doesn't depend on what else the machine does.
double OwnSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

bench::Figure release("assets, the longest frame while 1,500 bundles are released, in 5 ms", 0.8, [] {
    ManyBundles bundles;
    for (auto& resource : bundles.resources) bundles.manager.Unload(resource);
    double longest = 0;
    // Times at least three frames, then goes on until no bundle is left.
    for (int frame = 0; frame < 3 || AssetBundleManager::Find()->BundleCount() > 0; ++frame) {
        const double start = OwnSeconds();
        bundles.engine.Step(1.0 / 60);
        bundles.manager.Update();
        longest = std::max(longest, OwnSeconds() - start);
    }
    // In units of 5 ms, so the allowed 0.8 means 4 ms of processor time.
    return longest / 0.005;
});

bench::Figure held("assets, allocations of 10,000 loads of one that is held", 0, [] {
    engine::TestEngine engine;
    struct Entry final : ResourceInternal {
        using ResourceInternal::ResourceInternal;
        float OnUpdate() override { return 1; }
        void OnClear() override {}
        base::Living* GetAsset() override { return &asset; }
        base::Living& asset = engine::Asset::Make<engine::TextAsset>("");
    };
    struct Manager final : ResourceManager {
        std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override {
            return std::make_shared<Entry>(path);
        }
    };
    auto& manager = ResourceManager::Make<Manager>();
    // Too long for the buffer inside a std::string, so any copy of the path would show up as an
    // allocation.
    const std::string path = "models/soldier_with_a_name_that_is_not_short";
    // Keeps the resource in use, so that the loads below find it and their Unload doesn't end it.
    ResourceRef holder = manager.LoadAsync(path);
    size_t before = 0;
    // Only the second round counts, since `before` is read anew; the first lets containers grow to
    // their final size.
    for (int round = 0; round < 2; ++round) {
        before = allocations;
        for (int i = 0; i < 10'000; ++i) {
            ResourceRef loaded = manager.LoadAsync(path);
            manager.Unload(loaded);
            manager.Update();
        }
    }
    return double(allocations - before);
});

}  // namespace
}  // namespace Framework
