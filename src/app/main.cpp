// The client's program.
#include <csignal>
#include <cstdio>
#include <fstream>
#include <thread>

#include "app/game.h"
#include "app/opening_scene.h"
#include "app/startup/entry.h"
#include "app/startup/loading_state.h"
#include "app/startup/services.h"
#include "app/voice_message_agent.h"
#include "base/log.h"
#include "base/text.h"
#include "bridges/attribution_agent.h"
#include "cinema/cinema_manager.h"
#include "console/log_mail.h"
#include "core/net_data_manager.h"
#include "engine/audio/sound_list.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/window.h"
#include "engine/scene.h"
#include "engine/time.h"
#include "ui/manager.h"

namespace client {
namespace {

// usage.inc supplies the string literals of this initializer. An #include needs its own line, so
// the semicolon follows below.
constexpr const char* USAGE =
#include "app/usage.inc"
    ;

// What the command line can set; the values here hold for options that aren't given. An empty
// `host`, `cinema`, `scripts` or `screenshot` means that the feature is off.
struct Options {
    std::string host;
    int port = 0;
    std::string data = "sample_data";
    std::string home = "home";
    std::string scene = "worldmap";
    std::string cinema;
    std::string scripts;
    std::string screenshot;
    int width = 1280, height = 720;
    bool headless = false;
    bool edit = false;
    double after = 1;  // seconds from the game's first page to the screenshot; the page has faded in by then
};

// Each entry of `known` handles one option: it takes the value from `words` by moving `next` on,
// and returns false if the value is malformed. Unknown options and missing or malformed values
// throw. If an option comes twice, the last one wins.
Options ReadOptions(const std::vector<std::string>& words) {
    Options options;
    size_t next = 0;
    auto value = [&] {
        // `next` is already past the option, so words[next - 1] is the option's name.
        if (next == words.size()) throw std::invalid_argument(words[next - 1] + " needs a value");
        return words[next++];
    };
    auto server = [&] {
        std::string address = value();
        // The last colon separates the port: "game:9000" gives the host "game" and the port 9000.
        // Without a colon the value is refused.
        size_t colon = address.rfind(':');
        auto port = colon == address.npos ? std::nullopt : base::Parse<int>(address.substr(colon + 1));
        if (!port || *port <= 0 || *port > 65535) return false;
        options.host = address.substr(0, colon);
        options.port = *port;
        return true;
    };
    auto text = [&](std::string& option) { return option = value(), true; };
    // --size needs both numbers: "800x600" is taken, but from "800" sscanf gets only one, so it is
    // refused.
    const std::map<std::string, std::function<bool()>> known = {
        {"--server", server},
        {"--data", [&] { return text(options.data); }},
        {"--home", [&] { return text(options.home); }},
        {"--scene", [&] { return text(options.scene); }},
        {"--cinema", [&] { return text(options.cinema); }},
        {"--scripts", [&] { return text(options.scripts); }},
        {"--size", [&] { return std::sscanf(value().c_str(), "%dx%d", &options.width, &options.height) == 2; }},
        {"--headless", [&] { return options.headless = true; }},
        {"--edit", [&] { return options.edit = true; }},
        {"--screenshot", [&] { return text(options.screenshot); }},
        {"--after", [&] { return std::sscanf(value().c_str(), "%lf", &options.after) == 1; }},
    };
    while (next < words.size()) {
        const std::string& word = words[next++];
        auto option = known.find(word);
        if (option == known.end()) throw std::invalid_argument(word + " is no option; --help lists them");
        // By now words[next - 1] is the refused value and no longer the option.
        if (!option->second()) throw std::invalid_argument(word + " can't be " + words[next - 1]);
    }
    return options;
}

// Reads what differs from game to game: the key shared with the server, and the accounts with outside services.
void ReadSettings() {
    // Without the file the object stays empty, and whatever is read from it becomes "".
    base::Json settings = base::Json::object();
    if (engine::Files::Exists("settings.json"))
        settings = base::ParseJson(engine::Files::Read("settings.json"), "settings.json");
    if (!settings.is_object()) throw std::invalid_argument("settings.json is no JSON object");
    // A missing entry gives "", but one of another type, such as a number, throws.
    auto read = [&](const char* name) -> std::string {
        const base::Json value = settings.value(name, base::Json(""));
        if (!value.is_string()) throw std::invalid_argument(std::string(name) + " in settings.json is no text");
        return value;
    };

    const char* commonKey = std::getenv("COMMON_KEY");
    // The environment wins over the file. If the variable is set, even to nothing, the file's key
    // isn't read.
    Client::NetDataManager::Instance().NetMessageData.CommonKey = commonKey ? commonKey : read("commonKey");
    AttributionAgent::Instance().developerKey = read("attributionKey");
    AttributionAgent::Instance().appleAppID = read("appleAppId");
    Client::VoiceMessageAgent::Instance().accounts = {
        .recorderAppId = read("voiceRecorderAppId"),
        .chineseCredential = read("voiceRecorderChineseCredential"),
        .englishCredential = read("voiceRecorderEnglishCredential"),
        .translatorAppIdAndroid = read("voiceTranslatorAndroidAppId"),
        .translatorAppIdIPhone = read("voiceTranslatorIPhoneAppId"),
    };
    DebugConsole::LogMailSettings::Get() = {
        .server = read("logMailServer"),
        .account = read("logMailAccount"),
        .password = read("logMailPassword"),
        .contact = read("logMailContact"),
        .certificates = read("logMailCertificates"),
    };
}

// True once the game's first page is opening.
bool IsGameThere() {
    return !XUI::XUIManager::CurrentStateName().empty();
}

// Called in every frame: plays the cutscene once the game is ready. Throws if there is no such cutscene.
void PlayWhenReady(const std::string& name, std::shared_ptr<Cinema::LuaCinemaUnit>& cinema) {
    // `cinema` belongs to the caller and lasts from frame to frame; null means that the cutscene
    // hasn't started. It keeps its value after the end, or the next frame would play it again.
    if (name.empty() || !IsGameThere()) return;
    if (!cinema) {
        cinema = Cinema::LuaCinemaUnit::Create();
        cinema->PlayCinema(name);
    }
    if (!cinema->Error().empty()) throw std::invalid_argument(cinema->Error());
    if (cinema->IsDone()) cinema->AutoDestroy();
}

void SaveScreenshot(const std::string& path) {
    auto png = engine::EncodePng(engine::Graphics::ReadPixels());
    std::ofstream file(path, std::ios::binary);
    // The stream has a buffer, so only the flush shows whether the bytes got out, for example on a
    // full disk. A file that couldn't be opened fails here too.
    if (!file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size())).flush())
        throw std::runtime_error("The picture can't be written to " + path);
}

// Prints a line of the log with the seconds since the first one.
void PrintLine(base::LogLevel level, const std::string& text) {
    // Set by the first call, so the log starts at 0.00.
    static const auto START = std::chrono::steady_clock::now();
    std::chrono::duration<double> time = std::chrono::steady_clock::now() - START;
    const char* mark = level == base::LogLevel::Info ? "" : level == base::LogLevel::Warning ? "warning: " : "ERROR: ";
    std::printf("%8.2f  %s", time.count(), mark);
    std::fwrite(text.data(), 1, text.size(), stdout);  // scripts also print bytes, with zeros among them
    std::fputc('\n', stdout);
}

void OpenSpeakers() {
    try {
        // Sound is optional: if no device opens, the game goes on silently.
        engine::Sound::SetDevice(engine::OpenSpeakers());
    } catch (const std::exception& error) {
        base::log::Warning(std::string("Nothing will be heard: ") + error.what());
    }
}

std::unique_ptr<engine::GlContext> OpenWindow() {
    try {
        return engine::OpenWindow("Client");
    } catch (const std::exception& error) {
        // A window is required here, unlike sound, so the error goes on to main, with a hint
        // added.
        throw std::runtime_error(error.what() + std::string("\n--headless runs without a window"));
    }
}

// Set by the signal handler and polled by the loops, so that Ctrl+C leads to an orderly end. A
// handler may write to a variable of this type.
volatile std::sig_atomic_t wasStopped = 0;

// Steps by tiny amounts of game time until the game is ready. The start takes longer on a slow machine, but the
// screenshot must be the same each time.
void WaitForStart(engine::Engine& engine) {
    while (!wasStopped && !IsGameThere()) {
        // Nobody can answer the box while a screenshot is made, so waiting for the first page
        // might never end.
        if (Client::UpdateScreen().IsMessageBoxOpen()) return;
        engine.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// Shows the scene without playing it (--edit).
void ShowScene(const Options& options, engine::Engine& engine) {
    // Without a screenshot there is a window, and the scene is shown until the window closes or a
    // signal comes.
    if (options.screenshot.empty()) {
        while (!wasStopped && engine::HandleWindowEvents()) engine.Show();
        return;
    }
    engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    engine.Show();
    SaveScreenshot(options.screenshot);
}

void Run(const Options& options) {
    // The engine comes first, because Game::Instance finds its object through the current engine.
    // As the first local object it is also destroyed last.
    engine::Engine engine(engine::MakeSystemHost(options.data, options.home));
    engine::Screen::Get().SetResolution(options.width, options.height);
    engine::QualitySettings::Get().antiAliasing = 4;
    // By default both are true, and with --headless both are false. With --screenshot there is no
    // window but something is drawn, whether --headless is given or not.
    const bool hasWindow = !options.headless && options.screenshot.empty();
    const bool isDrawn = hasWindow || !options.screenshot.empty();
    const std::string scene = Client::FindScene(options.scene);
    if (hasWindow) {
        OpenSpeakers();
        engine::Graphics::SetDevice(engine::MakeGlDevice(OpenWindow()));
    }
    if (options.edit) {
        if (!isDrawn) throw std::invalid_argument("--edit shows something, so it can't run with --headless");
        // This path returns before the settings are read and the game is made, so --edit needs no
        // key.
        engine::Scene::Load(scene);
        return ShowScene(options, engine);
    }
    // Without drawing, INTERFACE is loaded whatever --scene says, and the game runs.
    bool hasGame = true;
    if (isDrawn)
        hasGame = Client::OpenScene(scene);
    else
        engine::Scene::Load(Client::INTERFACE);

    auto& server = Client::NetDataManager::Instance().NetMessageData;
    server.HostName = options.host;
    server.HostPort = options.port;
    ReadSettings();
    if (!options.scripts.empty()) Client::UseLooseScripts(options.scripts);
    // Checked before Client::Main is added, so the program stops with a clear message before the
    // game starts. Without --server no key is needed.
    if (!options.host.empty() && server.CommonKey.empty())
        throw std::runtime_error(
            "The server's common key is missing: set COMMON_KEY in the environment, or \"commonKey\" in settings.json");
    // PlayWhenReady waits for the game's first page, which wouldn't come here.
    if (!hasGame && !options.cinema.empty())
        throw std::invalid_argument("A cinema plays in the game, and there is none in the scene " + options.scene);
    if (hasGame) engine::SceneObject::Create("Client").Add<Client::Main>();
    std::shared_ptr<Cinema::LuaCinemaUnit> cinema;

    if (!options.screenshot.empty()) {
        // Fixed steps make the game time independent of the machine's speed: --after 1 gives about
        // 30 steps.
        constexpr double FRAME = 1.0 / 30;
        if (hasGame) WaitForStart(engine);
        for (double time = 0; !wasStopped && time < options.after; time += FRAME) {
            engine.Step(FRAME);
            PlayWhenReady(options.cinema, cinema);
            std::this_thread::sleep_for(std::chrono::duration<double>(FRAME));  // gives the server time to answer
        }
        // Only the last frame is drawn: drawing the others would slow the game down.
        engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
        // No game time passes in this step, so the picture shows the moment that the loop has
        // reached.
        engine.Step(0);
        SaveScreenshot(options.screenshot);
    } else {
        // Without a window, HandleWindowEvents isn't called, and the loop runs until a signal
        // comes or an error is thrown.
        while (!wasStopped && (!hasWindow || engine::HandleWindowEvents())) {
            engine.Step();
            PlayWhenReady(options.cinema, cinema);
            // With a window the player can answer the box. Here it would stay open, so the program
            // ends with an error instead.
            if (!hasWindow && Client::UpdateScreen().IsMessageBoxOpen())
                throw std::runtime_error("The client doesn't start: nobody can answer its message box");
            // With a window, drawing already waits for the display.
            if (!hasWindow) std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    }
    // The modules must end while the engine is still there; it is destroyed when this function
    // returns.
    Client::Game::Instance().Fini();
    base::log::Info("The client has ended");
}

}  // namespace
}  // namespace client

int main(int count, char** words) {
    // The handler only sets the flag. The loops see it before their next step, and Run then ends
    // as usual with exit code 0.
    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { client::wasStopped = 1; });
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // each line appears at once, even in a pipe
    // Installed before Run, so that the messages of the start are printed too.
    base::log::Listen(&client::PrintLine);
    const std::vector<std::string> options(words + 1, words + count);
    try {
        // Looked for before the options are read, so --help works even next to one that would be
        // refused.
        if (std::find(options.begin(), options.end(), "--help") != options.end())
            std::fputs(client::USAGE, stdout);
        else
            client::Run(client::ReadOptions(options));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
