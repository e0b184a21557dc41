#include <SDL.h>

#include <ctime>
#include <thread>

#include "base/log.h"
#include "base/text.h"
#include "engine/host.h"
#include "engine/system_device.h"

namespace engine {
namespace {

constexpr int64_t TICKS_PER_SECOND = 10'000'000;
constexpr int64_t UNIX_EPOCH = 621'355'968'000'000'000;  // 1970 in ticks since the year 1

class SystemHost final : public Host {
public:
    SystemHost(std::string dataFolder, std::string writableFolder)
        : dataFolder_(std::move(dataFolder)), writableFolder_(std::move(writableFolder)) {}

    // Not std::chrono::steady_clock, which stands still while the device sleeps.
    double SteadySeconds() override {
        timespec now{};
        clock_gettime(CLOCK_BOOTTIME, &now);
        return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
    }
    int64_t UtcTicks() override {
        using Ticks = std::chrono::duration<int64_t, std::ratio<1, TICKS_PER_SECOND>>;
        return UNIX_EPOCH +
               std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
    }
    int LocalOffsetMinutes(int64_t utcTicks) override {
        const time_t seconds = time_t((utcTicks - UNIX_EPOCH) / TICKS_PER_SECOND);
        tm local{};
        tzset();  // the time zone may have changed since the last call
        localtime_r(&seconds, &local);
        return int(local.tm_gmtoff / 60);
    }

    std::string DataFolder() override { return dataFolder_; }
    std::string WritableFolder() override { return writableFolder_; }

    void Describe(Device& device) override { DescribeSystem(device); }
    void Observe(Device& device) override { ObserveSystem(device); }

    std::pair<std::string, int> FontWith(char32_t letter) override { return SystemFontWith(letter); }

    // A desktop has no analytics service, so events are only logged. A script may have cut a text in the middle of a
    // character, which dump() refuses by default.
    void CustomEvent(const std::string& name, const base::Json& parameters) override {
        const std::string written = parameters.dump(-1, ' ', false, base::Json::error_handler_t::replace);
        base::log::Info("Analytics event " + name + (parameters.empty() ? "" : ": " + written));
    }

private:
    void ShowUrl(const std::string& url) override {
        if (SDL_OpenURL(url.c_str()) != 0) base::log::Warning("Can't open " + url + ": " + SDL_GetError());
    }
    std::string dataFolder_, writableFolder_;
};

}  // namespace

void Host::OpenUrl(const std::string& url) {
    const std::string start = base::ToLower(url.substr(0, url.find(':') + 1));
    if (start == "http:" || start == "https:" || start == "mailto:") return ShowUrl(url);
    base::log::Error("This is no address of the web: " + url);
}

void Host::Wait(double seconds) {
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

std::unique_ptr<Host> MakeSystemHost(std::string dataFolder, std::string writableFolder) {
    return std::make_unique<SystemHost>(std::move(dataFolder), std::move(writableFolder));
}

}  // namespace engine
