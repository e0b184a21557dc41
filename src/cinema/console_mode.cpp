// Plays cinemas by the names that are typed into the debug console.
#include "console/console_mode.h"
#include "cinema/cinema_manager.h"
#include "console/console_manager.h"

namespace Cinema {
namespace {

using namespace DebugConsole;

class CinemaConsoleMode final : public ConsoleCustomMode {
public:
    std::string GetName() const override { return "播放动画"; }
    bool ShowButtonPanel() const override { return false; }

    void OnTextInput(const std::string& cinemaPath) override {
        ConsoleManager::Instance().Show(ShowEnum::LevitatedSphere);
        auto cinema = LuaCinemaUnit::Create();
        cinema->PlayCinema(cinemaPath);
        cinema->AutoDestroy();
    }
    int GetEndTextSerial() const override { return 0; }  // lines 0 to 0: the console shows one empty line
};

const CustomModeAttribute MODE(0, &std::make_unique<CinemaConsoleMode>);

}  // namespace
}  // namespace Cinema
