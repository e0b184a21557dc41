// The client's program.
#include <cstdio>
#include <fstream>
#include <thread>

#include "engine/assets/assets.h"
#include "engine/engine.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/window.h"
#include "engine/scene.h"

namespace client {
namespace {

constexpr const char* USAGE =
    "client [options]\n"
    "  --data FOLDER      the game's data; build/release/sample_data unless it is given\n"
    "  --scene FILE       the scene in it; scenes/valley.json unless it is given\n"
    "  --size WxH         the size of the picture\n"
    "  --headless         runs without a window\n"
    "  --screenshot FILE  saves the picture as PNG and ends\n"
    "  --after SECONDS    how long the game has run by then\n";

struct Options {
    std::string data = "build/release/sample_data";
    std::string scene = "scenes/valley.json";
    std::string screenshot;
    int width = 1280, height = 720;
    bool headless = false;
    double after = 0;
};

Options ReadOptions(std::vector<std::string> words) {
    Options options;
    for (size_t i = 0; i < words.size(); ++i) {
        auto value = [&] {
            if (i + 1 == words.size()) throw std::invalid_argument(words[i] + " needs a value");
            return words[++i];
        };
        if (words[i] == "--data")
            options.data = value();
        else if (words[i] == "--scene")
            options.scene = value();
        else if (words[i] == "--screenshot")
            options.screenshot = value();
        else if (words[i] == "--after" && std::sscanf(value().c_str(), "%lf", &options.after) == 1)
            continue;
        else if (words[i] == "--headless")
            options.headless = true;
        else if (words[i] == "--size" && std::sscanf(value().c_str(), "%dx%d", &options.width, &options.height) == 2)
            continue;
        else
            throw std::invalid_argument("\"" + words[i] + "\" is not understood\n" + USAGE);
    }
    return options;
}

void SetMood() {
    auto& settings = engine::RenderSettings::Get();
    settings.skybox = dynamic_cast<engine::Material*>(&engine::Assets::Load("materials/sky"));
    settings.fog = true;
    settings.fogMode = engine::FogMode::Linear;
    settings.fogColor = {0.74f, 0.85f, 0.94f};
    settings.fogStartDistance = 20;
    settings.fogEndDistance = 80;
}

void SaveScreenshot(const std::string& path) {
    auto png = engine::EncodePng(engine::Graphics::ReadPixels());
    std::ofstream file(path, std::ios::binary);
    if (!file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size())).flush())
        throw std::runtime_error("The picture can't be written to " + path);
}

void Run(const Options& options) {
    engine::Engine engine(engine::MakeSystemHost(options.data, options.data));
    engine::Screen::Get().SetResolution(options.width, options.height);
    engine::QualitySettings::Get().antiAliasing = 4;
    bool hasWindow = !options.headless && options.screenshot.empty();
    engine::Graphics::SetDevice(
        engine::MakeGlDevice(hasWindow ? engine::OpenWindow("Client") : engine::MakeOffscreenContext()));

    engine::SceneObject::NameLayer(8, "Interface");
    engine::Scene::Load(options.scene);
    SetMood();
    if (!options.screenshot.empty()) {
        constexpr double FRAME = 1.0 / 30;
        for (double time = 0; time < options.after; time += FRAME) engine.Step(FRAME);
        engine.Step(0);
        return SaveScreenshot(options.screenshot);
    }
    while (!hasWindow || engine::HandleWindowEvents()) {
        engine.Step();
        // A window waits for its display.
        if (!hasWindow) std::this_thread::sleep_for(std::chrono::milliseconds(33));
    }
}

}  // namespace
}  // namespace client

int main(int count, char** words) {
    try {
        client::Run(client::ReadOptions({words + 1, words + count}));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
