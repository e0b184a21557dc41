// The two sides of a battle.
#pragma once

#include "battle/units/battle_unit.h"

class ClientEventArgs;

namespace Client::Battle {

class BattlePlayer {
public:
    BattlePlayer();
    ~BattlePlayer();
    BattlePlayer(const BattlePlayer&) = delete;

    LogicData::BattlePlayerInfoLogicData Data;  // as the battle begins
    void CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                          const Framework::ResourceGroupRef& group);

private:
    void BattleHPChanged(ClientEventArgs& args);
    std::vector<int64_t> battleHeroIDs_;
};

class BattlePlayerManager {
public:
    static BattlePlayerManager& Instance() { return engine::Current().Service<BattlePlayerManager>(); }

    BattlePlayer& GetBattlePlayer(int64_t id) { return players_[id]; }  // the one that is there, or a new one
    void Clear() { players_.clear(); }

private:
    std::map<int64_t, BattlePlayer> players_;  // by role
};

}  // namespace Client::Battle
