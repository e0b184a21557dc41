#include "battle/presentation/cut_ins.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::Battle {

void BattleVertDrawCinemaManager::InitVertDrawCinemas(const std::vector<int>& skillIDList) {
    ResetBattleVertDrawCinema();
    for (int id : skillIDList) {
        auto* skill = ConfigDataManager::Instance().GetBattleSkillTemplate(id);
        if (!skill) {
            base::log::Error(base::Format("battleSkillTemplate ID : {0} is invalid !!! ", id));
            continue;
        }
        if (skill->BattleVertDrawCinemaName.empty()) continue;
        auto& cutIn = cutIns_[id];
        if (cutIn.playCount++ > 0) continue;
        cutIn.cinema = Cinema::LuaCinemaUnit::Create();
        cutIn.cinema->evtNotify.Register("AftPlay", {this, &BattleVertDrawCinemaManager::GoOn});
        cutIn.cinema->Load(skill->BattleVertDrawCinemaName);
    }
}

bool BattleVertDrawCinemaManager::IsValid() const {
    return std::all_of(cutIns_.begin(), cutIns_.end(), [](auto& entry) {
        auto& cinema = *entry.second.cinema;
        return cinema.IsDone() || !cinema.Error().empty();
    });
}

// One that failed to load doesn't hold the battle.
void BattleVertDrawCinemaManager::Play(int skillId, ClientBattleEventReport& pauseCber) {
    constexpr float GRACE = 2;  // seconds after its end
    pauseCber_ = &pauseCber;
    auto found = cutIns_.find(skillId);
    if (found == cutIns_.end() || found->second.playCount == 0) return GoOn();
    auto& [cinema, playCount] = found->second;
    if (!cinema->IsDone() || !cinema->Error().empty()) return GoOn();
    if (--playCount == 0) cinema->AutoDestroy();
    overTimeCounter_.Redefine(cinema->Length() + GRACE);
    ClientBattleManager::Instance().SetIsPlay3DSkillShow(true);
    cinema->Play();
}

void BattleVertDrawCinemaManager::BattleUpdate(float deltaTime) {
    auto& manager = ClientBattleManager::Instance();
    if (pauseCber_ && manager.Running && !manager.BattleFinish && overTimeCounter_.Increase(deltaTime)) GoOn();
}

void BattleVertDrawCinemaManager::GoOn() {
    auto* event = std::exchange(pauseCber_, nullptr);
    if (!event) return;
    auto& manager = ClientBattleManager::Instance();
    if (manager.IsPlay3DSkillShow()) manager.SetIsPlay3DSkillShow(false);
    if (!manager.BattleFinish) event->Run();
}

void BattleVertDrawCinemaManager::ResetBattleVertDrawCinema() {
    if (std::exchange(pauseCber_, nullptr)) ClientBattleManager::Instance().SetIsPlay3DSkillShow(false);
    for (auto& [skill, cutIn] : std::exchange(cutIns_, {})) cutIn.cinema->Destroy();
}

}  // namespace Client::Battle
