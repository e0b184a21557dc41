// The heroes of the battle by their ids, and what belongs to them all.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle::Unit {

class BattleUnitManager {
public:
    static BattleUnitManager& Instance() { return engine::Current().Service<BattleUnitManager>(); }
    using UnitRef = std::shared_ptr<BattleUnit>;

    float Speed = 1;  // 0 while the battle is paused

    BattleUnit& CreateBattleUnit(int64_t id);  // the one that is there, or a new one
    void AddBattleUnit(const UnitRef& unit);   // made elsewhere, in place of one with its id
    BattleUnit* GetBattleUnit(int64_t id) const;
    bool HasBattleUnit(int64_t id) const { return GetBattleUnit(id); }
    std::vector<UnitRef> GetAllBattleUnits() const;  // in the order in which they were made
    void DestoryBattleUnit(int64_t id);

    void InitBattlePos();
    void Update(float deltaTime);

    // The clips by which soldiers are thrown back are shared by all armies.
    void InitSoldierAnim();
    void AddAnim(const std::shared_ptr<Soldier>& soldier);
    bool IsWaitLoad() const { return waitLoad_; }  // they were asked for
    bool HasResource() const { return resource_ != nullptr; }
    void UnloadResource();

    std::shared_ptr<Unit> CreateBattleFakeUnit();  // a place for effects; lasts until the end of the battle
    void Clear();

private:
    void ShareClips(const Framework::ResourceRef& resource);

    base::OrderedMap<int64_t, UnitRef> battleUnits_;
    std::vector<std::shared_ptr<Unit>> battleFakeUnitList_;
    std::vector<std::weak_ptr<Soldier>> soldierList_;
    Framework::ResourceRef resource_;
    bool waitLoad_ = false;
};

}  // namespace Client::Battle::Unit
