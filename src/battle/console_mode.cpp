// Modes of the debug console for battles.
#include "console/console_mode.h"

#include "battle/battle_manager.h"
#include "battle/units/battle_unit_manager.h"
#include "battle/units/debug_helpers.h"
#include "console/console_manager.h"
#include "engine/scene.h"

namespace Client::Battle {
namespace {

using namespace DebugConsole;

class LocalBattlesMode final : public ButtonMode {
public:
    std::string GetName() const override { return "本地战报"; }
    bool ShowInputPanel() const override { return false; }

    // Button serials start at 0, so 0 as the last serial gives this mode a single button.
    int GetEndButtonSerial() const override { return 0; }
    std::string GetButtonName(int) const override { return "LocalBattleReplay"; }
    void OnButton(int) override {
        ConsoleManager::Instance().Show(ShowEnum::LevitatedSphere);
        ClientBattleManager::Instance().LocalBattleReplay();
    }
};
// Nothing in the code refers to this constant. Its constructor, which runs during static
// initialization, is handed a number and a factory for the mode.
const CustomModeAttribute MODE(5, &std::make_unique<LocalBattlesMode>);

// Actions on all units of the running battle.
class BattleUnitsMode final : public ButtonMode {
public:
    std::string GetName() const override { return "BattleUnits"; }
    bool ShowInputPanel() const override { return false; }

    // The last serial follows from the table: with three entries in BUTTONS it is 2, so a new
    // entry needs no change here.
    int GetEndButtonSerial() const override { return int(std::size(BUTTONS)) - 1; }
    std::string GetButtonName(int serial) const override { return BUTTONS[serial].name; }
    void OnButton(int serial) override { BUTTONS[serial].press(); }

private:
    static void ForEach(const std::function<void(Unit::BattleUnit&)>& call) {
        for (auto& unit : Unit::BattleUnitManager::Instance().GetAllBattleUnits()) call(*unit);
    }
    // Each unit gets the soul of its own BattleSoulID, loaded through the resource group of the
    // running battle.
    static void LoadSouls() {
        ForEach([](auto& unit) {
            unit.LoadBattleSoul(unit.BattleSoulID(), ClientBattleManager::Instance().BattleResourceGroup);
        });
    }
    static void DestroySouls() {
        ForEach([](auto& unit) { unit.DestoryBattleSoul(); });
    }
    // A toggle that keeps no flag. The scene object itself is the state: if one of this name is
    // found it is destroyed, otherwise it is created.
    static void SwitchLabels() {
        constexpr const char* NAME = "UnitLabels";
        if (auto* labels = engine::Scene::Find(NAME)) return labels->Destroy();
        engine::SceneObject::Create(NAME).Add<Unit::UnitLabels>();
    }
    struct Button {
        const char* name;
        void (*press)();
    };
    // The serial of a button is its index here, so the order of the entries sets the order of the
    // serials, and each name stays paired with its action.
    static constexpr Button BUTTONS[] = {
        {"LoadBattleSoul", &LoadSouls}, {"DestoryBattleSoul", &DestroySouls}, {"DebugDraw", &SwitchLabels}};
};
const CustomModeAttribute UNITS_MODE(6, &std::make_unique<BattleUnitsMode>);

}  // namespace
}  // namespace Client::Battle
