#include "battle/battle_player.h"

#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"
#include "utils/client_events.h"

namespace Client::Battle {

using Unit::BattleUnitManager;

BattlePlayer::BattlePlayer() {
    ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged, {this, &BattlePlayer::BattleHPChanged});
}

BattlePlayer::~BattlePlayer() {
    ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged, {this, &BattlePlayer::BattleHPChanged});
}

void BattlePlayer::CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                                    const Framework::ResourceGroupRef& group) {
    auto& unit = BattleUnitManager::Instance().CreateBattleUnit(snapshot->unitId);
    unit.SetBattleHeroInfo(Data.ID, CampType(Data.Camp), PlayerUIPosType(Data.PlayerPosType), hp, snapshot, group);
    battleHeroIDs_.push_back(snapshot->unitId);
}

// The screens see the sum of the side's units.
void BattlePlayer::BattleHPChanged(ClientEventArgs& args) {
    if (static_cast<HPChangedEvent&>(args).OwnerID != Data.ID) return;
    double hp = 0, alive = 0, injured = 0;
    for (int64_t id : battleHeroIDs_) {
        auto* unit = BattleUnitManager::Instance().GetBattleUnit(id);
        if (!unit) continue;
        hp += unit->GetCurrentHP(true);
        alive += unit->AliveSoldierCount();
        injured += unit->MinorInjurySoldierCount();
    }
    NetDataManager::Instance().BattleInfo.BattlePlayerHPChanged(
        Data.PlayerPosType, std::min(Data.MaxHP, Report::Whole(hp)), std::min(Data.MaxSoldierCount, Report::Whole(alive)),
        std::min(Data.MaxSoldierCount, Report::Whole(injured)));
}

}  // namespace Client::Battle
