/*
 * Loads one cutscene for each distinct skill that has one and counts how often it may play. Play
 * uses up one of these plays and suspends its caller until the AftPlay event clears isPlaying_ or
 * a time limit passes. A reset clears the same flag, which also releases a waiting Play.
 */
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
        // The count goes up for repeated ids too, but just the first one loads: the list 7, 7, 9
        // gives two cutscenes, with two plays for 7 and one for 9.
        if (skill->BattleVertDrawCinemaName.empty() || playsLeft_[id]++ > 0) continue;
        auto cinema = cinemas_.Make(std::to_string(id));
        cinema->evtNotify.Register("AftPlay", [this] { isPlaying_ = false; });
        cinema->Load(skill->BattleVertDrawCinemaName);
    }
}

engine::Routine BattleVertDrawCinemaManager::Play(BattleSkillKey key) {
    constexpr float GRACE = 2;  // seconds beyond the cutscene's length, in case its end isn't reported
    const auto* skill = playsLeft_.empty() ? nullptr : FindSkill(key);
    auto cinema = skill ? cinemas_.Find(std::to_string(skill->Id)) : nullptr;
    if (!cinema || !cinema->IsDone() || !cinema->Error().empty() || playsLeft_[skill->Id] == 0) co_return;
    if (--playsLeft_[skill->Id] == 0) cinema->AutoDestroy();
    // This is set before the cutscene starts, so that an end reported at once isn't overwritten.
    isPlaying_ = true;
    auto& manager = ClientBattleManager::Instance();
    auto& playback = Battle();
    manager.SetIsPlay3DSkillShow(true);
    // The limit is in playback time: at 10 with a length of 3, the wait ends at 15 at the latest.
    const double latest = playback.Now() + cinema->Length() + GRACE;
    cinema->Play();
    co_await playback.Until([this, &playback, latest] { return !isPlaying_ || playback.Now() >= latest; });
    isPlaying_ = false;
    manager.SetIsPlay3DSkillShow(false);
}

void BattleVertDrawCinemaManager::ResetBattleVertDrawCinema() {
    if (std::exchange(isPlaying_, false)) ClientBattleManager::Instance().SetIsPlay3DSkillShow(false);
    cinemas_.Clear();
    playsLeft_.clear();
}

}  // namespace Client::Battle
