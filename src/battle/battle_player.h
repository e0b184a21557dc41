// The two sides of a battle.
#pragma once

#include "battle/units/battle_unit.h"

class ClientEventArgs;

namespace Client::Battle {

class BattlePlayer {
public:
    explicit BattlePlayer(int64_t id);
    ~BattlePlayer();
    BattlePlayer(const BattlePlayer&) = delete;

    const int64_t ID;  // of the role that owns the side
    std::string Name, GuildName;
    CampType Camp = CampType::E_Null;
    Client::PlayerUIPosType PlayerUIPosType = Client::PlayerUIPosType::E_Null;
    bool IsPlayer = false;
    int FightPower = 0;
    int CurHP = 0, MaxHP = 0;
    int MaxSoldierCount = 0, AliveSoldierCount = 0, MinorInjurySoldierCount = 0;
    int OriMaxTroopCount = 0;

    void CreateBattleHero(const base::Shared<Report::UnitSnapshot>& snapshot, int hp,
                          const Framework::ResourceGroupRef& group);
    int GetBattleUnitCount() const { return int(battleHeroIDs_.size()); }
    void CastUltSkill() {}  // a side has none of its own
    LogicData::BattlePlayerInfoLogicData ScreenData() const;

private:
    void BattleHPChanged(ClientEventArgs& args);
    std::vector<int64_t> battleHeroIDs_;
};

class BattlePlayerManager {
public:
    static BattlePlayerManager& Instance() { return engine::Current().Service<BattlePlayerManager>(); }

    bool HasBattlePlayer(int64_t id) const { return players_.contains(id); }
    BattlePlayer& GetBattlePlayer(int64_t id);  // the one that is there, or a new one
    void DestoryBattlePlayer(int64_t id) { players_.erase(id); }
    void Clear() { players_.clear(); }

private:
    std::map<int64_t, std::unique_ptr<BattlePlayer>> players_;
};

// What becomes of the units, as the report has it.
class BattleUnitResult {
public:
    using Results = std::vector<base::Shared<Report::UnitResult>>;
    void SetBattleUnitResult(Results results) { results_ = std::move(results); }
    std::vector<int64_t> GetAllAliveBattleUnits() const;
    std::optional<CampType> Winner() const;  // none as long as both sides have somebody
    void Clear() { results_.clear(); }

private:
    Results results_;
};

}  // namespace Client::Battle
