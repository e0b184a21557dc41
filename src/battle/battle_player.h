// The two sides of a battle.
#pragma once

#include "battle/units/battle_unit.h"

class ClientEventArgs;

namespace Client::Battle {

// One side, with the values that the UI shows when the battle begins. Whenever the hit points of its units change, it
// sends the UI the new totals.
class BattlePlayer : public LogicData::BattlePlayerInfoLogicData, public base::Living {
public:
    BattlePlayer();
    ~BattlePlayer() override;

    bool IsPlayer = false;
    Client::PlayerUIPosType PlayerUIPosType() const { return Client::PlayerUIPosType(PlayerPosType); }

    void CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                          const Framework::ResourceGroupRef& group);
    int GetBattleUnitCount() const { return int(battleHeroIDs_.size()); }
    void CastUltSkill() {}  // does nothing: a side has no skill of its own

private:
    void BattleHPChanged(ClientEventArgs& args);
    std::vector<int64_t> battleHeroIDs_;
};

class BattlePlayerManager {
public:
    static BattlePlayerManager& Instance() { return engine::Current().Service<BattlePlayerManager>(); }

    bool HasBattlePlayer(int64_t id) const { return players_.contains(id); }
    BattlePlayer& GetBattlePlayer(int64_t id) { return players_[id]; }  // creates it if there is none
    void DestoryBattlePlayer(int64_t id) { players_.erase(id); }
    void Clear() { players_.clear(); }

private:
    std::map<int64_t, BattlePlayer> players_;  // by id
};

// The state of all units at the end of the battle, as the report contains it.
class BattleUnitResult {
public:
    using Results = std::vector<base::Shared<Report::UnitResult>>;
    void SetBattleUnitResult(Results results) { results_ = std::move(results); }
    std::vector<int64_t> GetAllAliveBattleUnits() const;
    CampType Winner() const;  // E_Null if both sides have living units
    void Clear() { results_.clear(); }

private:
    Results results_;
};

}  // namespace Client::Battle
