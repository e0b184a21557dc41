/*
 * Creates a side's units, sends the UI new totals when their hit points change, and finds the
 * winner from the report's unit results. Both classes hold no units: they look them up by id in
 * BattleUnitManager and leave out those that no longer exist there.
 */
#include "battle/battle_player.h"

#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"
#include "utils/client_events.h"

namespace Client::Battle {

using Unit::BattleUnitManager;

BattlePlayer::BattlePlayer() {
    // The destructor must pass the same pair of object and method, or the subscription would
    // outlive the player.
    ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged,
                                                  {base::Ref(this), &BattlePlayer::BattleHPChanged});
}

BattlePlayer::~BattlePlayer() {
    ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged,
                                                    {base::Ref(this), &BattlePlayer::BattleHPChanged});
}

void BattlePlayer::CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                                    const Framework::ResourceGroupRef& group) {
    auto& unit = BattleUnitManager::Instance().CreateBattleUnit(snapshot->unitId);
    unit.SetBattleHeroInfo(ID, CampType(Camp), PlayerUIPosType(), hp, snapshot, group);
    battleHeroIDs_.push_back(snapshot->unitId);
}

void BattlePlayer::BattleHPChanged(ClientEventArgs& args) {
    // Both sides receive the event, so each reacts only to its own units.
    if (static_cast<HPChangedEvent&>(args).OwnerID != ID) return;
    double hp = 0, alive = 0, injured = 0;
    for (int64_t id : battleHeroIDs_) {
        auto* unit = BattleUnitManager::Instance().GetBattleUnit(id);
        if (!unit) continue;
        hp += unit->GetCurrentHP(true);
        alive += unit->AliveSoldierCount();
        injured += unit->MinorInjurySoldierCount();
    }
    // The sums are capped at the totals from the start of the battle: 1050 hit points with a MaxHP
    // of 1000 are shown as 1000.
    NetDataManager::Instance().BattleInfo.BattlePlayerHPChanged(PlayerPosType, std::min(MaxHP, Report::Whole(hp)),
                                                                std::min(MaxSoldierCount, Report::Whole(alive)),
                                                                std::min(MaxSoldierCount, Report::Whole(injured)));
}

std::vector<int64_t> BattleUnitResult::GetAllAliveBattleUnits() const {
    std::vector<int64_t> alive;
    for (auto& result : results_)
        if (result->isAlive) alive.push_back(result->unitId);
    return alive;
}

// If both sides have lost all their units, the defender has won.
CampType BattleUnitResult::Winner() const {
    // Indexing adds a missing camp with 0, so a side without survivors needs no special case.
    // Attacker 3 and defender 0 gives the attacker, 0 and 2 the defender, 3 and 2 E_Null.
    std::map<CampType, int> alive;
    for (int64_t id : GetAllAliveBattleUnits())
        if (auto* unit = BattleUnitManager::Instance().GetBattleUnit(id)) ++alive[unit->Camp()];
    if (alive[CampType::E_Attacker] == 0) return CampType::E_Defender;
    return alive[CampType::E_Defender] == 0 ? CampType::E_Attacker : CampType::E_Null;
}

}  // namespace Client::Battle
