// The two sides of a battle.
#pragma once

#include "battle/units/battle_unit.h"

class ClientEventArgs;

namespace Client::Battle {

// A side as the screens have it when the battle begins. From then on they see the sum of its units.
class BattlePlayer : public LogicData::BattlePlayerInfoLogicData, public base::Living {
public:
    BattlePlayer();
    ~BattlePlayer() override;

    bool IsPlayer = false;
    Client::PlayerUIPosType PlayerUIPosType() const { return Client::PlayerUIPosType(PlayerPosType); }

    void CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                          const Framework::ResourceGroupRef& group);
    int GetBattleUnitCount() const { return int(battleHeroIDs_.size()); }
    void CastUltSkill() {}  // a side has none of its own

private:
    void BattleHPChanged(ClientEventArgs& args);
    std::vector<int64_t> battleHeroIDs_;
};

class BattlePlayerManager {
public:
    static BattlePlayerManager& Instance() { return engine::Current().Service<BattlePlayerManager>(); }

    bool HasBattlePlayer(int64_t id) const { return players_.contains(id); }
    BattlePlayer& GetBattlePlayer(int64_t id) { return players_[id]; }  // the one that is there, or a new one
    void DestoryBattlePlayer(int64_t id) { players_.erase(id); }
    void Clear() { players_.clear(); }

private:
    std::map<int64_t, BattlePlayer> players_;  // by role
};

// What becomes of the units, as the report has it.
class BattleUnitResult {
public:
    using Results = std::vector<base::Shared<Report::UnitResult>>;
    void SetBattleUnitResult(Results results) { results_ = std::move(results); }
    std::vector<int64_t> GetAllAliveBattleUnits() const;
    CampType Winner() const;  // none as long as both sides have somebody
    void Clear() { results_.clear(); }

private:
    Results results_;
};

}  // namespace Client::Battle
