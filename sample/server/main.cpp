/*
 * Starts the sample game server from the command line and keeps it running. ReadSettings turns the
 * environment and the option pairs into settings or throws. From these, main builds the game
 * server, starts the file server if a folder was named, prints where both can be reached, and then
 * blocks in Wait. A std::exception on the way ends in main's handler, as a message on stderr and
 * exit code 1.
 */
#include <cstdio>
#include <fstream>

#include "game_server.h"
#include "net/logger.h"
#include "resource_server.h"

namespace {

constexpr const char* USAGE =
    "game_server [--host ADDRESS] [--port PORT] [--script FILE] [--files FOLDER]\n"
    "It serves the folder's files on the loopback address.\n"
    "The environment's COMMON_KEY is the key that the server shares with its clients.\n";

class ErrorsToConsole : public Vortel::Common::ILoggerSpi {
    void Log(std::string_view, fmt::format_args) override {}
    void Error(std::string_view msg, fmt::format_args args) override {
        std::fprintf(stderr, "game server: %s\n", fmt::vformat(msg, args).c_str());
    }
};

struct Settings : sample::GameServer::Settings {
    std::string files;
};

Settings ReadSettings(int count, char** arguments) {
    Settings settings;
    const char* key = std::getenv("COMMON_KEY");
    // An empty key counts as a missing one.
    if (!key || !*key) throw std::invalid_argument("COMMON_KEY is not set");
    settings.commonKey = key;
    // Options come in pairs, so `i` stands on a name: with "--port 8000", `i` is 1 and the value
    // is arguments[2]. A name without a value shows the usage.
    for (int i = 1; i < count; i += 2) {
        std::string_view name = arguments[i];
        if (i + 1 == count) throw std::invalid_argument(USAGE);
        std::string value = arguments[i + 1];
        if (name == "--host") {
            settings.host = value;
        } else if (name == "--port") {
            settings.port = static_cast<uint16_t>(std::stoi(value));
        } else if (name == "--files") {
            settings.files = value;
        } else if (name == "--script") {
            std::ifstream file(value);
            if (!file) throw std::invalid_argument("cannot read " + value);
            // The last two flags make a syntax error throw and allow comments in the script.
            settings.script = nlohmann::json::parse(file, nullptr, true, true);
        } else {
            throw std::invalid_argument(USAGE);
        }
    }
    return settings;
}

}  // namespace

int main(int count, char** arguments) try {
    Vortel::Common::Logger::Init(std::make_shared<ErrorsToConsole>());
    const Settings settings = ReadSettings(count, arguments);
    sample::GameServer server(settings);
    std::printf("listening on port %d\n", server.Port());
    std::optional<sample::ResourceServer> resources;
    if (!settings.files.empty()) std::printf("files at %s\n", resources.emplace(settings.files).Url().c_str());
    // Without the flush, a program that reads the port through a pipe could see nothing while Wait
    // blocks.
    std::fflush(stdout);
    server.Wait();
} catch (const std::exception& error) {
    std::fprintf(stderr, "game server: %s\n", error.what());
    return 1;
}
