// A fake client for the tests of cinemas: it loads only the assets that a test gives it, and records calls in `told`.
#pragma once

#include "cinema/cinema_unit.h"
#include "cinema/client/proxies.h"
#include "cinema/file/block_file.h"
#include "cinema/file/written_form.h"
#include "engine/assets/text_asset.h"
#include "engine/test_host.h"

namespace Cinema {

// One object stands for the client and its UI, loader and audio, so a test finds in one place what
// a cinema asked for. LoadAsync only queues a request, and the callback runs when Answer is
// called, which lets a test look at the state in between. Many calls add a word and a space to
// `told`, so their order can be compared as one string.
class StageClient final : public IClientProxy, public IUIProxy, public IResLoader, public IAudioMngrProxy {
public:
    struct File final : Framework::Resource {
        std::string path;
        base::Ref<base::Living> asset;
        const std::string& Path() const override { return path; }
        float Progress() const override { return 1; }
        bool IsValid() const override { return true; }
        base::Living* Asset() const override { return asset.Get(); }
    };

    std::map<std::string, base::Ref<base::Living>> assets;
    std::vector<std::pair<std::shared_ptr<File>, Framework::ResourceCallback>> pending;
    int loaded = 0;  // number of resources that aren't unloaded yet
    std::string told;
    bool isMasked = false;
    float maskAlpha = -1;
    float musicVolume = 1;
    bool soundMute = false;

    // A request leaves the queue before its callback runs, since the callback may ask for more
    // files and so change `pending`. The loop goes on until those are answered too.
    void Answer() {
        while (!pending.empty()) {
            auto [file, callback] = pending.front();
            pending.erase(pending.begin());
            callback(file);
        }
    }

    // Runs inside TakeOver once the word is in `told`. It starts as an empty lambda because
    // calling an empty std::function throws.
    std::function<void()> onTakeOver = [] {};

    void TakeOver(ClientPart part) override {
        told += "take" + std::to_string(int(part)) + " ";
        onTakeOver();
    }
    void GiveBack(ClientPart part) override { told += "give" + std::to_string(int(part)) + " "; }
    void MemoryClear() override { told += "clear "; }
    IUIProxy& UI() override { return *this; }
    IResLoader& ResLoader() override { return *this; }
    IAudioMngrProxy& Audio() override { return *this; }
    float MusicVolume() const override { return musicVolume; }
    bool MusicMute() const override { return false; }
    float SoundVolume() const override { return 1; }
    bool SoundMute() const override { return soundMute; }

    void MainUIShow(bool show) override { told += show ? "ui " : "noui "; }
    void TopMaskShow(bool show) override { told += (isMasked = show) ? "mask " : "nomask "; }
    void TopMaskColor(const base::Color& color) override { maskAlpha = color.a; }
    void SubtitleShow(bool) override {}
    void SubtitleText(const std::string& text) override { told += "\"" + text + "\" "; }

    // An empty path gives null, isn't counted and gets no callback. An unknown path gives a file
    // that calls itself valid and complete but has a null asset, so a test makes an asset go
    // missing by leaving it out of `assets`.
    Framework::ResourceRef LoadAsync(const std::string& path, Framework::ResourceCallback callback) override {
        if (path.empty()) return nullptr;
        ++loaded;
        auto file = std::make_shared<File>();
        file->path = path;
        if (auto found = assets.find(path); found != assets.end()) file->asset = found->second;
        pending.emplace_back(file, std::move(callback));
        return file;
    }
    // Null counts as nothing, to match what LoadAsync does with an empty path.
    void Unload(const Framework::ResourceRef& resource) override { loaded -= resource ? 1 : 0; }
};

class Stage {
public:
    engine::TestEngine engine;
    StageClient& client = IClientProxy::Make<StageClient>();
    std::shared_ptr<CinemaUnit> unit = std::make_shared<CinemaUnit>();

    // The actor "Hero" has the template `hero`, with a child "Head".
    engine::SceneObject& hero = engine::SceneObject::CreateTemplate("hero");

    Stage() {
        engine::SceneObject::Create("Head", &hero.GetTransform());
        client.assets["hero"] = &hero;
    }

    std::string resources;  // JSON that Write puts into the file: {"id": 5, "asset": "horn"}

    // Writes the file "cinema" with these settings and tracks, which are JSON.
    void Write(
        const std::string& settings, const std::string& tracks = "",
        const std::function<void(CinemaData&)>& change = [](auto&) {}) {
        CinemaData data;
        // Callers pass only what stands inside the braces or brackets, such as "fps": 10,
        // "length": 100 for the settings. `resources` has to be set before this point.
        ReadWrittenForm(base::ParseJson(R"({"settings": {)" + settings +
                                            R"(}, "actors": [{"name": "Hero", "asset": "hero"}], "resources": [)" +
                                            resources + R"(], "tracks": [)" + tracks + "]}",
                                        "cinema"),
                        data);
        change(data);
        // Earlier files stay in the list, so an asset from a former Write lives as long as the
        // Stage.
        files_.push_back(std::make_unique<engine::TextAsset>(WriteBlock(data)));
        client.assets["cinema"] = files_.back().get();
    }
    void Load() {
        unit->Load("cinema");
        client.Answer();
    }
    // Loads the cinema and plays it to its first frame.
    void Start() {
        Load();
        unit->Play();
        Step(0, 2);
    }
    void Step(double seconds, int count = 1) {
        while (count-- > 0) {
            // The engine goes first, so what the unit sets on an animation in Update shows in the
            // object's pose only after the next engine step.
            engine.Step(seconds);
            unit->Update();
        }
    }
    // This is the object in the loaded cinema, not the template `hero`, so Load or Start must come
    // first.
    engine::Transform& Hero() { return *unit->GetActor("Hero")->Find("hero"); }

private:
    std::vector<std::unique_ptr<engine::TextAsset>> files_;
};

}  // namespace Cinema
