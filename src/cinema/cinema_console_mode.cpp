// Plays a cinema that a developer names in the console.
#include "cinema/cinema_manager.h"
#include "console/console_manager.h"

namespace Cinema {

using DebugConsole::ConsoleManager, DebugConsole::CustomModeAttribute, DebugConsole::ShowEnum;

namespace {

// Takes the entered text as the name of a cinema and plays it. ShowButtonPanel() returns false, so
// the methods for buttons only give empty answers.
class CinemaConsoleMode final : public DebugConsole::ConsoleCustomMode {
public:
    std::string GetName() const override { return "播放动画"; }
    bool ShowButtonPanel() const override { return false; }
    void OnTextInput(const std::string& cinemaPath) override {
        ConsoleManager::Instance().Show(ShowEnum::LevitatedSphere);
        // The local pointer may go out of scope: Create() has put the cinema into the list of
        // CinemaManager, which keeps it alive.
        const auto unit = LuaCinemaUnit::Create();
        // PlayCinema() puts LuaCinemaUnit::FOLDER in front, so the name is typed without it.
        unit->PlayCinema(cinemaPath);
        unit->AutoDestroy();
    }

    // One empty line.
    int GetStartTextSerial() const override { return 0; }
    int GetEndTextSerial() const override { return 0; }
    std::string GetText(int) const override { return ""; }
    int GetStartButtonSerial() const override { return 0; }
    int GetEndButtonSerial() const override { return 0; }
    std::string GetButtonName(int) const override { return ""; }
    void OnButton(int) override {}
};
const CustomModeAttribute CINEMA_MODE(0, &std::make_unique<CinemaConsoleMode>);

}  // namespace

}  // namespace Cinema
