// Owns the heroes of the battle, and the resources that they share.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle::Unit {

class BattleUnitManager {
public:
    static BattleUnitManager& Instance() { return engine::Current().Service<BattleUnitManager>(); }
    using UnitRef = std::shared_ptr<BattleUnit>;

    float Speed = 1;  // 0 while the battle is paused

    BattleUnit& CreateBattleUnit(int64_t id);  // returns the existing one if there is one
    void AddBattleUnit(const UnitRef& unit);   // replaces one with the same id
    BattleUnit* GetBattleUnit(int64_t id) const;
    bool HasBattleUnit(int64_t id) const { return GetBattleUnit(id); }
    std::vector<UnitRef> GetAllBattleUnits() const;  // in the order in which they were made
    void DestoryBattleUnit(int64_t id);

    void InitBattlePos();
    void Update(float deltaTime);

    // The animation clips that throw soldiers back when they are hit. All armies share them.
    void InitSoldierAnim();
    void AddAnim(const std::shared_ptr<Soldier>& soldier);
    bool IsWaitLoad() const { return waitLoad_; }  // whether the clips have been requested
    bool HasResource() const { return resource_ != nullptr; }
    void UnloadResource();

    std::shared_ptr<Unit> CreateBattleFakeUnit();  // marks a place for effects; lasts until the end of the battle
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
