// Plays the report files of developers from the debug console.
#include "console/console_mode.h"

#include "battle/battle_manager.h"
#include "console/console_manager.h"

namespace Client::Battle {
namespace {

using namespace DebugConsole;

class LocalBattlesMode final : public ButtonMode {
public:
    std::string GetName() const override { return "本地战报"; }
    bool ShowInputPanel() const override { return false; }
    void OnTextInput(const std::string&) override {}

    int GetEndButtonSerial() const override { return 0; }
    std::string GetButtonName(int) const override { return "LocalBattleReplay"; }
    void OnButton(int) override {
        ConsoleManager::Instance().Show(ShowEnum::LevitatedSphere);
        ClientBattleManager::Instance().LocalBattleReplay();
    }
};
const CustomModeAttribute MODE(5, &std::make_unique<LocalBattlesMode>);

}  // namespace
}  // namespace Client::Battle
